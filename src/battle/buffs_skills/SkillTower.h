#pragma once
#include "battle/core/SkillBase.h"

// How towers shoot: as soon as it is ready and the tower aims at somebody.
class SkillTower : public SkillBase {
 public:
  using SkillBase::SkillBase;
  void Init(ActorBase& actor) override;
  void OnAttrChange() override;  // never faster than the attack speed of skill and tower
  void Update() override { CountDown(); }
  void DoSkill() override;
};
