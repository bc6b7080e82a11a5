#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "battle/core/BuffBase.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "config/ConstValue.h"
#include "config/Towers.h"
#include "framework/GameEvents.h"
#include "tests/battle/Fight.h"

// The rows of the first chapter do what their texts tell the player.
namespace {
enum Kind {
  ARCHER = 1,
  SOAKER,
  ROCKET,
  CAMP,
  FROST,
  WHIRL,
  WAND,
  TRAPS,
  SCHOLAR,
  MORTAR,
  STORM,
  BOOMERANG,
  HANGAR,
  HOOK,
  BEACON,
  SEER,
  PRISM,
  EMBER
};

SkillBase& Shot(const Fight& fight) { return *fight.tower->GetAllSkills()[0]; }

// ---- what a tower can do
double HitOf(Fight& f) {
  const DamageData hit = f.Hit(100, Shot(f).ID());
  return hit.Damage + hit.DamageExtra;
}
double HitOnTheHurt(Fight& f) {
  f.enemy->SetHp(250);
  return HitOf(f);
}
double Rate(Fight& f) { return 1 / Shot(f).CdMax(); }
double Wait(Fight& f) { return Shot(f).CdMax(); }
double Range(Fight& f) { return f.tower->AtkRange(); }
template <EAttr type>
double Own(Fight& f) {
  return f.tower->GetAttr(type);
}
double Slow(Fight& f) {
  f.Hit(100, Shot(f).ID());
  return f.enemy->AnimSpeed();
}
double SlowAfter(Fight& f) {
  f.Hit(100, Shot(f).ID());
  f.enemy->SetHp(1e6, 1e6);
  BattleManager::BattleMode()->actors.buildings.Remove(*f.tower);
  f.Run(2.5f);
  return f.enemy->AnimSpeed();
}
double Bullet(Fight& f) { return Shot(f).CreateNoTargetDamage().BulletID; }
double Income(Fight& f) {
  const int before = BattleModule::Instance().Data()->Coin;
  f.Run(10.2f);
  return BattleModule::Instance().Data()->Coin - before;
}
double AfterWave(Fight& f) {
  const int before = BattleModule::Instance().Data()->Coin;
  GlobalEvent::DispatchEvent<EGameEvent::BattleWaveComplete>(1, 1);
  f.Run(.1f);
  return BattleModule::Instance().Data()->Coin - before;
}

double OfUnits(Fight& f) {
  f.tower->SetCanDoSkill(false);
  const int pawn = BattleManager::CreateSummon(f.tower->GetAttrInt(EAttr::Hp) ? 70400 : 70600, f.tower->InsID(),
                                               f.enemy->WorldPos());
  return f.enemy->OnHurt({.AttackID = pawn, .Damage = 100}).Damage;
}
template <int skill>
double Knows(Fight& f) {
  return f.tower->GetSkill(skill) != nullptr;
}
template <int buff>
double Leaves(Fight& f) {
  f.Hit(1, Shot(f).ID());
  return f.enemy->GetBuff(buff) != nullptr;
}
double SecondHit(Fight& f) {
  f.Hit(1, Shot(f).ID());
  return HitOf(f);
}
double Boiled(Fight& f) {
  f.tower->SetCanDoSkill(false);
  f.Run(2.1f);
  return f.enemy->Hp();
}

struct CardCase {
  int card;
  const char* tells;
  int kind;
  double (*measure)(Fight&);
  double before, after;
  int times = 1;
};
const CardCase CARD_CASES[] = {
    {1010101, "hits 25% harder", ARCHER, HitOf, 100, 125},
    {1010101, "twice", ARCHER, HitOf, 100, 150, 2},
    {1010102, "attacks 20% faster", ARCHER, Rate, 1, 1.2},
    {1010103, "15% more critical hits", ARCHER, Own<EAttr::CriOdds>, 0, .15},
    {1010201, "hits 25% harder", SOAKER, HitOf, 100, 125},
    {1010202, "attacks 20% faster", SOAKER, Rate, .87, 1.044},
    {1010203, "one more shot each time", SOAKER, Own<EAttr::Bullet>, 2, 3},
    {1010301, "hits 25% harder", ROCKET, HitOf, 100, 125},
    {1010303, "blasts are 30% wider", ROCKET, Own<EAttr::Radius>, .8, 1.04},
    {1010503, "its cold lasts 3 s longer", FROST, SlowAfter, 1, .7},
    {1010703, "each hit also takes 1% of full health", WAND, HitOf, 100, 110},
    {1010901, "earns 50% more Sparks", SCHOLAR, Own<EAttr::Exp>, .55, .825},
    {1010902, "ready 25% sooner", SCHOLAR, Wait, 5, 3.75},
    {1010902, "twice", SCHOLAR, Wait, 5, 2.5, 2},
    {1010903, "5 Pennies after each wave", SCHOLAR, AfterWave, 0, 5},
    {1020001, "10% more critical hits", ARCHER, Own<EAttr::CriOdds>, 0, .3, 3},
    {1020002, "reaches 10% further", ARCHER, Range, 2.3, 2.53},
    {1020003, "hits 45% harder while the foe is nearly unhurt", ARCHER, HitOf, 100, 145},
    {1020003, "and not afterwards", ARCHER, HitOnTheHurt, 100, 100},
    {1020004, "hits 50% harder when the foe is nearly done", ARCHER, HitOnTheHurt, 100, 150},
    {1020004, "and not before", ARCHER, HitOf, 100, 100},
    // ---- stars
    {1030102, "its arrows go through everyone", ARCHER, Bullet, 10011, 10012},
    {1030104, "one more arrow each time", ARCHER, Own<EAttr::Bullet>, 0, 1},
    {1030302, "its blast is 40% larger", ROCKET, Own<EAttr::Radius>, .8, 1.12},
    {1030502, "slows by another 15%", FROST, Slow, .7, .55},
    {1030702, "the bolt rolls on as a wave", WAND, Bullet, 10071, 10072},
    {1030902, "finds a Penny every 5 s", SCHOLAR, Income, 0, 2},
    {1030202, "sprays from two nozzles", SOAKER, Own<EAttr::Gun>, 0, 1},
    {1030204, "whoever stands close loses 2% each time it bubbles", SOAKER, Boiled, 1000, 960},
    {1030402, "a Tin Knight takes over", CAMP, Own<EAttr::Stage>, 0, 1},
    {1030602, "hits harder", WHIRL, Own<EAttr::Atk>, 20, 40},
    {1030604, "the whirlwind is 40% wider", WHIRL, Own<EAttr::Radius>, .9, 1.26},
    {1030704, "one more bolt", WAND, Own<EAttr::Bullet>, 0, 1},
    {1030802, "snaps shut", TRAPS, Leaves<1040801>, 0, 1},
    {1030804, "bites on", TRAPS, Leaves<1040802>, 0, 1},
    {1031002, "the shell hops on", MORTAR, Own<EAttr::Jump>, 0, 1},
    {1031004, "whoever it hits burns", MORTAR, Leaves<1041001>, 0, 1},
    {1031102, "calls lightning", STORM, Knows<10112>, 0, 1},
    {1031104, "charges a ring", STORM, Knows<10113>, 0, 1},
    {1031202, "flies to the edge of the board", BOOMERANG, Own<EAttr::BulletDistance>, 3, 0},
    {1031204, "one more boomerang", BOOMERANG, Own<EAttr::Bullet>, 0, 1},
    {1031302, "a third Copter", HANGAR, Own<EAttr::SummonNumber>, 0, 1},
    {1031304, "a volley", HANGAR, Knows<10132>, 0, 1},
    {1031402, "fetches two at once", HOOK, Own<EAttr::Bullet>, 0, 1},
    {1031404, "whoever it drags is dizzy", HOOK, Leaves<1041401>, 0, 1},
    {1031502, "6% critical hits for its neighbours", BEACON, Own<EAttr::CriOdds>, 0, .06},
    {1031504, "reaches 5 x 5 cells", BEACON, Own<EAttr::CircleRange>, 1, 2},
    {1031604, "marks: all towers hit 20% harder", SEER, SecondHit, 100, 120},
    {1031702, "its beam bounces", PRISM, Own<EAttr::Refraction>, 0, 1},
    {1031704, "a fan of beams", PRISM, Knows<10172>, 0, 1},
    {1031802, "whoever it hits burns", EMBER, Leaves<1041801>, 0, 1},
    {1031804, "one more bomb", EMBER, Own<EAttr::Bullet>, 2, 3},
    // ---- and of those who send others
    {1010401, "its helpers hit 25% harder", CAMP, OfUnits, 100, 125},
    {1010601, "its helpers hit 25% harder", WHIRL, OfUnits, 100, 125},
    {1011301, "its helpers hit 25% harder", HANGAR, OfUnits, 100, 125},
    {1020003, "every tower: its Pawns, too", CAMP, OfUnits, 100, 145},
    {1020003, "its whirlwind, too", WHIRL, OfUnits, 100, 145},
    {1020003, "its Copters, too", HANGAR, OfUnits, 100, 145},
    {1020003, "and their volley", HANGAR, HitOf, 100, 145},
    {40101, "towers hit 10% harder", ARCHER, HitOf, 100, 110},
    {40101, "and their helpers", CAMP, OfUnits, 100, 110},
    {1011003, "blasts are 30% wider", MORTAR, [](Fight& f) { return double(Shot(f).GetAttr(EAttr::Radius)); }, 1, 1.3},
    {1011103, "reaches 15% further", STORM, Range, 1.8, 2.07},
    {1011403, "the rope is half a step longer", HOOK, Range, 2.4, 2.9},
};

TEST(Cards, DoForTowersWhatTheyTell) {
  for (const CardCase& c : CARD_CASES) {
    SCOPED_TRACE(fmt::format("{}: {}", c.card, c.tells));
    for (const bool taken : {false, true}) {
      Fight fight;
      fight.Build(c.kind);
      for (int i = 0; taken && i < c.times; ++i) BattleManager::Buffs().AddBuff(c.card);
      EXPECT_NEAR(c.measure(fight), taken ? c.after : c.before, .001) << (taken ? "taken" : "before");
    }
  }
}

// Who sends others out does not hit himself.
TEST(Cards, ForEveryTowerAreForHelpersToo) {
  constexpr int WARM_UP = 40101;  // brought along into a harder mode
  std::vector<int> cards{WARM_UP};
  for (const RandBuffCfg& card : RandBuffConfig::GetList()) {
    const BuffCfg& buff = *BuffConfig::Get(card.ID);
    const bool isForAll = buff.BindType == EBindType::Tower && buff.BindID < 1;
    if (isForAll && buff.TriggerType == ETriggerType::OnHit && buff.TriggerIDs.empty()) cards.push_back(card.ID);
  }
  EXPECT_EQ(cards.size(), 6);
  for (const auto& [kind, unit] : {std::pair{CAMP, 70400}, {WHIRL, 70600}, {HANGAR, 71300}}) {
    Fight fight;
    fight.Build(kind).SetCanDoSkill(false);
    for (int card : cards) BattleManager::Buffs().AddBuff(card);
    const int helper = BattleManager::CreateSummon(unit, fight.tower->InsID(), fight.enemy->WorldPos());
    for (int card : cards) EXPECT_TRUE(BattleManager::GetActor(helper)->GetBuff(card)) << kind << ": " << card;
    EXPECT_NEAR(fight.enemy->OnHurt({.AttackID = helper, .Damage = 100}).Damage, 100 * 1.1 * 1.45, .01);
  }
}

// Of a thousand hits.
TEST(Cards, TryTheirLuck) {
  struct {
    int card, kind;
    const char* tells;
    int expected, tolerance;
    bool (*isLucky)(Fight&, const DamageData&);
  } const CASES[] = {
      {1030504, FROST, "every fifth hit stops a foe", 200, 40,
       [](Fight& f, const DamageData&) { return f.enemy->GetBuff(1040502) != nullptr; }},
      {1020006, ARCHER, "now and then a hit also slows", 80, 30,
       [](Fight& f, const DamageData&) { return f.enemy->GetBuff(1040501) != nullptr; }},
      {1020007, ARCHER, "1% of all hits send a smaller foe home", 10, 9,
       [](Fight&, const DamageData& hit) { return hit.DamageType == EDamageType::SecKill; }},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.tells);
    Fight fight;
    fight.Build(c.kind);
    BattleManager::Buffs().AddBuff(c.card);
    const int skill = Shot(fight).ID();
    int lucky = 0;
    for (int i = 0; i < 1000; ++i) {
      fight.enemy->SetHp(1e6);
      lucky += c.isLucky(fight, fight.Hit(1, skill));
      fight.enemy->RemoveBuff(1040501);
      fight.enemy->RemoveBuff(1040502);
    }
    EXPECT_NEAR(lucky, c.expected, c.tolerance);
  }
}

