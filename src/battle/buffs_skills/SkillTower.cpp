#include "battle/buffs_skills/SkillTower.h"

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "battle/field/BattleActors.h"
#include "engine/Time.h"

void SkillTower::Init(ActorBase& actor) {
  SkillBase::Init(actor);
  _cdTime = 0;
}

void SkillTower::OnAttrChange() {
  SkillBase::OnAttrChange();
  _cdMax = std::max(_cdMax, 1 / GetAttr(EAttr::AtkSpeed, true, true));
}

void SkillTower::DoSkill() {
  std::optional<DamageData> hit = CreateDamage();
  if (hit && Cast(*hit)) SkillBase::DoSkill();
}
EXPORT_SKILL(SkillTower)

// At its own pace, whether somebody is there or not.
class SkillTowerNoTarget final : public SkillTower {
 public:
  using SkillTower::SkillTower;
  void OnAttrChange() override {
    _cdMax = GetAttr(EAttr::CoolDown, true, true);
    if (_cdMax < .001f) _cdMax = std::max(_cdMax, 1 / GetAttr(EAttr::AtkSpeed, true, true));
    _cdTime = _cdMax;
  }
  std::optional<DamageData> CreateDamage() override {
    DamageData hit = NewDamage();
    hit.Continue = 0;
    hit.Damage = std::max(1.f, _actor->GetDamage() * static_cast<float>(Cfg().Ratio) * .01f);
    RollCritical(hit);
    BattleEvent::DispatchEvent<EBattleEvent::OnCreateDamage>(hit);
    return hit;
  }
};
EXPORT_SKILL(SkillTowerNoTarget)

// And a bullet for everybody who comes into range.
class SkillTowerTrigger final : public SkillTower {
 public:
  using SkillTower::SkillTower;
  void Init(ActorBase& actor) override {
    SkillTower::Init(actor);
    BattleEvent::AddEvent<EBattleEvent::EnterRange>(life, [this](int owner, int enemy) {
      if (owner == _actor->InsID() && _actor->CanDoSkill()) ShootAt(enemy);
    });
  }

 private:
  void ShootAt(int enemy) {
    const ActorBase* target = BattleManager::GetActor(enemy);
    if (!target) return;
    DamageData hit = CreateNoTargetDamage();
    hit.TargetID = enemy;
    hit.Pos = target->WorldPos();
    BattleManager::AddBullet(hit.BulletID, _actor->ShootPos(), target->BodyPos() - _actor->ShootPos(), hit);
  }
};
EXPORT_SKILL(SkillTowerTrigger)
