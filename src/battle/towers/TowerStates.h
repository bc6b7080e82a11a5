#pragma once
#include "battle/core/ActorBase.h"
#include "framework/StateMachine.h"

enum class ETowerState { None = 0, Idle = 1, Atk = 2, Dead = 3 };
using TowerMachine = StateMachine<ETowerState, const DamageData*>;  // Atk gets the hit

class TowerStateIdle final : public StateBase<ETowerState, const DamageData*> {
 public:
  explicit TowerStateIdle(ActorBase& tower) : StateBase(ETowerState::Idle, ETowerState::None), _tower(tower) {}

 protected:
  void OnEnter(const DamageData* const&) override { _tower.PlayAnim("daiji", true); }

 private:
  ActorBase& _tower;
};

// Goes on for as long as somebody is there. The tower strikes by itself.
class TowerStateAtk_DJ final : public StateBase<ETowerState, const DamageData*> {
 public:
  explicit TowerStateAtk_DJ(ActorBase& tower) : StateBase(ETowerState::Atk, ETowerState::Idle), _tower(tower) {}

 protected:
  void OnEnter(const DamageData* const&) override { _tower.PlayAnim("attack", true); }

 private:
  ActorBase& _tower;
};

// Plays the skill's attack as often as the hit says, in the time of one, and shoots at its moment in each. A cast that
// is cut short still delivers what it owes.
class TowerStateAtk final : public StateBase<ETowerState, const DamageData*> {
 public:
  explicit TowerStateAtk(ActorBase& tower) : StateBase(ETowerState::Atk, ETowerState::Idle), _tower(tower) {}

 protected:
  void OnEnter(const DamageData* const& hit) override;
  void OnUpdate() override;
  void OnOut() override;

 private:
  void BeginPass();
  void Shoot();

  ActorBase& _tower;
  DamageData _damage;
  int _left = 0;       // passes that have not begun
  bool _owes = false;  // the running one has not shot yet
  bool _canShake = false;
  float _pass = 0, _shoot = 0, _animSpeed = 1;  // seconds of a pass, and until its shot
  float _animTime = 0, _atkTime = 0;            // left of the running one
};
