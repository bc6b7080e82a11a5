#include <gtest/gtest.h>

#include "battle/core/BattleManager.h"
#include "battle/run/BattleModule.h"
#include "config/Levels.h"
#include "engine/Button.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "tests/support/EditRun.h"
#include "tests/ui/WindowTest.h"
#include "ui/battle/LevelPreview.h"

namespace {
MonsterInfoCfg Kind(int id, EEnemyQuality quality, EEnemyType type = EEnemyType::Ground) {
  return {.ID = id, .Quality = quality, .Type = type};
}

TEST(PlaceMonsters, GivesEverybodyHisPlace) {
  Game game;
  using enum EEnemyQuality;
  MonsterInfoConfig::SetList({Kind(1, Small), Kind(2, Normal), Kind(3, Elite), Kind(4, Boss), Kind(5, Boss),
                              Kind(6, Small, EEnemyType::Fly), Kind(7, Normal, EEnemyType::Fly), Kind(50001, Small)});
  const struct {
    const char* what;
    std::vector<int> kinds;
    std::size_t places;
    std::vector<std::pair<std::size_t, int>> expected;  // place and kind; all others are free
  } CASES[] = {
      {"nobody", {}, 16, {}},
      {"the strongest in front if there is no boss", {1, 2, 3}, 16, {{2, 3}, {3, 2}, {4, 1}}},
      {"the weaker boss in front, the other beside him", {1, 4, 5}, 16, {{2, 4}, {3, 5}, {4, 1}}},
      {"flyers above, the weakest first", {6, 7, 1}, 16, {{2, 1}, {11, 6}, {12, 7}}},
      {"flyers without a place stand with the others", {6, 7}, 12, {{2, 7}, {11, 6}}},
      {"guests of honour", {1, 50001}, 16, {{0, 50001}, {2, 1}}},
      {"unknown kinds are left out", {99, 1}, 16, {{2, 1}}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    std::vector<int> expected(c.places);
    for (const auto& [place, kind] : c.expected) expected[place] = kind;
    EXPECT_EQ(PlaceMonsters(c.kinds, c.places), expected);
  }
}

class Preview : public WindowTest {
 protected:
  Preview() : WindowTest(14) {}
};

// He who stops most players: they should know before the first wave if they have nothing against him.
TEST_F(Preview, SaysIfNoKindOfTowersHelpsAgainstTheBoss) {
  constexpr int FLIPPERS_BAY = 15, WAND = 7;
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, FLIPPERS_BAY);
  game.Run(1);
  const auto helpFor = [](const std::vector<int>& towers) {
    EditRun().ListTower = towers;
    GlobalEvent::DispatchEvent<EGameEvent::TowerRefresh>();
    return Scene::Find("UILevelPreviewWindow/Content/towers/help")->Get<Text>()->text;
  };
  EXPECT_EQ(helpFor({12, 2, 3, 5, 15}), Util::GetLocalize("preview_no_help", Util::GetLocalize("monster_name_2255")));
  EXPECT_EQ(helpFor({12, 2, 3, 5, WAND}), Util::GetLocalize("preview_help"));
  BattleManager::Out();
}

// With a high VIP level as many can be kept as there are.
TEST_F(Preview, DealsNoOthersToWhoKeepsAll) {
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 15);
  game.Run(1);
  const Button& others = *Scene::Find("UILevelPreviewWindow/Content/towers/btn_free")->Get<Button>();
  EditRun().ListTower.resize(3);
  for (int card : {0, 1, 2}) {
    EXPECT_TRUE(others.interactable) << card;
    EXPECT_TRUE(BattleModule::Instance().LockTower(card, true));
  }
  EXPECT_FALSE(others.interactable);
  BattleModule::Instance().LockTower(1, false);
  EXPECT_TRUE(others.interactable);
  BattleManager::Out();
}
}  // namespace
