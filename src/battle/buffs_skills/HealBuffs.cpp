#include "battle/buffs_skills/Pace.h"
#include "battle/core/classes.h"
#include "battle/enemies/CreateMonsterInfo.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "framework/DelayTimer.h"

namespace {
// A share of its actor's full health, and of what he lost.
void DoHeal(const BuffBase& buff) {
  ActorBase& actor = *buff.GetActor();
  const double full = actor.GetHpMax(), lost = full - actor.Hp();
  actor.AddHp(ShareOf(full, buff.GetAttr(EAttr::Heal, true, true)) +
                  ShareOf(lost, std::max(0.f, buff.GetAttr(EAttr::HealByLose, true, true))),
              "eff_heal");
}
}  // namespace

// Heals so many times a second, whatever its trigger.
class BuffHeal final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void OnAttrChange() override { _pace.Set(GetAttr(EAttr::AtkSpeed)); }
  void Update() override {
    if (_pace.IsTime()) DoHeal(*this);
  }

 private:
  Pace _pace;
};
EXPORT_BUFF(BuffHeal)

// Once it was triggered and as long as its actor is hurt, he lies down every CoolDown seconds, for Duration seconds or
// until he is well again.
class BuffHealInTime final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void OnAttrChange() override {
    _pace.Set(GetAttr(EAttr::AtkSpeed));
    _cdTime = GetAttr(EAttr::CoolDown);
  }
  void OnTrigger(DamageData*) override { _isTrigger = _isTrigger || GetActor()->HpPercent() < 1; }
  void Update() override {
    if (_inTime) {
      if (_pace.IsTime()) DoHeal(*this);
      _durationTime -= GameTime::Delta();
      if (_durationTime >= 0 && GetActor()->HpPercent() <= .99f) return;
      _inTime = false;
      _lying.End();
      HideEffect();
      _cdTime = GetAttr(EAttr::CoolDown);
    } else if (_isTrigger && _triggerTimes > 0) {
      _cdTime -= GameTime::Delta();
      if (_cdTime >= 0 || GetActor()->HpPercent() >= 1) return;
      _inTime = true;
      _durationTime = GetAttr(EAttr::Duration);
      _pace.Hurry();
      --_triggerTimes;
      GetActor()->Freeze(_lying);
      BuffBase::CreateEffect();
    }
  }
  void Release() override {
    _lying.End();
    BuffBase::Release();
  }

 protected:
  void CreateEffect() override {}  // only while he lies

 private:
  Pace _pace;
  float _cdTime = 0, _durationTime = 0;
  bool _isTrigger = false, _inTime = false;
  Life _lying;
};
EXPORT_BUFF(BuffHealInTime)

class BuffHealOnce final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData*) override {
    DelayTimer::Add(life, .1f, false, [this] {
      DoHeal(*this);
      End();
    });
  }
};
EXPORT_BUFF(BuffHealOnce)

// Whoever fell gets up again where he was: an enemy, or the unit of a tower that still stands. Only once: what gets up
// does not have this buff.
class BuffRevive final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData*) override {
    const ActorBase& actor = *GetActor();
    const auto* unit = dynamic_cast<const ActorTowerSummonBase*>(&actor);
    const int parent = unit && unit->Parent() ? unit->Parent()->InsID() : 0;
    if (actor.ActorType() != EActorType::Enemy && !parent) return;
    // The buff goes with the one who fell, so the battle waits in its place.
    DelayTimer::Add(BattleManager::Actors().life, .2f, false,
                    [=, id = ID(), kind = actor.CfgID(), pos = actor.WorldPos(),
                     hp = ShareOf(actor.GetHpMax(), GetAttr(EAttr::Heal))] {
                      const int again = parent ? BattleManager::CreateSummon(kind, parent, pos, hp > 0 ? hp : -1)
                                               : BattleManager::CreateEnemy(kind, pos, {.ID = kind, .InitHp = hp});
                      if (ActorBase* revived = BattleManager::GetActor(again)) revived->RemoveBuff(id);
                    });
  }
};
EXPORT_BUFF(BuffRevive)
