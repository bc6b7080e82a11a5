#include "battle/run/BattleModule.h"

#include <gtest/gtest.h>

#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Props.h"
#include "config/Towers.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"

namespace {
// A bare board; whoever builds on it notes that in `standing`.
struct World final : RunWorld {
  const BattleMap& Map() const override { return map; }
  void SaveBoard(BattleData& run) const override { run.MapData.buildings = standing; }
  int CountBuildings(int) const override { return 0; }
  bool HeroesHaveSkill(int) const override { return false; }
  float HomeHealth() const override { return 1; }
  float DragonProgress() const override { return 0.2f; }
  bool IsTowerUnlocked(int) const override { return true; }
  std::vector<int> UnlockedCards() const override { return {}; }
  std::vector<int> FreshCards() const override { return {}; }
  const GuideCfg* GuideStep() const override { return nullptr; }

  BattleMap map;
  std::vector<BattleBuildingData> standing;
};

class SavedRun : public testing::Test {
 protected:
  SavedRun() {
    OpenContent();
    BuildingConfig::SetList({{.ID = 40101, .BuildingType = EBuildingType::Tower, .BindID = 1}});
    RandBuildingConfig::SetList({{.ID = 1, .Type = 1, .IDs = {40101, 40101, 40101}, .Weights = {1, 1, 1}}});
    WaveConfig::SetList({{.ID = 501, .SettleType = {1}, .SettleValue = {7}, .Group_1 = "2101|5", .RandBuilding = 1}});
    WaveExpConfig::SetList({{1, 10}, {2, 12}});
    LevelConfig::SetList({{.ID = 5, .WaveID = {501}, .Map = "level_1"}, {.ID = 6, .WaveID = {501}, .Map = "nowhere"}});
    DragonLevelConfig::SetList({{.Id = 5, .Map = "level_1", .UpgradeExp = {5, 8}}});
    PropConfig::SetList({{.ID = 1}});
  }
  static BattleModule& Module() { return BattleModule::Instance(); }

  // The player is killed and comes back.
  void Kill() {
    game.Restart();
    Module().SetWorld(&world);
  }

  Game game;
  World world;

 private:
  KeepTables<BuildingConfig, RandBuildingConfig, WaveConfig, WaveExpConfig, LevelConfig, DragonLevelConfig, PropConfig>
      _keep;
};

TEST_F(SavedRun, GoesOnAfterAKill) {
  Module().SetWorld(&world);
  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Main, 5));
  EXPECT_FALSE(Module().Data()->MapData.buildings.empty());  // the level's board
  Module().UpdateWave(1);
  Module().AddWaveCoin(20);
  world.standing = {{.id = 10101, .index = 93}};
  Module().SetState(EBattleState::Building);
  EXPECT_TRUE(Module().RefreshRandBuilding(true, false));
  EXPECT_FALSE(Module().RefreshRandBuilding(true, false));  // five Pennies left

  Kill();
  ASSERT_TRUE(Module().Data());
  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Main, 5));
  EXPECT_EQ(Module().Data()->Coin, 5);
  EXPECT_FALSE(Module().AddWaveCoin(20));  // paid already
  EXPECT_EQ(Module().Data()->MapData.buildings, world.standing);
  EXPECT_EQ(Module().Data()->ListRandBuilding.size(), 3u);

  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Dragon, 5));  // another battle of the same number
  EXPECT_EQ(Module().Data()->Wave, 0);
  Module().ClearBattleData();
  Kill();
  EXPECT_EQ(Module().Data(), nullptr);

  ExpectLog("load config failed: nowhere");
  ExpectLog("level 6 has no board");
  EXPECT_FALSE(Module().CreateBattleData(EBattleType::Main, 6));
  EXPECT_EQ(Module().Data(), nullptr);
}

// A new version of the game adds members at the end.
TEST_F(SavedRun, OfAnOlderGameGoesOn) {
  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Main, 5));
  Module().UpdateWave(3);
  Module().CountKill();
  Module().RecordDamage(12, 70);
  Module().SaveCache();
  std::string text = CloudDataStorage::GetString("BattleModule.BattleData", "");
  text.erase(text.find(R"(,"DicPaid")"));
  CloudDataStorage::SetString("BattleModule.BattleData", text + "}");
  Kill();
  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Main, 5));
  EXPECT_EQ(Module().Data()->Wave, 3);
  EXPECT_EQ(Module().Data()->KillMonster, 1);
  EXPECT_EQ(Module().Data()->DicDamage.size(), 1u);
}

