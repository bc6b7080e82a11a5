#include <gtest/gtest.h>

#include "battle/core/BattleEvents.h"
#include "battle/core/BuffBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "framework/GameEvents.h"
#include "tests/battle/Fight.h"

namespace {
int Pennies() { return BattleModule::Instance().Data()->Coin; }

// What a row says of its trigger. Each time it fires it pays a Penny.
BuffCfg Pays(BuffCfg row) {
  row.Actor = "BuffAddCoin";
  row.AttrTypes = {EAttr::Coin};
  row.AttrValues = {1};
  return row;
}

struct TriggerCase {
  const char* what;
  BuffCfg row;
  int expected;
  void (*deed)(Fight&);
  bool onEnemy = false;  // who has it; otherwise the tower
};
void ThreeHits(Fight& fight) {
  for (int i = 0; i < 3; ++i)
    fight.enemy->OnHurt({.AttackID = fight.tower->InsID(), .SkillID = 5, .BulletID = 6, .Damage = 100});
}
const TriggerCase TRIGGER_CASES[] = {
    {"once for every layer", {}, 1, [](Fight&) {}},
    {"its own hits", {.TriggerType = ETriggerType::OnHit}, 3, ThreeHits},
    {"not those of others", {.TriggerType = ETriggerType::OnHit}, 0, ThreeHits, true},
    {"hits by a skill", {.TriggerIDs = {5}, .TriggerType = ETriggerType::OnHit}, 3, ThreeHits},
    {"by another skill", {.TriggerIDs = {4}, .TriggerType = ETriggerType::OnHit}, 0, ThreeHits},
    {"hits on itself", {.TriggerType = ETriggerType::OnHurt}, 3, ThreeHits, true},
    {"not those on others", {.TriggerType = ETriggerType::OnHurt}, 0, ThreeHits},
    {"twice", {.TriggerType = ETriggerType::OnHurt, .TriggerTimes = 2}, 2, ThreeHits, true},
    {"never by these odds", {.TriggerType = ETriggerType::OnHit, .TriggerOdds = 0}, 0, ThreeHits},
    {"a bullet", {.TriggerIDs = {6}, .TriggerType = ETriggerType::OnBulletHit}, 3, ThreeHits},
    {"whoever hurts an enemy", {.TriggerType = ETriggerType::OnEnemyHurt}, 3, ThreeHits},
    {"damage of a skill", {.TriggerIDs = {5}, .TriggerType = ETriggerType::OnDamage}, 3, ThreeHits},
    {"damage without a name", {.TriggerType = ETriggerType::OnDamage}, 0, ThreeHits},
    {"a critical hit, whoever struck it",
     {.TriggerType = ETriggerType::OnCriticalDamage},
     1,
     [](Fight& f) { f.Hit(1), f.enemy->OnHurt({.Damage = 5, .DamageType = EDamageType::Cri}); }},
    {"below 85 %, once", {.TriggerType = ETriggerType::OnHpChange, .Conditions = {85}}, 1, ThreeHits, true},
    {"a kill", {.TriggerType = ETriggerType::OnTargetDead}, 1, [](Fight& f) { f.Hit(5), f.Hit(2000); }},
    {"its own end", {.TriggerType = ETriggerType::OnSelfDead}, 1, [](Fight& f) { f.Hit(5), f.Hit(2000); }, true},
    {"that it leaves",
     {.TriggerType = ETriggerType::OnSelfHide},
     1,
     [](Fight& f) { BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(f.enemy->InsID()); },
     true},
    {"the end of one wave",
     {.TriggerIDs = {3}, .TriggerType = ETriggerType::OnWaveComplete},
     1,
     [](Fight&) {
       GlobalEvent::DispatchEvent<EGameEvent::BattleWaveComplete>(1, 2);
       GlobalEvent::DispatchEvent<EGameEvent::BattleWaveComplete>(1, 3);
     }},

    // ---- on conditions
    {"below 85 %",
     {.TriggerType = ETriggerType::OnHurt, .TriggerCondition = {EBuffTriggerCondition::HpBelow}, .Conditions = {85}},
     1,
     ThreeHits,
     true},
    {"at least 90 % of the target",
     {.TriggerType = ETriggerType::OnHit,
      .TriggerCondition = {EBuffTriggerCondition::HpHigher},
      .Conditions = {90},
      .TargetType = EBuffTargetType::Target},
     2,
     ThreeHits},
    {"no elite",
     {.TriggerType = ETriggerType::OnHit, .TriggerCondition = {EBuffTriggerCondition::QualityLow}, .Conditions = {3}},
     3,
     ThreeHits},
    {"after wave 5",
     {.TriggerType = ETriggerType::OnHit, .TriggerCondition = {EBuffTriggerCondition::WaveComplete}, .Conditions = {5}},
     0,
     ThreeHits},
};

TEST(Buffs, FireWhenTheirRowSays) {
  for (const TriggerCase& c : TRIGGER_CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    const int before = Pennies();
    (c.onEnemy ? static_cast<ActorBase*>(fight.enemy) : fight.tower)->AddBuff(fight.Row(Pays(c.row)));
    c.deed(fight);
    EXPECT_EQ(Pennies() - before, c.expected);
  }
}

// A tower's card makes the slow last longer that it leaves on others.
TEST(Buffs, AreRaisedByOthersThatAimAtThem) {
  Fight fight;
  const int slow = fight.Row(
      BuffCfg{.Actor = "BuffSpeed", .AttrTypes = {EAttr::SpeedBonus, EAttr::Duration}, .AttrValues = {-3000, 200}});
  fight.tower->AddBuff(fight.Row(BuffCfg{.Actor = "BuffBase",
                                         .TargetType = EBuffTargetType::Buff,
                                         .TargetIDs = {slow},
                                         .AttrTypes = {EAttr::SpeedBonus, EAttr::Duration},
                                         .AttrValues = {-1500, 100}}));
  DamageData hit{.AttackID = fight.tower->InsID()};
  fight.enemy->AddBuff(slow, &hit);
  EXPECT_NEAR(fight.enemy->AnimSpeed(), .55f, .001f);
  fight.Run(2.9f);
  EXPECT_TRUE(fight.enemy->GetBuff(slow));
  fight.Run(.2f);
  EXPECT_FALSE(fight.enemy->GetBuff(slow));
  EXPECT_NEAR(fight.enemy->AnimSpeed(), 1, .001f);
}

// ---- what happens while they are told

TEST(Buffs, MayEndWhileTheirActorIsTold) {
  Fight fight;
  const int before = Pennies();
  const auto add = [&](BuffCfg row) { return fight.enemy->AddBuff(fight.Row(std::move(row)))->ID(); };
  int victim = 0;
  const BuffCfg pays = Pays({.TriggerType = ETriggerType::OnHurt});
  const int first = add(pays);
  victim = add(pays);
  const int last = add(pays);
  // The first one's Penny takes away the first two and adds another, which this hit does not concern any more.
  bool done = false;
  Life test;
  GlobalEvent::AddEvent<EGameEvent::BattleCoinChange>(test, [&] {
    if (std::exchange(done, true)) return;
    fight.enemy->RemoveBuff(first);
    fight.enemy->RemoveBuff(victim);
    add(pays);
  });
  fight.Hit(1);
  EXPECT_EQ(Pennies() - before, 2);
  EXPECT_TRUE(fight.enemy->GetBuff(last));
  fight.Hit(1);
  EXPECT_EQ(Pennies() - before, 4);
}

TEST(Buffs, HurtNobodyWhoCameInTheirActorsPlace) {
  Fight fight;
  const int burn = fight.Row(BuffCfg{.Actor = "BuffBurn",
                                     .AttrTypes = {EAttr::Duration, EAttr::AtkSpeed, EAttr::LongDamage},
                                     .AttrValues = {100, 1000, 5}});
  fight.enemy->SetHp(10, 10);
  DamageData hit{.AttackID = fight.tower->InsID(), .Damage = 50};
  fight.enemy->AddBuff(burn, &hit);
  // Whoever falls is replaced at once, out of the pool, by one that burns as well.
  ActorEnemyBase* next = nullptr;
  Life test;
  BattleEvent::AddEvent<EBattleEvent::OnDead>(test, [&] {
    next = fight.AddEnemy({0, 0});
    next->AddBuff(burn);  // without a hit it does not hurt
  });
  fight.Run(.2f);
  ASSERT_EQ(next, fight.enemy) << "the same object again";
  EXPECT_EQ(next->Hp(), 1000);
  EXPECT_TRUE(next->GetBuff(burn));
  fight.Run(1);
  EXPECT_EQ(next->Hp(), 1000);
  EXPECT_FALSE(next->GetBuff(burn));
}

TEST(Buffs, DoNotCallThemselves) {
  Fight fight;
  // An extra hit for a tenth of full health; and one whose hits splash.
  fight.tower->AddBuff(fight.Row(BuffCfg{.Actor = "BuffDamageAdditional",
                                         .TriggerType = ETriggerType::OnHit,
                                         .AttrTypes = {EAttr::DamageByMaxHp},
                                         .AttrValues = {1000}}));
  fight.Hit(10);
  EXPECT_EQ(fight.enemy->Hp(), 890);
  fight.tower->AddBuff(fight.Row(BuffCfg{.Actor = "BuffDoSplash",
                                         .TriggerType = ETriggerType::OnHit,
                                         .AttrTypes = {EAttr::SplashDamage, EAttr::Radius},
                                         .AttrValues = {5000, 100}}));
  fight.Hit(10);
  // The hit, its extra hit, the splash of both, and the extra hits that the splashes call.
  EXPECT_GT(fight.enemy->Hp(), 500);
}
}  // namespace
