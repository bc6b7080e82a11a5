#include "battle/towers/TowerStates.h"

#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/SkillBase.h"
#include "battle/run/BattleData.h"
#include "engine/Time.h"

namespace {
constexpr float USUAL_ANIM = .733f, USUAL_SHOOT = .2f;  // seconds, where the row has none
}

void TowerStateAtk::OnEnter(const DamageData* const& hit) {
  _damage = *hit;
  const SkillBase* skill = _tower.GetSkill(hit->SkillID);
  const SkillCfg* row = skill ? &skill->Cfg() : nullptr;
  const float anim = row && row->AnimTime > 0 ? static_cast<float>(row->AnimTime) * .001f : USUAL_ANIM;
  const float shoot = row && row->AtkTime > 0 ? static_cast<float>(row->AtkTime) * .001f : USUAL_SHOOT;
  _canShake = row && row->ShakeScreen;

  // Faster than drawn if the tower attacks faster, never slower.
  const float pace = skill ? skill->GetAttr(EAttr::AtkSpeed, true, true) : 0;
  const float faster = std::max(1.f, anim * pace), passes = static_cast<float>(hit->Continue + 1);
  _left = hit->Continue + 1;
  _animSpeed = faster * passes;
  _pass = anim / _animSpeed;
  _shoot = shoot / _animSpeed;
  BeginPass();
}

void TowerStateAtk::BeginPass() {
  --_left;
  _owes = true;
  _animTime = _pass;
  _atkTime = _shoot;
  _tower.PlayAnim("attack", false, false, _animSpeed);
}

void TowerStateAtk::Shoot() {
  _owes = false;
  _tower.DoAttack(_damage);
  if (_canShake) BattleRoot::Instance().Shake();
}

void TowerStateAtk::OnUpdate() {
  _animTime -= GameTime::Delta();
  _atkTime -= GameTime::Delta();
  if (_owes && (_atkTime < 0 || _animTime < 0)) Shoot();
  if (_animTime >= 0) return;
  if (_left > 0)
    BeginPass();
  else
    GotoNext();
}

void TowerStateAtk::OnOut() {
  const int shots = std::exchange(_left, 0) + std::exchange(_owes, false);
  if (BattleManager::State() != EBattleState::Battle) return;
  for (int i = 0; i < shots; ++i) _tower.DoAttack(_damage);
}
