#include "battle/towers/ActorTowerSummonBase.h"

#include <glm/geometric.hpp>

#include "battle/controller/BattleModule.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/towers/ActorTower.h"
#include "config/Levels.h"
#include "engine/Random.h"
#include "engine/Time.h"

namespace {
constexpr float CHECK_INTERVAL = .2f;
constexpr float FLAG_SPREAD = .2f;  // of a cell: the units of one flag stand apart
}  // namespace

void ActorTowerSummonBase::Show(int cfgID, int insID, glm::vec2 pos, float rot) {
  _actorType = EActorType::TowerSummon;
  _cfg = MonsterConfig::Get(cfgID);
  BuffScale = static_cast<float>(_cfg->BuffScale) * .01f;
  HpBarScale = static_cast<float>(_cfg->HpBarScale) * .01f;
  ActorBase::Show(cfgID, insID, pos, rot);
  _attr.AddAttr(_cfg->AttrTypes, _cfg->AttrValues, EAttrFrom::Buff);
  _enemyType = _cfg->Type;
  _ifWaveClean = _cfg->IfWaveClean;
  _moveSpeed = static_cast<float>(_cfg->Speed) * .01f;
  _atkRange = static_cast<float>(_cfg->Distance) * .01f;
  _alertRange = static_cast<float>(_cfg->AlertDistance) * .01f;
  _parent = {};
  _target = {};
  _checkTargetTime = 0;
  _duration = 0;
  CreateStateMachine();
  CreateSkills();
  CreateBuffs();
}

void ActorTowerSummonBase::InitSummon(int parent, double initHp) {
  _parent = BattleManager::GetActor(parent);
  ActorBase* owner = _parent.Get();
  if (!owner) return BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(InsID());
  _attr.Add(owner->AllAttr());
  _targetTypes = owner->TargetTypes();
  const double full = std::floor(GetAttr(EAttr::Hp));
  SetHp(initHp > 0 ? initHp : full, full);
  _duration = GetAttr(EAttr::Duration);
  const auto* tower = dynamic_cast<const ActorTower*>(owner);
  if (tower) {
    const glm::vec2 aside{Random::Rules().Float(-FLAG_SPREAD, FLAG_SPREAD),
                          Random::Rules().Float(-FLAG_SPREAD, FLAG_SPREAD)};
    _flagPos = GetGridRectByIndex(tower->FlagIndex()).Centre() + aside * GRID_SIZE;
    _machine.Goto(ETowerSummonState::Move, {.to = _flagPos});
  }
  SetQuality(tower ? tower->Quality() : static_cast<int>(_cfg->Quality));
  OnAttrChange();
}

void ActorTowerSummonBase::CreateStateMachine() {
  _machine.ForceOutAll();
  _machine.Goto(ETowerSummonState::Idle);
}
void ActorTowerSummonBase::CreateSkills() {
  for (int skill : _cfg->Skills) AddSkill(skill);
}
void ActorTowerSummonBase::CreateBuffs() {
  for (int buff : _cfg->Buffs) AddBuff(buff);
}

void ActorTowerSummonBase::OnUpdate() {
  _machine.Update();
  if (_duration <= 0) return;
  _duration -= GameTime::Delta();
  if (_duration <= 0) BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(InsID());
}

bool ActorTowerSummonBase::CanDoSkill() const { return _parent && _parent->CanDoSkill(); }

// The nearest on the road, first in reach, then in sight.
void ActorTowerSummonBase::CheckTarget() {
  if (GameTime::Now() < _checkTargetTime) return;
  _checkTargetTime = GameTime::Now() + CHECK_INTERVAL;
  _target = {};
  for (float range : {_atkRange, _alertRange}) {
    float nearest = range;
    for (ActorEnemyBase* enemy : BattleManager::GetEnemyInDistance(WorldPos(), range, _targetTypes)) {
      const int state = BattleManager::Map().GetGridStateByPos(enemy->WorldPos());
      const float distance = glm::distance(enemy->WorldPos(), WorldPos());
      if (state < GRID_OPEN_END || state >= GRID_HOME || distance >= nearest) continue;
      _target = enemy;
      nearest = distance;
    }
    if (_target) return;
  }
}

ActorEnemyBase* ActorTowerSummonBase::GetTargetInAlert() {
  CheckTarget();
  ActorEnemyBase* target = _target.Get();
  return target && target->IsAlive() ? target : nullptr;
}

ActorBase* ActorTowerSummonBase::GetTarget() {
  ActorEnemyBase* target = GetTargetInAlert();
  return target && glm::distance(target->WorldPos(), WorldPos()) < _atkRange ? target : nullptr;
}

void ActorTowerSummonBase::Attack(const DamageData& hit) { _machine.Goto(ETowerSummonState::Atk, {.hit = &hit}); }

void ActorTowerSummonBase::DoAttack(const DamageData& hit) {
  ActorEnemyBase* target = _target.Get();
  if (!target) return;
  if (hit.BulletID < 1) {
    target->OnHurt(hit);
    return;
  }
  _dir = target->BodyPos() - WorldPos();
  BattleManager::AddBullet(hit.BulletID, ShootPos(), _dir, hit);
}

void ActorTowerSummonBase::OnTargetHurt(const DamageData& hit) {
  ActorBase::OnTargetHurt(hit);
  if (const auto* tower = dynamic_cast<const ActorTower*>(Parent()))
    BattleModule::Instance().RecordDamage(tower->TowerID(), hit.Damage);
}

EXPORT_CLASS(ActorTowerSummonBase)
