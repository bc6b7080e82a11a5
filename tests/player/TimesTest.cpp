/*
 * Checks counters of limited uses that fill up again with a day, a week, a battle, a wave or a
 * start of the game. The fixture sets up one counter of two uses for each kind; the tests use them
 * up, send events or move the clock, and compare what is left. Changes of day and week are noted
 * as letters, so a test sees both whether they were told and in which order. The clock has to be
 * set before the game runs, as the change is told while it runs.
 */
#include "config/Shop.h"
#include "player/PurchaseModule.h"
#include "player/ShopModule.h"
#include "player/TimesModule.h"
#include "tests/player/PlayerTest.h"

namespace {
// In the fixture's rows each value is both the ID of a counter and its type; two tests below set
// rows whose IDs mean something else.
enum { DAILY = 1, WEEKLY = 2, NEVER = 3, BATTLE = 4, WAVE = 5, START = 6 };

class Times : public PlayerTest {
 protected:
  Times() {
    std::vector<TimesCfg> rows;
    for (int type : {DAILY, WEEKLY, NEVER, BATTLE, WAVE, START}) rows.push_back({.ID = type, .Times = 2, .Type = type});
    TimesConfig::SetList(rows);
    GlobalEvent::AddEvent<EGameEvent::DayChange>(life, [this] { told += 'd'; });
    GlobalEvent::AddEvent<EGameEvent::WeekChange>(life, [this] { told += 'w'; });
  }
  // The device's clock shows that time, in that zone.
  static void SetClock(const char* zone, const char* local) {
    // The zone has to be set before mktime, which reads the text as local time there. A tm_isdst
    // of -1 leaves it to the library whether summer time holds.
    setenv("TZ", zone, 1);
    tzset();
    std::tm time{.tm_isdst = -1};
    strptime(local, "%Y-%m-%d %H:%M", &time);
    TimeHelper::SyncTimeStamp(static_cast<double>(mktime(&time)));
  }
  // The listeners are added anew. If the earlier ones still answered, one day would be noted as
  // "dd". The notes in told stay as they are.
  void Restart() {
    game.Run(0.1f);
    game.Restart();
    GlobalEvent::AddEvent<EGameEvent::DayChange>(life, [this] { told += 'd'; });
    GlobalEvent::AddEvent<EGameEvent::WeekChange>(life, [this] { told += 'w'; });
  }
  static std::string Left() {
    std::string left;
    // One digit for each counter, in the order of the enum: "000200" means that BATTLE alone has
    // two uses left. The positions hold only while counts stay below ten.
    for (int id : {DAILY, WEEKLY, NEVER, BATTLE, WAVE, START}) left += std::to_string(TimesModule::GetTimes(id));
    return left;
  }
  static void UseAll() {
    for (int id : {DAILY, WEEKLY, NEVER, BATTLE, WAVE, START})
      while (TimesModule::UseTimes(id)) {
      }
  }
  std::string told;
};

TEST_F(Times, RunOutAndFillUpInTheirTime) {
  EXPECT_TRUE(TimesModule::UseTimes(DAILY));
  EXPECT_TRUE(TimesModule::UseTimes(DAILY));
  EXPECT_FALSE(TimesModule::UseTimes(DAILY));
  // An ID that no row has is refused like a counter that has run out.
  EXPECT_FALSE(TimesModule::UseTimes(99));
  UseAll();
  EXPECT_EQ(Left(), "000000");
  GlobalEvent::DispatchEvent<EGameEvent::BattleNew>();
  EXPECT_EQ(Left(), "000200");
  GlobalEvent::DispatchEvent<EGameEvent::BattleWave>(true, false);  // a revival
  GlobalEvent::DispatchEvent<EGameEvent::BattleWave>(false, true);  // the same wave after a kill
  EXPECT_EQ(Left(), "000200");
  GlobalEvent::DispatchEvent<EGameEvent::BattleWave>(false, false);
  EXPECT_EQ(Left(), "000220");
  // A start fills up START alone; what was left of BATTLE and WAVE outlives it.
  Restart();
  EXPECT_EQ(Left(), "000222");
}

TEST_F(Times, WhatThePlayerBoughtAddsToThem) {
  TimesConfig::SetList({{.ID = 1, .Times = 2, .Type = DAILY, .GainType = EShopGainType::CleanTimes},
                        {.ID = 2, .Times = 2, .Type = DAILY, .GainType = EShopGainType::Max}});
  RewardedVideoConfig::SetList({{.id = 8, .limit = 1}, {.id = 9}});
  // The two lists belong together by position: 3 for kind 2, 4 for kind 99. So counter 1 gets 2 +
  // 3 = 5 and ad 8 gets 1 + 4 = 5.
  PurchaseModule::Instance().AddGain(std::vector{2, 99}, std::vector{3, 4});
  EXPECT_EQ(TimesModule::GetMaxTimes(1), 5);
  EXPECT_EQ(TimesModule::GetMaxTimes(2), 2);
  EXPECT_EQ(TimesModule::GetMaxTimesByAd(8), 5);
  EXPECT_EQ(TimesModule::GetTimesByAd(8), 5);
  // An ad without a limit stays at 0 and does not become 4.
  EXPECT_EQ(TimesModule::GetMaxTimesByAd(9), 0);
}

TEST_F(Times, WhatAPassAddsIsThereAtOnce) {
  constexpr int PASS = 5;
  TimesConfig::SetList({{.ID = 1, .Times = 2, .Type = DAILY, .GainType = EShopGainType::CleanTimes}});
  GoodsConfig::SetList({{.ID = PASS,
                         .ShopType = EShopType::MonthCard,
                         .Day = 1,
                         .GainType = {EShopGainType::CleanTimes},
                         .GainValue = {1}}});
  SetClock("UTC", "2027-01-06 12:00");
  TimesModule::UseTimes(1);
  // The game does not run between buying and counting, so the gain has to work within the purchase
  // itself.
  const auto buy = [] {
    ShopModule::Instance().BuyGoods(PASS);
    return TimesModule::GetTimes(1);
  };
  // One of two was used, and the pass lifts both the maximum and the rest by one: 1 + 1 = 2.
  EXPECT_EQ(buy(), 2) << "of three";
  SetClock("UTC", "2027-01-07 12:00");
  game.Run(3);
  EXPECT_EQ(TimesModule::GetTimes(1), 3);
  EXPECT_EQ(buy(), 3) << "it goes on, and brings no more than before";
  SetClock("UTC", "2027-01-20 12:00");
  game.Run(3);
  EXPECT_EQ(TimesModule::GetTimes(1), 2) << "it is over";
  EXPECT_EQ(buy(), 3);
  PurchaseModule::Instance().AddGain(std::vector{static_cast<int>(EShopGainType::CleanTimes)}, std::vector{1});
  GlobalEvent::DispatchEvent<EGameEvent::ActivityChange>(1);
  // 2 of the row, 1 of the pass bought again and 1 of the gift.
  EXPECT_EQ(TimesModule::GetTimes(1), 4) << "with a gift";
}

TEST_F(Times, DaysAndWeeksChangeWithTheDateOfThePlayer) {
  // The dates tell the weeks apart by their Monday: 2027-01-11 is one, so the 17th is still in its
  // week. What counts is the date on the player's calendar: 08:00 to 10:00 in Tokyo passes
  // midnight in UTC and changes nothing, and a date that goes back tells nothing although time
  // went on. The week is told before the day, hence "wd".
  const struct {
    const char *what, *zone, *before, *laterZone, *later, *told;
  } CASES[] = {
      {"the same day", "UTC", "2027-01-06 00:01", "UTC", "2027-01-06 23:59", ""},
      {"past midnight", "UTC", "2027-01-06 23:59", "UTC", "2027-01-07 00:00", "d"},
      {"from Sunday to Monday", "UTC", "2027-01-10 23:00", "UTC", "2027-01-11 08:00", "wd"},
      {"over a Monday", "UTC", "2027-01-08 10:00", "UTC", "2027-01-14 11:00", "wd"},
      {"from Monday to Sunday", "UTC", "2027-01-11 10:00", "UTC", "2027-01-17 10:00", "d"},
      {"over the year", "UTC", "2026-12-31 23:59", "UTC", "2027-01-01 00:01", "d"},
      {"the same day of another year", "UTC", "2026-03-10 12:00", "UTC", "2027-03-10 12:00", "wd"},
      {"midnight of the player, not of UTC", "Asia/Tokyo", "2027-01-07 08:00", "Asia/Tokyo", "2027-01-07 10:00", ""},
      {"in an hour that comes twice", "Europe/Berlin", "2027-10-31 02:30", "Europe/Berlin", "2027-11-01 00:10", "wd"},
      {"a flight west into the day before", "Asia/Tokyo", "2027-01-07 01:00", "America/Los_Angeles", "2027-01-06 20:00",
       ""},
      {"a flight east over midnight", "America/Los_Angeles", "2027-01-06 20:00", "Asia/Tokyo", "2027-01-07 14:00", "d"},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    for (const bool isRunning : {true, false}) {
      SCOPED_TRACE(isRunning ? "while the game runs" : "while it is closed");
      CloudDataStorage::Clear();
      SetClock(c.zone, c.before);
      Restart();
      // Set before and after the restart, so that both the loading and the uses fall on the first
      // date.
      SetClock(c.zone, c.before);
      UseAll();
      game.Run(3);
      EXPECT_EQ(told, "") << "a new player has seen nothing change";
      EXPECT_EQ(Left(), "000000");
      // Restarted while the clock still shows the first date, so the new game meets the later one
      // as its first change.
      if (!isRunning) Restart();
      SetClock(c.laterZone, c.later);
      TimesModule::Instance();
      game.Run(3);
      EXPECT_EQ(told, c.told);
      const bool isDay = told.ends_with('d'), isWeek = told.starts_with('w');
      // For "wd" this is "220000" in a running game and "220002" after a restart, which also fills
      // up START.
      EXPECT_EQ(Left(), std::string(isDay ? "2" : "0") + (isWeek ? "2" : "0") + (isRunning ? "0000" : "0002"));
      told.clear();
    }
  }
}

TEST_F(Times, AKillBeforeTheDayIsToldDelaysIt) {
  TimesModule::Instance();
  game.Run(1.5f);
  UseAll();
  SetClock("UTC", "2027-01-07 00:00");
  game.Run(1.2f);  // noticed, but not told yet
  EXPECT_EQ(told, "");
  EXPECT_EQ(Left()[0], '0') << "what is used now would come back after the kill";
  // The kill falls between noticing and telling. The new day must not count as told yet, or the
  // player would lose its uses.
  Restart();
  SetClock("UTC", "2027-01-07 00:01");
  TimesModule::Instance();
  game.Run(2);
  EXPECT_EQ(told, "d");
  EXPECT_EQ(Left()[0], '2');
  Restart();
  SetClock("UTC", "2027-01-07 00:02");
  TimesModule::Instance();
  game.Run(2);
  // The letter is still the one from before: a second start on the same date tells nothing more.
  EXPECT_EQ(told, "d");
}

TEST_F(Times, AWrongClockDoesNotHoldUpTheDaysToCome) {
  SetClock("UTC", "2031-01-01 12:00");
  TimesModule::Instance();
  game.Run(2);
  SetClock("UTC", "2027-01-06 12:00");  // the network knows better
  game.Run(3);
  // Going back tells nothing, but the mark has to go back too. If 2031 stayed the last known day,
  // no day would be told for four years.
  EXPECT_EQ(told, "");
  SetClock("UTC", "2027-01-07 12:00");
  game.Run(3);
  EXPECT_EQ(told, "d");
}
}  // namespace
