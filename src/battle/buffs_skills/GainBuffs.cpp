#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/classes.h"
#include "battle/run/BattleData.h"
#include "engine/Time.h"

// Buffs that turn what happens into gains, wherever their actor is.

class BuffAddCoin final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData*) override {
    BattleManager::DropReward(RunProp::PENNIES, GetAttrInt(EAttr::Coin),
                              BattleRoot::WorldPosToScreen(GetActor()->WorldPos()), 10, Cfg().IsDisposable);
  }
};
EXPORT_BUFF(BuffAddCoin)

// Drops the props of its row, each with its number: again and again, or once if it has no CoolDown.
class BuffAddProp final : public BuffBase {
 public:
  explicit BuffAddProp(int id) : BuffBase(id), _cd(GetAttr(EAttr::CoolDown)) {}
  void Work(DamageData*) override {
    if (_cd <= 0) Drop();
  }
  void Update() override {
    if (_cd <= 0) return;
    _time += GameTime::Delta();
    if (_time <= _cd) return;
    _time = 0;
    Drop();
  }

 private:
  void Drop() const {
    const std::vector<int>& props = Cfg().Args;
    if (props.size() % 2 != 0) return;
    for (std::size_t i = 0; i < props.size(); i += 2)
      BattleManager::DropReward(props[i], props[i + 1], BattleRoot::WorldPosToScreen(GetActor()->ShootPos()), 1,
                                Cfg().IsDisposable);
  }

  const float _cd;
  float _time = 0;
};
EXPORT_BUFF(BuffAddProp)

// Heals, and what is too much becomes a shield. Args: the shield's limit and the heal, both ten-thousandths of full
// health.
class BuffAddHpShield final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData* hit) override {
    if ((hit && hit->Damage + hit->DamageExtra <= 0) || Cfg().Args.size() < 2) return;
    ActorBase& actor = *GetActor();
    const double full = actor.GetHpMax(), heal = full * Cfg().Args[1] / 10000;
    const double healed = std::min(full - actor.Hp(), heal);
    actor.AddHp(healed, "eff_heal");
    actor.AddShield(std::min(full * Cfg().Args[0] / 10000 - actor.Shield(), heal - healed));
  }
};
EXPORT_BUFF(BuffAddHpShield)
