#include "battle/buffs_skills/Pace.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "engine/Time.h"

// Buffs that change a hit on its way. Without a hit they do nothing and count nothing.
namespace {
// A share of the target's full health, at most so much if the row says so.
double ShareOfHealth(const BuffBase& buff, const ActorBase& target) {
  const double share = ShareOf(target.GetHpMax(), buff.GetAttr(EAttr::DamageByMaxHp));
  return buff.Cfg().Args.empty() ? share : std::min<double>(share, buff.Cfg().Args[0]);
}

// Some are only for hits of certain skills.
bool IsForSkill(const BuffCfg& row, int skill) {
  return row.TargetType != EBuffTargetType::Skill || std::count(row.TargetIDs.begin(), row.TargetIDs.end(), skill) > 0;
}
}  // namespace

// ---- how much it hurts

// A share more or less; it lasts for its Duration from the start.
class BuffDamage final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  void Init(ActorBase& actor) override {
    BuffBase::Init(actor);
    LastFor(GetAttr(EAttr::Duration));
  }
  void Change(DamageData& hit) override { hit.Raise(GetAttr(EAttr::AtkBonus)); }
};
EXPORT_BUFF(BuffDamage)

// More and more, as long as its actor keeps hitting.
class BuffDamageAccInTime final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  void Init(ActorBase& actor) override {
    BuffBase::Init(actor);
    _accAtkBonusMax = GetAttr(EAttr::AtkBonus);
  }
  void Update() override {
    if (GameTime::Now() > _lastHitTime + IDLE_TIME) {
      _accAtkBonus = 0;
    } else if (_accAtkBonus < _accAtkBonusMax) {
      _accTime += GameTime::Delta();
      if (_accTime <= ACC_INTERVAL) return;
      _accTime = 0;
      _accAtkBonus = std::min(_accAtkBonus + ATK_ADD, _accAtkBonusMax);
    }
  }
  void Change(DamageData& hit) override {
    _lastHitTime = GameTime::Now();
    hit.Raise(_accAtkBonus);
  }

 private:
  static constexpr float ATK_ADD = .01f, ACC_INTERVAL = 1;  // so much in so many seconds
  static constexpr double IDLE_TIME = 2;                    // without a hit it is gone
  double _lastHitTime = 0;
  float _accAtkBonus = 0, _accAtkBonusMax = 0, _accTime = 0;
};
EXPORT_BUFF(BuffDamageAccInTime)

// A share more for its Duration, then a pause of its CoolDown, and again. Its effect is seen while it helps.
class BuffDamageInTime final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  void Init(ActorBase& actor) override {
    BuffBase::Init(actor);
    _cd = GetAttr(EAttr::CoolDown);
    _time = _duration = GetAttr(EAttr::Duration);
  }
  void Update() override {
    _time -= GameTime::Delta();
    if (_time >= 0) return;
    _inTime = !_inTime;
    _time = _inTime ? _duration : _cd;
    if (_inTime)
      CreateEffect();
    else
      HideEffect();
  }
  bool IsReady(const DamageData* hit) const override { return hit && _inTime; }
  void Change(DamageData& hit) override { hit.Raise(std::max(0.f, GetAttr(EAttr::AtkBonus))); }

 private:
  float _cd = 0, _duration = 0, _time = 0;
  bool _inTime = true;
};
EXPORT_BUFF(BuffDamageInTime)

// So much more, a share of the building's attack, and of the target's full health.
class BuffDamageAdd final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  void Change(DamageData& hit) override {
    hit.Damage += GetAttr(EAttr::Atk);
    if (GetActor()->ActorType() == EActorType::Building)
      hit.Damage += ShareOf(GetActor()->GetDamage(), std::max(0.f, GetAttr(EAttr::AtkBonus)));
    if (const ActorBase* target = BattleManager::GetActor(hit.TargetID))
      hit.Damage += ShareOf(target->GetHpMax(), std::max(0.f, GetAttr(EAttr::DamageByMaxHp)));
  }
};
EXPORT_BUFF(BuffDamageAdd)

