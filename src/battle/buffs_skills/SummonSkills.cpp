#include "battle/buffs_skills/SkillTower.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/classes.h"
#include "battle/towers/ActorTowerSummonBase.h"

// ---- of the units

// A unit gets ready and strikes while it stands, never faster than its own attack speed.
class SkillTowerSummon : public SkillTower {
 public:
  using SkillTower::SkillTower;
  void OnAttrChange() override {
    SkillBase::OnAttrChange();
    _cdMax = std::max(_cdMax, 1 / _actor->GetAttr(EAttr::AtkSpeed));
  }
  void Update() override {
    if (static_cast<ActorTowerSummonBase*>(_actor)->SummonState() == ETowerSummonState::Idle) SkillTower::Update();
  }
};
EXPORT_SKILL(SkillTowerSummon)

class SkillTowerSummonNoTarget final : public SkillTowerSummon {
 public:
  using SkillTowerSummon::SkillTowerSummon;
  std::optional<DamageData> CreateDamage() override {
    DamageData hit = CreateNoTargetDamage();
    RollCritical(hit);
    return hit;
  }
};
EXPORT_SKILL(SkillTowerSummonNoTarget)

// ---- of the towers that send them out

// The hit says which unit (BulletID) and how many (SummonNumber).
class SkillTowerSummoner : public SkillTower {
 public:
  using SkillTower::SkillTower;
  void Init(ActorBase& actor) override {
    SkillTower::Init(actor);
    _cdTime = .1f;
  }
  void OnAttrChange() override { SkillBase::OnAttrChange(); }
  std::optional<DamageData> CreateDamage() override {
    if (_actor->IsNeedTarget() && !_actor->GetTarget()) return std::nullopt;
    return CreateNoTargetDamage();
  }
  DamageData CreateNoTargetDamage() override {
    DamageData hit = NewDamage();
    if (const int units = GetAttrInt(EAttr::SummonNumber, true, true); units > 0)
      hit.Attr->AddAttr(EAttr::SummonNumber, units, EAttrFrom::Buff);
    BattleEvent::DispatchEvent<EBattleEvent::OnCreateDamage>(hit);
    return hit;
  }
};
EXPORT_SKILL(SkillTowerSummoner)

// Other units as the tower learns: one of those in Args for its Stage. From the second stage on it is a single one.
class SkillTowerWS final : public SkillTowerSummoner {
 public:
  using SkillTowerSummoner::SkillTowerSummoner;
  std::optional<DamageData> CreateDamage() override {
    std::optional<DamageData> hit = SkillTowerSummoner::CreateDamage();
    const int stage = _actor->GetAttrInt(EAttr::Stage);
    if (!hit || stage < 0 || stage >= static_cast<int>(Cfg().Args.size())) return hit;
    if (const int unit = Cfg().Args[static_cast<std::size_t>(stage)]; unit > 0) hit->BulletID = unit;
    if (stage > 0) hit->Attr->SetAttr(EAttr::SummonNumber, 1, EAttrFrom::Buff);
    return hit;
  }
};
EXPORT_SKILL(SkillTowerWS)