// Spark Shower: six sparks that fly on beyond the one who was hit.
TEST(Cards, ThrowSparksAllAround) {
  Fight fight;
  fight.Build(ARCHER);
  fight.tower->SetCanDoSkill(false);
  BattleManager::Buffs().AddBuff(1020005);
  std::vector<ActorEnemyBase*> around;
  for (int i = 0; i < 12; ++i) {
    const float angle = static_cast<float>(i) * .5236f;
    around.push_back(fight.AddEnemy(fight.enemy->WorldPos() + .8f * glm::vec2{std::cos(angle), std::sin(angle)}));
  }
  const auto hurt = [&] {
    return std::count_if(around.begin(), around.end(), [](const ActorEnemyBase* enemy) { return enemy->Hp() < 1000; });
  };
  for (int i = 0; i < 200 && hurt() == 0; ++i) {
    fight.Hit(1, Shot(fight).ID());
    fight.Run(.3f);
  }
  EXPECT_GE(hurt(), 5);
}

TEST(Cards, HelpTheHome) {
  struct {
    int card;
    const char* tells;
    double health, expected, shield;  // shares of 1000 hearts
  } const CASES[] = {
      {3010101, "heals a quarter; what is left over becomes a shield", .9, 1, .15},
      {3010102, "heals 30%", .5, .8, 0},
      {3010107, "heals 40%", .5, .9, 0},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.tells);
    Fight fight;
    ActorBase& home = *BattleManager::Home();
    home.SetHp(home.GetHpMax() * c.health);
    BattleManager::Buffs().AddBuff(c.card);
    fight.Run(.3f);
    EXPECT_NEAR(home.HpPercent(), c.expected, .001);
    EXPECT_NEAR(home.ShieldPercent(), c.shield, .001);
  }
}

