#pragma once
#include "battle/enemies/ActorEnemyBase.h"

class EnemyState : public StateBase<EEnemyState, EnemyOrder> {
 public:
  EnemyState(ActorEnemyBase& enemy, EEnemyState self, EEnemyState next, std::string_view anim)
      : StateBase(self, next), _enemy(enemy) {
    SetAnimName(std::string(anim));
  }

 protected:
  ActorEnemyBase& _enemy;
};

// Waits for its skills while somebody is near, otherwise goes on towards the home.
class EnemyStateIdle final : public EnemyState {
 public:
  explicit EnemyStateIdle(ActorEnemyBase& enemy) : EnemyState(enemy, EEnemyState::Idle, EEnemyState::None, "daiji") {}

 protected:
  void OnEnter(const EnemyOrder&) override { _enemy.PlayAnim(AnimName(), true); }
  void OnUpdate() override;

 private:
  float _checkTime = 0;
};

class EnemyStateMove final : public EnemyState {
 public:
  explicit EnemyStateMove(ActorEnemyBase& enemy) : EnemyState(enemy, EEnemyState::Move, EEnemyState::None, "walk") {}

 protected:
  void OnEnter(const EnemyOrder&) override { _enemy.PlayAnim(AnimName(), true); }
  void OnUpdate() override;
  void OnOut() override { _towards = 0; }

 private:
  int _towards = 0;  // whom its path leads to, besides the home
};

// Strikes at its skill's moment. A blow that is cut short still lands while the fight goes on.
class EnemyStateAtk final : public EnemyState {
 public:
  explicit EnemyStateAtk(ActorEnemyBase& enemy) : EnemyState(enemy, EEnemyState::Atk, EEnemyState::Idle, "attack") {}

 protected:
  void OnEnter(const EnemyOrder& order) override;
  void OnUpdate() override;
  void OnOut() override;

 private:
  void PlayAnim(bool force);
  DamageData _damage;
  const SkillCfg* _cfgSkill = nullptr;
  bool _owes = false, _turns = false;  // _turns: it has clips for up and down
  float _animTime = 0, _atkTime = 0;
};

class EnemyStateDead final : public EnemyState {
 public:
  explicit EnemyStateDead(ActorEnemyBase& enemy) : EnemyState(enemy, EEnemyState::Dead, EEnemyState::None, "") {}

 protected:
  void OnEnter(const EnemyOrder&) override { _enemy.PlayAnim("", false); }
};

// Dizzy: it staggers, then sways under stars until its time is over.
class EnemyStateGiddy final : public EnemyState {
 public:
  explicit EnemyStateGiddy(ActorEnemyBase& enemy) : EnemyState(enemy, EEnemyState::Giddy, EEnemyState::Idle, "yun") {}

 protected:
  void OnEnter(const EnemyOrder& order) override;
  void OnUpdate() override;
  void OnOut() override;

 private:
  float _duration = 0;
  Ref<Object> _eff;
};

// Comes to be, once.
class EnemyStateCreate final : public EnemyState {
 public:
  explicit EnemyStateCreate(ActorEnemyBase& enemy) : EnemyState(enemy, EEnemyState::Create, EEnemyState::Idle, "") {}

 protected:
  void OnEnter(const EnemyOrder&) override;
  void OnUpdate() override;

 private:
  float _createTime = 0;
};
