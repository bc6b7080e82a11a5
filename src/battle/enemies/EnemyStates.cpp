#include "battle/enemies/EnemyStates.h"

#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/run/BattleData.h"
#include "config/Skills.h"
#include "engine/ObjectPool.h"
#include "engine/Time.h"

namespace {
constexpr float CHECK_TIME = .2f;
constexpr float USUAL_ANIM = .733f, USUAL_STRIKE = .2f;  // seconds, where the row has none
}  // namespace

void EnemyStateIdle::OnUpdate() {
  _checkTime -= GameTime::Delta();
  if (_checkTime >= 0) return;
  _checkTime = CHECK_TIME;
  const ActorBase* near = _enemy.GetTargetInAlert();
  if (!near)
    _enemy.GoOn();
  else if (!_enemy.GetTarget())  // it need not come by itself
    _enemy.SetPath(BattleManager::Map().GetPath(_enemy.WorldPos(), near->WorldPos()), true);
}

void EnemyStateMove::OnUpdate() {
  _enemy.SetPos(_enemy.WorldPos() + _enemy.MoveDir() * _enemy.MoveSpeed() * GameTime::Delta());
  const ActorBase* near = _enemy.GetTargetInAlert();
  if (!near) return;
  if (_enemy.GetTarget()) return _enemy.Goto(EEnemyState::Idle);
  if (near->InsID() == _towards) return;
  _towards = near->InsID();
  _enemy.SetPath(BattleManager::Map().GetPath(_enemy.WorldPos(), near->WorldPos()), false);
}

void EnemyStateAtk::OnEnter(const EnemyOrder& order) {
  _damage = *order.hit;
  _owes = true;
  _animTime = USUAL_ANIM;
  _atkTime = USUAL_STRIKE;
  _cfgSkill = SkillConfig::Get(_damage.SkillID);
  if (_cfgSkill && _cfgSkill->AnimTime > 0) _animTime = static_cast<float>(_cfgSkill->AnimTime) * .001f;
  if (_cfgSkill && _cfgSkill->AtkTime > 0) _atkTime = static_cast<float>(_cfgSkill->AtkTime) * .001f;
  if (const BulletCfg* bullet = _damage.BulletID > 0 ? BulletConfig::Get(_damage.BulletID) : nullptr)
    _animTime = std::max(_animTime, _atkTime + static_cast<float>(bullet->AnimPlayTime) * .001f + .05f);
  _turns = _enemy.CheckHasAnim("attack") && (_enemy.CheckHasAnim("attack2") || _enemy.CheckHasAnim("attack3"));
  PlayAnim(true);
}

void EnemyStateAtk::OnUpdate() {
  _animTime -= GameTime::Delta();
  _atkTime -= GameTime::Delta();
  if (_turns) PlayAnim(false);
  if (_animTime < 0) return GotoNext();
  if (!_owes || _atkTime >= 0) return;
  _owes = false;
  _enemy.DoAttack(_damage);
  if (_cfgSkill && _cfgSkill->ShakeScreen) BattleRoot::Instance().Shake();
}

void EnemyStateAtk::OnOut() {
  if (std::exchange(_owes, false) && BattleManager::State() == EBattleState::Battle) _enemy.DoAttack(_damage);
}

// Who has a clip to strike sideways has others to strike up and down.
void EnemyStateAtk::PlayAnim(bool force) {
  std::string_view anim = _cfgSkill && !_cfgSkill->Anim.empty() ? std::string_view(_cfgSkill->Anim) : AnimName();
  glm::vec2 dir = _enemy.MoveDir();
  if (const ActorBase* target = _enemy.GetTarget()) dir = target->WorldPos() - _enemy.WorldPos();
  const float angle = std::fmod(360 + Degrees(dir), 360.f);
  const auto turnTo = [&](std::string_view clip) {
    anim = clip;
    if (!force || !_enemy.CheckHasAnim(clip)) return;
    _animTime = _enemy.GetAnimDuration(clip);
    _atkTime = _animTime / 2;
  };
  if (_turns && angle >= 45 && angle < 135 && _enemy.CheckHasAnim("attack2")) turnTo("attack");
  if (_turns && angle >= 225 && angle < 315 && _enemy.CheckHasAnim("attack3")) turnTo("attack3");
  if (force || _enemy.GetCurAnim() != anim) _enemy.PlayAnim(anim, false);
}

void EnemyStateGiddy::OnEnter(const EnemyOrder& order) {
  _duration = order.duration;
  _enemy.PlayAnim("zhuang", false);
  _enemy.AddAnim(AnimName(), true, 0);
  _eff = _enemy.HangEffect("eff_giddy", _enemy.head, _enemy.BuffScale);
}
void EnemyStateGiddy::OnUpdate() {
  _duration -= GameTime::Delta();
  if (_duration < 0) GotoNext();
}
void EnemyStateGiddy::OnOut() {
  ObjectPool::Release(_eff.Get());
  _eff = {};
}

void EnemyStateCreate::OnEnter(const EnemyOrder&) {
  _createTime = _enemy.GetAnimDuration(AnimName());
  _enemy.PlayAnim(AnimName(), false, false);
}
void EnemyStateCreate::OnUpdate() {
  _createTime -= GameTime::Delta();
  if (_createTime < 0) GotoNext();
}
