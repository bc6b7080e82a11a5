#include <gtest/gtest.h>

#include "battle/buildings/Scenery.h"
#include "battle/core/BattleRoot.h"
#include "battle/flow/BattleModeBase.h"
#include "config/Levels.h"
#include "engine/Pictures.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

namespace {
class BoardViewTest : public testing::Test {
 protected:
  BoardViewTest() {
    OpenTables();
    BattleManager::Init();
  }
  ~BoardViewTest() override { BattleManager::Out(); }

  static std::vector<const Object*> Shown(std::string_view parent) {
    std::vector<const Object*> all;
    for (const Object* child : BattleRoot::Instance().object->Find(parent)->Children())
      if (child->IsActive()) all.push_back(child);
    return all;
  }

  Game game;
};

TEST_F(BoardViewTest, KeepsPlantsOutOfTheWay) {
  std::size_t plants = 0;
  for (const LevelCfg& level : LevelConfig::GetList()) {
    SCOPED_TRACE(static_cast<int>(level.ID));
    BattleManager::Start(EBattleType::Main, level.ID);
    game.Run(.5f);
    ASSERT_EQ(BattleManager::State(), EBattleState::Building);
    const BattleMap& map = BattleManager::Map();
    for (const Object* plant : Shown("Scene/Map/plants")) {
      ++plants;
      const int cell = GetGridIndexByPos(plant->position);
      if (cell >= 0) EXPECT_TRUE(map.GetGridState(cell) == GRID_EMPTY && !map.CheckIndexValid(cell)) << cell;
    }
    std::size_t roads = 0;
    for (const CellList& path : map.RoadPath()) roads += static_cast<std::size_t>(path.Count());
    EXPECT_EQ(Shown("Scene/Map/roads").size(), roads);
    BattleManager::Out();
    game.Run(.1f);
  }
  EXPECT_GT(plants, 0u);
}

TEST_F(BoardViewTest, PlantsEveryGroundTheSameWayAgain) {
  for (const char* ground : {"meadow", "tidepool", "wood", "frostlight", "cinderfields", "moonwall"}) {
    SCOPED_TRACE(ground);
    const std::string name = std::string("ground/") + ground;
    const auto plants = PlantScenery(name, 3), again = PlantScenery(name, 3);
    EXPECT_GT(plants.size(), 20u);
    ASSERT_EQ(plants.size(), again.size());
    for (std::size_t i = 0; i < plants.size(); ++i) {
      EXPECT_EQ(plants[i].at, again[i].at);
      EXPECT_TRUE(FindPicture(plants[i].picture)) << plants[i].picture;
    }
  }
}
}  // namespace
