#include <gtest/gtest.h>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BuffBase.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "framework/GameEvents.h"
#include "tests/battle/Fight.h"
#include "tests/support/ExpectLog.h"

namespace {
// ---- a hit

struct HurtCase {
  const char* what;
  double hp, shield, damage, extra;
  EDamageType type;  // what a buff makes of the hit
  double hpLeft, shieldLeft;
  const char* told;  // the events, in their order
};
const HurtCase HURT_CASES[] = {
    {"the shield pays first", 50, 20, 25, 5, EDamageType::Normal, 40, 0, "hurt damage health felt"},
    {"all of it", 50, 20, 15, 0, EDamageType::Normal, 50, 5, "hurt damage health felt"},
    {"it falls before the damage is told", 50, 0, 49.5, 0, EDamageType::Normal, .5, 0,
     "hurt dying dead damage health felt"},
    {"not below nothing", 50, 0, 500, 0, EDamageType::Normal, 0, 0, "hurt dying dead damage health felt"},
    {"a hit that does not work", 50, 20, 30, 0, EDamageType::NotWork, 50, 20, "hurt"},
    {"hardly felt", 50, 0, 1, 0, EDamageType::Normal, 49, 0, "hurt damage health"},
};

TEST(Actor, TakesAHit) {
  for (const HurtCase& c : HURT_CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    ActorEnemyBase& enemy = *fight.enemy;
    enemy.SetHp(c.hp, c.hp);
    enemy.AddShield(c.shield);
    std::string told;
    Life life;
    const auto tell = [&](const char* event) { told += (told.empty() ? "" : " ") + std::string(event); };
    BattleEvent::AddEvent<EBattleEvent::OnHurt>(life, [&](DamageData& hit) {
      tell("hurt");
      EXPECT_EQ(hit.TargetID, enemy.InsID());
      hit.DamageType = c.type;
    });
    BattleEvent::AddEvent<EBattleEvent::OnDeadBefore>(life, [&] { tell("dying"); });
    BattleEvent::AddEvent<EBattleEvent::OnDead>(life, [&] { tell("dead"); });
    BattleEvent::AddEvent<EBattleEvent::OnDamage>(life, [&] { tell("damage"); });
    BattleEvent::AddEvent<EBattleEvent::OnHpChange>(life, [&](DamageData&, double after, double before) {
      tell("health");
      EXPECT_EQ(after, c.hpLeft);
      EXPECT_EQ(before, c.hp);
    });
    // The attacker hears of a hit that was felt: his skill makes a new one for the buffs it hands on.
    const int skill =
        fight.Row(SkillCfg{.Actor = "SkillBase", .BuffTrigger = {1}, .BuffTarget = {ESkillBuffAddType::Self}});
    fight.tower->AddSkill(skill);
    BattleEvent::AddEvent<EBattleEvent::OnCreateDamage>(life, [&] { tell("felt"); });

    const DamageData hit =
        enemy.OnHurt({.AttackID = fight.tower->InsID(), .SkillID = skill, .Damage = c.damage, .DamageExtra = c.extra});
    EXPECT_EQ(told, c.told);
    if (enemy.IsShown()) {
      EXPECT_EQ(enemy.Hp(), c.hpLeft);
      EXPECT_EQ(enemy.Shield(), c.shieldLeft);
    }
    if (c.damage <= 1) EXPECT_EQ(hit.DamageType, EDamageType::Miss);
  }
}

TEST(Actor, ReadsAsGoneOnceItLeft) {
  Fight fight;
  fight.AddEnemy({0, 3});
  const Ref<ActorEnemyBase> first = fight.enemy;
  const int id = fight.enemy->InsID();
  int others = 0;
  Life life;
  // Somebody new comes while the first one falls, in the very object that became free.
  BattleEvent::AddEvent<EBattleEvent::OnActorHide>(life, [&] { ++others; });
  BattleEvent::AddEvent<EBattleEvent::OnDead>(life, [&] { fight.AddEnemy({0, 2}); });
  fight.Hit(1e6);
  EXPECT_FALSE(first);
  EXPECT_EQ(BattleManager::GetActor(id), nullptr);
  EXPECT_EQ(others, 1);
  ASSERT_EQ(BattleManager::Actors().enemies.All().size(), 2u);
  for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.All()) EXPECT_EQ(enemy->Hp(), 1000);
}

