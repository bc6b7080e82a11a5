#include "config/Activities.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Shop.h"
#include "engine/Store.h"
#include "framework/UIManager.h"
#include "player/ActivityManager.h"
#include "player/ActivityModule.h"
#include "player/LevelModule.h"
#include "player/LimitGainModule.h"
#include "player/OfflineRewardModule.h"
#include "player/PassportModule.h"
#include "player/PurchaseModule.h"
#include "player/RedManager.h"
#include "player/ShopModule.h"
#include "player/SignModule.h"
#include "player/TimesModule.h"
#include "tests/player/PlayerTest.h"

class UILimitGiftPop;

namespace {
constexpr double HOUR = 3600, DAY = 24 * HOUR;
constexpr auto INVALID = ERewardStatus::Invalid, CAN = ERewardStatus::CanGet, HAS = ERewardStatus::HasGet;

class Comebacks : public PlayerTest {
 protected:
  static void Wait(double seconds) { TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + seconds); }
  static void NextDay() { GlobalEvent::DispatchEvent<EGameEvent::DayChange>(); }
  // Wins the levels 1 to n; there are 20.
  static void WinTo(int level) {
    std::vector<LevelCfg> rows;
    for (int id = 1; id <= 20; ++id) rows.push_back({.ID = id});
    LevelConfig::SetList(rows);
    for (int id = LevelModule::Instance().CurrLevel(); id <= level; ++id)
      LevelModule::Instance().PassLevel(true, id, 1, 1);
  }
  static bool IsRed(ERedType type) { return RedManager::Instance().GetRed(type); }
};

// ---- seven days

TEST_F(Comebacks, SevenDaysWaitForThePlayer) {
  std::vector<SevenDaySignCfg> rows;
  for (int day = 1; day <= 7; ++day) rows.push_back({.ID = day, .PropType = {1}, .PropNum = {day * 10}});
  SevenDaySignConfig::SetList(rows);
  const struct {
    int claims;
    bool isAd;
    int day, coins;  // afterwards, on the next day
  } DAYS[] = {{0, false, 1, 0},   {1, false, 2, 10},  {2, true, 3, 50},   {0, false, 3, 50},  {1, false, 4, 80},
              {1, false, 5, 120}, {1, false, 6, 170}, {1, false, 7, 230}, {1, false, 1, 300}, {1, false, 2, 310},
              {1, false, 3, 330}, {1, false, 4, 360}, {1, false, 5, 400}, {1, false, 6, 450}, {1, false, 7, 510},
              {1, false, 1, 580}, {0, false, 1, 580}};
  SignModule::Instance();
  for (const auto& d : DAYS) {
    EXPECT_TRUE(IsRed(ERedType::SVEENDAYSIGN));
    for (int i = 0; i < d.claims; ++i) {
      SignModule::Instance().SevenDaySign(d.isAd);
      game.Run(.1f);
      game.Restart();  // a kill gives nobody his day once more
      SignModule::Instance();
    }
    EXPECT_EQ(IsRed(ERedType::SVEENDAYSIGN), d.claims == 0);
    NextDay();
    EXPECT_EQ(SignModule::Instance().SevenDaySignNum(), d.day);
    EXPECT_EQ(Has(1), d.coins);
  }
}

TEST_F(Comebacks, AnAdBringsWhatItWasWatchedFor) {
  constexpr int BOOST = 8;
  std::vector<RewardedVideoCfg> ads{{.id = BOOST}};
  for (const EAd ad : {EAd::DoubleSignIn, EAd::Patrol, EAd::Bargains}) ads.push_back({.id = static_cast<int>(ad)});
  RewardedVideoConfig::SetList(ads);
  LimitGainConfig::SetList({{.ID = 1, .Type = 1, .Level = 1, .Buff = 5, .Duration = 600, .AdID = BOOST}});
  SevenDaySignConfig::SetList({{.ID = 1, .PropType = {1}, .PropNum = {10}}});
  OfflineRewardConfig::SetList({{.ID = 1, .CoinNum = 10}});
  int bargains = 0;
  const struct {
    const char* what;
    void (*watch)();
    std::function<double()> has;
    double gain;
  } CASES[] = {
      {"a boost", [] { LimitGainModule::Instance().GainForAd(1); },
       [] { return LimitGainModule::Instance().CheckInWork(); }, 1},
      {"twice today's stamp", [] { SignModule::SignByAd(); }, [] { return Has(1); }, 20},
      {"a patrol", [] { OfflineRewardModule::Instance().PatrolForAd(); }, [] { return Has(1); },
       10. * ConstValue::OfflineHour},
      {"other bargains", [] { ShopModule::RefreshByAd(); }, [&] { return bargains; }, 1},
  };
  ShopModule::Instance();
  GlobalEvent::AddEvent<EGameEvent::RefreshDiscount>(life, [&] { ++bargains; });
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    const double before = c.has();
    Phone().showVideo = {};
    c.watch();
    game.Run(Game::AD_COMES);
    EXPECT_EQ(c.has(), before) << "no ad is there";
    WatchAds();
    c.watch();
    game.Run(Game::AD_COMES);
    EXPECT_EQ(c.has(), before + c.gain);
  }
}

