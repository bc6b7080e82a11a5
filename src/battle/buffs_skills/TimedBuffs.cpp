#include "battle/buffs_skills/Pace.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BuffDuration.h"
#include "battle/core/classes.h"
#include "battle/field/BattleActors.h"
#include "framework/TimeHelper.h"

EXPORT_BUFF(BuffDuration)

// Lends its numbers to its actor.
class BuffDurationAddAttr : public BuffDuration {
 public:
  using BuffDuration::BuffDuration;
  void Work(DamageData*) override {
    // Marked as its own: others may lend what the same card gave them.
    Attribute lent;
    for (const AttributeData& data : Attr().ListAttr())
      if (data.Type != EAttr::Duration)  // its own affair: units of the actor would last longer, too
        lent.AddAttr(data.Type, data.IValue, EAttrFrom::Buff, ID());
    _lent.Add(lent);
    GetActor()->AddAttr(lent);
  }
  void Release() override {
    GetActor()->RemoveAttr(_lent);
    BuffDuration::Release();
  }

 private:
  Attribute _lent;
};
EXPORT_BUFF(BuffDurationAddAttr)

// The same for a boost that the player switched on, which knows how long. Once more it only lasts longer. It ends by
// his clock, however fast he plays.
class BuffLimitGain final : public BuffDurationAddAttr {
 public:
  using BuffDurationAddAttr::BuffDurationAddAttr;
  void AddLayer(DamageData* hit, float seconds) override {
    if (Layer() == 0) BuffDurationAddAttr::AddLayer(hit, seconds);
    _end = seconds > 0 ? TimeHelper::GetTimeStamp() + seconds : 0;
  }
  void Update() override {
    if (_end > 0 && TimeHelper::GetTimeStamp() >= _end) End();
  }

 private:
  double _end = 0;  // 0: until somebody takes it away
};
EXPORT_BUFF(BuffLimitGain)

// ---- the hit that began it comes again and again, each time as a hit of its own. Without one nothing hurts.

class BuffBleed : public BuffDuration {
 public:
  using BuffDuration::BuffDuration;
  void Work(DamageData* hit) override {
    if (!hit) return;
    Take(*hit);
    _pace.Set(GetAttr(EAttr::AtkSpeed));
  }
  // The fiercer of two goes on. What leaves it with each hit does so with its own as well, and it would never end.
  void AddAgain(const DamageData* hit) override {
    if (_isHurting) return;
    if (hit && _hit && TickDamage(*hit) >= _hit->Damage) Take(*hit);
    BuffDuration::AddAgain(hit);
  }
  void Update() override {
    if (!_hit || !_pace.IsTime()) return;
    _isHurting = true;
    GetActor()->OnHurt(*_hit);
    _isHurting = false;
  }

 protected:
  virtual double TickDamage(const DamageData&) const { return GetAttr(EAttr::LongDamage); }

 private:
  void Take(const DamageData& hit) {
    _hit = hit;
    _hit->SetCritical(0);
    _hit->DamageExtra = 0;  // whatever adds that does so each time
    _hit->Damage = TickDamage(hit);
  }

  std::optional<DamageData> _hit;
  bool _isHurting = false;
  Pace _pace;
};
EXPORT_BUFF(BuffBleed)

// Hurts by what its attacker's fire can do.
class BuffBurn final : public BuffBleed {
 public:
  using BuffBleed::BuffBleed;

 protected:
  double TickDamage(const DamageData& hit) const override {
    const ActorBase* attacker = BattleManager::GetActor(hit.AttackID);
    if (!attacker) return hit.Damage;
    const double fire = attacker->GetAttr(EAttr::LongDamage);
    return (fire > 0 ? fire : hit.Damage) + std::max(0.f, GetAttr(EAttr::LongDamage));
  }
};
EXPORT_BUFF(BuffBurn)
