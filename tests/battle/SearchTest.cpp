#include <gtest/gtest.h>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/towers/ActorTower.h"
#include "engine/Rect.h"
#include "tests/battle/Fight.h"

namespace {
constexpr int GROUND = 1 << 1, FLY = 1 << 2;

// Enemies at known places, apart from the one that the fight brings along.
class Search : public testing::Test {
 protected:
  Search() { fight.Hit(1e9); }
  ActorEnemyBase* At(float x, float y) { return fight.AddEnemy({x, y}); }
  static std::vector<ActorEnemyBase*> List(const ActorList<ActorEnemyBase>& found) {
    std::vector<ActorEnemyBase*> all;
    for (ActorEnemyBase* enemy : found) all.push_back(enemy);
    return all;
  }
  Fight fight;
};

TEST_F(Search, TheNearestIsTheFirstAmongEquals) {
  ActorEnemyBase *here = At(0, 0), *right = At(1, 0), *left = At(-1, 0), *far = At(0, 3);
  EXPECT_EQ(BattleManager::Actors().enemies.Nearest({0, 0}, 5, 0), right) << "not the one on the very spot";
  EXPECT_EQ(BattleManager::Actors().enemies.Nearest({-.1f, 0}, 5, 0), here);
  EXPECT_EQ(BattleManager::Actors().enemies.Nearest({0, 0}, 1, 0), nullptr) << "the limit is outside";
  EXPECT_EQ(BattleManager::Actors().enemies.AreaNearest({0, 0}, .5f, 5, 0), right);
  EXPECT_EQ(BattleManager::Actors().enemies.AreaNearest({0, 0}, 1, 5, 0), far) << "and so is the other one";

  right->ChangeEnemyType(EEnemyType::Fly);
  EXPECT_EQ(BattleManager::Actors().enemies.Nearest({0, 0}, 5, GROUND), left);
  EXPECT_EQ(BattleManager::Actors().enemies.Nearest({0, 0}, 5, FLY), right);
  EXPECT_EQ(List(BattleManager::Actors().enemies.Hittable(GROUND | FLY)).size(), 4u);
}

TEST_F(Search, AreasHoldThoseInside) {
  ActorEnemyBase *here = At(0, 0), *right = At(1, 0);
  At(0, 3);
  EXPECT_EQ(List(BattleManager::Actors().enemies.InArea({0, 0}, 1.1f, 0)), (std::vector{here, right}));
  EXPECT_EQ(List(BattleManager::Actors().enemies.InArea({0, 0}, 1, 0)), (std::vector{here}));
  EXPECT_EQ(List(BattleManager::Actors().enemies.InDistance({0, 0}, 1.1f, 0)), (std::vector{right}));
  EXPECT_EQ(List(BattleManager::Actors().enemies.InBounds({{0, -1}, {1, 1}}, 0)), (std::vector{here, right}));
}

// Who falls while a list is walked is left out, and who comes is not in it.
TEST_F(Search, AListMayBeWalkedWhileEnemiesFall) {
  for (int i = 0; i < 4; ++i) At(static_cast<float>(i), 0);
  int hurt = 0;
  for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.Hittable(0)) {
    ++hurt;
    enemy->OnHurt({.Damage = 1e9});
    if (hurt == 1) BattleManager::Actors().enemies.All()[0]->OnHurt({.Damage = 1e9});
    At(5, 5);
  }
  EXPECT_EQ(hurt, 3);
  EXPECT_EQ(BattleManager::Actors().enemies.All().size(), 3u);
}

TEST_F(Search, TheDensestCrowdIsTheLowest) {
  EXPECT_EQ(BattleManager::Actors().enemies.Densest({0, 0}, 9, 0), nullptr);
  ActorEnemyBase* alone = At(0, -5);
  EXPECT_EQ(BattleManager::Actors().enemies.Densest({0, 0}, 9, 0), alone);
  At(0, 4);
  ActorEnemyBase* lower = At(0, 3);
  EXPECT_EQ(BattleManager::Actors().enemies.Densest({0, 0}, 9, 0), lower);
}

TEST_F(Search, ABossHalfWayDownIsFoundAmongTheSmall) {
  const auto come = [this](EEnemyQuality quality, float y) {
    const int row = fight.Row(MonsterCfg{.Quality = quality, .Res = "test_enemy", .HP = 100});
    const glm::vec2 at{1, y};
    return BattleManager::BattleMode()->waves.CreateEnemy(row, at, std::array{at}, {.ID = row});
  };
  const EnemyList& enemies = BattleManager::Actors().enemies;
  come(EEnemyQuality::Normal, 0);
  come(EEnemyQuality::Boss, 3);
  EXPECT_EQ(enemies.NearBoss(0), nullptr);
  const ActorEnemyBase *boss = come(EEnemyQuality::Boss, 2), *elite = come(EEnemyQuality::Elite, -1);
  EXPECT_EQ(enemies.NearBoss(0), elite);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(elite->InsID());
  EXPECT_EQ(enemies.NearBoss(0), boss);
  EXPECT_EQ(enemies.NearBoss(FLY), nullptr);
}

TEST_F(Search, EnemiesAttackWhatStandsInTheirWayFirst) {
  ActorBase* home = BattleManager::Home();
  const glm::vec2 pos = home->WorldPos() + glm::vec2{0, 1};
  const std::vector kinds{EActorType::Wall, EActorType::TowerSummon, EActorType::Building};
  EXPECT_EQ(BattleManager::GetNearestTarget(pos, 3, GROUND, kinds), home);
  EXPECT_EQ(BattleManager::GetNearestTarget(pos, .5f, GROUND, kinds), nullptr);
}

TEST_F(Search, AreasOfSeveralKinds) {
  ActorEnemyBase* enemy = At(0, 0);
  const std::vector kinds{EActorType::Enemy, EActorType::Building};
  const auto count = [&](glm::vec2 pos, float radius, std::vector<EBuildingType> types = {}) {
    return BattleManager::GetAreaTarget(pos, radius, 0, kinds, types).Count();
  };
  EXPECT_EQ(count(enemy->WorldPos(), .1f), 1);
  EXPECT_EQ(count(fight.tower->WorldPos(), .1f), 1);
  EXPECT_EQ(count(fight.tower->WorldPos(), .1f, {EBuildingType::Home}), 0);
  // The home counts as a whole, and once.
  EXPECT_EQ(count(BattleManager::Home()->WorldPos() + glm::vec2{1, 0}, .5f), 1);
}
}  // namespace