// ---- boosts

TEST_F(Comebacks, BoostsAreProlongedAndGrow) {
  LimitGainConfig::SetList({{.ID = 1, .Type = 1, .Level = 1, .Buff = 5, .Duration = 600, .UpExp = 2},
                            {.ID = 2, .Type = 1, .Level = 2, .Buff = 6, .Duration = 1000, .UpExp = 1},
                            {.ID = 3, .Type = 2, .Level = 1, .Buff = 6, .Duration = 100, .UpExp = 9}});
  LimitGainModule& gains = LimitGainModule::Instance();
  const double start = TimeHelper::GetTimeStamp();
  EXPECT_FALSE(gains.CheckInWork());
  gains.AddGain(1);
  EXPECT_EQ(*gains.GetGainBuff().Find(5), start + 600);
  Wait(200);
  gains.AddGain(1);
  EXPECT_EQ(gains.GetGainData(1).level, 2);
  EXPECT_EQ(*gains.GetGainBuff().Find(6), start + 1200) << "still by the length of the first level";
  gains.AddGain(2);
  EXPECT_EQ(gains.GetGainBuff().size(), 1u) << "the same buff once";
  int changes = 0;
  GlobalEvent::AddEvent<EGameEvent::LimitGainChange>(life, [&] { ++changes; });
  game.Run(2);
  EXPECT_EQ(changes, 0);
  Wait(4996);
  EXPECT_FALSE(gains.CheckInWork());
  game.Run(2);
  EXPECT_EQ(changes, 1) << "whoever shows that they run hears of the end";
  gains.AddGain(1);
  gains.AddGain(1);
  gains.AddGain(9);
  EXPECT_EQ(gains.GetGainData(1).exp, 2) << "there is no third level";
  EXPECT_EQ(*gains.GetGainBuff().Find(6), start + 5200 + 2000);
}

// ---- away from the game

TEST_F(Comebacks, HoursAwayArePaidOnce) {
  OfflineRewardConfig::SetList({{.ID = 1, .CoinNum = 10, .RewardBoxId = 5, .RewardNum = 2}});
  RewardBoxConfig::SetList({{.id = 5, .Ids = {ARCHER_CHIP}, .probability = {1}, .rewardnum = {1}}});
  const int most = ConstValue::OfflineDurationMax;
  auto hours = [] { return OfflineRewardModule::Instance().RewardShowList(); };
  using Rewards = std::vector<RewardShow>;
  EXPECT_EQ(hours(), Rewards{});
  EXPECT_FALSE(IsRed(ERedType::OFFLINEREWARD));
  game.Run(0.1f);
  game.Restart();
  Wait(3.5 * HOUR);
  EXPECT_EQ(hours(), (Rewards{{1, 30}, {ARCHER_CHIP, 6}}));
  EXPECT_TRUE(IsRed(ERedType::OFFLINEREWARD));
  game.Run(3);
  EXPECT_EQ(hours(), (Rewards{{1, 30}, {ARCHER_CHIP, 6}}));
  Wait(0.5 * HOUR);
  game.Run(1.1f);
  EXPECT_EQ(hours(), (Rewards{{1, 40}, {ARCHER_CHIP, 8}}));
  EXPECT_EQ(OfflineRewardModule::Instance().OfflineHour(), "Offline_Reward_1");

  Wait(100 * HOUR);
  game.Run(1.1f);
  EXPECT_EQ(hours()[0].Num, most * 10);
  const int gain = 4;
  PurchaseModule::Instance().AddGain(std::vector{int(EShopGainType::OfflineMaxHours)}, std::vector{gain});
  game.Run(1.1f);
  EXPECT_EQ(hours()[0].Num, (most + gain) * 10);

  OfflineRewardModule::Instance().GetReward();
  OfflineRewardModule::Instance().GetReward();
  EXPECT_EQ(Has(1), (most + gain) * 10);
  EXPECT_EQ(hours(), Rewards{});
  Wait(1.5 * HOUR);
  game.Run(1.1f);
  EXPECT_EQ(hours()[0].Num, 10);
  OfflineRewardModule::Instance().GetAdReward();
  EXPECT_EQ(Has(1), (most + gain + ConstValue::OfflineHour) * 10);
  EXPECT_EQ(hours()[0].Num, 10);
}

