#include "battle/buffs_skills/classes.h"
#include "battle/core/BattleManager.h"

// Buffs that change a hit on its way. Without a hit they do nothing.

// More damage: so much, a share of the building's attack, and of the target's full health.
class BuffDamageAdd final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void OnTrigger(DamageData* hit) override {
    if (!hit) return;
    BuffBase::OnTrigger(hit);
    hit->Damage += GetAttr(EAttr::Atk);
    if (GetActor()->ActorType() == EActorType::Building)
      hit->Damage += std::max(0.f, GetAttr(EAttr::AtkBonus)) * GetActor()->GetDamage();
    if (const ActorBase* target = BattleManager::GetActor(hit->TargetID))
      hit->Damage += target->GetHpMax() * std::max(0.f, GetAttr(EAttr::DamageByMaxHp));
  }
};
EXPORT_BUFF(BuffDamageAdd)
