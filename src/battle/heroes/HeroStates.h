#pragma once
#include "battle/core/Blow.h"
#include "battle/heroes/ActorHeroBase.h"

class HeroState : public StateBase<EHeroState, HeroOrder> {
 public:
  HeroState(ActorHeroBase& role, EHeroState self, std::string anim) : StateBase(self, EHeroState::Idle), _role(role) {
    SetAnimName(std::move(anim));
  }

 protected:
  void OnEnter(const HeroOrder&) override { _role.PlayAnim(AnimName(), true); }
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

// Strikes faster if he attacks faster.
class HeroStateAtk : public HeroState {
 public:
  explicit HeroStateAtk(ActorHeroBase& role, std::string anim = "attack")
      : HeroState(role, EHeroState::Atk, std::move(anim)) {}

 protected:
  void OnEnter(const HeroOrder& order) override;
  void OnUpdate() override;
  void OnOut() override { _blow.CutShort(_role); }

  Blow _blow;
};

// Goes on for as long as it is told. A kind of heroes that attacks like this has it in place of the one above.
class HeroStateAtkPalsy final : public HeroStateAtk {
 public:
  explicit HeroStateAtkPalsy(ActorHeroBase& role) : HeroStateAtk(role, "attack_start") {}

 protected:
  void OnEnter(const HeroOrder& order) override;
  void OnUpdate() override;
};

class HeroStateSkill final : public HeroState {
 public:
  explicit HeroStateSkill(ActorHeroBase& role) : HeroState(role, EHeroState::Skill, "") {}

 protected:
  void OnEnter(const HeroOrder& order) override;
  void OnUpdate() override;

 private:
  float _animTime = 0;
};
