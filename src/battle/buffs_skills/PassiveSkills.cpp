#include <limits>

#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "battle/run/BattleData.h"
#include "battle/towers/ActorTower.h"
#include "engine/ObjectPool.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"

// Skills that give attributes and buffs in place of blows.

// Lends all that its tower has to the towers around, as far as its CircleRange, while the fight goes on.
class SkillTowerAroundBuff final : public SkillBase {
 public:
  using SkillBase::SkillBase;
  void Init(ActorBase& actor) override {
    SkillBase::Init(actor);
    const auto check = [this] { Lend(FindAround()); };
    GlobalEvent::AddEvent<EGameEvent::BattleState>(life, check);
    GlobalEvent::AddEvent<EGameEvent::BattleWaveStart>(life, check);
    GlobalEvent::AddEvent<EGameEvent::BattleGridStateChange>(life, check);  // the player may move them in a fight
  }
  void OnAttrChange() override {
    Lend({});
    // Marked as its own, so that exactly this is taken back.
    _lent.Clear();
    for (const AttributeData& data : _actor->Attr().ListAttr())
      if (data.Type != EAttr::CircleRange) _lent.AddAttr(data.Type, data.IValue, EAttrFrom::Buff, _actor->InsID());
    Lend(FindAround());
  }
  void Release() override {
    Lend({});
    SkillBase::Release();
  }

 private:
  static constexpr int BEACON = 15;  // none lends to another: they would never come to an end
  struct Borrower {
    Ref<ActorTower> tower;
    Ref<Object> spark;
  };

  std::vector<Ref<ActorTower>> FindAround() const {
    std::vector<Ref<ActorTower>> around;
    const EBattleState state = BattleManager::State();
    const auto* tower = dynamic_cast<const ActorTower*>(_actor);
    if (!tower || !tower->InBattle() || (state != EBattleState::Battle && state != EBattleState::RandBuff))
      return around;
    const int radius = tower->GetAttrInt(EAttr::CircleRange);
    for (int own : tower->Place().cells)
      for (int cell : GetAroundIndex(own, radius)) {
        ActorTower* other = BattleManager::Buildings().GetTower(cell);
        if (other && other->TowerID() != BEACON && std::count(around.begin(), around.end(), Ref(other)) == 0)
          around.emplace_back(other);
      }
    return around;
  }

  // To these alone. Who had it already hears nothing: a change makes towers begin anew what they gather for.
  void Lend(const std::vector<Ref<ActorTower>>& around) {
    std::vector<Borrower> before = std::exchange(_borrowers, {});
    for (const Ref<ActorTower>& tower : around) {
      const auto old =
          std::find_if(before.begin(), before.end(), [&](const Borrower& one) { return one.tower == tower; });
      const bool isNew = old == before.end();
      _borrowers.push_back(isNew ? Borrower{tower, ObjectPool::Get("eff_zy", tower->object)} : *old);
      if (isNew)
        tower->AddAttr(_lent);
      else
        before.erase(old);
    }
    for (const Borrower& one : before) {
      if (one.tower) one.tower->RemoveAttr(_lent);
      ObjectPool::Release(one.spark.Get());
    }
  }

  Attribute _lent;
  std::vector<Borrower> _borrowers;
};
EXPORT_SKILL(SkillTowerAroundBuff)

// Its numbers are its owner's from now on.
class SkillAddAttr final : public SkillBase {
 public:
  using SkillBase::SkillBase;
  void Init(ActorBase& actor) override {
    SkillBase::Init(actor);
    actor.AddAttr(Attr());
  }
};
EXPORT_SKILL(SkillAddAttr)

// Gives its buffs to its owner or his target every CoolDown seconds; without a CoolDown once, at the start.
class SkillAddBuff final : public SkillBase {
 public:
  using SkillBase::SkillBase;
  void Init(ActorBase& actor) override {
    SkillBase::Init(actor);
    if (_cdMax == NEVER) DoSkill();
  }
  void OnAttrChange() override {
    SkillBase::OnAttrChange();
    if (GetAttr(EAttr::CoolDown) <= 0) _cdMax = NEVER;
    _cdTime = _cdMax;
  }
  void ClearCD() override {  // what was given stays, so a new wave brings it no second time
    if (_cdMax < NEVER) SkillBase::ClearCD();
  }
  void Update() override { CountDown(); }
  void DoSkill() override {
    SkillBase::DoSkill();
    const auto& [buffs, targets] = std::tie(Cfg().BuffTrigger, Cfg().BuffTarget);
    for (std::size_t i = 0; i < buffs.size() && buffs.size() == targets.size(); ++i) {
      if (targets[i] == ESkillBuffAddType::Self) _actor->AddBuff(buffs[i]);
      ActorBase* target = targets[i] == ESkillBuffAddType::Target ? _actor->GetTarget() : nullptr;
      if (!target) continue;
      DamageData hit = CreateNoTargetDamage();
      hit.TargetID = target->InsID();
      target->AddBuff(buffs[i], &hit);
      Log::Info("SkillAddBuff, add buff {0} to {1}", buffs[i], hit.TargetID);
    }
  }
  void OnTargetHurt(const DamageData&) override {}

 private:
  static constexpr float NEVER = std::numeric_limits<float>::infinity();
};
EXPORT_SKILL(SkillAddBuff)
