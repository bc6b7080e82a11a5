#include <gtest/gtest.h>

#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/flow/BattleModeDragon.h"
#include "battle/towers/ActorTower.h"
#include "bench/Budget.h"
#include "config/ConstValue.h"
#include "engine/Engine.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"

namespace {
constexpr int BALLS = 60, TOWERS = 40;

// As long as the road, under the fire of all towers that have room beside it.
class LongDragon : public testing::Test {
 protected:
  void Begin(double health) {
    OpenTables();
    ConstValue::DragonDelayStart = 0;
    auto monsters = MonsterConfig::GetList();
    for (MonsterCfg& monster : monsters) monster.HP = health;
    MonsterConfig::SetList(std::move(monsters));
    auto levels = DragonLevelConfig::GetList();
    for (DragonLevelCfg& level : levels) level.UpgradeExp = {1000000};  // no cards in between
    DragonLevelConfig::SetList(std::move(levels));
    BattleManager::Init();
    BattleManager::Start(EBattleType::Dragon, 12);
    game.Run(2.2f);
    BattleModeDragon& mode = Mode();
    mode.buildings.Home()->SetHp(1e12, 1e12);
    constexpr int KINDS[] = {40103, 40203, 40303, 40503, 40703, 41003, 41203, 41103};
    int towers = 0;
    for (int cell = 0; cell < GRID_MAX && towers < TOWERS; ++cell)
      if (mode.buildings.Map().CheckIndexValid(cell)) {
        mode.buildings.CreateBuilding({.id = KINDS[towers % 8], .index = cell});
        ++towers;
      }
    ASSERT_EQ(towers, TOWERS);
    for (int i = 0; i < 200 && mode.CreatedEnemyCount() < mode.TotalEnemyCount(); ++i) game.Run(1);
    ASSERT_GE(mode.CreatedEnemyCount(), BALLS);
  }
  ~LongDragon() override { BattleManager::Out(); }
  static BattleModeDragon& Mode() { return dynamic_cast<BattleModeDragon&>(*BattleManager::BattleMode()); }
  Game game;
  KeepTables<MonsterConfig, DragonLevelConfig> keep;
};

TEST_F(LongDragon, UnderFire) {
  Begin(1e12);
  int hits = 0;
  Life life;
  BattleEvent::AddEvent<EBattleEvent::OnDamage>(life, [&] { ++hits; });
  game.Run(1);
  EXPECT_GT(hits, 40);
  life.End();
  game.Run(30);
  TimeBudget("dragon", Milliseconds(Engine::Frame) + Milliseconds([] { Engine::BuildDrawList(); }), .5);
  CountBudget("dragon_memory", Allocations([this] { game.Run(1); }) / 60, "allocations", .1);
  CountBudget("dragon_drawing_memory", Allocations([] { Engine::BuildDrawList(); }), "allocations", 0);
  CountBudget("dragon_draw_calls", DrawCalls(), "calls", 1);
}

// A ball that is opened costs no more than an enemy who falls, with all its pieces.
TEST_F(LongDragon, LosesABall) {
  Begin(1e12);
  constexpr int FALLS = 20, NIBBLE = 2101;
  for (ActorBuilding* tower : std::vector(Mode().actors.buildings.All().begin(), Mode().actors.buildings.All().end()))
    tower->SetCanDoSkill(false);
  game.Run(3);
  std::vector<int> balls, enemies;
  for (ActorEnemyBase* enemy : Mode().actors.enemies.All())
    if (auto* ball = dynamic_cast<ActorEnemyDragon*>(enemy); ball && ball->IsMain() && ball->CanHit(0))
      balls.push_back(ball->InsID());
  const CreateMonsterInfo load = Mode().actors.enemies.Find(balls.front())->CreateInfo();  // they all carry something
  for (int i = 0; i < 2 * FALLS; ++i)
    enemies.push_back(
        BattleManager::CreateEnemy(NIBBLE, {0, 0}, {.ID = NIBBLE, .Exp = load.Exp, .BoxReward = load.BoxReward}));
  game.Run(1);
  // All that a fall sets off, until it is over.
  const auto fall = [](std::vector<int>& all) {
    return Once([&] {
             for (int i = 0; i < FALLS; ++i) {
               if (ActorBase* actor = BattleManager::GetActor(all.back())) actor->OnHurt({.Damage = 1e18});
               all.pop_back();
             }
           }) /
           FALLS;
  };
  double enemy = 0, ball = 0;
  for (int round = 0; round < 2; ++round) {  // the first one fills the pools
    enemy = fall(enemies);
    game.Run(3);
    ball = fall(balls);
    game.Run(3);
  }
  TimeBudget("dragon_loses_a_ball", ball, enemy);
}
}  // namespace
