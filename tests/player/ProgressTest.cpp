#include "config/Progress.h"

#include "config/Levels.h"
#include "config/Shop.h"
#include "engine/Store.h"
#include "framework/UIManager.h"
#include "player/ChallengeModule.h"
#include "player/CollectModule.h"
#include "player/LevelModes.h"
#include "player/LevelModule.h"
#include "player/RankingModule.h"
#include "player/RedManager.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"
#include "tests/player/PlayerTest.h"

class UIUnlockPop;

namespace {
using Rewards = std::vector<RewardShow>;
using Boxes = std::vector<EBoxStatus>;
constexpr auto NOT = EBoxStatus::NotReceive, CAN = EBoxStatus::CanGetReceived;

// ---- levels

// Levels 1 to 3 and one of the next mode. The second box of each holds two boxes and coins.
class Levels : public PlayerTest {
 protected:
  Levels() {
    std::vector<LevelCfg> rows;
    for (int id : {1, 2, 3, 10001})
      rows.push_back({.ID = id, .BoxRewardValue = "1|2001;1|2", .BoxRewardNum = "10|2;5|1"});
    LevelConfig::SetList(rows);
    RewardBoxConfig::SetList({{.id = 5, .Ids = {ARCHER_CHIP}, .probability = {1}, .rewardnum = {3}}});
  }
  static LevelModule& Module() { return LevelModule::Instance(); }
  static bool IsRed(ERedType type) { return RedManager::Instance().GetRed(type); }
};

TEST_F(Levels, KeepTheBestResult) {
  const struct {
    const char* what;
    bool isPass;
    int level, wave, star;
    int current, topWave, stars;
    Boxes boxes;
    int streak;
  } STEPS[] = {
      {"a loss", false, 1, 4, 0, 1, 4, 0, {NOT, NOT, NOT}, 0},
      {"a win", true, 1, 5, 2, 2, 5, 2, {CAN, CAN, NOT}, 1},
      {"the same level again", true, 1, 5, 3, 2, 5, 3, {CAN, CAN, CAN}, 2},
      {"worse than before", true, 1, 5, 1, 2, 5, 3, {CAN, CAN, CAN}, 3},
      {"another mode", true, 10001, 5, 1, 2, 5, 1, {CAN, NOT, NOT}, 4},
      {"the next", true, 2, 7, 1, 3, 7, 1, {CAN, NOT, NOT}, 5},
      {"the last", true, 3, 9, 1, 3, 9, 1, {CAN, NOT, NOT}, 6},
      {"a loss after it", false, 3, 2, 0, 3, 9, 1, {CAN, NOT, NOT}, 0},
  };
  RankingModule::Instance();
  int passed = 0;
  GlobalEvent::AddEvent<EGameEvent::PassLevel>(life, [&](int level) { passed = level; });
  for (const auto& s : STEPS) {
    SCOPED_TRACE(s.what);
    passed = 0;
    Module().PassLevel(s.isPass, s.level, s.wave, s.star);
    EXPECT_EQ(passed, s.isPass ? s.level : 0);
    EXPECT_EQ(Module().CurrLevel(), s.current);
    EXPECT_EQ(Module().GetLevelData(s.level).TopWave, s.topWave);
    EXPECT_EQ(Module().GetLevelStar(s.level), s.stars);
    EXPECT_EQ(Module().GetLevelData(s.level).BoxStatus, s.boxes);
    EXPECT_EQ(Module().WinningStreak(), s.streak);
  }
  EXPECT_EQ(Module().GetTotalStarByMode(ELevelMode::Normal), 5);
  EXPECT_EQ(Module().GetTotalStarByMode(ELevelMode::Hero), 1);

  const auto ranked = [](ELevelMode mode) {
    const RankingData row = RankingModule::Instance().GetPlayerRankingData(mode);
    return std::pair(row.GetProgressText(), row.Info.Star);
  };
  EXPECT_EQ(ranked(ELevelMode::Normal), std::pair(std::string("3-9"), 5));
  EXPECT_EQ(ranked(ELevelMode::Hero), std::pair(std::string("1-5"), 1));
  Module().UpdateLevelWave(10001, 6);
  EXPECT_EQ(ranked(ELevelMode::Hero), std::pair(std::string("1-6"), 1));

  Module().EnterLevel(10007);
  Module().EnterLevel(2);
  EXPECT_EQ(Module().TopEnterLevel(), 7);
  game.Run(0.1f);
  game.Restart();
  EXPECT_EQ(Module().CurrLevel(), 3);
  EXPECT_EQ(Module().GetLevelData(1).BoxStatus, (Boxes{CAN, CAN, CAN}));
}

TEST_F(Levels, TheLastOneIsWonAsWell) {
  UnLockConfig::SetList(
      {{.ID = 103, .UnlockType = EUnlockType::PassLevel, .Condition = 3, .FunctionType = EFunctionType::Function}});
  int opened = 0;
  GlobalEvent::AddEvent<EGameEvent::FunctionUnlock>(life, [&](int id) { opened = id; });
  UnlockManager::Instance();
  for (int level : {1, 2}) Module().PassLevel(true, level, 1, 1);
  EXPECT_EQ(UnlockManager::GetNextUnlockLevel(), 3);
  Module().PassLevel(false, 3, 1, 1);
  EXPECT_EQ(opened, 0);
  Module().PassLevel(true, 3, 1, 1);
  EXPECT_EQ(opened, 103);
  EXPECT_EQ(UnlockManager::GetNextUnlockLevel(), 2147483647);
  EXPECT_EQ(Module().CurrLevel(), 3);

  game.Run(0.1f);
  game.Restart();
  LevelConfig::SetList({{.ID = 1}, {.ID = 2}, {.ID = 3}, {.ID = 4}, {.ID = 5}});  // the next version has more
  EXPECT_EQ(Module().CurrLevel(), 4);
}

TEST_F(Levels, ADamagedFileLeadsToOneThatThereIs) {
  for (const auto& [saved, level] : {std::pair{2147483647, 3}, {10001, 3}, {0, 1}, {-5, 1}, {2, 2}}) {
    GameStore().SetInt("LevelModule.CurrLevel", saved);
    game.Restart();
    EXPECT_EQ(Module().CurrLevel(), level) << saved;
  }
}

TEST_F(Levels, GiveTheirBoxesOnce) {
  EXPECT_EQ(LevelModule::GetLevelStarBoxReward(1, 0), (Rewards{{1, 10}}));
  EXPECT_EQ(LevelModule::GetLevelStarBoxReward(1, 2), (Rewards{{BOX, 2}, {1, 5}}));
  EXPECT_EQ(LevelModule::GetLevelStarBoxReward(1, 5), (Rewards{{2, 1}}));
  EXPECT_TRUE(LevelModule::GetLevelStarBoxReward(9, 1).empty());

  Module().PassLevel(true, 1, 5, 2);
  Module().PassLevel(true, 10001, 5, 1);
  EXPECT_TRUE(IsRed(ERedType::LEVEL_OVERVIEW_REWARD_NORMAL));
  EXPECT_FALSE(IsRed(ERedType::LEVEL_OVERVIEW_REWARD_EPIC));
  Module().ReceiveBox(1);
  EXPECT_EQ(Has(1), 15);
  EXPECT_EQ(Has(ARCHER_CHIP), 6);
  ExpectLog("get level star box failed,level:1");
  Module().ReceiveBox(1);
  EXPECT_EQ(Has(1), 15);
  EXPECT_FALSE(IsRed(ERedType::LEVEL_OVERVIEW_REWARD_NORMAL));
  EXPECT_TRUE(IsRed(ERedType::LEVEL_OVERVIEW_REWARD));
  Module().PassLevel(true, 1, 5, 3);
  Module().ReceiveAllBox();
  Module().ReceiveAllBox();
  EXPECT_EQ(Has(1), 25);
  EXPECT_EQ(Has(2), 1);
  EXPECT_FALSE(IsRed(ERedType::LEVEL_OVERVIEW_REWARD));
}

TEST_F(Levels, ModesRememberTheirBuffs) {
  UnLockConfig::SetList({{.ID = 701, .UnlockType = EUnlockType::PassLevel, .Condition = 1}});
  LevelModes::Instance().SaveLevelModeData(ELevelMode::Hero, {5});
  EXPECT_EQ(LevelModes::Instance().CurMode(), ELevelMode::Normal) << "modes are still closed";
  Module().PassLevel(true, 1, 1, 1);
  GlobalEvent::DispatchEvent<EGameEvent::FunctionUnlock>(701);
  EXPECT_EQ(LevelModes::Instance().GetLevelModeData(ELevelMode::Hero).SelectBuff, std::vector{5});
  EXPECT_EQ(LevelModes::Instance().GetLevelModeData(ELevelMode::Epic).SelectBuff, (std::vector{40101, 40102, 40103}));
  LevelModes::Instance().SaveLevelModeData(ELevelMode::Hero, {});
  EXPECT_EQ(LevelModes::Instance().CurMode(), ELevelMode::Hero);
}

TEST_F(Levels, ShowWhoWaitsThere) {
  MonsterInfoConfig::SetList({{.ID = 1, .Quality = EEnemyQuality::Boss},
                              {.ID = 2, .Quality = EEnemyQuality::Small},
                              {.ID = 3, .Quality = EEnemyQuality::Small}});
  MonsterConfig::SetList({{.ID = 11, .MonsterInfoId = 1},
                          {.ID = 12, .MonsterInfoId = 2, .Atk = 10, .HP = 1000, .Speed = 60},
                          {.ID = 13, .MonsterInfoId = 3},
                          {.ID = 14, .MonsterInfoId = 3}});
  WaveConfig::SetList({{.ID = 1, .Amplification = {50, 10}, .Group_1 = "11|1;14|3", .Group_2 = "13|2"},
                       {.ID = 2, .Raid = "12|1;99|5"}});
  LevelConfig::SetList({{.ID = 1, .WaveID = {1, 2, 7}}});
  EXPECT_EQ(LevelModule::GetCurrLevelMonsterList(1), (std::vector{2, 3, 1}));
  const auto attributes = LevelModule::GetMonsterAttr(12, 1);
  EXPECT_EQ(*attributes.Find(EAttr::Hp), 1500);
  EXPECT_EQ(*attributes.Find(EAttr::Atk), 11);
  EXPECT_EQ(*attributes.Find(EAttr::Speed), 60);
}

// ---- what opens on the way

TEST_F(Levels, WinningOpensTowersHeroesAndFeatures) {
  UnLockConfig::SetList(
      {{.ID = OPEN},
       {.ID = 102, .UnlockType = EUnlockType::PassLevel, .Condition = 1},
       {.ID = 201, .UnlockType = EUnlockType::EnterLevel, .Condition = 3},
       {.ID = 202, .UnlockType = EUnlockType::Hero, .Condition = 1, .FunctionType = EFunctionType::Function},
       {.ID = 301, .UnlockType = EUnlockType::ChooseBuff, .Condition = 7, .FunctionType = EFunctionType::Head},
       {.ID = 302, .UnlockType = EUnlockType::StarBuff, .Condition = 7, .FunctionType = EFunctionType::Head},
       {.ID = 401, .UnlockType = EUnlockType::Ad, .Condition = 8}});
  TowerInfoConfig::SetList({{.Key = 1, .Unlock = OPEN}, {.Key = 2, .Unlock = 102}, {.Key = 3, .Unlock = 102}});
  RoleConfig::SetList({{.ID = 1, .Unlock = 201}});
  TimesConfig::SetList({{.ID = 5, .Times = 1}});
  RewardedVideoConfig::SetList({{.id = 8, .limit = 5}});
  UnlockManager::Instance();
  EXPECT_TRUE(TowerModule::Instance().IsTowerUnlock(1));
  EXPECT_FALSE(TowerModule::Instance().IsTowerUnlock(2));

  std::vector<int> told;
  GlobalEvent::AddEvent<EGameEvent::FunctionUnlock>(life, [&](int id) { told.push_back(id); });
  auto Told = [&] { return std::exchange(told, {}); };
  Module().PassLevel(true, 1, 1, 1);
  EXPECT_EQ(Told(), (std::vector{102, 102})) << "two towers behind one condition";
  EXPECT_TRUE(TowerModule::Instance().IsTowerUnlock(3));
  Module().EnterLevel(3);
  EXPECT_EQ(Told(), (std::vector{202, 201})) << "a hero opens more";
  EXPECT_TRUE(CollectModule::Instance().IsHeroUnlock(1));
  Module().PassLevel(true, 2, 1, 1);
  EXPECT_EQ(Told(), std::vector<int>{});

  std::vector<int> cards{6, 7};
  GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(cards);
  GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(cards);
  EXPECT_EQ(Told(), std::vector{301});
  EXPECT_FALSE(UnlockManager::GetIsUnlockById(302));
  GlobalEvent::DispatchEvent<EGameEvent::BattleAddStarBuff>(7);
  EXPECT_EQ(Told(), std::vector{302});

  EXPECT_FALSE(UnlockManager::GetIsUnlockById(401));
  TimesModule::UseTimes(5);
  EXPECT_TRUE(UnlockManager::GetIsUnlockById(401));
  EXPECT_FALSE(UnlockManager::GetIsUnlockById(999));
  game.Run(0.1f);
  game.Restart();
  EXPECT_TRUE(UnlockManager::GetIsUnlockById(301));
}

TEST_F(Levels, WhatOpensIsShownAlsoAfterAKillOrInALaterVersion) {
  const auto feature = [](int id) {
    return UnLockCfg{
        .ID = id, .UnlockType = EUnlockType::PassLevel, .Condition = 1, .FunctionType = EFunctionType::Function};
  };
  const auto restart = [this] {
    game.Run(.1f);
    game.Restart();
    UnlockManager::Instance();
    return UIManager::HasPushPop<UIUnlockPop>();
  };
  UnLockConfig::SetList({{.ID = OPEN}, feature(UnlockManager::TALENT)});
  UnlockManager::Instance();
  Module().PassLevel(true, 1, 1, 1);
  EXPECT_TRUE(restart()) << "he was killed before he saw it";
  UnlockManager::Instance().OnShown(std::vector{int{UnlockManager::TALENT}});
  EXPECT_FALSE(restart());

  UnLockConfig::SetList({{.ID = OPEN}, feature(UnlockManager::TALENT), feature(UnlockManager::VIP)});
  Module().PassLevel(true, 1, 1, 1);
  EXPECT_TRUE(restart());
  UnlockManager::Instance().OnShown(std::vector{int{UnlockManager::VIP}});
  EXPECT_FALSE(restart());
}

TEST_F(Levels, TellWhatOpensNext) {
  std::vector<UnLockCfg> rows;
  for (int level : {12, 3, 8})
    rows.push_back({.ID = 100 + level,
                    .UnlockType = EUnlockType::PassLevel,
                    .Condition = level,
                    .FunctionType = EFunctionType::Function});
  rows.push_back({.ID = 1, .UnlockType = EUnlockType::PassLevel, .Condition = 1});
  UnLockConfig::SetList(rows);
  EXPECT_EQ(UnlockManager::GetNextUnlockLevel(), 3);
  EXPECT_EQ(UnlockManager::GetUnlockByLevel(8), std::vector{108});
  UnLockConfig::SetList({});
  EXPECT_EQ(UnlockManager::GetNextUnlockLevel(), 2147483647);
}

// ---- red dots

TEST_F(Levels, RedDotsAnswerForTheirHundred) {
  RedManager& red = RedManager::Instance();
  EXPECT_FALSE(red.GetRed(ERedType::SHOP));
  red.SetRed(ERedType::SHOP_BOX, true);
  EXPECT_TRUE(red.GetRed(ERedType::SHOP));
  EXPECT_TRUE(red.GetRed(ERedType::SHOP_DISCOUNT));
  red.SetRed(ERedType::SHOP_DISCOUNT, false);
  EXPECT_FALSE(red.GetRed(ERedType::SHOP_DISCOUNT));
  EXPECT_FALSE(red.GetRed(ERedType::VIP));

  EXPECT_TRUE(red.GetDailyCheckRed(ERedType::DAILY_GIFT));
  red.DailyCheck(ERedType::DAILY_GIFT);
  game.Run(0.1f);
  game.Restart();
  EXPECT_FALSE(RedManager::Instance().GetDailyCheckRed(ERedType::DAILY_GIFT));
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  EXPECT_TRUE(RedManager::Instance().GetDailyCheckRed(ERedType::DAILY_GIFT));
}

// ---- the dragon

class Dragon : public PlayerTest {
 protected:
  Dragon() {
    DragonLevelConfig::SetList(
        {{.Id = 1, .SegmentGroup_1 = {11, 12, 12}, .SegmentGroup_2 = {13, 11}, .CleanReward = "1;10|1;20;2;1"},
         {.Id = 2, .CleanReward = "1;100"}});
    ChallengeConfig::SetList({{.Type = EChallengeType::Dragon, .CleanAd = 8}});
    RewardedVideoConfig::SetList({{.id = 8, .limit = 5}});
    TimesConfig::SetList({{.ID = 5, .Times = 3}});
  }
  static ChallengeModule& Module() { return ChallengeModule::Instance(); }
};

TEST_F(Dragon, PaysTheLevelWonLast) {
  Module().CleanLevel(EChallengeType::Dragon);
  EXPECT_EQ(Has(1), 0);
  EXPECT_EQ(Module().GetChallengeData(EChallengeType::Dragon).Level, 1);
  for (const auto& [level, open] : {std::pair(1, 2), {2, 2}, {1, 2}}) {
    Module().PassLevel(EChallengeType::Dragon, level);
    EXPECT_EQ(Module().GetChallengeData(EChallengeType::Dragon).Level, open);
    EXPECT_EQ(Module().GetChallengeData(EChallengeType::Dragon).TopLevel, level);
  }
  EXPECT_EQ(Module().GetChallengeData(EChallengeType::Dragon).Progress, 2) << "the last level stays won";
  for (int coins : {10, 30, 50}) {  // the second and all later ones of a day
    TimesModule::UseTimes(5);
    Module().CleanLevel(EChallengeType::Dragon);
    EXPECT_EQ(Has(1), coins);
  }
  EXPECT_EQ(Has(2), 2);
}

TEST_F(Dragon, GoesOnWhenThereAreMoreLevels) {
  for (int level : {1, 2, 1}) Module().PassLevel(EChallengeType::Dragon, level);
  EXPECT_EQ(Module().GetChallengeData(EChallengeType::Dragon).Level, 2);
  game.Run(.1f);
  game.Restart();
  DragonLevelConfig::SetList({{.Id = 1}, {.Id = 2}, {.Id = 3}});
  EXPECT_EQ(Module().GetChallengeData(EChallengeType::Dragon).Level, 3);
}

TEST_F(Dragon, ShowsItsParts) {
  MonsterConfig::SetList({{.ID = 11, .MonsterInfoId = 1}, {.ID = 12, .MonsterInfoId = 2}, {.ID = 13}});
  EXPECT_EQ(Module().GetMonsterInfoList(EChallengeType::Dragon, 1), (std::vector{2, 1}));
  EXPECT_TRUE(Module().GetMonsterInfoList(EChallengeType::Dragon, 9).empty());
}
}  // namespace