TEST(Cards, FillThePurse) {
  Fight fight;
  const auto coins = [] { return BattleModule::Instance().Data()->Coin; };
  const int before = coins();
  BattleManager::Buffs().AddBuff(1020010);
  EXPECT_EQ(coins() - before, 15);
  BattleManager::Buffs().AddBuff(1020010);
  EXPECT_EQ(coins() - before, 30);
  BattleManager::Buffs().AddBuff(1020011);
  EXPECT_EQ(coins() - before, 30);
  GlobalEvent::DispatchEvent<EGameEvent::BattleWaveComplete>(1, 1);
  EXPECT_EQ(coins() - before, 33);

  BattleManager::Buffs().AddBuff(1020012);
  fight.Run(20);
  EXPECT_EQ(BattleModule::Instance().Data()->NoADCard, 1);
}

// A stew, for an ad: who is there gets some, and who comes later.
TEST(Cards, HelpTheWholeSide) {
  Fight fight;
  GlobalEvent::DispatchEvent<EGameEvent::AdWatched>(static_cast<int>(EAd::BattleBoost));
  const ActorBase* side[] = {fight.tower, BattleManager::Home(), fight.AddTower("tower_archer", 40)};
  for (const ActorBase* actor : side) {
    DamageData hit{.AttackID = actor->InsID(), .Damage = 100};
    EXPECT_DOUBLE_EQ(fight.enemy->OnHurt(hit).Damage, 110);
  }
}