TEST_F(Comebacks, AClockThatWasAheadHoldsNothingUp) {
  OfflineRewardConfig::SetList({{.ID = 1, .CoinNum = 10}});
  Wait(300 * DAY);
  OfflineRewardModule::Instance();
  game.Run(0.1f);
  game.Restart();
  OfflineRewardModule::Instance();
  game.Run(0.1f);
  game.Restart();
  Wait(2.5 * HOUR);
  EXPECT_EQ(OfflineRewardModule::Instance().RewardShowList(), (std::vector<RewardShow>{{1, 20}}));
  Wait(-DAY);
  game.Run(1.1f);
  Wait(1.5 * HOUR);
  game.Run(1.1f);
  EXPECT_EQ(OfflineRewardModule::Instance().RewardShowList(), (std::vector<RewardShow>{{1, 30}})) << "the third hour";
}

TEST_F(Comebacks, ADamagedFileMakesNoEndlessHours) {
  OfflineRewardConfig::SetList({{.ID = 1, .CoinNum = 10}});
  OfflineRewardModule::Instance();
  game.Run(0.1f);
  GameStore().SetInt("OfflineRewardModule.RewardNumber", -50'000'000);
  game.Restart();
  Wait(1000 * HOUR);
  EXPECT_EQ(OfflineRewardModule::Instance().RewardShowList(),
            (std::vector<RewardShow>{{1, ConstValue::OfflineDurationMax * 10}}));
}

// ---- seasons

TEST_F(Comebacks, SeasonsPayTwoRowsAndBeginAnew) {
  enum { LEVELS = 1, CHIPS };
  PassportConfig::SetList({{.ID = LEVELS, .ConditionType = 1, .Reward = "2;200", .IAP = 40, .RefreshType = 2},
                           {.ID = CHIPS, .ConditionType = 2, .IAP = 41, .Duration = 100, .RefreshType = 1}});
  PassportItemConfig::SetList({{.ID = 12, .Type = LEVELS, .Condition = 3, .RewardFree = "1;10", .RewardSenior = "2;1"},
                               {.ID = 11, .Type = LEVELS, .Condition = 1, .RewardFree = "1;20", .RewardSenior = "2;2"},
                               {.ID = 21, .Type = CHIPS, .Condition = 5, .RewardFree = "1;1"}});
  PassportModule& pass = PassportModule::Instance();
  auto status = [&](int item) {
    return std::pair(pass.GetItemRewardStatus(item, true), pass.GetItemRewardStatus(item, false));
  };
  EXPECT_EQ(pass.SecondsLeft(LEVELS), TimeHelper::GetWeekZeroLeftSecond()) << "whoever begins on a Sunday has a day";
  EXPECT_LE(pass.SecondsLeft(CHIPS), 100);
  EXPECT_EQ(status(11), std::pair(CAN, INVALID));
  EXPECT_EQ(status(12), std::pair(INVALID, INVALID));
  EXPECT_TRUE(IsRed(ERedType::PASSPORT));
  pass.GetAllReward(LEVELS);
  pass.GetItemReward(11);
  EXPECT_EQ(Has(1), 20);
  EXPECT_FALSE(IsRed(ERedType::PASSPORT));

  pass.BuyPassport(LEVELS);
  EXPECT_EQ(status(11), std::pair(HAS, INVALID)) << "no store";
  OpenStore();
  pass.BuyPassport(LEVELS);
  game.Run(0.1f);
  pass.BuyPassport(LEVELS);
  game.Run(0.1f);
  EXPECT_EQ(Has(2), 200);
  EXPECT_EQ(status(11), std::pair(HAS, CAN));
  WinTo(2);
  pass.GetAllReward(LEVELS);
  EXPECT_EQ(Has(1), 30);
  EXPECT_EQ(Has(2), 203);
  pass.ActivePassport(LEVELS);
  EXPECT_EQ(Has(2), 403) << "the store answered so late that he has paid twice";

  Give(ARCHER_CHIP, 5);
  BagModule::Instance().UseProp(ARCHER_CHIP, 5);
  EXPECT_TRUE(pass.CheckPassportRed(CHIPS));
  pass.GetItemReward(21);
  Wait(200);
  EXPECT_EQ(pass.GetOpenPassportList(), std::vector<int>{LEVELS});
  pass.BuyPassport(CHIPS);
  game.Run(0.1f);
  EXPECT_FALSE(pass.GetPassportData(CHIPS).IsBuySenior) << "nobody pays for what is over";
  Wait(DAY);
  NextDay();
  EXPECT_EQ(pass.GetOpenPassportList(), (std::vector<int>{LEVELS, CHIPS}));
  EXPECT_EQ(status(21), std::pair(CAN, INVALID));
  EXPECT_EQ(status(11), std::pair(HAS, HAS));
  Wait(7 * DAY);
  GlobalEvent::DispatchEvent<EGameEvent::WeekChange>();
  EXPECT_EQ(status(11), std::pair(CAN, INVALID));
  Wait(200);
  EXPECT_EQ(pass.GetOpenPassportList(), std::vector<int>{LEVELS}) << "without a length it never ends";
}

