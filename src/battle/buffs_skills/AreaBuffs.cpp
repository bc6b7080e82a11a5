#include "battle/board/Grid.h"
#include "battle/buffs_skills/Pace.h"
#include "battle/buildings/ActorBuilding.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleData.h"
#include "framework/GameEvents.h"

// Buffs that reach beyond their actor.

// Works the cells around its actor, as far as his CircleRange, so many times a second.
class BuffField : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData*) override { _pace.Set(GetAttr(EAttr::AtkSpeed)); }
  void Update() override {
    if (_pace.IsTime() && !IsHeld()) Strike();
  }

 protected:
  virtual void Strike() = 0;
  bool IsHeld() const {  // by the player
    const auto* building = dynamic_cast<const ActorBuilding*>(GetActor());
    return building && building->IsHeld();
  }
  void CreateEffect() override { ShowEffect(GetActor()->body, HalfSize()); }
  float HalfSize() const { return (static_cast<float>(GetActor()->GetAttrInt(EAttr::CircleRange)) + .5f) * GRID_SIZE; }
  ActorList<ActorEnemyBase> Enemies(float halfSize) const {
    const ActorBase& actor = *GetActor();
    return BattleManager::Actors().enemies.InBounds(Rect::Around(actor.WorldPos(), glm::vec2(halfSize * 2)),
                                                    actor.TargetTypes());
  }

 private:
  Pace _pace;
};

// Hurts: a share of their full health, and of what they have left.
class BuffAreaDamage final : public BuffField {
 public:
  using BuffField::BuffField;
  void OnActorStateChange(EBuildingSelectState) override { CheckEffect(); }

 protected:
  void Strike() override {
    const float ofMax = GetAttr(EAttr::DamageByMaxHp), ofHp = GetAttr(EAttr::DamageByHp);
    DamageData hit{.AttackID = GetActor()->InsID()};
    for (ActorEnemyBase* enemy : Enemies(HalfSize())) {
      hit.Damage = 0;
      if (ofMax > 0) hit.Damage += std::ceil(ShareOf(enemy->GetHpMax(), ofMax));
      if (ofHp > 0) hit.Damage += std::ceil(ShareOf(enemy->Hp(), ofHp));
      enemy->OnHurt(hit);
    }
  }
  void RegisterEvent() override {
    BuffField::RegisterEvent();
    GlobalEvent::AddEvent<EGameEvent::BattleState>(life, [this] { CheckEffect(); });
    GlobalEvent::AddEvent<EGameEvent::BattleWaveStart>(life, [this] { CheckEffect(); });
    GlobalEvent::AddEvent<EGameEvent::BattleGridStateChange>(life, [this] { CheckEffect(); });
  }
  void CreateEffect() override {
    BuffField::CreateEffect();
    CheckEffect();
  }

 private:
  // Around a building it is only seen while that fights.
  void CheckEffect() {
    const auto* building = dynamic_cast<const ActorBuilding*>(GetActor());
    if (building && Effect())
      Effect()->SetActive(building->InBattle() && !IsHeld() && BattleManager::State() == EBattleState::Battle);
  }
};
EXPORT_BUFF(BuffAreaDamage)

// Gives the buffs of its row to those nearest to its actor.
class BuffAreaTrigger final : public BuffField {
 public:
  using BuffField::BuffField;

 protected:
  void Strike() override {
    for (ActorEnemyBase* enemy : Enemies(HalfSize() / 2))
      for (int buff : Cfg().Args) enemy->AddBuff(buff);
  }
};
EXPORT_BUFF(BuffAreaTrigger)

// A part of the hit splashes on all around the one who was hit, himself included.
class BuffDoSplash final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  void Change(DamageData& hit) override {
    DamageData splash = hit;
    splash.Damage = std::floor(ShareOf(hit.Damage, GetAttr(EAttr::SplashDamage)));
    splash.DamageExtra = 0;
    splash.SkillID = 0;
    if (splash.Damage <= 1) return;
    const float radius = GetAttr(EAttr::Radius);
    const ActorBase& actor = *GetActor();
    for (ActorBase* target :
         BattleManager::GetAreaTarget(splash.Pos, radius, actor.TargetTypes(), actor.AtkActorTypes()))
      target->OnHurt(splash);
    PlayWorldEffect(Cfg().Effect, splash.Pos, {.scale = radius * 2});
  }

 protected:
  void CreateEffect() override {}
};
EXPORT_BUFF(BuffDoSplash)

// Leaves a place that hurts, the template of its row, where the hit struck. What that does belongs to no skill, or it
// would leave further ones.
class BuffCreateArea final : public HitBuff {
 public:
  using HitBuff::HitBuff;
  void Change(DamageData& hit) override {
    DamageData area = hit;
    area.Attr = std::make_shared<Attribute>(*hit.Attr);
    area.Attr->Add(Attr());
    area.SkillID = 0;
    BattleManager::CreateArea(Cfg().Effect, area.Pos, area);
  }

 protected:
  void CreateEffect() override {}
};
EXPORT_BUFF(BuffCreateArea)
