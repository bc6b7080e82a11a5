#include "engine/Time.h"

#include <gtest/gtest.h>

#include "framework/DelayTimer.h"
#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "start/GameManager.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

namespace {
class DelayTimerTest : public testing::Test {
 protected:
  int Add(const std::string& mark, float delay, bool unscale = false) {
    return DelayTimer::Add(life, delay, unscale, [this, mark] { ran += mark; });
  }
  Game game;
  Life life;
  std::string ran;
};

TEST_F(DelayTimerTest, RunsWhatIsDueNewestFirst) {
  EXPECT_EQ(Add("a", 0), 1000);
  const int removed = Add("b", 0);
  Add("c", 0);
  Add("later", 1);
  DelayTimer::Remove(removed);
  DelayTimer::Remove(7);
  EXPECT_EQ(ran, "");
  game.Run(0.1f);
  EXPECT_EQ(ran, "ca");
  game.Run(1);
  EXPECT_EQ(ran, "calater");
}

TEST_F(DelayTimerTest, FollowsTheClockThatWasAskedFor) {
  Life pause;
  GameTime::Pause(pause, "test");
  Add("game", 0.1f);
  Add("unscaled", 0.1f, true);
  game.Run(1);
  EXPECT_EQ(ran, "unscaled");
  pause.End();
  game.Run(1);
  EXPECT_EQ(ran, "unscaledgame");
}

TEST_F(DelayTimerTest, ActionsMayAddAndRemoveOthers) {
  int removed = 0;
  removed = Add("removed", 0.05f);
  Add("x", 0.05f);
  DelayTimer::Add(life, 0, false, [&] {
    ran += "1";
    Add("2", 0);
    DelayTimer::Remove(removed);
  });
  game.Run(GameTime::FRAME);
  EXPECT_EQ(ran, "1");
  game.Run(GameTime::FRAME);
  EXPECT_EQ(ran, "12");
  game.Run(1);
  EXPECT_EQ(ran, "12x");
  Add("gone", 0);
  life.End();
  game.Run(1);
  EXPECT_EQ(ran, "12x") << "its owner is gone";
}

DateTime At(const char* text) {
  std::tm time{};
  strptime(text, "%Y-%m-%d %H:%M:%S", &time);
  return DateTime(std::chrono::seconds(timegm(&time)));
}
void SetLocalClock(const char* text) {
  TimeHelper::SyncTimeStamp(static_cast<double>(At(text).time_since_epoch().count()));
}

TEST(TimeHelper, KnowsTheNextDayWeekAndMonth) {
  Game game;
  const struct {
    const char *now, *day, *week, *month;
  } CASES[] = {
      {"2027-01-31 23:59:59", "2027-02-01 00:00:00", "2027-02-01 00:00:00", "2027-02-01 00:00:00"},  // a Sunday
      {"2027-02-01 00:00:00", "2027-02-02 00:00:00", "2027-02-08 00:00:00", "2027-03-01 00:00:00"},  // a Monday
      {"2027-12-31 12:00:00", "2028-01-01 00:00:00", "2028-01-03 00:00:00", "2028-01-01 00:00:00"},
      {"2028-02-28 12:00:00", "2028-02-29 00:00:00", "2028-03-06 00:00:00", "2028-03-01 00:00:00"},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.now);
    SetLocalClock(c.now);
    EXPECT_EQ(TimeHelper::GetZeroTime(), At(c.day));
    EXPECT_EQ(TimeHelper::GetMonthZeroTime(), At(c.month));
    EXPECT_EQ(TimeHelper::GetWeekZeroTime(), At(c.week));
  }
  SetLocalClock("2027-01-31 23:59:59");
  EXPECT_EQ(TimeHelper::GetZeroLeftSecond(), 1);
  EXPECT_EQ(TimeHelper::DayNumberOfDateTime(TimeHelper::GetDateTimeNow()), 20270131);
}

TEST(TimeHelper, ShowsTheTimeOfTheDevicesZone) {
  Game game;
  setenv("TZ", "Asia/Tokyo", 1);
  tzset();
  SetLocalClock("2027-01-31 16:00:00");
  EXPECT_EQ(TimeHelper::GetDateTimeNow(), At("2027-02-01 01:00:00"));
  EXPECT_EQ(TimeHelper::GetZeroTimeStamp() - TimeHelper::GetTimeStamp(), 23 * 3600);
}

