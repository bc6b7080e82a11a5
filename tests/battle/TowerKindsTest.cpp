#include <gtest/gtest.h>

#include <glm/geometric.hpp>
#include <set>

#include "battle/board/BattleMap.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/towers/ActorTower.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "engine/Clips.h"
#include "framework/GameEvents.h"
#include "tests/battle/Fight.h"

// What differs between the kinds of towers, and their shots.
namespace {
constexpr int CELL = 24;
constexpr int SHOOTERS[] = {1, 2, 3, 5, 7, 10, 12, 16, 17, 18};

int Flying() {
  std::vector<BulletBase*> bullets;
  BattleRoot::Instance().EffectRoot->CollectBelow(bullets);
  return static_cast<int>(bullets.size());
}

// ---- a burst

struct BurstCase {
  const char* what;
  int more, gun, first, all;
};
const BurstCase BURST_CASES[] = {
    {"a single shot", 0, 0, 1, 1}, {"one after the other", 2, 0, 1, 3}, {"out of two nozzles", 2, 1, 2, 6}};

TEST(Soaker, Sprays) {
  for (const BurstCase& c : BURST_CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    ActorTower* soaker = fight.AddTower("tower_soaker", CELL);
    const int bullet = fight.Row(BulletCfg{.Res = "bullet_drop", .Speed = 10});
    soaker->AddAttr(EAttr::Bullet, c.more, EAttrFrom::Buff);
    soaker->AddAttr(EAttr::Gun, c.gun, EAttrFrom::Buff);
    soaker->DoAttack({.AttackID = soaker->InsID(), .BulletID = bullet});
    EXPECT_EQ(Flying(), c.first);
    fight.Run(1);
    EXPECT_EQ(Flying(), c.all);
  }
}

TEST(Soaker, StopsWhenItLeaves) {
  Fight fight;
  ActorTower* soaker = fight.AddTower("tower_soaker", CELL);
  const int bullet = fight.Row(BulletCfg{.Res = "bullet_drop", .Speed = 10});
  soaker->AddAttr(EAttr::Bullet, 4, EAttrFrom::Buff);
  soaker->DoAttack({.AttackID = soaker->InsID(), .BulletID = bullet});
  fight.Run(.3f);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(soaker->InsID());
  ASSERT_EQ(fight.AddTower("tower_soaker", CELL), soaker) << "its object is somebody else now";
  fight.Run(1);
  EXPECT_EQ(Flying(), 2);
}

// ---- stars and help

TEST(Archer, GetsTheGreatBow) {
  Fight fight;
  ActorTower* archer = fight.AddTower("tower_archer", CELL, 3);
  const Clips* look = archer->object->GetBelow<Clips>();
  EXPECT_EQ(look->skin, "skin_2");
  archer->AddBuff(1030102);
  EXPECT_EQ(look->skin, "great_2");
}

TEST(Scholar, EarnsSparks) {
  Fight fight;
  ActorTower* scholar = fight.AddTower("tower_scholar", CELL);
  int sparks = 0;
  GlobalEvent::AddEvent<EGameEvent::BattleExpChange>(scholar->life, [&] { ++sparks; });
  scholar->AddAttr(EAttr::Exp, 25, EAttrFrom::Buff);
  EXPECT_EQ(scholar->GetTarget(), nullptr) << "it reads";
  scholar->DoAttack({});
  fight.Run(2);
  EXPECT_GT(sparks, 0);
}

// ---- shots

class Shot : public testing::Test {
 protected:
  // Enemies stand half a unit apart on its way.
  std::vector<double> Fire(std::string_view res, DamageData hit, int speed = 800, float seconds = 1) {
    std::vector<ActorEnemyBase*> row{fight.enemy};
    for (int i = 1; i < 5; ++i) row.push_back(fight.AddEnemy(fight.enemy->WorldPos() + glm::vec2{.5f * i, 0}));
    hit.AttackID = fight.tower->InsID();
    hit.Damage = 100;
    const int id = fight.Row(BulletCfg{.Res = std::string(res), .Speed = speed});
    BattleManager::AddBullet(id, fight.enemy->WorldPos() - glm::vec2{1, 0}, {1, 0}, hit);
    fight.Run(seconds);
    std::vector<double> lost;
    for (const ActorEnemyBase* enemy : row) lost.push_back(1000 - enemy->Hp());
    return lost;
  }
  Fight fight;
};

TEST_F(Shot, AGreatArrowGoesThroughEverybody) {
  EXPECT_EQ(Fire("bullet_arrow_great", {}), (std::vector<double>{100, 100, 100, 100, 100}));
  EXPECT_EQ(Flying(), 0) << "up to the edge";
}

TEST_F(Shot, AGearTakesAShareOfEverybody) {
  auto attr = std::make_shared<Attribute>();
  attr->AddAttr(EAttr::DamageByMaxHp, 1000, EAttrFrom::Buff);
  EXPECT_EQ(Fire("bullet_gear", {.TargetID = fight.enemy->InsID(), .Attr = attr}, 800),
            (std::vector<double>{200, 200, 200, 200, 200}));
  EXPECT_EQ(Flying(), 0) << "up to the edge";
}

TEST_F(Shot, ARocketHurtsAllAround) {
  fight.tower->AddAttr(EAttr::Radius, 80, EAttrFrom::Buff);
  EXPECT_EQ(Fire("bullet_rocket", {}), (std::vector<double>{100, 100, 0, 0, 0}));
  EXPECT_EQ(Flying(), 0);
}

TEST_F(Shot, ABlastIsWhereItIsSeen) {
  fight.tower->AddAttr(EAttr::Radius, 80, EAttrFrom::Buff);
  ActorEnemyBase* aimedAt = fight.AddEnemy(fight.enemy->WorldPos() + glm::vec2{0, 3});
  EXPECT_EQ(Fire("bullet_rocket", {.Pos = aimedAt->BodyPos()})[0], 100);
  EXPECT_EQ(aimedAt->Hp(), 1000);
}

// Of a tower that is gone by then it only knows that Wands see no flyers.
TEST_F(Shot, ABoltOutlivesItsTower) {
  ActorEnemyBase* flyer = fight.AddEnemy(fight.enemy->WorldPos() + glm::vec2{0, .2f});
  flyer->ChangeEnemyType(EEnemyType::Fly);
  BattleManager::AddBullet(fight.Row(BulletCfg{.Res = "bullet_bolt", .Speed = 800}),
                           fight.enemy->WorldPos() - glm::vec2{1, 0}, {1, 0},
                           {.AttackID = fight.tower->InsID(),
                            .TargetID = fight.enemy->InsID(),
                            .Damage = 100,
                            .Pos = fight.enemy->BodyPos()});
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(fight.tower->InsID());
  fight.Run(1);
  EXPECT_EQ(fight.enemy->Hp(), 900);
  EXPECT_EQ(flyer->Hp(), 1000);
}

// The muzzle of a Copter over the uppermost row lies beyond the board.
TEST_F(Shot, MayBeginBeyondTheEdge) {
  BattleManager::AddBullet(fight.Row(BulletCfg{.Res = "bullet_copter", .Speed = 800}),
                           {fight.enemy->WorldPos().x, 6.3f}, {0, -1},
                           {.TargetID = fight.enemy->InsID(), .Damage = 100});
  fight.Run(1);
  EXPECT_EQ(fight.enemy->Hp(), 900);
}

// Between the mark and the shots he walks on.
TEST_F(Shot, AVolleyFindsWhomItMarked) {
  constexpr int MOUSE = 2101, VOLLEY = 10132;
  ActorEnemyBase& mouse = fight.Meet(MOUSE);
  mouse.SetHp(1e6, 1e6);
  mouse.SetPath(std::array{mouse.WorldPos() + glm::vec2{4, 0}}, true);
  fight.tower->AddSkill(VOLLEY)->DoSkill();
  fight.Run(2);
  EXPECT_LT(mouse.Hp(), 1e6);
}

TEST_F(Shot, AWaveGrowsAndRunsOut) {
  auto attr = std::make_shared<Attribute>();
  attr->AddAttr(EAttr::BulletDistance, 200, EAttrFrom::Buff);
  attr->AddAttr(EAttr::ChangeDuration, 50, EAttrFrom::Buff);
  attr->AddAttr(EAttr::ChangeSize, 150, EAttrFrom::Buff);
  EXPECT_EQ(Fire("bullet_wave", {.Attr = attr}, 200, 2), (std::vector<double>{100, 100, 100, 100, 0}));
  EXPECT_EQ(Flying(), 0);
}

// The object that a shot leaves behind flies again at once.
TEST_F(Shot, RemembersNothing) {
  const int id = fight.Row(BulletCfg{.Res = "bullet_arrow", .Speed = 800});
  const glm::vec2 from = fight.enemy->WorldPos() - glm::vec2{1, 0};
  ActorEnemyBase* other = fight.AddEnemy(fight.enemy->WorldPos() + glm::vec2{1, 0});
  for (int target : {fight.enemy->InsID(), other->InsID(), fight.enemy->InsID()}) {
    BattleManager::AddBullet(id, from, {1, 0}, {.TargetID = target, .Damage = 100});
    fight.Run(.5f);
    EXPECT_EQ(Flying(), 0);
  }
  EXPECT_EQ(fight.enemy->Hp(), 800);
  EXPECT_EQ(other->Hp(), 900);
}

// Nobody in reach is safe because he is tall, walks along the uppermost row and rises above the board, or keeps far
// away from a tower that has learned to reach further.
TEST(Towers, HurtWhomTheyAimAt) {
  constexpr int BAT = 2104, GRUMBLE = 2110;
  constexpr float UPPERMOST = 5.7f;
  constexpr int MIDDLE = 67;
  for (int kind : SHOOTERS)
    for (const auto& [monster, more] : {std::pair{BAT, 1}, {GRUMBLE, 0}}) {
      SCOPED_TRACE(fmt::format("{} and {}, {} more shots", kind, monster, more));
      Fight fight;
      const glm::vec2 at = fight.Build(kind).WorldPos();
      fight.tower->AddAttr(EAttr::Bullet, more, EAttrFrom::Buff);
      ActorEnemyBase& enemy = fight.Meet(monster);
      if (!enemy.CanHit(fight.tower->TargetTypes())) continue;
      enemy.SetHp(1e9, 1e9);
      enemy.StopMove(enemy.life);
      fight.tower->AddAttr(EAttr::AtkRangeBonus, 4000, EAttrFrom::Buff);
      const float far = fight.tower->AtkRange() * .99f;
      const auto isHurtAt = [&](glm::vec2 place) {
        enemy.SetPos(place);
        const double before = enemy.Hp();
        for (int tenths = 0; tenths < 60 && enemy.Hp() == before; ++tenths) fight.Run(.1f);
        return enemy.Hp() < before;
      };
      EXPECT_TRUE(isHurtAt({at.x + 1, at.y}));
      EXPECT_TRUE(isHurtAt({at.x, UPPERMOST}));
      EXPECT_TRUE(isHurtAt({at.x, at.y - far}));
      fight.tower->ChangeGridIndex(MIDDLE, 0);
      EXPECT_TRUE(isHurtAt(fight.tower->WorldPos() + glm::vec2{0, far}));
    }
}

// Nor because he walks on while it flies. Only an Ember is wasted on runners.
TEST(Towers, HurtWhoWalksPast) {
  constexpr int MOUSE = 2101, EMBER = 18;
  for (int kind : SHOOTERS) {
    if (kind == EMBER) continue;
    SCOPED_TRACE(kind);
    Fight fight;
    const glm::vec2 at = fight.Build(kind).WorldPos();
    ActorEnemyBase& mouse = fight.Meet(MOUSE);
    mouse.SetHp(1e9, 1e9);
    mouse.SetPos(at + glm::vec2{1, 1});
    mouse.SetPath(std::array{at + glm::vec2{1, -2}}, true);
    fight.Run(5);
    EXPECT_LT(mouse.Hp(), 1e9);
  }
}

TEST(Ember, ThrowsUpwardsAlsoFromTheTray) {
  constexpr int EMBER = 41801;
  Fight fight;
  auto* ember = static_cast<ActorTower*>(BattleManager::Buildings().CreateStandbyBuilding(EMBER, -1));
  ember->SetDefaultGridIndex(CELL, 0, EBuildingMove::None);
  ember->DoAttack({.AttackID = ember->InsID(), .BulletID = fight.Row(BulletCfg{.Res = "bullet_lava", .Speed = 100})});
  fight.Run(.5f);
  std::vector<BulletBase*> lumps;
  BattleRoot::Instance().EffectRoot->CollectBelow(lumps);
  ASSERT_FALSE(lumps.empty());
  for (const BulletBase* lump : lumps) EXPECT_GT(lump->object->position.y, ember->ShootPos().y + .4f);
}

// ---- those that strike an area

TEST(Storm, StrikesEverybodyInItsCircle) {
  Fight fight;
  ActorTower* storm = fight.AddTower("tower_storm", CELL);
  std::vector<ActorEnemyBase*> enemies;
  for (float x : {1.f, 2.f, 4.f}) enemies.push_back(fight.AddEnemy(storm->WorldPos() - glm::vec2{0, x}));
  fight.Run(.1f);
  ASSERT_NE(storm->GetTarget(), nullptr);
  EXPECT_EQ(storm->GetCurAnim(), "attack");
  storm->Attack({.AttackID = storm->InsID(), .Damage = 100});
  EXPECT_EQ(enemies[0]->Hp(), 900);
  EXPECT_EQ(enemies[1]->Hp(), 900);
  EXPECT_EQ(enemies[2]->Hp(), 1000);
  while (!BattleManager::Actors().enemies.All().empty())
    BattleManager::Actors().enemies.All()[0]->OnHurt({.Damage = 1e6});
  fight.Run(.1f);
  EXPECT_EQ(storm->GetTarget(), nullptr);
  EXPECT_EQ(storm->GetCurAnim(), "daiji");
}

// A spark joins it with everybody there, from whichever side he came.
TEST(Storm, ShowsWhomItStrikes) {
  constexpr int STORM = 41101, MIDDLE = 67, MOUSE = 2101;
  Fight fight;
  const ActorBuilding* storm = BattleManager::Buildings().CreateBuilding({.id = STORM, .index = MIDDLE});
  for (float degrees : {0, 90, 180, 270}) {
    SCOPED_TRACE(degrees);
    ActorEnemyBase& enemy = fight.Meet(MOUSE);
    enemy.SetHp(1e9, 1e9);
    for (int step = -100; step <= 100; ++step) {  // to the tower, and away again
      const float away = 1 + .02f * static_cast<float>(std::abs(step));
      enemy.SetPos(storm->WorldPos() + Direction(degrees) * away);
      fight.Run(1.f / 60);
      if (step == 0) EXPECT_EQ(Flying(), 1);
    }
    EXPECT_EQ(Flying(), 0);
  }
}

TEST(Storm, StrikesAlsoIfTheLastOneWasMergedByHand) {
  constexpr int STORM = 41101;
  Fight fight;
  BattleBuildings& buildings = BattleManager::Buildings();
  ActorBuilding* last = buildings.CreateBuilding({.id = STORM, .index = CELL});
  last->Select(EBuildingSelectState::Move);
  buildings.DeleteBuilding(last->InsID());
  ActorBuilding* storm = buildings.CreateBuilding({.id = STORM, .index = CELL});
  fight.AddEnemy(storm->WorldPos() - glm::vec2{0, 1});
  fight.Run(.1f);
  EXPECT_NE(storm->GetTarget(), nullptr);
}

TEST(Trap, SnapsAtAllWhoStandOnIt) {
  Fight fight;
  ActorTower* trap = fight.AddTower("tower_trap", CELL);
  ActorEnemyBase* on = fight.AddEnemy(trap->WorldPos() + glm::vec2{.2f, .1f});
  ActorEnemyBase* beside = fight.AddEnemy(trap->WorldPos() + glm::vec2{.6f, 0});
  EXPECT_NE(trap->GetTarget(), nullptr);
  trap->DoAttack({.AttackID = trap->InsID(), .Damage = 100});
  EXPECT_EQ(on->Hp(), 900);
  EXPECT_EQ(beside->Hp(), 1000);
}

// ---- a beam that stays

TEST(Seer, HoldsOneBeam) {
  Fight fight;
  ActorTower* seer = fight.AddTower("tower_seer", CELL);
  const int bullet = fight.Row(BulletCfg{.Res = "bullet_seer"});
  ActorEnemyBase* enemy = fight.AddEnemy(seer->WorldPos() + glm::vec2{0, -1});
  for (int i = 0; i < 60; ++i) {
    seer->GetTarget();
    fight.Run(1.f / 60);
  }
  const DamageData hit{.AttackID = seer->InsID(), .BulletID = bullet, .Damage = 10};
  const auto beams = [&] {
    std::vector<BulletBase*> found;
    seer->object->CollectBelow(found);
    return found.size();
  };
  ASSERT_EQ(seer->GetTarget(), enemy);
  seer->DoAttack(hit);
  seer->DoAttack(hit);
  EXPECT_EQ(beams(), 1u);
  EXPECT_EQ(seer->GetTarget(), nullptr) << "it has no need to strike again";
  fight.Run(3.5f);
  EXPECT_NEAR(enemy->Hp(), 960, 10) << "once a second";
  seer->AddAttr(EAttr::AtkSpeed, 100, EAttrFrom::Buff);
  EXPECT_EQ(beams(), 0u) << "a new one will be quicker";
  seer->Attack(hit);
  seer->Select(EBuildingSelectState::Move);
  fight.Run(.5f);
  EXPECT_EQ(beams(), 0u) << "in the player's hand it does not begin";
  seer->Select(EBuildingSelectState::None);
  seer->DoAttack(hit);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(seer->InsID());
  EXPECT_EQ(fight.AddTower("tower_seer", CELL), seer);
  EXPECT_EQ(beams(), 0u) << "nor does its successor inherit one";
}

// Half of all hits are critical: after a critical one as often as after another.
TEST(Luck, IsNewForEachStrikeOfABeam) {
  Fight fight;
  fight.Build(16);
  fight.enemy->SetHp(1e6, 1e6);
  fight.tower->AddAttr(EAttr::CriOdds, 5000, EAttrFrom::Buff);
  std::vector<EDamageType> hits;
  std::set<double> damage;
  Life test;
  BattleEvent::AddEvent<EBattleEvent::OnDamage>(test, [&](DamageData& hit) {
    hits.push_back(hit.DamageType);
    damage.insert(hit.Damage);
  });
  fight.Run(99);
  ASSERT_GT(hits.size(), 100u);
  int changes = 0;
  for (std::size_t i = 1; i < hits.size(); ++i) changes += hits[i] != hits[i - 1];
  EXPECT_NEAR(static_cast<double>(changes) / static_cast<double>(hits.size()), .5, .15);
  EXPECT_EQ(damage.size(), 2u);
}

// ---- what is thrown

TEST_F(Shot, ABoomerangComesBack) {
  fight.tower->SetAttr(EAttr::AtkRange, 100, EAttrFrom::Buff);
  fight.tower->AddAttr(EAttr::BulletDistance, 250, EAttrFrom::Buff);
  EXPECT_EQ(Fire("bullet_boomerang", {}, 400, 2), (std::vector<double>{200, 200, 200, 100, 0}));
  EXPECT_EQ(Flying(), 0);
}

// It turns behind whoever stands at the edge, not within him.
TEST_F(Shot, ABoomerangStrikesTwiceAtTheEdge) {
  constexpr int GRUMBLE = 2110;
  ActorEnemyBase& grumble = fight.Meet(GRUMBLE);
  grumble.SetHp(1e6, 1e6);
  grumble.StopMove(grumble.life);
  grumble.SetPos({fight.tower->WorldPos().x, 5.7f});
  BattleManager::AddBullet(fight.Row(BulletCfg{.Res = "bullet_boomerang", .Speed = 400}), fight.tower->WorldPos(),
                           {0, 1}, {.AttackID = fight.tower->InsID(), .Damage = 100});
  fight.Run(3);
  EXPECT_EQ(grumble.Hp(), 1e6 - 200);
}

struct HopCase {
  const char* what;
  const char* res;
  int jump;
  std::vector<double> lost;
};
// A radius of one unit, and enemies .9 units apart: each hop goes to the furthest within two units.
const HopCase HOP_CASES[] = {{"once", "bullet_shell", 0, {100, 100, 0, 0, 0}},
                             {"and on", "bullet_shell", 1, {100, 200, 100, 100, 0}},
                             {"a rocket never", "bullet_missile", 1, {100, 100, 0, 0, 0}}};

TEST(Mortar, HopsOn) {
  for (const HopCase& c : HOP_CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    std::vector<ActorEnemyBase*> row{fight.enemy};
    for (int i = 1; i < 5; ++i) row.push_back(fight.AddEnemy(fight.enemy->WorldPos() + glm::vec2{.9f * i, 0}));
    fight.tower->AddAttr(EAttr::Jump, c.jump, EAttrFrom::Buff);
    const int skill = fight.Row(SkillCfg{.Actor = "SkillBase", .AttrTypes = {EAttr::Radius}, .AttrValues = {100}});
    fight.tower->AddSkill(skill);
    BattleManager::AddBullet(
        fight.Row(BulletCfg{.Res = c.res, .Speed = 900}), {0, 0}, {0, 1},
        {.AttackID = fight.tower->InsID(), .SkillID = skill, .Damage = 100, .Pos = fight.enemy->WorldPos()});
    fight.Run(5);
    for (std::size_t i = 0; i < row.size(); ++i) EXPECT_EQ(1000 - row[i]->Hp(), c.lost[i]) << i;
    EXPECT_EQ(Flying(), 0);
  }
}

// A shot that ends where it begins would fly for ever.
TEST(Mortar, LandsAtItsOwnFeet) {
  Fight fight;
  BattleManager::AddBullet(fight.Row(BulletCfg{.Res = "bullet_shell", .Speed = 900}), fight.enemy->WorldPos(), {0, 1},
                           {.AttackID = fight.tower->InsID(), .Damage = 100, .Pos = fight.enemy->WorldPos()});
  fight.Run(.1f);
  EXPECT_EQ(fight.enemy->Hp(), 900);
  EXPECT_EQ(Flying(), 0);
}

struct HookCase {
  const char* what;
  EEnemyQuality quality;
  int ignoreControl;
  bool comes;
};
const HookCase HOOK_CASES[] = {{"comes along", EEnemyQuality::Normal, 0, true},
                               {"does not budge", EEnemyQuality::Boss, 0, false},
                               {"has a will of his own", EEnemyQuality::Normal, 10000, false}};

TEST(Hook, FetchesWhomItCan) {
  for (const HookCase& c : HOOK_CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    const_cast<MonsterCfg&>(fight.enemy->Cfg()).Quality = c.quality;
    if (c.ignoreControl) fight.enemy->AddAttr(EAttr::IgnoreControl, c.ignoreControl, EAttrFrom::Buff);
    const glm::vec2 from = fight.enemy->WorldPos() - glm::vec2{1.5f, 0};
    BattleManager::AddBullet(fight.Row(BulletCfg{.Res = "bullet_hook", .Speed = 700}), from, {1, 0},
                             {.AttackID = fight.tower->InsID(), .TargetID = fight.enemy->InsID(), .Damage = 100});
    fight.Run(.6f);
    EXPECT_EQ(fight.enemy->Hp(), 900);
    EXPECT_EQ(glm::distance(fight.enemy->WorldPos(), from) < .5f, c.comes);
    EXPECT_EQ(Flying(), 0);
  }
}

// Its target fell before it came, and another enemy steps in its way as it returns with nothing.
TEST(Hook, CatchesOnItsWayBack) {
  Fight fight;
  constexpr float SPEED = 5, REACH = 2;
  const glm::vec2 from = fight.enemy->WorldPos() + glm::vec2{0, -1.5f};
  fight.tower->SetAttr(EAttr::AtkRange, 200, EAttrFrom::Buff);
  BattleManager::AddBullet(fight.Row(BulletCfg{.Res = "bullet_hook", .Speed = 500}), from, {1, 0},
                           {.AttackID = fight.tower->InsID(), .Damage = 100});
  fight.Run(1.2f * REACH / SPEED);
  EXPECT_EQ(fight.enemy->Hp(), 1000);
  fight.enemy->SetPos(from + glm::vec2{REACH / 2, 0});
  fight.Run(REACH / SPEED);
  EXPECT_EQ(fight.enemy->Hp(), 900);
  EXPECT_LT(glm::distance(fight.enemy->WorldPos(), from), .6f);
  EXPECT_EQ(Flying(), 0);
}

// ---- units

TEST(Camp, SendsOutPawns) {
  Fight fight;
  const auto& road = BattleManager::Map().RoadPath()[0];
  ActorTower* camp = fight.AddTower("tower_camp", road[4] + 1);
  camp->AddAttr(EAttr::CircleRange, 1, EAttrFrom::Buff);
  camp->AddAttr(EAttr::Hp, 120, EAttrFrom::Buff);
  const int card = fight.Row(BuffCfg{.Actor = "BuffBase", .BindSummon = 1});
  camp->AddBuff(card);
  auto attr = std::make_shared<Attribute>();
  attr->AddAttr(EAttr::SummonNumber, 2, EAttrFrom::Buff);
  const DamageData order{.AttackID = camp->InsID(), .BulletID = 70400, .Attr = attr};
  const auto units = [] { return BattleManager::BattleMode()->actors.summons.All(); };
  camp->DoAttack(order);
  fight.Run(4);
  ASSERT_EQ(units().size(), 2u);
  for (const ActorTowerSummonBase* unit : units()) {
    EXPECT_TRUE(BattleManager::Map().CheckPosInRoad(unit->WorldPos())) << "at the flag";
    EXPECT_EQ(unit->Hp(), 120);
    EXPECT_TRUE(unit->GetBuff(card));
  }
  camp->DoAttack(order);
  fight.Run(1);
  EXPECT_EQ(units().size(), 2u) << "in place of the others";
  // A Pawn and an enemy fight where they meet.
  ActorTowerSummonBase* pawn = units()[0];
  fight.enemy->SetPos(pawn->WorldPos());
  fight.Run(2);
  EXPECT_EQ(pawn->GetTarget(), fight.enemy);
}

TEST(Whirl, HoldsAndLetsGo) {
  Fight fight;
  const int id = BattleManager::CreateSummon(70600, fight.tower->InsID(), fight.enemy->WorldPos());
  auto* tornado = static_cast<ActorTowerSummonBase*>(BattleManager::GetActor(id));
  tornado->SetPos(fight.enemy->WorldPos() + glm::vec2{.3f, 0});
  fight.Run(1);
  EXPECT_NEAR(fight.enemy->AnimSpeed(), .6f, .01f);
  EXPECT_LT(glm::distance(fight.enemy->WorldPos(), tornado->WorldPos()), .2f);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(id);
  EXPECT_NEAR(fight.enemy->AnimSpeed(), 1, .01f);
}

TEST(Teddy, SitsOnHisTower) {
  Fight fight;
  ActorTower* scholar = fight.AddTower("tower_scholar", 20 + 2);
  const int id = BattleManager::CreateSummon(70900, scholar->InsID(), scholar->WorldPos());
  const auto* teddy = static_cast<const ActorTowerSummonBase*>(BattleManager::GetActor(id));
  ASSERT_NE(teddy, nullptr);
  EXPECT_LT(glm::distance(teddy->WorldPos(), scholar->WorldPos()), .4f);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(scholar->InsID());
  EXPECT_EQ(BattleManager::GetActor(id), nullptr) << "and leaves with it";
}

// He stays for the whole run, and his tower takes cards meanwhile.
TEST(Teddy, ReachesFurtherOnceHisTowerDoes) {
  Fight fight;
  ActorTower* scholar = fight.AddTower("tower_scholar", CELL);
  const int id = BattleManager::CreateSummon(70900, scholar->InsID(), scholar->WorldPos());
  const auto& teddy = *static_cast<const ActorTowerSummonBase*>(BattleManager::GetActor(id));
  const float before = teddy.AtkRange();
  scholar->AddAttr(EAttr::AtkRangeBonus, 1000, EAttrFrom::Buff);
  for (int wave = 0; wave < 2; ++wave) {
    GlobalEvent::DispatchEvent<EGameEvent::BattleWaveStart>();
    EXPECT_FLOAT_EQ(teddy.AtkRange(), before * 1.1f);
  }
}

// The towers they sit on have no attack that would grow with the waves.
TEST(Teddy, TakesAShareOfFullHealthLikeTheYoyo) {
  for (const auto& [unit, skill] : {std::pair{70900, 15091}, {71500, 15151}}) {
    SCOPED_TRACE(unit);
    Fight fight;
    const ActorTower* tower = fight.AddTower("tower_scholar", CELL);
    const int id = BattleManager::CreateSummon(unit, tower->InsID(), tower->WorldPos());
    fight.enemy->OnHurt({.AttackID = id, .SkillID = skill, .Damage = 10});
    EXPECT_EQ(fight.enemy->Hp(), 970);
  }
}
}  // namespace