// Who has set it himself, or whose battery was empty. It is Wednesday.
TEST_F(Comebacks, WhatWasPaidForASeasonOutlivesAWrongClock) {
  PassportConfig::SetList({{.ID = 1, .ConditionType = 1, .Duration = 7 * int(DAY), .RefreshType = 2}});
  const struct {
    const char* what;
    std::vector<double> days;
  } CASES[] = {{"a week ahead", {7, -7}},
               {"a year ahead, and on over two Mondays", {400, 7, 7, -414}},
               {"behind", {-4, 4}},
               {"in 1999, and on over a Monday", {-9999, 7, 9992}}};
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    const Game fresh;
    const auto isPaid = [] { return PassportModule::Instance().GetPassportData(1).IsBuySenior; };
    const auto go = [&](double seconds) {
      Wait(seconds);
      game.Run(3);
    };
    TimesModule::Instance();
    PassportModule::Instance().ActivePassport(1);
    go(60);
    for (const double days : c.days) go(days * DAY);
    EXPECT_TRUE(isPaid());
    EXPECT_EQ(PassportModule::Instance().GetOpenPassportList().size(), 1u);
    go(4 * DAY);
    EXPECT_TRUE(isPaid()) << "until Sunday";
    go(DAY);
    EXPECT_FALSE(isPaid()) << "this is the next one";
    PassportModule::Instance().ActivePassport(1);
    go(6 * DAY);
    EXPECT_TRUE(isPaid());
  }
}

TEST_F(Comebacks, WhatWasPaidForASeasonOutlivesAFlightOverTheDateLine) {
  PassportConfig::SetList({{.ID = 1, .ConditionType = 1, .Duration = 7 * int(DAY), .RefreshType = 2}});
  const auto go = [&](const char* zone, double hours) {
    setenv("TZ", zone, 1);
    tzset();
    Wait(hours * HOUR);
    game.Run(3);
    return PassportModule::Instance().GetPassportData(1).IsBuySenior;
  };
  TimesModule::Instance();
  go("America/Los_Angeles", 0);  // Wednesday, at four in the morning
  PassportModule::Instance().ActivePassport(1);
  EXPECT_TRUE(go("America/Los_Angeles", 4 * 24));
  EXPECT_TRUE(go("Asia/Tokyo", 10)) << "a Monday";
  EXPECT_NEAR(PassportModule::Instance().SecondsLeft(1), 10 * HOUR, 60) << "as he was promised";
  EXPECT_TRUE(go("Asia/Tokyo", 9));
  EXPECT_FALSE(go("Asia/Tokyo", 2));
}