TEST(Actor, HealsUpToItsHealth) {
  Fight fight;
  fight.Hit(50);
  std::string shown;
  Life life;
  GlobalEvent::AddEvent<EGameEvent::BattleFloat>(life,
                                                 [&](std::string_view text, EDamageType, glm::vec2) { shown = text; });
  fight.enemy->AddHp(100);
  EXPECT_EQ(fight.enemy->Hp(), 1000);
  EXPECT_EQ(shown, "+100");
  shown.clear();
  fight.enemy->AddHp(100);
  EXPECT_EQ(shown, "");
}

TEST(Actor, TellsEachHit) {
  Fight fight;
  std::vector<std::string> shown;
  Life life;
  GlobalEvent::AddEvent<EGameEvent::BattleFloat>(
      life, [&](std::string_view text, EDamageType, glm::vec2) { shown.emplace_back(text); });
  fight.Hit(10);
  fight.Hit(1);
  fight.enemy->OnHurt({.Damage = 2000, .DamageExtra = 30});
  EXPECT_EQ(shown, (std::vector<std::string>{"-10", "0", "-2000", "-30"}));
}

// ---- skills and buffs

TEST(Actor, HasEachSkillOnce) {
  Fight fight;
  const int skill = fight.Row(SkillCfg{.Actor = "SkillBase"});
  EXPECT_NE(fight.tower->AddSkill(skill), nullptr);
  EXPECT_EQ(fight.tower->AddSkill(skill), nullptr);
  EXPECT_EQ(fight.tower->GetAllSkills().size(), 1u);

  ExpectLog("no skill cfg:5");
  EXPECT_EQ(fight.tower->AddSkill(5), nullptr);
  ExpectLog("actor class is not set");
  EXPECT_EQ(fight.tower->AddSkill(fight.Row(SkillCfg{})), nullptr);
  ExpectLog("actor class: SkillNone");
  EXPECT_EQ(fight.tower->AddSkill(fight.Row(SkillCfg{.Actor = "SkillNone"})), nullptr);
}

struct LayerCase {
  const char* what;
  int maxLayer;
  bool isDisposable;
  int layers, atk;  // after four times
};
const LayerCase LAYER_CASES[] = {{"without a limit", 0, false, 4, 40},
                                 {"three at most", 3, false, 3, 30},
                                 {"numbers that count once", 0, true, 4, 10}};

TEST(Actor, StacksBuffs) {
  for (const LayerCase& c : LAYER_CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    const int id = fight.Row(BuffCfg{.Actor = "BuffBase",
                                     .AttrTypes = {EAttr::Atk},
                                     .AttrValues = {10},
                                     .MaxLayer = c.maxLayer,
                                     .IsDisposable = c.isDisposable});
    for (int i = 0; i < 4; ++i) fight.enemy->AddBuff(id);
    ASSERT_EQ(fight.enemy->GetAllBuff().size(), 1u);
    EXPECT_EQ(fight.enemy->GetBuff(id)->Layer(), c.layers);
    EXPECT_EQ(fight.enemy->GetBuff(id)->GetAttr(EAttr::Atk), c.atk);
    fight.enemy->RemoveBuff(id);
    EXPECT_EQ(fight.enemy->GetBuff(id), nullptr);
  }
}

// Buffs and skills are raised by the buffs that name them, their kind or everything.
TEST(Actor, BuffsRaiseOthers) {
  Fight fight;
  const int burn = fight.Row(BuffCfg{.Actor = "BuffBase", .EffectType = EBuffEffectType::Burn});
  const int shot = fight.Row(SkillCfg{.Types = {ESkillType::Fire}, .Actor = "SkillBase"});
  const auto raise = [&](EBuffTargetType type, std::vector<int> ids) {
    fight.tower->AddBuff(fight.Row(BuffCfg{
        .Actor = "BuffBase", .TargetType = type, .TargetIDs = ids, .AttrTypes = {EAttr::Atk}, .AttrValues = {10}}));
  };
  raise(EBuffTargetType::Buff, {burn});
  raise(EBuffTargetType::Buff, {burn + 1000});
  raise(EBuffTargetType::BuffEffectType, {static_cast<int>(EBuffEffectType::Burn)});
  raise(EBuffTargetType::Skill, {-1});
  raise(EBuffTargetType::SkillType, {static_cast<int>(ESkillType::Ice), static_cast<int>(ESkillType::Fire)});
  raise(EBuffTargetType::SkillType, {static_cast<int>(ESkillType::Ice)});
  EXPECT_EQ(fight.tower->AddBuff(burn)->GetAttr(EAttr::Atk), 20);
  EXPECT_EQ(fight.tower->AddSkill(shot)->GetAttr(EAttr::Atk), 20);
}
}  // namespace
