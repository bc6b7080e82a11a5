#pragma once
#include "battle/core/ActorBase.h"
#include "battle/core/ActorList.h"
#include "engine/Collider.h"

// An actor's range: a Collider in his template that knows who is in it and tells the battle of everybody whom the actor
// can hit from now on (EnterRange) and no longer can (EnterRangeOut). Who falls or leaves the battle inside is dropped
// without a word.
class RangeTrigger : public Touching {
 public:
  void SetActorType(std::vector<EActorType> types) { _actorTypes = std::move(types); }  // of whom it tells
  ActorList<ActorBase> Targets() const;  // whom he can hit, in the order in which they came

  void OnCreated() override { _mainActor = object->GetAbove<ActorBase>(); }
  void OnEnabled() override { _inside.clear(); }
  void OnFrame() override;
  void OnTouch(Collider& own, Collider& other) override;
  void OnPart(Collider& own, Collider& other) override;

 protected:
  virtual bool CanHit(const ActorBase& actor) const;

 private:
  ActorBase* _mainActor = nullptr;
  std::vector<EActorType> _actorTypes{EActorType::Enemy};
  struct Inside {
    Ref<ActorBase> actor;
    bool isTold = false;
  };
  double _nextCheck = 0;        // game time
  std::vector<Inside> _inside;  // also who cannot be hit for now
};
