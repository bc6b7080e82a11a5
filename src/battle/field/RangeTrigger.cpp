#include "battle/field/RangeTrigger.h"

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "engine/Time.h"

bool RangeTrigger::CanHit(const ActorBase& actor) const {
  if (std::count(_actorTypes.begin(), _actorTypes.end(), actor.ActorType()) == 0 || actor.Hp() <= 0) return false;
  return actor.ActorType() != EActorType::Enemy ||
         static_cast<const ActorEnemyBase&>(actor).CanHit(_mainActor->TargetTypes());
}

void RangeTrigger::OnFrame() {
  if (!BattleManager::InFight()) return;
  // Whom it told of it looks at again five times a second.
  constexpr double INTERVAL = .2;
  const bool isTime = GameTime::Now() >= _nextCheck;
  if (isTime) {
    _nextCheck = GameTime::Now() + INTERVAL;
    std::erase_if(_inside, [](const Inside& one) { return !one.actor || one.actor->Hp() <= 0; });
  }
  for (std::size_t i = 0; i < _inside.size(); ++i) {  // whoever hears of it may change the list
    if (_inside[i].isTold && !isTime) continue;
    const Ref<ActorBase> actor = _inside[i].actor;
    const bool canHit = actor && CanHit(*actor.Get());
    if (std::exchange(_inside[i].isTold, canHit) == canHit || !actor) continue;
    if (canHit)
      BattleEvent::DispatchEvent<EBattleEvent::EnterRange>(_mainActor->InsID(), actor->InsID());
    else
      BattleEvent::DispatchEvent<EBattleEvent::EnterRangeOut>(_mainActor->InsID(), actor->InsID());
  }
}

ActorList<ActorBase> RangeTrigger::Targets() const {
  ActorList<ActorBase> targets;
  for (const Inside& one : _inside)
    if (one.actor && CanHit(*one.actor.Get())) targets.Add(*one.actor.Get());
  return targets;
}

void RangeTrigger::OnTouch(Collider&, Collider& other) {
  auto* actor = other.object->GetAbove<ActorBase>();
  const auto* enemy = dynamic_cast<const ActorEnemyBase*>(actor);
  if (enemy && enemy->IsPiece()) return;
  const auto isIt = [&](const Inside& one) { return one.actor.Get() == actor; };
  if (actor && std::none_of(_inside.begin(), _inside.end(), isIt)) _inside.push_back({actor});
}

void RangeTrigger::OnPart(Collider&, Collider& other) {
  auto* actor = other.object->GetAbove<ActorBase>();
  const auto found =
      std::find_if(_inside.begin(), _inside.end(), [&](const Inside& one) { return one.actor.Get() == actor; });
  if (!actor || found == _inside.end()) return;
  const bool wasTold = found->isTold;
  _inside.erase(found);
  if (wasTold && actor->IsShown())
    BattleEvent::DispatchEvent<EBattleEvent::EnterRangeOut>(_mainActor->InsID(), actor->InsID());
}

EXPORT_CLASS(RangeTrigger)
