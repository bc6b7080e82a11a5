#include "battle/core/BuffDuration.h"
#include "battle/core/classes.h"
#include "engine/Time.h"

EXPORT_BUFF(BuffSpeed)

// Every CoolDown seconds it goes on guard for Duration seconds: another speed, and the hits that trigger it hurt less.
class BuffSlowDefense final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Init(ActorBase& actor) override {
    BuffBase::Init(actor);
    _time = GetAttr(EAttr::CoolDown);
  }
  void Update() override {
    _time -= GameTime::Delta();
    if (_time >= 0) return;
    if (_inTime)
      DisEffect();
    else if (_triggerTimes > 0)
      OnEffect();
  }
  void OnTrigger(DamageData* hit) override {
    if (hit && _inTime) hit->Raise(GetAttr(EAttr::AtkBonus));
  }
  void Release() override {
    _guard.End();
    BuffBase::Release();
  }

 protected:
  void CreateEffect() override {}

 private:
  void OnEffect() {
    _inTime = true;
    _time = GetAttr(EAttr::Duration);
    GetActor()->AddAnimSpeed(_guard, GetAttr(EAttr::SpeedBonus));
    BuffBase::CreateEffect();
  }
  void DisEffect() {
    _inTime = false;
    _time = GetAttr(EAttr::CoolDown);
    _guard.End();
    HideEffect();
    if (--_triggerTimes < 1) End();  // not before: without one left no hit would find it on guard
  }

  float _time = 0;
  bool _inTime = false;
  Life _guard;
};
EXPORT_BUFF(BuffSlowDefense)

class BuffStopMove final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  float Lasts() const override { return GetAttr(EAttr::StopMoveDuration); }
  void Work(DamageData*) override { GetActor()->StopMove(life); }
};
EXPORT_BUFF(BuffStopMove)

// A blow of a share of its actor's full health, and who survives it is dizzy.
class BuffHurtAndGiddy final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData*) override {
    ActorBase& actor = *GetActor();
    actor.OnHurt({.Damage = ShareOf(actor.GetHpMax(), GetAttr(EAttr::DamageByMaxHp))});
    if (!IsOver() && actor.IsAlive()) actor.Giddy(GetAttr(EAttr::GiddyDuration));
  }

 protected:
  void CreateEffect() override {}
};
EXPORT_BUFF(BuffHurtAndGiddy)