// A second hit by itself, for a share of the target's full health. Its effect is seen where that lands.
class BuffDamageAdditional final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  void Change(DamageData& hit) override {
    ActorBase* target = BattleManager::GetActor(hit.TargetID);
    if (!target || !target->IsAlive()) return;
    DamageData second = hit;
    second.SetCritical(0);
    second.Damage = ShareOfHealth(*this, *target);
    target->OnHurt(std::move(second), Cfg().Effect);
  }

 protected:
  void CreateEffect() override {}
};
EXPORT_BUFF(BuffDamageAdditional)

// Something extra with the same hit: a share of it, and of the target's full health.
class BuffDamageExtra final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  void Change(DamageData& hit) override {
    if (const float share = GetAttr(EAttr::SplashDamage); share > 0) hit.DamageExtra = ShareOf(hit.Damage, share);
    const ActorBase* target = BattleManager::GetActor(hit.TargetID);
    if (!target) return;
    const double extra = ShareOfHealth(*this, *target);
    hit.DamageExtra += extra;
    Log::Info("BuffDamageExtra, {0} do extra percent damage: {1} to {2}", GetActor()->InsID(), extra, target->InsID());
  }
};
EXPORT_BUFF(BuffDamageExtra)

// Against certain kinds of enemies each hit is a whole number, rounded up.
class BuffDamageByEnemyType final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  void Change(DamageData& hit) override {
    const auto* enemy = dynamic_cast<const ActorEnemyBase*>(BattleManager::GetActor(hit.TargetID));
    if (!enemy || Cfg().TargetType != EBuffTargetType::EnemyType) return;
    if (std::count(Cfg().TargetIDs.begin(), Cfg().TargetIDs.end(), static_cast<int>(enemy->Cfg().Type)) == 0) return;
    hit.Damage = std::max(0., std::ceil(hit.Damage));
  }
};
EXPORT_BUFF(BuffDamageByEnemyType)

// ---- what it is

// A share more, another bullet, and whatever else bullets and areas read from a hit.
class BuffDamageData final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  bool IsReady(const DamageData* hit) const override { return hit && IsForSkill(Cfg(), hit->SkillID); }
  void Change(DamageData& hit) override {
    hit.Raise(std::max(0.f, GetAttr(EAttr::AtkBonus)));
    if (const int bullet = GetAttrInt(EAttr::ChangeBullet); bullet > 0) hit.BulletID = bullet;
    for (const AttributeData& data : Attr().ListAttr())
      if (data.Type != EAttr::ChangeBullet && data.Type != EAttr::AtkBonus) hit.Attr->Add(data);
  }
};
EXPORT_BUFF(BuffDamageData)

// Another bullet, and other values in place of those that the hit has.
class BuffDamageDataReplace final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  bool IsReady(const DamageData* hit) const override { return hit && IsForSkill(Cfg(), hit->SkillID); }
  void Change(DamageData& hit) override {
    if (const int bullet = GetAttrInt(EAttr::ChangeBullet); bullet > 0) hit.BulletID = bullet;
    for (const AttributeData& data : Attr().ListAttr()) {
      if (hit.Attr->GetAttrInt(data.Type) == 0) continue;
      hit.Attr->Remove(data.Type);
      hit.Attr->Add(data);
    }
  }
};
EXPORT_BUFF(BuffDamageDataReplace)

// It misses; then a pause, which goes on while the game stands still.
class BuffDodge final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  bool IsReady(const DamageData* hit) const override { return hit && WholeSeconds() >= _coldTime; }
  void Change(DamageData& hit) override {
    hit.Damage = 0;
    hit.DamageType = EDamageType::Miss;
    _coldTime = WholeSeconds() + GetAttr(EAttr::CoolDown);
  }

 private:
  double _coldTime = 0;
};
EXPORT_BUFF(BuffDodge)
