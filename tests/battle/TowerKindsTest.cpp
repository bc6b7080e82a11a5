#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/towers/ActorTower.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "engine/Clips.h"
#include "framework/GameEvents.h"
#include "tests/battle/Fight.h"

// What differs between the kinds of towers, and their shots.
namespace {
constexpr int CELL = 24;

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

// ---- units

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
}  // namespace
