#pragma once
#include "battle/heroes/ActorHeroBase.h"

class HeroState : public StateBase<EHeroState, const DamageData*> {
 public:
  HeroState(ActorHeroBase& role, EHeroState self, std::string anim) : StateBase(self, EHeroState::Idle), _role(role) {
    SetAnimName(std::move(anim));
  }

 protected:
  void OnEnter(const DamageData* const&) override { _role.PlayAnim(AnimName(), true); }
  ActorHeroBase& _role;
};

class HeroStateIdle final : public HeroState {
 public:
  explicit HeroStateIdle(ActorHeroBase& role) : HeroState(role, EHeroState::Idle, "daiji") {}

 protected:
  void OnUpdate() override { _role.StepAside(); }
};

class HeroStateMove final : public HeroState {
 public:
  explicit HeroStateMove(ActorHeroBase& role) : HeroState(role, EHeroState::Move, "walk") {}

 protected:
  void OnUpdate() override { _role.Walk(); }
};

// Strikes at its skill's moment, faster if he attacks faster. A blow that is cut short still lands.
class HeroStateAtk final : public HeroState {
 public:
  explicit HeroStateAtk(ActorHeroBase& role) : HeroState(role, EHeroState::Atk, "attack") {}

 protected:
  void OnEnter(const DamageData* const& hit) override;
  void OnUpdate() override;
  void OnOut() override;

 private:
  void Strike();
  DamageData _damage;
  bool _owes = false;
  float _animTime = 0, _atkTime = 0;  // seconds left
};
