#include "battle/buffs_skills/SkillTower.h"

#include "battle/buffs_skills/classes.h"
#include "battle/core/BattleEvents.h"
#include "engine/Time.h"

void SkillTower::Init(ActorBase& actor) {
  SkillBase::Init(actor);
  _cdTime = 0;
}

void SkillTower::OnAttrChange() {
  SkillBase::OnAttrChange();
  _cdMax = std::max(_cdMax, 1 / GetAttr(EAttr::AtkSpeed, true, true));
}

void SkillTower::Update() {
  _cdTime -= GameTime::Delta();
  if (_cdTime < 0 && _actor->GetTarget()) DoSkill();
}

void SkillTower::DoSkill() {
  std::optional<DamageData> hit = CreateDamage();
  if (!hit) return;
  BattleEvent::DispatchEvent<EBattleEvent::SkillStart>(*hit);
  if (hit->Interrupted) return;
  _actor->Attack(*hit);
  BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(*hit);
  SkillBase::DoSkill();
}

EXPORT_SKILL(SkillTower)
