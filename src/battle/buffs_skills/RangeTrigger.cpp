#include "battle/buffs_skills/RangeTrigger.h"

#include "battle/core/BattleEvents.h"
#include "battle/enemies/ActorEnemyBase.h"

bool RangeTrigger::CanHit(const ActorBase& actor) const {
  if (std::count(_actorTypes.begin(), _actorTypes.end(), actor.ActorType()) == 0 || actor.Hp() <= 0) return false;
  const auto* enemy = dynamic_cast<const ActorEnemyBase*>(&actor);
  return !enemy || enemy->CanHit(_mainActor->TargetTypes());
}

void RangeTrigger::OnTouch(Collider&, Collider& other) {
  auto* actor = other.object->GetAbove<ActorBase>();
  if (!actor || !CanHit(*actor)) return;
  std::erase_if(_targets, [](const Ref<ActorBase>& target) { return !target; });
  if (std::count(_targets.begin(), _targets.end(), Ref(actor)) == 0) _targets.push_back(actor);
  BattleEvent::DispatchEvent<EBattleEvent::EnterRange>(_mainActor->InsID(), actor->InsID());
}

void RangeTrigger::OnPart(Collider&, Collider& other) {
  auto* actor = other.object->GetAbove<ActorBase>();
  if (actor && actor->IsShown() && std::erase(_targets, Ref(actor)) > 0)
    BattleEvent::DispatchEvent<EBattleEvent::EnterRangeOut>(_mainActor->InsID(), actor->InsID());
}

EXPORT_CLASS(RangeTrigger)
