#include <gtest/gtest.h>

#include <glm/geometric.hpp>
#include <set>

#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/BuffBase.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/AreaBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/flow/ComeAndGo.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/towers/ActorTower.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "engine/Pack.h"
#include "player/CollectModule.h"
#include "tests/battle/Fight.h"
#include "tests/support/Content.h"

std::span<const ClassEntry> BattleClasses();

// Everybody against somebody he is made for: the trick of each kind, card and enemy is seen to happen.
namespace {
constexpr int SLOW = 1040501, STOP = 1040502, HONEY = 1040001, SHEEP = 1040701;
constexpr int WHIRL = 70600;  // a unit

int HitsUntil(Fight& fight, int skill, int buff, int most = 300) {
  for (int i = 1; i <= most; ++i) {
    fight.Hit(1, skill);
    if (fight.enemy->GetBuff(buff)) return i;
  }
  return 0;
}

// A unit of the tower that does nothing by itself.
ActorTowerSummonBase& SendOut(Fight& fight, int unit, glm::vec2 at) {
  const int id = BattleManager::CreateSummon(unit, fight.tower->InsID(), at);
  auto& sent = *static_cast<ActorTowerSummonBase*>(BattleManager::GetActor(id));
  sent.SetCanDoSkill(false);
  return sent;
}
DamageData Strike(const ActorBase& from, ActorBase& at, int skill) {
  return at.OnHurt({.AttackID = from.InsID(), .SkillID = skill, .Damage = 1});
}

// ---- what kinds learn at level 20

struct TrickCase {
  int kind;
  const char* tells;
  bool (*happens)(Fight&);
};
const TrickCase TRICKS[] = {
    {2, "drops splash on a neighbour",
     [](Fight& f) {
       const ActorEnemyBase* beside = f.AddEnemy(f.enemy->WorldPos() + glm::vec2{.4f, 0});
       f.Hit(100, 10021);
       return beside->Hp() == 970;
     }},
    {3, "a blast throws a foe back where he came from",
     [](Fight& f) {
       const glm::vec2 before = f.enemy->WorldPos();
       f.enemy->SetPath(std::array{before + glm::vec2{9, 0}}, false);
       for (int i = 0; i < 50; ++i) f.Hit(1, 10031);
       f.Run(.3f);
       return f.enemy->WorldPos().x < before.x - .3f;
     }},
    {4, "a blow of its helpers shoves a foe back",
     [](Fight& f) {
       const auto& pawn = SendOut(f, 70400, f.enemy->WorldPos() - glm::vec2{.3f, 0});
       const float before = f.enemy->WorldPos().x;
       for (int i = 0; i < 30; ++i) Strike(pawn, *f.enemy, 15041);
       f.Run(.3f);
       return f.enemy->WorldPos().x > before + .3f;
     }},
    {5, "one shot in five is an icicle",
     [](Fight& f) {
       int icicles = 0;
       for (int i = 0; i < 500; ++i) icicles += f.tower->GetSkill(10051)->CreateNoTargetDamage().BulletID == 10052;
       return icicles > 60 && icicles < 140;
     }},
    {6, "whoever is close gets dizzy",
     [](Fight& f) {
       f.enemy->SetPos(f.tower->WorldPos() + glm::vec2{.7f, 0});
       f.Run(5.2f);
       return f.enemy->AnimSpeed() == 0;
     }},
    {7, "turns a foe into a sheep, but no boss",
     [](Fight& f) {
       const bool isSheep = HitsUntil(f, 10071, 1040701) > 0 && !f.enemy->CanDoSkill();
       f.Meet(2110).SetHp(1e6, 1e6);
       return isSheep && !HitsUntil(f, 10071, 1040701);
     }},
    {8, "bites off a share of full health", [](Fight& f) { return f.Hit(100, 10081).DamageExtra == 10; }},
    {10, "the ground shakes again",
     [](Fight& f) {
       for (int i = 0; i < 100; ++i) f.Hit(1, 10101);
       return f.enemy->Hp() < 900 - 8 * 20;
     }},
    {11, "throws a live net",
     [](Fight& f) {
       f.enemy->SetHp(1e6, 1e6);
       if (!HitsUntil(f, 10111, 1041101)) return false;
       const double before = f.enemy->Hp();
       f.Run(1);
       return f.enemy->MoveSpeed() == 0 && f.enemy->Hp() < before;
     }},
    {12, "hits harder who is nearly beaten",
     [](Fight& f) {
       const double usual = f.Hit(100).Damage;
       f.enemy->SetHp(250);
       return usual == 100 && f.Hit(100).Damage == 140;
     }},
    {13, "its Copters bring flyers down",
     [](Fight& f) {
       const auto& copter = SendOut(f, 71300, f.tower->WorldPos());
       f.Meet(2104).SetHp(1e6, 1e6);
       for (int i = 0; i < 200 && f.enemy->EnemyType() == EEnemyType::Fly; ++i) Strike(copter, *f.enemy, 15131);
       const bool isDown = f.enemy->EnemyType() == EEnemyType::Ground;
       f.Run(2.1f);
       return isDown && f.enemy->EnemyType() == EEnemyType::Fly;
     }},
    {14, "whoever it drags bumps his head",
     [](Fight& f) {
       f.Hit(100, 10141);
       return f.enemy->Hp() == 870 && f.enemy->State() == EEnemyState::Giddy;
     }},
    {16, "has visions, and rests",
     [](Fight& f) {
       const double at0 = f.Hit(10).Damage;
       f.Run(4.5f);
       const double at5 = f.Hit(10).Damage;
       f.Run(8);
       return at0 == 15 && at5 == 10 && f.Hit(10).Damage == 15;
     }},
    {18, "leaves pools of lava",
     [](Fight& f) {
       for (int i = 0; i < 60; ++i) f.Hit(1, 10181);
       const double before = f.enemy->Hp();
       f.Run(1.5f);
       std::vector<AreaBase*> pools;
       BattleRoot::Instance().EffectRoot->CollectBelow(pools);
       return !pools.empty() && pools.size() < 20 && f.enemy->Hp() < before;
     }},
};

TEST(Army, KindsLearnATrickAtLevel20) {
  for (const TrickCase& c : TRICKS) {
    SCOPED_TRACE(fmt::format("{}: {}", c.kind, c.tells));
    for (const bool isLearned : {false, true}) {
      Fight fight;
      fight.Build(c.kind).SetCanDoSkill(false);
      if (isLearned) fight.tower->AddSkill(10008 + c.kind * 10);
      EXPECT_EQ(c.happens(fight), isLearned);
    }
  }
}

// It may come with every hit, so it must not grow: the tenth would end any boss.
TEST(Army, WhatIsLeftOnAFoeAgainIsNoStronger) {
  OpenTables();
  std::set<int> left;
  for (const BuffCfg& row : BuffConfig::GetList())
    if (row.Actor.starts_with("BuffTriggerBuff") || row.Actor == "BuffAreaTrigger")
      left.insert(row.Args.begin(), row.Args.end());
  for (const SkillCfg& row : SkillConfig::GetList()) left.insert(row.BuffTrigger.begin(), row.BuffTrigger.end());
  for (int id : left) {
    SCOPED_TRACE(id);
    Fight fight;
    const BuffCfg* row = BuffConfig::Get(id);
    if (!row || row->BindType != EBindType::Monster) continue;
    DamageData hit{.AttackID = fight.tower->InsID(), .TargetID = fight.enemy->InsID(), .Damage = 1};
    fight.enemy->AddBuff(id, &hit);
    const BuffBase* buff = fight.enemy->AddBuff(id, &hit);
    for (std::size_t i = 0; buff && i < row->AttrTypes.size(); ++i)
      EXPECT_EQ(buff->GetAttrInt(row->AttrTypes[i], false), row->AttrValues[i]);
  }
}

// ---- cards that the castle finds late

// Each further card makes it worse: slow, stopped, dizzy.
TEST(Army, HoneyGetsStickier) {
  const int EXPECTED[] = {1040001, 1040002, 1040003};
  for (int taken = 1; taken <= 3; ++taken) {
    Fight fight;
    fight.Build(1).SetCanDoSkill(false);
    for (int i = 0; i < taken; ++i) BattleManager::Buffs().AddBuff(1020008);
    EXPECT_TRUE(HitsUntil(fight, 10011, EXPECTED[taken - 1])) << taken;
    for (int other : EXPECTED) EXPECT_EQ(fight.enemy->GetBuff(other) != nullptr, other == EXPECTED[taken - 1]);
  }
}

TEST(Army, WhoStrikesTheHomeMayFindTheWrongDoor) {
  Fight fight;
  BattleManager::Buffs().AddBuff(3010109);
  const CellList& road = BattleManager::Map().RoadPath()[0];
  const int id = BattleManager::CreateEnemy(2101, GetGridPos(road.Back()), {.ID = 2101, .Line = 0});
  auto& rat = *static_cast<ActorEnemyBase*>(BattleManager::GetActor(id));
  rat.SetCanDoSkill(false);
  for (int i = 0; i < 40; ++i) BattleManager::Home()->OnHurt({.AttackID = id, .Damage = 1});
  fight.Run(2);
  EXPECT_LT(glm::distance(rat.WorldPos(), GetGridPos(road[1])), 1);
  EXPECT_GT(rat.PathLeft(), road.Count() - 4);  // all the way again, not over the grass
}

TEST(Army, NothingFollowsThroughTheWrongDoor) {
  constexpr int HOOK = 10141, LAVA = 10181;
  const struct {
    int bullet;
    float thrown;
  } CASES[] = {
      {HOOK, .5f}, {HOOK, .65f}, {LAVA, .5f}};  // the first one has him when he goes, the others are on their way
  for (const auto& [bullet, thrown] : CASES) {
    SCOPED_TRACE(fmt::format("{} at {}", bullet, thrown));
    Fight fight;
    fight.tower->SetCanDoSkill(false);
    BattleManager::Buffs().AddBuff(3010109);
    fight.tower->SetAttr(EAttr::AtkRange, 150, EAttrFrom::Buff);
    const CellList& road = BattleManager::Map().RoadPath()[0];
    const glm::vec2 gate = GetGridPos(road.Back());
    const int id = BattleManager::CreateEnemy(2101, gate, {.ID = 2101, .Line = 0});
    ActorBase& guest = *BattleManager::GetActor(id);
    guest.SetCanDoSkill(false);
    for (int i = 0; i < 40; ++i) BattleManager::Home()->OnHurt({.AttackID = id, .Damage = 1});
    fight.Run(thrown);
    BattleManager::AddBullet(bullet, gate + glm::vec2{0, 1}, {0, -1},
                             {.AttackID = fight.tower->InsID(), .TargetID = id, .Damage = 1});
    fight.Run(1 - thrown);
    const double before = guest.Hp();
    fight.Run(1);
    EXPECT_LT(glm::distance(guest.WorldPos(), GetGridPos(road[1])), 1);
    fight.Run(2);
    EXPECT_EQ(guest.Hp(), before);
  }
}

TEST(Army, ABeatenHomeIsWideAwake) {
  Fight fight;
  BattleManager::Buffs().AddBuff(3010110);
  ActorHome& home = *BattleManager::Buildings().Home();
  const auto rate = [&] { return home.homeTowers[0]->GetAttr(EAttr::AtkSpeed); };
  const float usual = rate();
  home.OnHurt({.Damage = 100});
  EXPECT_FLOAT_EQ(rate(), usual);
  home.OnHurt({.Damage = 60});
  EXPECT_FLOAT_EQ(rate(), usual * 2);
  constexpr int CRACK = 71901;
  home.DoubleTower()->Scan({0, 1}, 1, 1, 1);
  const int crack = BattleManager::CreateSummon(CRACK, home.InsID(), home.WorldPos());
  fight.Run(4.1f);
  EXPECT_FALSE(BattleManager::GetActor(crack)) << "what its beam leaves burns as long as ever";
  fight.Run(1.1f);
  EXPECT_FLOAT_EQ(rate(), usual);
}

TEST(Army, BigCannonsHitHarderWithShotsAndWithTheBeam) {
  constexpr int SHOT = 13001, BEAM = 13002, BIG_CANNONS = 3010105;
  Fight fight;
  BattleManager::Buffs().AddBuff(BIG_CANNONS);
  for (int skill : {SHOT, BEAM})
    EXPECT_NEAR(
        fight.enemy->OnHurt({.AttackID = BattleManager::Home()->InsID(), .SkillID = skill, .Damage = 100}).Damage, 160,
        .001)
        << skill;
}

TEST(Army, FeetGetHeavyNearHeroes) {
  Fight fight;
  CollectModule::Instance().UnlockHero(1);
  BattleActors& actors = BattleManager::BattleMode()->actors;
  ComeAndGo::CreateHeroes();
  ActorHeroBase& hero = *actors.heroes.All().back();
  hero.SetCanDoSkill(false);
  hero.Show(1, hero.InsID(), fight.enemy->WorldPos() - glm::vec2{6, 0});
  BattleManager::Buffs().AddBuff(2010003);
  fight.Run(.2f);
  EXPECT_FLOAT_EQ(fight.enemy->AnimSpeed(), 1);
  hero.SetPos(fight.enemy->WorldPos() - glm::vec2{.5f, 0});
  fight.Run(.2f);
  EXPECT_FLOAT_EQ(fight.enemy->AnimSpeed(), .8f);
}

// All of his hit, also the share of full health in it, which is most of it later on.
TEST(Army, BrandHitsHarderWhileHeHums) {
  constexpr int BRAND = 3, SHARE = 2020301, SONG = 12033;
  Fight fight;
  CollectModule::Instance().UnlockHero(BRAND);
  ComeAndGo::CreateHeroes();
  ActorHeroBase& brand = *BattleManager::Actors().heroes.All().back();
  brand.SetCanDoSkill(false);
  brand.AddBuff(SHARE);
  const auto hit = [&] { return fight.enemy->OnHurt({.AttackID = brand.InsID(), .Damage = 20}).Damage; };
  EXPECT_NEAR(hit(), 30, .001);
  brand.DoSkill(SONG);
  EXPECT_NEAR(hit(), 39, .001);
  fight.Run(4.1f);
  EXPECT_NEAR(hit(), 30, .001);
}

TEST(Army, LanternsOnTheWallsHelpEveryTower) {
  Fight fight;
  const float before = fight.tower->AtkRange();
  BattleManager::Home()->AddBuff(3030134);
  EXPECT_NEAR(fight.tower->AtkRange(), before * 1.05f, .001f);
  EXPECT_NEAR(fight.Build(1).AtkRange(), 2.3f * 1.05f, .001f);
}

// ---- who comes after the first chapter

int Count(int monster) {
  const auto all = BattleManager::Actors().enemies.All();
  return static_cast<int>(std::count_if(all.begin(), all.end(), [=](auto* e) { return e->CfgID() == monster; }));
}
int Misses(Fight& f) {
  int misses = 0;
  for (int i = 0; i < 400; ++i) misses += f.Hit(9).DamageType == EDamageType::Miss;
  return misses;
}
// Somebody of ours in his way.
ActorBase& Stop(Fight& f) {
  const CellList& road = BattleManager::Map().RoadPath()[0];
  f.enemy->SetPos(GetGridPos(road[1]));
  ActorBase& pawn = SendOut(f, 70400, GetGridPos(road[2]));
  pawn.SetHp(1e6, 1e6);
  return pawn;
}
// Whether such a bullet hurts one of us.
bool Throws(Fight& f, int bullet, float seconds = 4) {
  int hits = 0;
  Life test;
  BattleEvent::AddEvent<EBattleEvent::OnDamage>(test, [&](DamageData& hit) { hits += hit.BulletID == bullet; });
  f.Run(seconds);
  return hits > 0;
}
// How far he is from whom he meets on the road when he hurts him.
float ReachOf(Fight& f, ActorEnemyBase& e) {
  const CellList& road = BattleManager::Map().RoadPath()[0];
  e.SetPos(GetGridPos(road[1]));
  e.SetPath(BattleManager::Map().GetEnemyPath(e.WorldPos(), true), true);
  ActorBase& pawn = SendOut(f, 70400, GetGridPos(road[6]));
  pawn.SetHp(1e6, 1e6);
  pawn.StopMove(pawn.life);
  for (int i = 0; i < 200 && pawn.Hp() == 1e6; ++i) f.Run(.1f);
  return pawn.Hp() < 1e6 ? glm::distance(pawn.WorldPos(), e.WorldPos()) : 0;
}
// Neither a whirl nor a hook does anything to him.
bool IsUnmoved(Fight& f, ActorEnemyBase& e) {
  constexpr int HOOK = 10141;
  f.Build(6);
  SendOut(f, WHIRL, e.WorldPos()).SetPos(e.WorldPos());
  f.Run(.2f);
  const bool isSlow = e.AnimSpeed() < 1;
  BattleManager::AddBullet(HOOK, e.BodyPos() - glm::vec2{1, 0}, {1, 0}, {.TargetID = e.InsID(), .Damage = 1});
  f.Run(.5f);
  return !isSlow && e.Hp() < 1e6 && e.timesDragged == 0;
}

bool BreathesAround(Fight& f, ActorEnemyBase&) {
  const CellList& road = BattleManager::Map().RoadPath()[0];
  const std::pair<int, glm::vec2> BENDS[] = {{2, {.58f, 0}},  {2, {0, .58f}},  {2, {.45f, -.37f}},
                                             {6, {-.58f, 0}}, {6, {0, -.58f}}, {6, {-.45f, -.37f}}};
  return std::all_of(std::begin(BENDS), std::end(BENDS), [&](const auto& bend) {
    const glm::vec2 place = GetGridPos(road[bend.first]);
    f.Meet(2506).SetPos(place);
    ActorBase& pawn = SendOut(f, 70400, place + bend.second);
    pawn.StopMove(pawn.life);
    pawn.SetHp(1e6, 1e6);
    const bool isHurt = Throws(f, 25061, 3);
    BattleManager::BattleMode()->actors.summons.Clear();
    return isHurt;
  });
}

struct EnemyCase {
  int id;
  const char* tells;
  bool (*happens)(Fight&, ActorEnemyBase&);
};
const EnemyCase ENEMIES[] = {
    {2109, "half of all slows fail, also those of a whirlwind",
     [](Fight& f, ActorEnemyBase& e) {
       int slow = 0;
       for (int i = 0; i < 100; ++i) {
         SendOut(f, WHIRL, e.WorldPos()).SetPos(e.WorldPos());
         f.Run(.05f);
         slow += e.AnimSpeed() < 1;
         BattleManager::BattleMode()->actors.summons.Clear();
       }
       return std::abs(slow - 50) < 15;
     }},
    {2201, "claws up", [](Fight& f, ActorEnemyBase&) { return f.Run(6.5f), f.Hit(100).Damage == 35; }},
    {2201, "and yet a lucky shot sends him home",
     [](Fight& f, ActorEnemyBase& e) {
       constexpr int LUCKY_SHOT = 1020007;
       BuffCfg lucky = *BuffConfig::Get(LUCKY_SHOT);
       lucky.ID = 0;
       lucky.TriggerOdds = 100;
       f.tower->AddBuff(f.Row(lucky));
       return f.Run(6.5f), f.Hit(1), !e.IsAlive();
     }},
    {2202, "always mending", [](Fight& f, ActorEnemyBase& e) { return e.SetHp(5e5), f.Run(2.1f), e.Hp() > 5.5e5; }},
    {2203, "one hit in four misses", [](Fight& f, ActorEnemyBase&) { return std::abs(Misses(f) - 100) < 40; }},
    {2205, "lies down and heals",
     [](Fight& f, ActorEnemyBase& e) { return e.SetHp(5e5), f.Hit(1), f.Run(7), e.AnimSpeed() == 0 && e.Hp() > 5e5; }},
    {2206, "dives when he is hit, and nobody aims at the water",
     [](Fight& f, ActorEnemyBase& e) {
       const bool isGone =
           f.Hit(9).DamageType == EDamageType::NotWork && (f.Run(.1f), e.object->alpha == 0) && !e.CanHit(0);
       return f.Run(1.1f), isGone && f.Hit(9).DamageType == EDamageType::Normal && e.object->alpha == 1;
     }},
    {2206, "comes up beyond whoever stops him, and goes on",
     [](Fight& f, ActorEnemyBase& e) {
       ActorBase& pawn = Stop(f);
       pawn.StopMove(pawn.life);
       f.Run(2), f.Hit(9), f.Run(4);
       return glm::distance(e.WorldPos(), pawn.WorldPos()) > 2.5f;
     }},
    {2206, "strikes nobody from under water",
     [](Fight& f, ActorEnemyBase& e) {
       const ActorBase& home = *BattleManager::Home();
       const double full = home.Hp();
       e.Attack({.AttackID = e.InsID(), .TargetID = home.InsID(), .Damage = 9});
       return f.Hit(9), e.GoOn(), f.Run(2), home.Hp() == full;
     }},
    {2301, "faster after each corner",
     [](Fight&, ActorEnemyBase& e) {
       for (int i = 0; i < 2; ++i) BattleEvent::DispatchEvent<EBattleEvent::OnCross>(e.InsID());
       return std::abs(e.AnimSpeed() - 1.2f) < .001f;
     }},
    {2302, "leaves three Scurries", [](Fight& f, ActorEnemyBase&) { return f.Hit(1e9), Count(2103) == 3; }},
    {2304, "calls three Nibbles", [](Fight& f, ActorEnemyBase&) { return f.Run(7), Count(2101) == 3; }},
    {2401, "knows no cold, but honey",
     [](Fight&, ActorEnemyBase& e) { return !e.AddBuff(SLOW) && !e.AddBuff(STOP) && e.AddBuff(HONEY); }},
    {2402, "falls apart", [](Fight& f, ActorEnemyBase&) { return f.Hit(1e9), Count(2452) == 1; }},
    {2403, "a thick coat",
     [](Fight& f, ActorEnemyBase&) { return f.Hit(9).Damage == 0 && (f.Run(3.1f), f.Hit(9).Damage == 9); }},
    {2405, "leaps beside a tower and flattens its neighbours",
     [](Fight& f, ActorEnemyBase&) {
       for (int cell : GetAroundIndex(f.tower->OffsetIndex(), 1)) f.AddTower("tower_archer", cell);
       const std::size_t before = BattleManager::Actors().buildings.All().size();
       return f.Run(4), BattleManager::Actors().buildings.All().size() < before - 1;
     }},
    {2501, "strikes from two cells away", [](Fight& f, ActorEnemyBase& e) { return ReachOf(f, e) > 1.4f; }},
    {2503, "gets up again, four times in ten",
     [](Fight& f, ActorEnemyBase&) {
       int again = 0;
       for (int i = 0; i < 50; ++i) {
         f.Hit(1e9);
         f.Run(.3f);
         again += Count(2503);
         BattleManager::BattleMode()->actors.enemies.Clear();
         f.enemy = f.AddEnemy(f.tower->WorldPos() + glm::vec2{1, 0});
         f.Meet(2503);
       }
       return std::abs(again - 20) < 12;
     }},
    {2504, "nothing holds him", [](Fight&, ActorEnemyBase& e) { return !e.AddBuff(STOP) && !e.AddBuff(1041401); }},
    {2505, "throws at Pawns from afar", [](Fight& f, ActorEnemyBase& e) { return ReachOf(f, e) > 1.8f; }},
    {2506, "breathes on whoever stops him, on all sides", BreathesAround},
    {2601, "nothing touches her at first",
     [](Fight& f, ActorEnemyBase&) { return f.Hit(9).Damage == 0 && (f.Run(2.1f), f.Hit(9).Damage == 9); }},
    {2602, "pulls himself together once, however many hit him as he falls",
     [](Fight& f, ActorEnemyBase& e) {
       f.Hit(1e9), f.Hit(1e9), f.Run(.2f);
       const bool isUp = e.HpPercent() > .45f && e.HpPercent() < .55f;
       return f.Hit(1e9), isUp && !e.IsAlive();
     }},
    {2604, "nine lives", [](Fight& f, ActorEnemyBase&) { return std::abs(Misses(f) - 160) < 50; }},
    {2605, "half damage", [](Fight& f, ActorEnemyBase&) { return f.Hit(100).Damage == 50; }},
    {2606, "a long beam", [](Fight& f, ActorEnemyBase& e) { return ReachOf(f, e) > 2.4f; }},
    {2606, "which no sheep has",
     [](Fight& f, ActorEnemyBase& e) {
       const auto hasBeam = [] { return BattleRoot::Instance().EffectRoot->FindBelow("eff_stare") != nullptr; };
       Stop(f), f.Run(1);
       const bool hadBeam = hasBeam();
       return e.AddBuff(SHEEP), f.Run(.1f), hadBeam && !hasBeam();
     }},
    // Hardly anybody leaves her more than four seconds.
    {2658, "calls the Boos", [](Fight& f, ActorEnemyBase&) { return f.Run(3), Count(2601) == 3; }},
    // ---- the crowned ones
    {2255, "still lies down",
     [](Fight& f, ActorEnemyBase& e) { return e.SetHp(5e5), f.Hit(1), f.Run(7), e.Hp() > 5e5; }},
    {2353, "hoots at the gate",
     [](Fight& f, ActorEnemyBase& e) {
       e.SetPos(GetGridPos(BattleManager::Map().RoadPath()[0].Back()));
       return Throws(f, 23531);
     }},
    {2454, "it snows on whoever he fights", [](Fight& f, ActorEnemyBase&) { return Stop(f), Throws(f, 24541); }},
    {2504, "neither a whirl nor a hook moves him", IsUnmoved},
    {2554, "nor his king", IsUnmoved},
    {2554, "what he rams smoulders",
     [](Fight& f, ActorEnemyBase&) {
       const ActorBase& pawn = Stop(f);
       return f.Run(2), pawn.GetBuff(4020554) != nullptr;
     }},
    {2655, "leans on a tower if he is stopped",
     [](Fight& f, ActorEnemyBase&) {
       const int tower = f.AddTower("tower_archer", BattleManager::Map().RoadPath()[0][2] - 1)->InsID();
       return Stop(f), f.Run(4), !BattleManager::GetActor(tower);
     }},
};

TEST(Army, EnemiesHaveTheirTricks) {
  for (const EnemyCase& c : ENEMIES) {
    SCOPED_TRACE(fmt::format("{}: {}", c.id, c.tells));
    Fight fight;
    ActorEnemyBase& enemy = fight.Meet(c.id);
    enemy.SetHp(1e6, 1e6);
    EXPECT_TRUE(c.happens(fight, enemy));
  }
}

// Pawns cannot reach who flies: if he stopped for them, both would fight for ever.
TEST(Army, FlyersStopForNobodyOnTheGround) {
  OpenTables();
  for (const MonsterCfg& row : MonsterConfig::GetList())
    if (row.Type == EEnemyType::Fly && row.MonsterInfoId)
      EXPECT_EQ(row.TargetTypes, std::vector{EEnemyType::Fly}) << row.ID;
}

TEST(Army, MaskNeverWalksTheRoad) {
  OpenTables();
  constexpr int MASK = 2108;
  int raids = 0;
  for (const WaveCfg& wave : WaveConfig::GetList()) {
    for (const auto* road : {&wave.Group_1, &wave.Group_2})
      for (const IntPair& guests : road->Pairs()) EXPECT_NE(guests.first, MASK) << wave.ID;
    for (const auto& hole : wave.Raid.Groups())
      for (const IntPair& guests : hole.Pairs()) raids += guests.first == MASK;
  }
  EXPECT_GT(raids, 0);
}

// ---- nothing is code that nobody ever saw

TEST(Army, EveryClassHasItsPlaceInTheGame) {
  Fight fight;
  const std::string_view NOT_NAMED[] = {
      "SkillBase", "Skill.SkillActive",        // others derive from them
      "ActorBuilding", "ClickAndDragHandler",  // code makes these
      "BuffDamageByEnemyType"                  // and no row needs it yet
  };
  const auto isExcused = [&](std::string_view name) {
    return std::find(std::begin(NOT_NAMED), std::end(NOT_NAMED), name) != std::end(NOT_NAMED);
  };
  const auto names = [](const auto& rows, std::string_view name) {
    return std::any_of(rows.begin(), rows.end(), [=](const auto& row) { return row.Actor == name; });
  };
  for (const BuffEntry& buff : BuffClasses())
    EXPECT_NE(names(BuffConfig::GetList(), buff.name), isExcused(buff.name)) << buff.name;
  for (const SkillEntry& skill : SkillClasses())
    EXPECT_NE(names(SkillConfig::GetList(), skill.name), isExcused(skill.name)) << skill.name;
  std::string templates;
  for (std::string_view name : GamePack().Names("template/")) templates += GamePack().FindText(name);
  for (const ClassEntry& part : BattleClasses()) {
    const bool isNamed = templates.find(fmt::format("<{} ", part.name)) != std::string::npos ||
                         templates.find(fmt::format("<{}>", part.name)) != std::string::npos ||
                         templates.find(fmt::format(" {}.", part.name)) != std::string::npos;
    EXPECT_NE(isNamed, isExcused(part.name)) << part.name;
  }
}
}  // namespace
