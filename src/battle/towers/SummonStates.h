#pragma once
#include "battle/core/Blow.h"
#include "battle/towers/ActorTowerSummonBase.h"

class TowerSummonState : public StateBase<ETowerSummonState, SummonOrder> {
 public:
  TowerSummonState(ActorTowerSummonBase& unit, ETowerSummonState self, ETowerSummonState next, std::string anim)
      : StateBase(self, next), _unit(unit) {
    SetAnimName(std::move(anim));
  }

 protected:
  void OnEnter(const SummonOrder&) override { _unit.PlayAnim(AnimName(), true, false); }
  ActorTowerSummonBase& _unit;
};

// Waits for its skills, goes to whom it sees, and back to its place when nothing happens.
class TowerSummonStateIdle final : public TowerSummonState {
 public:
  explicit TowerSummonStateIdle(ActorTowerSummonBase& unit)
      : TowerSummonState(unit, ETowerSummonState::Idle, ETowerSummonState::Move, "daiji") {}

 protected:
  void OnEnter(const SummonOrder& order) override;
  void OnUpdate() override;

 private:
  float _idleDuration = 0;
};

// Of units that stay where they are.
class TowerSummonStateIdle2 final : public TowerSummonState {
 public:
  explicit TowerSummonStateIdle2(ActorTowerSummonBase& unit, std::string anim = "daiji")
      : TowerSummonState(unit, ETowerSummonState::Idle, ETowerSummonState::None, std::move(anim)) {}

 protected:
  void OnEnter(const SummonOrder& order) override;
};

// Along the roads, unless it flies.
class TowerSummonStateMove final : public TowerSummonState {
 public:
  explicit TowerSummonStateMove(ActorTowerSummonBase& unit)
      : TowerSummonState(unit, ETowerSummonState::Move, ETowerSummonState::Idle, "walk") {}

 protected:
  void OnEnter(const SummonOrder& order) override;
  void OnUpdate() override;

 private:
  std::vector<glm::vec2> _path;
  std::size_t _next = 0;
};

class TowerSummonStateAtk final : public TowerSummonState {
 public:
  explicit TowerSummonStateAtk(ActorTowerSummonBase& unit)
      : TowerSummonState(unit, ETowerSummonState::Atk, ETowerSummonState::Idle, "attack") {}

 protected:
  void OnEnter(const SummonOrder& order) override;
  void OnUpdate() override;
  void OnOut() override { _blow.CutShort(_unit); }

 private:
  Blow _blow;
};
