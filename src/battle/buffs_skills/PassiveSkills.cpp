#include <limits>

#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "battle/run/BattleData.h"
#include "battle/towers/ActorTower.h"
#include "engine/ObjectPool.h"
#include "framework/GameEvents.h"

// Skills that give attributes and buffs in place of blows.

// Lends all that its tower has to the towers around, as far as its CircleRange, while the fight goes on. Who comes or
// goes meanwhile is noticed when the fight goes on after a card, in the next wave, or once the tower itself changes.
class SkillTowerAroundBuff final : public SkillBase {
 public:
  using SkillBase::SkillBase;
  void Init(ActorBase& actor) override {
    SkillBase::Init(actor);
    GlobalEvent::AddEvent<EGameEvent::BattleState>(life, [this] { Refresh(); });
    GlobalEvent::AddEvent<EGameEvent::BattleWaveStart>(life, [this] { Refresh(); });
    GlobalEvent::AddEvent<EGameEvent::BattleGridStateChange>(life, [this] {  // it came in the fight, or has gone
      if (IsOn() != static_cast<bool>(_ring)) Refresh();
    });
  }
  void OnAttrChange() override {
    Lend({});
    // Marked as its own, so that exactly this is taken back.
    _lent.Clear();
    for (const AttributeData& data : _actor->Attr().ListAttr())
      if (data.Type != EAttr::CircleRange) _lent.AddAttr(data.Type, data.IValue, EAttrFrom::Buff, _actor->InsID());
    Refresh();
  }
  void Release() override {
    Lend({});
    ObjectPool::Release(_ring.Get());
    SkillBase::Release();
  }

 private:
  static constexpr int BEACON = 15;  // none lends to another: they would never come to an end
  using Towers = std::vector<Ref<ActorTower>>;

  bool IsOn() const {
    const EBattleState state = BattleManager::State();
    const auto* tower = dynamic_cast<const ActorTower*>(_actor);
    return tower && tower->InBattle() && (state == EBattleState::Battle || state == EBattleState::RandBuff);
  }
  void Refresh() {
    ObjectPool::Release(_ring.Get());
    _ring = {};
    if (!IsOn()) return Lend({});
    const int radius = _actor->GetAttrInt(EAttr::CircleRange);
    Towers around;
    for (int own : static_cast<const ActorTower*>(_actor)->Place().cells)
      for (int cell : GetAroundIndex(own, radius)) {
        ActorTower* other = BattleManager::Buildings().GetTower(cell);
        if (other && other->TowerID() != BEACON && !Has(around, other)) around.emplace_back(other);
      }
    Lend(around);
    _ring = ObjectPool::Get("eff_zy", _actor->object, radius == 2 ? 1.5f : 1.f);
  }

  // To these alone. Who had it already hears nothing: a change makes towers begin anew what they gather for.
  void Lend(const Towers& around) {
    const Towers before = std::exchange(_around, around);
    for (const Ref<ActorTower>& tower : around)
      if (!Has(before, tower)) tower->AddAttr(_lent);
    for (const Ref<ActorTower>& tower : before)
      if (tower && !Has(around, tower)) tower->RemoveAttr(_lent);
  }
  static bool Has(const Towers& towers, const Ref<ActorTower>& tower) {
    return std::find(towers.begin(), towers.end(), tower) != towers.end();
  }

  Attribute _lent;
  Towers _around;
  Ref<Object> _ring;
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
