#include <gtest/gtest.h>

#include "battle/flow/BattleModeBase.h"
#include "battle/towers/ActorTower.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "framework/UIManager.h"
#include "player/LevelModule.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

class TowerInfoPopup;

namespace {
constexpr int ARCHER = 40101, BETTER_ARCHER = 40102;
constexpr int NEAR = 67, FAR = 68;  // cells of the first level, by their way to the hole

// The building phase of the first level with an empty tray, long after merging was learnt.
class AutoMerge : public testing::Test {
 protected:
  AutoMerge() {
    OpenTables();
    BattleManager::Init();
    for (int level = 1; level <= 4; ++level) LevelModule::Instance().PassLevel(true, level, 10, 3);
    BattleManager::Start(EBattleType::Main, 1);
    game.Run(.1f);
    UIManager::CloseWindow("UILevelPreviewWindow");
    game.Run(1);
    std::vector<int> offers;
    for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
      if (building->InStandby()) offers.push_back(building->InsID());
    for (int offer : offers) Buildings().DeleteBuilding(offer);
    EXPECT_TRUE(Switch().interactable);
  }
  ~AutoMerge() override { BattleManager::Out(); }

  static BattleBuildings& Buildings() { return BattleManager::BattleMode()->buildings; }
  static void Add(int cell) { Buildings().CreateBuilding({.id = ARCHER, .index = cell}); }
  static Toggle& Switch() { return *Scene::Find("auto_merge/switch")->Get<Toggle>(); }
  static int On(int cell) {
    const ActorTower* tower = BattleManager::Buildings().GetTower(cell);
    return tower ? tower->CfgID() : 0;
  }

  Game game;
};

TEST_F(AutoMerge, MergesTowardsTheHoleWhileItIsSwitchedOn) {
  Add(FAR);
  Add(NEAR);
  game.Run(2);
  EXPECT_EQ(On(FAR), ARCHER);

  Switch().SetOn(true);
  game.Run(2);
  EXPECT_EQ(On(FAR), 0);
  EXPECT_EQ(On(NEAR), BETTER_ARCHER);

  // An offer goes before what stands; then the two better ones are a pair.
  Add(FAR);
  Buildings().CreateStandbyBuilding(ARCHER, -1);
  game.Run(1.2f);
  EXPECT_EQ(On(FAR), BETTER_ARCHER);
  game.Run(2);
  EXPECT_EQ(On(FAR), 0);
  EXPECT_EQ(On(NEAR), BETTER_ARCHER + 1);
}

TEST_F(AutoMerge, AFightThatBeginsMeanwhileFindsEverybodyInHisPlace) {
  Switch().SetOn(true);
  Add(FAR);
  Add(NEAR);
  const Object& look = *BattleManager::Buildings().GetTower(FAR)->object->Find("base");
  const glm::vec2 place = look.position;
  game.Run(.6f);
  EXPECT_NE(look.position, place) << "it is on its way";
  BattleManager::Continue();
  game.Run(1);
  EXPECT_EQ(On(FAR), ARCHER);
  EXPECT_EQ(On(NEAR), ARCHER);
  EXPECT_EQ(look.position, place);
}
// The card of a tower shows what became of it, and goes with it.
TEST_F(AutoMerge, TheCardOfATowerFollowsAMerge) {
  Add(FAR);
  Add(NEAR);
  const int from = BattleManager::Buildings().GetTower(FAR)->InsID(),
            to = BattleManager::Buildings().GetTower(NEAR)->InsID();
  UIManager::OpenPop<TowerInfoPopup>(from, false, false);
  game.Run(.5f);
  const auto attack = [] { return Scene::Find("TowerInfoPopup/Content/attrs/attr_0/value")->Get<Text>()->text; };
  const std::string before = attack();
  EXPECT_FALSE(before.empty());
  BattleManager::Buildings().MergeTower(from, to);
  game.Run(.5f);
  EXPECT_TRUE(UIManager::IsOpen<TowerInfoPopup>());
  EXPECT_GT(std::stof(attack()), std::stof(before));
  BattleManager::Continue();
  game.Run(.5f);
  EXPECT_FALSE(UIManager::IsOpen<TowerInfoPopup>());
}
}  // namespace
