#pragma once
#include "battle/core/ActorBase.h"
#include "engine/Collider.h"

// An actor's range: a Collider in his template that knows who is in it and tells the battle of everybody who comes
// (EnterRange) and goes (EnterRangeOut). Who falls or leaves the battle inside is dropped without a word.
class RangeTrigger : public Touching {
 public:
  void SetActorType(std::vector<EActorType> types) { _actorTypes = std::move(types); }  // of whom it tells
  // In the order in which they came; some may be gone.
  const std::vector<Ref<ActorBase>>& Targets() const { return _targets; }

  void OnCreated() override { _mainActor = object->GetAbove<ActorBase>(); }
  void OnEnabled() override { _targets.clear(); }
  void OnTouch(Collider& own, Collider& other) override;
  void OnPart(Collider& own, Collider& other) override;

 protected:
  virtual bool CanHit(const ActorBase& actor) const;

 private:
  ActorBase* _mainActor = nullptr;
  std::vector<EActorType> _actorTypes{EActorType::Enemy};
  std::vector<Ref<ActorBase>> _targets;
};