TEST_F(Comebacks, WhoPaysJustAfterMidnightHasTheNewSeason) {
  PassportConfig::SetList({{.ID = 1, .ConditionType = 1, .Duration = 7 * int(DAY), .RefreshType = 2}});
  TimesModule::Instance();
  PassportModule::Instance();
  Wait(5 * DAY);                                 // from Wednesday to Monday
  PassportModule::Instance().ActivePassport(1);  // nobody has said yet that it is Monday
  for (const int days : {0, 6}) {
    Wait(days * DAY);
    game.Run(3);
    EXPECT_TRUE(PassportModule::Instance().GetPassportData(1).IsBuySenior);
  }
}

TEST_F(Comebacks, ASeasonOfAnOlderVersionGoesOnUntilMonday) {
  PassportConfig::SetList({{.ID = 1, .ConditionType = 1, .Duration = 7 * int(DAY), .RefreshType = 2}});
  const auto isPaid = [] { return PassportModule::Instance().GetPassportData(1).IsBuySenior; };
  const double now = TimeHelper::GetTimeStamp();  // a Wednesday
  for (const int daysLeft : {2, 6}) {             // began last Friday, or yesterday
    game.Restart();
    TimeHelper::SyncTimeStamp(now);
    GameStore().SetString(
        "ActivityManager.PassportData",
        fmt::format(R"([{{"Type":1,"EndTimeStamp":{:.0f},"IsBuySenior":true}}])", now + daysLeft * DAY));
    TimesModule::Instance();
    EXPECT_EQ(isPaid(), daysLeft == 6);
  }
  for (const bool isMonday : {false, true}) {
    Wait(isMonday ? DAY : 4 * DAY);
    game.Run(3);
    EXPECT_EQ(isPaid(), !isMonday);
  }
  PassportModule::Instance().ActivePassport(1);
  game.Run(3);
  EXPECT_TRUE(
      FromJson<std::vector<PassportData>>(GameStore().GetString("ActivityManager.PassportData", ""))->at(0).IsBuySenior)
      << "where such a version looks for it, should he play it again";
}

// ---- activities

class Gifts : public Comebacks {
 protected:
  enum { ONCE = ActivityModule::GAME_CLUB, DAILY = ActivityModule::DAILY_GIFT };
  static constexpr int AD = 8;
  Gifts() {
    ActivityConfig::SetList(
        {Row(ActivityModule::FIRST_RECHARGE), Row(ONCE), Row(DAILY), Row(ActivityModule::LIMIT_GIFT)});
    RewardedVideoConfig::SetList({{.id = AD}});
    WinTo(1);
  }
  static ActivityCfg Row(int id) {
    ActivityCfg row{.ID = id, .OpenType = "1", .OpenValue = "1"};
    if (id == DAILY) row.RefreshType = {EActivityRefreshType::Daily, EActivityRefreshType::Weekly};
    return row;
  }
  static ActivityModule& Module() { return ActivityModule::Instance(); }
};

TEST_F(Gifts, OpenAtTheirLevels) {
  const struct {
    const char *kinds, *levels;
    int opensAfter;  // 0: never
  } CASES[] = {{"1", "5", 5}, {"1|1", "5|2", 2}, {"1;1", "2;4", 4}, {"1;2", "1;1", 0}, {"1|1", "2", 0}, {"", "", 0}};
  for (const auto& c : CASES) {
    SCOPED_TRACE(fmt::format("{} with {}", c.kinds, c.levels));
    const Game fresh;
    ActivityConfig::SetList({{.ID = 1, .OpenType = c.kinds, .OpenValue = c.levels}});
    for (int level = 1; level <= 6; ++level) {
      WinTo(level);
      EXPECT_EQ(ActivityModule::ActivityIsOpen(1), c.opensAfter && level >= c.opensAfter) << level;
    }
  }
}

