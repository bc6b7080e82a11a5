#include "battle/towers/SummonStates.h"

#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/run/BattleData.h"
#include "config/Skills.h"
#include "engine/Time.h"

namespace {
constexpr float PATIENCE = 3;                            // seconds until it goes back to its place
constexpr float ARRIVED = .02f;                          // units
constexpr float USUAL_ANIM = .733f, USUAL_STRIKE = .2f;  // seconds, where the row has none

float Distance(const ActorBase& a, glm::vec2 b) { return glm::distance(a.WorldPos(), b); }
}  // namespace

void TowerSummonStateIdle::OnEnter(const SummonOrder& order) {
  TowerSummonState::OnEnter(order);
  _idleDuration = 0;
}

void TowerSummonStateIdle::OnUpdate() {
  _idleDuration += GameTime::Delta();
  if (_idleDuration > PATIENCE) {
    _idleDuration = 0;
    if (Distance(_unit, _unit.FlagPos()) >= ARRIVED) return GotoNext({.to = _unit.FlagPos()});
    _unit.LookAtHole();
  }
  const ActorEnemyBase* near = _unit.GetTargetInAlert();
  if (near && Distance(_unit, near->WorldPos()) > _unit.AtkRange()) GotoNext({.to = near->WorldPos()});
}

void TowerSummonStateIdle2::OnEnter(const SummonOrder& order) {
  TowerSummonState::OnEnter(order);
  _unit.LookAtHole();
}

void TowerSummonStateMove::OnEnter(const SummonOrder& order) {
  TowerSummonState::OnEnter(order);
  _path.clear();
  _next = 0;
  if (_unit.clampPos) _path = BattleManager::Map().GetPath(_unit.WorldPos(), order.to);
  if (_path.empty()) _path.push_back(order.to);
}

void TowerSummonStateMove::OnUpdate() {
  const glm::vec2 way = _path[_next] - _unit.WorldPos();
  const float left = glm::length(way), step = _unit.MoveSpeed() * GameTime::Delta();
  _unit.SetPos(step < left ? _unit.WorldPos() + way * (step / left) : _path[_next]);
  if (left - step < ARRIVED && ++_next == _path.size()) return GotoNext();
  const ActorEnemyBase* near = _unit.GetTargetInAlert();
  if (!near || Distance(_unit, near->WorldPos()) >= _unit.AtkRange()) return;
  if (_unit.EnemyType() != EEnemyType::Ground || near->MeetsOnRoad(_unit)) GotoNext();
}

void TowerSummonStateAtk::OnEnter(const SummonOrder& order) {
  const SkillCfg* row = SkillConfig::Get(order.hit->SkillID);
  const float seconds = row && row->AnimTime > 0 ? static_cast<float>(row->AnimTime) * .001f : USUAL_ANIM;
  const float lands = row && row->AtkTime > 0 ? static_cast<float>(row->AtkTime) * .001f : USUAL_STRIKE;
  _blow.Begin(*order.hit, seconds, lands);
  _unit.PlayAnim(row && !row->Anim.empty() ? row->Anim : AnimName(), false);
}

void TowerSummonStateAtk::OnUpdate() {
  if (!_blow.Step(_unit)) GotoNext();
}