TEST(TimeHelper, CountsFramesAlsoInAPause) {
  Game game;
  TimeHelper::SyncTimeStamp(1000.5);
  EXPECT_EQ(TimeHelper::GetTimeStamp(), 1000);
  Life pause;
  GameTime::Pause(pause, "test");
  game.Run(0.6f);
  EXPECT_EQ(TimeHelper::GetTimeStamp(), 1001);
}

// The lid is closed in the evening and opened in the morning.
TEST(TimeHelper, KeepsUpWithADeviceThatSlept) {
  Game game;
  TimeHelper::SyncTimeStamp(1000.5);
  TimeHelper::KeepUp(50);
  game.Run(2);
  TimeHelper::KeepUp(52);
  EXPECT_EQ(TimeHelper::GetTimeStamp(), 1002);
  TimeHelper::KeepUp(52 + 36000);
  EXPECT_EQ(TimeHelper::GetTimeStamp(), 1002 + 36000);
  for (int i = 1; i <= 10; ++i) TimeHelper::KeepUp(52 + 36000 + i * .25);  // and it is slow
  EXPECT_EQ(TimeHelper::GetTimeStamp(), 1005 + 36000);
}

TEST(TimeHelper, WritesDurations) {
  Game game;
  OpenTables();
  const struct {
    std::string (*text)(float);
    float seconds;
    const char* expected;
  } CASES[] = {
      {TimeHelper::SecondsToHMS, 0, "00:00:00"},      {TimeHelper::SecondsToHMS, 360000, "100:00:00"},
      {TimeHelper::SecondsToHMS, 90061, "25:01:01"},  {TimeHelper::SecondsToDHMS, 90061, "1d 01:01:01"},
      {TimeHelper::SecondsToDHMS, 86399, "23:59:59"}, {TimeHelper::SecondsToDHM, 90061, "01d 01h"},
      {TimeHelper::SecondsToDHM, 86399, "23h59m"},    {TimeHelper::SecondsToMS, 59.9f, "00:59"},
      {TimeHelper::SecondsToHM, 3660, "01:01"},       {TimeHelper::SecondsToString, 0.5f, "0"},
      {TimeHelper::SecondsToString, 3600, "01h"},     {TimeHelper::SecondsToString, 61, "01m"},
  };
  for (const auto& c : CASES) EXPECT_EQ(c.text(c.seconds), c.expected) << c.seconds;
}

Task<> Count(std::shared_ptr<int> frames) {
  for (int i = 0; i < 5; ++i) {
    co_await NextFrame();
    ++*frames;
  }
}

TEST(GameManager, ARoutineRunsUntilItIsDoneOrStopped) {
  Game game;
  const auto done = std::make_shared<int>(0), stopped = std::make_shared<int>(0);
  GameManager::DoCoroutine(Count(done));  // nobody keeps the handle
  const std::shared_ptr<Life> handle = GameManager::DoCoroutine(Count(stopped));
  game.Run(2 * GameTime::FRAME);
  GameManager::StopDoCoroutine(handle);
  GameManager::StopDoCoroutine(nullptr);
  game.Run(1);
  EXPECT_EQ(*done, 5);
  EXPECT_EQ(*stopped, 2);
  EXPECT_EQ(done.use_count(), 1) << "nothing of it is left";
  EXPECT_EQ(stopped.use_count(), 1);
}

TEST(GameManager, TellsOfTheApplicationOnceItHasStarted) {
  Game game;
  Life life;
  std::string heard;
  GlobalEvent::AddEvent<EGameEvent::Update>(life, [&] { heard += "u"; });
  GlobalEvent::AddEvent<EGameEvent::LateUpdate>(life, [&] { heard += "l"; });
  GlobalEvent::AddEvent<EGameEvent::AppPause>(life, [&] { heard += "pause"; });
  GlobalEvent::AddEvent<EGameEvent::AppFocus>(life, [&] { heard += "focus"; });
  GlobalEvent::AddEvent<EGameEvent::AppQuit>(life, [&] { heard += "quit"; });
  const auto tellAll = [] {
    GameManager& manager = GameManager::Instance();
    manager.OnApplicationPause(true);
    manager.OnApplicationPause(false);
    manager.OnApplicationFocus(false);
    manager.OnApplicationFocus(true);
    manager.OnApplicationQuit();
  };
  game.Run(GameTime::FRAME);
  tellAll();
  EXPECT_EQ(heard, "ul");
  GameManager::Instance().SetInit(true);
  tellAll();
  EXPECT_EQ(heard, "ulpausefocusquit");
}
}  // namespace
