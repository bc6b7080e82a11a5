#pragma once
#include <gtest/gtest.h>

#include "config/ConfigLoader.h"
#include "config/Heroes.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Towers.h"
#include "engine/Template.h"
#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "player/BagModule.h"
#include "player/RewardShow.h"
#include "services/native/StandIn.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"

// Props of each kind: towers' chips 1001 and 1002, chips and a whole copy of hero 1, a box.
inline constexpr int ARCHER_CHIP = 1001, SOAKER_CHIP = 1002, FERN_CHIP = 1201, FERN = 1301, BOX = 2001;
// Rows of UnLockCfg: always open, never by itself, and after level 2.
inline constexpr int OPEN = 1, CLOSED = 2, AFTER_LEVEL_2 = 3;

inline void ClearTables() {
  for (TableBase* table : ConfigLoader::Tables()) table->Clear();
}

// A new player, a few props, the towers 1 and 2 and the hero 1, of whom he has only the first tower. A test adds the
// other tables that it needs. Windows are empty and leave their names in `opened`.
class PlayerTest : public testing::Test {
 protected:
  PlayerTest() {
    ClearTables();
    PropConfig::SetList(
        {{.ID = 1, .RewardType = ERewardType::Coin},
         {.ID = 2, .RewardType = ERewardType::Diamond},
         {.ID = 7, .RewardType = ERewardType::NoAdCard},
         {.ID = 10, .RewardType = ERewardType::Stamina},
         {.ID = 11, .RewardType = ERewardType::VipExp},
         {.ID = ARCHER_CHIP, .ItemID = 1, .RewardType = ERewardType::Tower},
         {.ID = SOAKER_CHIP, .ItemID = 2, .RewardType = ERewardType::Tower},
         {.ID = FERN_CHIP, .ItemID = 1, .RewardType = ERewardType::HeroChip},
         {.ID = FERN, .ItemID = 1, .RewardType = ERewardType::Hero, .ExchangeID = FERN_CHIP, .ExchangeNum = 10},
         {.ID = BOX, .ItemID = 5, .RewardType = ERewardType::Box}});
    UnLockConfig::SetList({{.ID = OPEN},
                           {.ID = CLOSED, .UnlockType = EUnlockType::UseProp},
                           {.ID = AFTER_LEVEL_2, .UnlockType = EUnlockType::PassLevel, .Condition = 2}});
    TowerInfoConfig::SetList({{.Key = 1, .Unlock = OPEN, .Type = ETowerType::Tower},
                              {.Key = 2, .Unlock = AFTER_LEVEL_2, .Type = ETowerType::Tower}});
    RoleConfig::SetList({{.ID = 1, .Unlock = CLOSED}});
    for (const char* window : {"RewardsShowPop", "UIUnlockPop", "UICostBox", "UIFloatTips"})
      AddTemplate(window, "<WindowBase/>");
    GlobalEvent::AddEvent<EGameEvent::WindowOpen>(life,
                                                  [this](std::string_view window) { opened.emplace_back(window); });
  }
  ~PlayerTest() override {
    ForgetTemplates();
    ClearTables();
  }

  // The device: without ads and a store, until a test says otherwise. What it answers comes in the next frame.
  static Korvo::StandIn& Phone() { return Korvo::StandIn::Instance(); }
  static void WatchAds() {
    Phone().showVideo = [](const std::string&, const auto& answer) { answer(true); };
  }
  static void OpenStore() {
    Phone().sell = [](int, const auto& answer) { answer(Korvo::EPaid::Yes); };
  }

  static void Give(int id, int count) { BagModule::Instance().AddProp(id, count); }
  static double Has(int id) { return BagModule::Instance().GetPropNum(id); }

  Game game;
  Life life;
  std::vector<std::string> opened;
};
