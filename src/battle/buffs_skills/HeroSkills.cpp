#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BuffBase.h"
#include "battle/core/classes.h"
#include "battle/heroes/ActorHeroBase.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "framework/Util.h"

// A hero strikes as often as his attack speed says, whenever he stands near enough.
class SkillHero : public SkillBase {
 public:
  using SkillBase::SkillBase;
  void Update() override {
    const auto& hero = *static_cast<ActorHeroBase*>(_actor);
    if (!hero.IsReach()) return;
    _cdTime -= GameTime::Delta();
    if (_cdTime < 0 && !hero.InAtk()) DoSkill();
  }
  void DoSkill() override {
    _cdMax = 1 / _actor->GetAttr(EAttr::AtkSpeed);
    SkillBase::DoSkill();
    if (std::optional<DamageData> hit = CreateDamage()) Cast(*hit);
  }
};
EXPORT_SKILL(SkillHero)

// His special comes in place of an attack after so many others (TriggerOdds). How it looks is the hero's business.
class SkillHeroLS : public SkillHero {
 public:
  using SkillHero::SkillHero;
  void Init(ActorBase& actor) override {
    SkillHero::Init(actor);
    BattleEvent::AddEvent<EBattleEvent::DoAtk>(life, [this](DamageData& hit) {
      if (hit.AttackID == _actor->InsID() && hit.SkillID != ID() && ++_count >= Cfg().TriggerOdds) DoSkill();
    });
  }
  void Update() override {}
  void DoSkill() override {
    std::optional<DamageData> hit = CreateDamage();
    if (!hit) return;
    _count = 0;
    Cast(*hit);
  }

 private:
  int _count = 0;
};
EXPORT_SKILL(SkillHeroLS)

class SkillHeroMY final : public SkillHeroLS {
  using SkillHeroLS::SkillHeroLS;
};
EXPORT_SKILL(SkillHeroMY)

class SkillHeroSD final : public SkillHeroLS {
  using SkillHeroLS::SkillHeroLS;
};
EXPORT_SKILL(SkillHeroSD)

// Whenever he hurts somebody he may get the buffs of his row, for as long as its Duration says.
class SkillPassiveHero final : public SkillBase {
 public:
  using SkillBase::SkillBase;
  void Init(ActorBase& actor) override {
    SkillBase::Init(actor);
    BattleEvent::AddEvent<EBattleEvent::OnDamage>(life, [this](DamageData& hit) {
      if (_cdTime > 0 || hit.AttackID != _actor->InsID()) return;
      if (Random::Rules().Float(0, 1) < static_cast<float>(Cfg().TriggerOdds) * .01f) DoSkill();
    });
  }
  void Update() override { _cdTime = std::max(0.f, _cdTime - GameTime::Delta()); }
  void DoSkill() override {
    SkillBase::DoSkill();
    Log::Info("释放被动技能：{0} {1}", ID(), Util::GetLocalize(Cfg().Name));
    for (int id : Cfg().BuffTrigger)
      if (BuffBase* buff = _actor->AddBuff(id))
        buff->SetAttr(EAttr::Duration, GetAttrInt(EAttr::Duration), EAttrFrom::Buff);
    PlayWorldEffect(Cfg().Effect, _actor->WorldPos(), {.isRepeat = true, .order = 1, .interval = .1f});
    DamageData hit = CreateNoTargetDamage();
    BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(hit);
  }
};
EXPORT_SKILL(SkillPassiveHero)