TEST_F(SavedRun, IsGivenUpIfItCannotBeRead) {
  CloudDataStorage::SetString("BattleModule.BattleData", "{\"Wave\":");
  game.Run(0.1f);
  ExpectLog("the saved battle cannot be read");
  Kill();
  EXPECT_EQ(Module().Data(), nullptr);
  Kill();  // and is gone for good
  EXPECT_EQ(Module().Data(), nullptr);
}

TEST_F(SavedRun, CardsCostMoreEachTime) {
  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Main, 5));
  Module().AddDropReward(101, 1000);
  EXPECT_EQ(Module().ExpProgress(), 1);
  EXPECT_FALSE(Module().IsExpFull());  // only what is above it fills the bar
  Module().AddExp(1);
  EXPECT_TRUE(Module().IsExpFull());
  Module().ChooseBuff({1010101});
  EXPECT_FLOAT_EQ(Module().ExpProgress(), 1 / 12.f);
  Module().ChooseBuff({1010102});  // from a drop: costs nothing
  EXPECT_FLOAT_EQ(Module().ExpProgress(), 1 / 12.f);
  EXPECT_EQ(Module().Data()->ListChooseBuff, (std::vector{1010101, 1010102}));

  EXPECT_FALSE(Module().AddDropReward(104, 1));  // the battle opens the choice
  EXPECT_FALSE(Module().AddDropReward(1, 50));   // for the bag
  EXPECT_FALSE(Module().UseNoAd());
  EXPECT_TRUE(Module().AddDropReward(103, 1));
  EXPECT_TRUE(Module().UseNoAd());

  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Dragon, 5));
  EXPECT_TRUE(Module().AddDropReward(1, 50));
  for (float cost : {5.f, 8.f, 8.f}) {
    Module().AddExp(cost);
    EXPECT_EQ(Module().ExpProgress(), 1);
    Module().ChooseBuff({});
  }
}

// There are more cards than rows for their price.
TEST_F(SavedRun, LateCardsAreNoCheaperAfterAKill) {
  Module().CreateBattleData(EBattleType::Main, 5);
  Module().AddExp(100);
  for (int i = 0; i < 4; ++i) Module().ChooseBuff({});
  const float before = Module().ExpProgress();
  EXPECT_FLOAT_EQ(before, (100 - 10 - 3 * 12) / 12.f);
  Module().SaveCache();
  Kill();
  Module().CreateBattleData(EBattleType::Main, 5);
  EXPECT_EQ(Module().ExpProgress(), before);
}

TEST_F(SavedRun, ItsRewardsWaitUntilTheyAreTaken) {
  Module().SetWorld(&world);
  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Main, 5));
  Module().UpdateWave(1);
  Module().MonsterAppearWave.SetValue(2101, 501);
  EXPECT_EQ(Module().Settle(true, 1).stars, 3);
  EXPECT_EQ(Module().MonsterAppearWave.GetValue(2101, -1), 0);
  Module().ChangeSettleReward(1);
  Module().ClearBattleData();
  Kill();
  EXPECT_EQ(Module().TakeSettleReward(), (std::vector<RewardShow>{{1, 14}}));
  EXPECT_TRUE(Module().TakeSettleReward().empty());
}

TEST_F(SavedRun, LocksAndStorageFollowTheirLimits) {
  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Main, 5, 1));
  for (int place = 0; place < 4; ++place) EXPECT_TRUE(Module().LockTower(place, true));
  EXPECT_FALSE(Module().LockTower(4, true));
  EXPECT_TRUE(Module().LockTower(0, false));
  EXPECT_FALSE(Module().GetLockState(0));
  EXPECT_TRUE(Module().LockTower(4, true));
  Kill();
  EXPECT_TRUE(Module().GetLockState(4));

  Module().UnlockStorage(EBattleType::Main, 5);
  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Dragon, 5));
  EXPECT_FALSE(Module().Data()->StorageUnlock);
  ASSERT_TRUE(Module().CreateBattleData(EBattleType::Main, 5));
  EXPECT_TRUE(Module().Data()->StorageUnlock);
}
}  // namespace
