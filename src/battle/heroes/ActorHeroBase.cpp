#include "battle/heroes/ActorHeroBase.h"

#include <glm/geometric.hpp>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/PlayerSide.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/heroes/HeroStates.h"
#include "battle/run/BattleData.h"
#include "config/Heroes.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"

void ActorHeroBase::Show(int cfgID, int insID, glm::vec2 pos, float rot) {
  _actorType = EActorType::Hero;
  _cfg = RoleConfig::Get(cfgID);
  BuffScale = static_cast<float>(_cfg->BuffScale) * .01f;
  HpBarScale = static_cast<float>(_cfg->HpBarScale) * .01f;
  ActorBase::Show(cfgID, insID, pos, rot);
  _startPos = pos;
  _wasLed = false;
  _targetTypes = 0;
  for (EEnemyType type : _cfg->Target) _targetTypes |= 1 << static_cast<int>(type);
  _moveSpeed = static_cast<float>(_cfg->Speed) * .01f;
  SetScale(static_cast<float>(_cfg->Scale) * .01f);
  _enemy = {};
  _moveState = EMoveState::None;
  _manualMoveDir = {0, 0};
  _isReach = false;
  BattleManager::Player().EquipHero(*this);
  CreateStateMachine();
  CreateSkills();
  // While the player builds he only looks on, and hides nothing.
  const auto rest = [this] {
    const bool isResting = BattleManager::State() == EBattleState::Building;
    object->alpha = isResting ? .5f : 1;
    object->order = isResting ? BoardOrder::RESTING_HERO : BoardOrder::FIGHTER;
    if (!isResting) return;
    SetManualMoveDir({0, 0});
    _machine.Goto(EHeroState::Idle);
  };
  GlobalEvent::AddEvent<EGameEvent::BattleState>(life, rest);
  rest();
  GlobalEvent::DispatchEvent<EGameEvent::BattleHeroCreate>(cfgID);
}

void ActorHeroBase::Hide() {
  _machine.ForceOutAll();
  ActorBase::Hide();
}

void ActorHeroBase::CreateStateMachine() {
  _machine.Begin<HeroStateIdle, HeroStateMove, HeroStateAtk, HeroStateSkill>(*this);
}

void ActorHeroBase::CreateSkills() {
  for (int skill : _cfg->Skills) AddSkill(skill);
}

void ActorHeroBase::OnAttrChange() {
  ActorBase::OnAttrChange();
  _atkRange = GetAttr(EAttr::AtkRange);
  if (sensor) sensor->object->scale = glm::vec2(_atkRange);
}

// ---- whom, and where to

ActorBase* ActorHeroBase::GetTarget() {
  if (GameTime::Now() >= _checkTargetTime) {
    _checkTargetTime = GameTime::Now() + .2;
    const float sight = alertRange * static_cast<float>(_cfg->AlertDistance) * .01f;
    const ActorEnemyBase* nearest = nullptr;
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.InDistance(_startPos, sight, _targetTypes))
      if (!nearest || glm::distance(enemy->WorldPos(), WorldPos()) < glm::distance(nearest->WorldPos(), WorldPos()))
        _enemy = enemy, nearest = enemy;
    if (!nearest) _enemy = {};
  }
  ActorEnemyBase* enemy = _enemy.Get();
  return enemy && enemy->IsAlive() ? enemy : nullptr;
}

void ActorHeroBase::Measure() {
  const ActorBase* enemy = GetTarget();
  _isReach = enemy && glm::distance(enemy->WorldPos(), WorldPos()) < _atkRange;
}

void ActorHeroBase::OnUpdate() {
  if (_machine.CurState() == EHeroState::Skill) return _machine.Update();
  Measure();
  if (_moveState != EMoveState::ManualMove) _moveState = _enemy ? EMoveState::AtkMove : EMoveState::None;
  const bool wantsToWalk = _moveState == EMoveState::ManualMove || (_moveState == EMoveState::AtkMove && !_isReach);
  if (!InAtk()) _machine.Goto(wantsToWalk ? EHeroState::Move : EHeroState::Idle);
  _machine.Update();
}

void ActorHeroBase::SetManualMoveDir(glm::vec2 dir) {
  _manualMoveDir = dir;
  _moveState = dir == glm::vec2{0, 0} ? EMoveState::None : EMoveState::ManualMove;
}

void ActorHeroBase::Walk() {
  glm::vec2 dir = _manualMoveDir;
  if (_moveState != EMoveState::ManualMove) {
    const ActorEnemyBase* enemy = _enemy.Get();
    if (!enemy || _isReach) return;
    dir = glm::normalize(enemy->WorldPos() - WorldPos());
  }
  SetPos(WorldPos() + dir * MoveSpeed() * GameTime::Delta());
  if (_moveState == EMoveState::ManualMove) {
    _startPos = WorldPos();
    _wasLed = true;
  }
  SetFlip();
}

void ActorHeroBase::StepAside() {
  constexpr float APART = .5f;
  for (const ActorHeroBase* other : BattleManager::Actors().heroes.All()) {
    const glm::vec2 way = WorldPos() - other->WorldPos();
    const float distance = glm::length(way);
    if (other == this || distance >= APART || distance < 1e-5f) continue;
    SetPos(WorldPos() + way / distance * std::min(APART - distance, MoveSpeed() * GameTime::Delta()));
  }
}

void ActorHeroBase::SetFlip() {
  const ActorEnemyBase* enemy = _enemy.Get();
  const float x = enemy ? enemy->WorldPos().x - WorldPos().x : CurDir().x;
  if (std::abs(x) > 1e-4f) object->scale.x = std::copysign(object->scale.x, x);
}

// ---- blows

void ActorHeroBase::SetSkillActive(const SkillBase& skill) {
  SetManualMoveDir({0, 0});
  _enemy = {};
  _isReach = false;
  _machine.ForceGoto(EHeroState::Skill, {.skill = &skill.Cfg()});
}

void ActorHeroBase::Attack(const DamageData& hit) {
  SetFlip();
  _machine.ForceGoto(EHeroState::Atk, {.hit = &hit});
}

void ActorHeroBase::DoAttack(const DamageData& hit) {
  DamageData aimed = hit;  // at whom he sees now: the one he meant may be gone
  if (ActorEnemyBase* enemy = _enemy.Get()) {
    aimed.TargetID = enemy->InsID();
    aimed.Pos = enemy->BodyPos();
    Shoot(aimed, *enemy);
  }
  BattleEvent::DispatchEvent<EBattleEvent::DoAtk>(aimed);
}

void ActorHeroBase::Shoot(const DamageData& hit, ActorEnemyBase& enemy) {
  if (hit.BulletID < 1) {
    enemy.OnHurt(hit);
    return;
  }
  DamageData shot = hit;
  shot.Pass = GetAttrInt(EAttr::Pass);
  BattleManager::AddBullet(hit.BulletID, Muzzle(), enemy.BodyPos() - Muzzle(), shot);
}

glm::vec2 ActorHeroBase::Muzzle() const {
  return GetCurAnim().ends_with("up") ? ShootPosUp() : GetCurAnim().ends_with("down") ? ShootPosDown() : ShootPos();
}
bool ActorHeroBase::IsSpecial() const {
  return GetCurAnim().find("attack2") != std::string_view::npos || GetCurAnim() == "baozou";
}