TEST_F(Gifts, AreSettledInEveryWay) {
  ActivityGiftConfig::SetList(
      {{.ID = 1, .Type = DAILY, .Page = 1, .Reward = "1;1", .Limit = 2},
       {.ID = 2, .Type = DAILY, .Page = 1, .CostType = EActivityCost::Prop, .CostValue = "2;100", .Reward = "1;10"},
       {.ID = 3, .Type = DAILY, .Page = 1, .CostType = EActivityCost::AD, .CostValue = "8", .Reward = "1;100"},
       {.ID = 4,
        .Type = DAILY,
        .Page = 2,
        .CostType = EActivityCost::IAP,
        .CostValue = "30",
        .Reward = "1;1000",
        .GainType = {6},
        .GainValue = {1}},
       {.ID = 5, .Type = DAILY, .Page = 1, .CostType = EActivityCost::Share, .CostValue = "1", .Reward = "1;10000"}});
  auto buy = [&](int gift) {
    const double before = Has(1);
    Module().BuyActivityGift(gift);
    game.Run(Game::AD_COMES);
    return Has(1) - before;
  };
  EXPECT_EQ(buy(1), 1);
  EXPECT_EQ(buy(1), 1);
  EXPECT_EQ(buy(1), 0);
  Give(2, 99);
  ExpectLog("材料id为：2不足");
  EXPECT_EQ(buy(2), 0);
  Give(2, 1);
  EXPECT_EQ(buy(2), 10);
  EXPECT_EQ(Has(2), 0);
  EXPECT_EQ(buy(3), 0) << "no ad is there";
  WatchAds();
  EXPECT_EQ(buy(3), 100);
  EXPECT_EQ(buy(4), 0) << "no store";
  OpenStore();
  EXPECT_EQ(buy(4), 1000);
  EXPECT_TRUE(PurchaseModule::Instance().InNoADForever());
  EXPECT_EQ(buy(5), 10000);
  EXPECT_EQ(buy(99), 0);

  EXPECT_TRUE(ActivityModule::ActivityIsOpen(DAILY)) << "all were taken, but there is another day";
  NextDay();
  EXPECT_EQ(buy(1), 1);
  EXPECT_EQ(buy(4), 0) << "on the page of the week";
  GlobalEvent::DispatchEvent<EGameEvent::WeekChange>();
  EXPECT_EQ(buy(4), 1000);
}

TEST_F(Gifts, ABundleTakesItsGiftsAlong) {
  ActivityGiftConfig::SetList({{.ID = 1, .Type = ONCE, .Reward = "1;1"},
                               {.ID = 2, .Type = ONCE, .Reward = "1;10"},
                               {.ID = 9, .Type = ONCE, .Reward = "1;2", .RewardType = 2}});
  EXPECT_EQ(Module().GetActivityGiftReward(9), (std::vector<RewardShow>{{1, 11}}));
  EXPECT_EQ(Module().GetGiftStatus(1), HAS);
  EXPECT_FALSE(ActivityModule::ActivityIsOpen(ONCE)) << "each of its gifts was taken";

  const Game fresh;
  WinTo(1);
  Module().BuyActivityGift(1);
  Module().BuyActivityGift(9);
  EXPECT_EQ(Has(1), 1) << "a part of it was taken before";
  Module().BuyAllActivityGift(ONCE);
  EXPECT_EQ(Has(1), 22);
}

TEST_F(Gifts, TheFirstPurchaseGoesOnForDays) {
  constexpr int FIRST = ActivityModule::FIRST_RECHARGE;
  ActivityGiftConfig::SetList(
      {{.ID = 1, .Type = FIRST, .CostType = EActivityCost::IAP, .CostValue = "30", .Reward = "1;1"},
       {.ID = 2, .Type = FIRST, .UnlockType = {3, 2}, .UnlockValue = {2, 1}, .Reward = "1;1"},
       {.ID = 3, .Type = FIRST, .UnlockType = {1}, .UnlockValue = {4}, .Reward = "1;1"}});
  EXPECT_EQ(Module().GetActivityData(FIRST).Progress, 1);
  EXPECT_EQ(Module().GetGiftStatus(2), INVALID);
  NextDay();
  EXPECT_EQ(Module().GetActivityData(FIRST).Progress, 1) << "nothing was bought";
  OpenStore();
  Module().BuyActivityGift(1);
  game.Run(0.1f);
  EXPECT_EQ(Module().GetGiftStatus(2), INVALID);
  NextDay();
  EXPECT_EQ(Module().GetGiftStatus(2), CAN);
  EXPECT_EQ(Module().GetGiftStatus(3), INVALID);
  NextDay();
  EXPECT_EQ(Module().LoginDay(), 4);
  EXPECT_EQ(Module().GetGiftStatus(3), CAN);
  EXPECT_EQ(Module().GetActivityData(FIRST).Progress, 2);
}