// Thorns, and Big Cannons: only the cannons.
TEST(Cards, LetTheHomeBite) {
  Fight fight;
  ActorBase& home = *BattleManager::Home();
  const CellList& road = BattleManager::Map().RoadPath()[0];
  const ActorEnemyBase* atTheGate = fight.AddEnemy(GetGridPos(road.Back()));
  BattleManager::Buffs().AddBuff(3010103);
  fight.Run(3.1f);
  EXPECT_EQ(atTheGate->Hp(), 1000 - 3 * 20);
  EXPECT_EQ(fight.enemy->Hp(), 1000);
  BattleManager::Buffs().AddBuff(3010105);
  const auto hit = [&](int skill) {
    return fight.enemy->OnHurt({.AttackID = home.InsID(), .SkillID = skill, .Damage = 100}).Damage;
  };
  EXPECT_EQ(hit(13001), 160);
  EXPECT_EQ(hit(13101), 100);
}

// ---- who comes

TEST(Enemies, HaveTheirTricks) {
  Fight fight;
  ActorEnemyBase* bucket = &fight.Meet(2106);
  bucket->SetHp(100, 100);
  EXPECT_EQ(fight.Hit(60).Damage, 36) << "40% less";
  fight.Hit(30);
  EXPECT_EQ(fight.Hit(10).Damage, 10) << "above half her health";

  const int pennies = BattleModule::Instance().Data()->Coin;
  fight.Meet(2108);
  fight.Hit(1e6);
  EXPECT_EQ(BattleModule::Instance().Data()->Coin - pennies, 3);
}

TEST(Enemies, LoseTheirTemper) {
  Fight fight;
  ActorEnemyBase* grumble = &fight.Meet(2110);
  grumble->SetHp(100, 100);
  fight.Hit(40);
  EXPECT_FLOAT_EQ(grumble->AnimSpeed(), 1);
  fight.Hit(20);
  EXPECT_FLOAT_EQ(grumble->AnimSpeed(), 1.6f);
  fight.Run(4.1f);
  EXPECT_FLOAT_EQ(grumble->AnimSpeed(), 1);
  fight.Run(30);
  EXPECT_FLOAT_EQ(grumble->AnimSpeed(), 1.5f) << "30 s on the road are enough for everybody";
}
}  // namespace
