#pragma once
// The room tutorial/: the lessons, which watch the battle and the windows. Nobody needs to know of them.

#include "framework/DataBase.h"
#include "player/GuideModule.h"

class ActorBuilding;
class ActorEnemyBase;
struct DamageData;

// What begins a lesson of the tutorial, as its row of GuideTrigger.csv says, and what on the board ends a step.
//
// - What becomes due in a battle while another lesson runs is forgotten, the menu looks again after each.
// - A lesson never outlives what it is about: it ends with its wave and with its battle.
class GuideTriggers final : public DataBase<GuideTriggers> {
 public:
  void InitData() override;

 private:
  using Parameters = std::vector<int>;
  using Test = std::function<bool(const Parameters&)>;  // whether a trigger's parameters are those of this moment
  using Lesson = GuideModule::Lesson;

  bool CanTrigger(const Lesson& lesson, const Test& test) const;
  void TryStartGroup(EGuideTriggerType type, Test test);
  Task<> StartGroup(const Lesson* lesson, Test test);
  void TryMain();
  Task<> OnWave();
  void OnNoValidGrid();
  void OnBattleOver();
  void ListenToBattle();
  void OnHpChange(const DamageData& hit);

  void OnPlaceBuilding(const ActorBuilding& building);
  void CheckMerge();
  static Task<> ShowWhenNear(Ref<const ActorEnemyBase> boss);

  std::vector<int> _waiting;    // groups that are about to begin
  Life _battle, _battleEvents;  // lessons that wait in a battle; the listeners there
};
