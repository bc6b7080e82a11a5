#pragma once
#include "engine/Event.h"

// What happens inside one battle: how actors, skills, buffs, sensors and the battle mode hear of each other without
// keeping references. Handlers may change the hit that comes with an event, and who sent it reads it back. The
// battle mode clears the bus when a battle ends.
enum class EBattleEvent {
  None = 0,
  Update = 1,        // every frame in every state of the battle, after the mode's own work
  OnHurt = 2,        // before shield and health are touched
  OnDeadBefore = 3,  // the hit that killed
  OnDead = 4,
  SkillStart = 5,  // before the attack, which a handler may interrupt
  DoSkill = 6,
  SkillEnd = 7,
  OnDamage = 8,  // after shield and health were changed
  OnChangeTime = 9,
  OnAccDamageCount = 10,
  OnHpChange = 11,
  OnControl = 12,
  OnSettle = 13,
  EnterRange = 14,
  EnterRangeOut = 15,  // left, or dropped from the sensor
  CreateTower = 16,
  DoSkillActive = 17,  // the player confirmed a skill of the home
  SelectSkillPos = 18,
  BuildingMove = 19,
  RemoveActor = 20,  // asks the battle mode to take it away
  CreateMonster = 21,
  PlaceBuilding = 22,
  BuildingSelectStateChanged = 23,
  StorageChange = 24,
  DoAtk = 25,           // a hero attacks
  OnCross = 26,         // an enemy turned a corner
  OnActorHide = 27,     // with a hit of its own at its place
  OnCreateDamage = 28,  // a skill made a hit that has no target
  OnBulletHide = 29,
};
using BattleEvent = EventBus<EBattleEvent>;

class ActorBuilding;
class ActorEnemyBase;
class ActorTower;
class SkillBase;
struct DamageData;
enum class EBuildingType;

// Actors are named by their instance ids.
// clang-format off: one line an event
template <>
struct Event<EBattleEvent::OnHurt> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::OnDeadBefore> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::OnDead> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::SkillStart> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::DoSkill> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::SkillEnd> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::OnDamage> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::OnChangeTime> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::OnAccDamageCount> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::OnHpChange> {
  using Handler = void(DamageData& hit, double after, double before);
};
template <>
struct Event<EBattleEvent::OnControl> {
  using Handler = void(int actor, int control);
};
template <>
struct Event<EBattleEvent::EnterRange> {
  using Handler = void(int owner, int enemy);
};
template <>
struct Event<EBattleEvent::EnterRangeOut> {
  using Handler = void(int owner, int enemy);
};
template <>
struct Event<EBattleEvent::CreateTower> {
  using Handler = void(ActorTower& tower);
};
template <>
struct Event<EBattleEvent::DoSkillActive> {
  using Handler = void(int skill);
};
template <>
struct Event<EBattleEvent::SelectSkillPos> {
  using Handler = void(SkillBase& skill, bool isDragged);
};
template <>
struct Event<EBattleEvent::BuildingMove> {
  using Handler = void(EBuildingType type);
};
template <>
struct Event<EBattleEvent::RemoveActor> {
  using Handler = void(int actor);
};
template <>
struct Event<EBattleEvent::CreateMonster> {
  using Handler = void(ActorEnemyBase& enemy, bool speaks);
};
template <>
struct Event<EBattleEvent::PlaceBuilding> {
  using Handler = void(ActorBuilding& building);
};
template <>
struct Event<EBattleEvent::BuildingSelectStateChanged> {
  using Handler = void(ActorBuilding& building);
};
template <>
struct Event<EBattleEvent::StorageChange> {
  using Handler = void(int building);
};
template <>
struct Event<EBattleEvent::DoAtk> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::OnCross> {
  using Handler = void(int enemy);
};
template <>
struct Event<EBattleEvent::OnActorHide> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::OnCreateDamage> {
  using Handler = void(DamageData& hit);
};
template <>
struct Event<EBattleEvent::OnBulletHide> {
  using Handler = void(DamageData& hit);
};
// clang-format on
