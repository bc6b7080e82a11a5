#include "battle/core/BattleManager.h"
#include "battle/core/BuffDuration.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "engine/Random.h"
#include "engine/Time.h"

// Buffs that decide what becomes of a hit, or of another buff.

// Nothing hurts, for its Duration from the start.
class BuffInvincible final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Init(ActorBase& actor) override {
    BuffBase::Init(actor);
    LastFor(GetAttr(EAttr::Duration));
  }
  void Work(DamageData* hit) override {
    if (!hit) return;
    hit->DamageType = EDamageType::Void;
    hit->Damage = hit->DamageExtra = 0;
  }
};
EXPORT_BUFF(BuffInvincible)

// Sends home at once. Args: the highest quality of enemy that it works on, and a pause in milliseconds.
class BuffSecKill final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  void Init(ActorBase& actor) override {
    BuffBase::Init(actor);
    LastFor(GetAttr(EAttr::Duration));
  }
  void Update() override { _remainingCd = std::max(0.f, _remainingCd - GameTime::Delta()); }
  bool IsReady(const DamageData* hit) const override { return hit && _remainingCd <= 0; }
  void Change(DamageData& hit) override {
    const std::vector<int>& args = Cfg().Args;
    const ActorBase* target = BattleManager::GetActor(hit.TargetID);
    if (!target) return;
    const auto highest = args.empty() ? EEnemyQuality::Normal : static_cast<EEnemyQuality>(args[0]);
    if (const auto* enemy = dynamic_cast<const ActorEnemyBase*>(target); enemy && enemy->EnemyQuality() > highest)
      return;
    hit.DamageType = EDamageType::SecKill;
    hit.Damage = target->GetHpMax() * 3;
    if (args.size() > 1) _remainingCd = static_cast<float>(args[1]) * .001f;
  }

 private:
  float _remainingCd = 0;
};
EXPORT_BUFF(BuffSecKill)

// TargetIDs: the kinds of effect it refuses, -1 for all.
bool BuffIgnoreControl::CheckIgnoreBuff(const BuffCfg& buff) {
  const std::vector<int>& kinds = Cfg().TargetIDs;
  const bool isAny = !kinds.empty() && kinds[0] == -1 && buff.EffectType != EBuffEffectType::None;
  if (!isAny && std::count(kinds.begin(), kinds.end(), static_cast<int>(buff.EffectType)) == 0) return false;
  return GetAttr(EAttr::IgnoreControl) * 10000 > static_cast<float>(Random::Rules().Int(0, 10000));
}
EXPORT_BUFF(BuffIgnoreControl)
