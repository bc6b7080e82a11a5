#pragma once
#include "battle/core/ActorList.h"
#include "battle/core/DamageData.h"
#include "engine/Collider.h"

class ActorEnemyBase;

// A place on the board that hurts: whoever enters it at once, and all inside at every tick, until its time is over. The
// hit says how large it is (Radius), how long it lasts (Duration) and how often it ticks (AtkSpeed).
class AreaBase : public Touching {
 public:
  void Show(glm::vec2 pos, const DamageData& hit);
  virtual void Hide();
  ActorEnemyBase* GetActor(int insID) const;  // who is inside
  void RemoveActor(int insID);                // no longer hurt until he comes in anew

  void OnFrame() override;
  void OnTouch(Collider& own, Collider& other) final;
  void OnPart(Collider& own, Collider& other) final;

 protected:
  virtual void DoDamage();  // a tick
  virtual void OnActorEnter(ActorEnemyBase& enemy);
  virtual void OnActorExit(ActorEnemyBase&) {}

  DamageData _damage;
  std::vector<Ref<ActorEnemyBase>> _inside;  // in the order in which they came
  float _duration = 0;                       // seconds left; 0: no end and no ticks

 private:
  float _interval = 0, _time = 0;
};