TEST_F(Gifts, OneIsOfferedAfterABattle) {
  constexpr int LIMIT = ActivityModule::LIMIT_GIFT;
  using Trigger = EActivityGiftTriggerType;
  ActivityGiftConfig::SetList(
      {{.ID = 1, .Type = LIMIT, .Reward = "1;1", .TriggerType = Trigger::LevelFailed, .TriggerValue = {3, 4}},
       {.ID = 2, .Type = LIMIT, .Reward = "1;1", .TriggerType = Trigger::LevelFailed, .TriggerValue = {3}},
       {.ID = 3, .Type = LIMIT, .Reward = "1;1", .TriggerType = Trigger::LevelPass, .TriggerValue = {3}}});
  ActivityManager::Instance();
  AddTemplate("UILimitGiftPop", "<WindowBase/>");
  const struct {
    EBattleType type;
    int level;
    bool isWin;
    int offered;
  } CASES[] = {{EBattleType::Dragon, 3, false, 0}, {EBattleType::Main, 5, false, 0}, {EBattleType::Main, 4, true, 0},
               {EBattleType::Main, 3, true, 3},    {EBattleType::Main, 3, false, 2}, {EBattleType::Main, 4, false, 1}};
  for (const auto& c : CASES) {
    UIManager::ClearWaitPop();
    GlobalEvent::DispatchEvent<EGameEvent::BattleSettle>(c.type, c.level, c.isWin);
    EXPECT_EQ(UIManager::HasPushPop<UILimitGiftPop>(), c.offered > 0);
    if (c.offered) EXPECT_EQ(double(Module().GetActivityGiftData(c.offered).EndTime), TimeHelper::GetZeroTimeStamp());
  }
  EXPECT_TRUE(IsRed(ERedType::LIMIT_GIFT));
  TimeHelper::SyncTimeStamp(TimeHelper::GetZeroTimeStamp());
  Module().BuyActivityGift(1);
  EXPECT_EQ(Has(1), 0) << "it was there until midnight";
  for (int gift : {1, 2, 3}) {
    Module().OfferUntilMidnight(gift);
    Module().BuyActivityGift(gift);
  }
  EXPECT_EQ(Has(1), 3);
  EXPECT_FALSE(IsRed(ERedType::LIMIT_GIFT));
}

TEST_F(Gifts, ASmallOneLiesBelowOtherWindows) {
  AddTemplate("UIDownGiftPop", "<WindowBase/>");
  ActivityConfig::SetList(
      {{.ID = ActivityModule::DOWN_GIFT, .OpenType = "1", .OpenValue = "1", .Window = "UIDownGiftPop"}});
  ActivityGiftConfig::SetList({{.ID = 1, .Type = ActivityModule::DOWN_GIFT, .GoodsID = 5}});
  GoodsConfig::SetList({{.ID = 5, .ShopType = EShopType::MonthCard, .Day = 1}});
  EXPECT_TRUE(ActivityManager::CheckDownGift(-390));
  game.Run(0.1f);
  EXPECT_TRUE(UIManager::IsOpen("UIDownGiftPop"));
  ShopModule::Instance().BuyGoods(5);  // runs for more than a day
  EXPECT_FALSE(ActivityManager::CheckDownGift(-390));
  EXPECT_FALSE(UIManager::IsOpen("UIDownGiftPop"));
  Wait(DAY);
  EXPECT_TRUE(ActivityManager::CheckDownGift(-390));

  GoodsConfig::SetList({{.ID = 5, .ShopType = EShopType::Ticket, .GoodsType = {BagModule::NO_AD_CARD}}});
  EXPECT_TRUE(ActivityManager::CheckDownGift(-390));
  const int noAds[] = {static_cast<int>(EShopGainType::NoAdForever)}, once[] = {1};
  PurchaseModule::Instance().AddGain(noAds, once);
  EXPECT_FALSE(ActivityManager::CheckDownGift(-390)) << "Tickets are of no use to him";
}
}  // namespace
