/*
 * Checks what the game remembers of a player and how it reckons with time. The profile KVDUserData
 * is kept as JSON text in KVStorage, and its counters by day are brought up to date when they are
 * asked for. Two times run apart here: the tests move the date through now, and seconds of play
 * through game.Run. Restart saves first and shows what a proper end keeps, while game.Restart
 * alone stands for a kill. Further tests cover the limits of places in KVOPersona, the points in
 * time of KVUNetworkTime and a start without a device.
 */
#include <gtest/gtest.h>

#include "services/actions/KVOPGSMgr.h"
#include "services/actions/KorvoSDK.h"
#include "services/base/KVStorage.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserAttributeMgr_New.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/time/KVUNetworkTime.h"
#include "services/time/KVUTime.h"
#include "services/time/KVUTimeClient.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"

namespace {
using namespace Korvo;

constexpr std::int64_t DAY = 86'400;

// A new player of Wednesday, 13 March 2024, 15:20, whose clock the test sets.
class ServicesProfile : public testing::Test {
 protected:
  ServicesProfile() { Begin(); }
  void Begin() {
    // The clock is set before Init, so that the start is already dated by now. It reads the member
    // at each call, and a test that adds a DAY moves the date at once.
    KVUTime::Instance().deviceClock = [this] { return now; };
    KorvoSDK::Init({});
  }
  void Restart() {
    My().Save();
    game.Restart();
    Begin();
  }
  static KVDUserData& My() { return KVDUserData::GetInstance(); }

  Game game;
  std::int64_t now = *KVUTime::GetUTCTimeByDate("2024-03-13 15:20:00");
};

TEST_F(ServicesProfile, IsStoredByNameAndInOrder) {
  My().u_tag = "a \"tag\"";
  My().u_ltv = .1 + .2;
  My().AddDynamicUserProperty("coins", 3);
  My().AddDynamicUserProperty("coins", 5);
  Restart();
  const std::string text = KVStorage::GetString(KVDUserData::STR_SAVE_KEY, "");
  // The fields have to come in this fixed order. The text breaks off after 17103, the first digits
  // of now, which is 1710343200.
  EXPECT_TRUE(text.starts_with(R"({"USER_I_DAY_LASTOPEN":20240313,"USER_I_TIMES_PLAY":0,"m_Long_Test":17103)")) << text;
  EXPECT_EQ(My().u_tag, "a \"tag\"");
  EXPECT_DOUBLE_EQ(My().u_ltv, .1 + .2);
  EXPECT_EQ(My().GetDynamicUserProperty("coins"), 5);
  EXPECT_EQ(My().u_open_times, 2);

  // An older build knew less, a newer one more.
  My().SetData(R"({"u_day":7,"from_the_future":[1]})");
  EXPECT_EQ(My().u_day, 7);
  // A field that the text does not name keeps the value it had, and a name that the profile does
  // not know is passed over.
  EXPECT_EQ(My().c_iap_gap_lv, 10000);
  StandIn::Instance().isDebug = true;
  // A value of the wrong kind costs only its own field: u_day before it and u_day_n after it are
  // still read.
  My().SetData(R"({"u_day":8,"u_tag":5,"m_List_TAG":{},"u_day_n":3})");
  EXPECT_EQ(My().u_day, 8);
  EXPECT_EQ(My().u_day_n, 3);
  // A text that cannot be read as a whole changes nothing. In the last one u_day would be fine,
  // but 1e999 is beyond any double, so u_day stays 8 and does not become 9.
  for (const char* broken : {"{broken", "[]", "7", R"({"u_day":9,"u_ltv":1e999})"}) My().SetData(broken);
  EXPECT_EQ(My().u_day, 8);
  My().SetData("{broken");
  // The refused text is put aside under a key of its own.
  EXPECT_EQ(KVStorage::GetString("KVCLocalData.damaged", ""), "{broken");
}

TEST_F(ServicesProfile, ANewDayClearsWhatCountsByDay) {
  My().today_ltv = 2;
  My().today_lv_times_start = 4;
  My().u_lv_times_start = 4;
  EXPECT_EQ(My().GetTodayStartTimes(), 4);
  now += DAY;
  // This call notices that the day has changed and clears the counters, so the plain field
  // today_ltv is read only after it. Totals such as u_lv_times_start stay.
  EXPECT_EQ(My().GetTodayStartTimes(), 0);
  EXPECT_EQ(My().today_ltv, 0);
  EXPECT_EQ(My().u_lv_times_start, 4);
  // GetDayN counts the first day as 1 and GetDay as 0, so a day later they give 2 and 1.
  EXPECT_EQ(My().GetDayN(), 2);
  EXPECT_EQ(My().GetDay(), 1);
}

TEST_F(ServicesProfile, AClockThatWasYearsAheadStopsNoDay) {
  now += 4000 * DAY;
  const int days = My().GetDayN();
  My().GetTodayStartTimes();
  // A profile that waited for the clock to reach its latest date again would keep the counters for
  // years. The way back and the day after it add just one to GetDayN.
  now -= 4000 * DAY;
  My().GetDayN();
  EXPECT_EQ(My().GetTodayStartTimes(), 0);
  My().today_lv_times_start = 4;
  now += DAY;
  EXPECT_EQ(My().GetTodayStartTimes(), 0);
  EXPECT_EQ(My().GetDayN(), days + 1);
}

TEST_F(ServicesProfile, LevelsOfTheLastDays) {
  const auto wins = [] { return KorvoSDK::GetParameterPortraitByInt("wins_3_days"); };
  EXPECT_EQ(wins(), 0);
  My().AddLvMainComplete();
  My().AddLvMainComplete();
  // The three days include today: two wins on day 0 and one on day 2 make 3. On day 3 the window
  // covers days 1 to 3, which leaves 1 + 1 = 2, while seven days still hold all 4.
  now += 2 * DAY;
  My().AddLvMainComplete();
  EXPECT_EQ(My().u_lv_times_complete_d3, 3);
  now += DAY;
  My().AddLvMainComplete();
  EXPECT_EQ(My().u_lv_times_complete_d3, 2);
  EXPECT_EQ(My().u_lv_times_complete_d7, 4);
  now += 4 * DAY;  // the game was open all the time, and nobody played
  // Asking for the portrait drops the days that have passed, so the field for seven days is right
  // afterwards: on day 7 it covers days 1 to 7 and has lost the two wins of day 0.
  EXPECT_EQ(wins(), 0);
  EXPECT_EQ(My().u_lv_times_complete_d7, 2) << "as every event tells it";

  My().u_lv_maxStart = 12;
  for (const int level : {11, 11, 11, 9, 2, 12}) My().AddLvTimesStartPre(level);
  My().InitAllLvTimesStartPre();
  // Below 12, the last three levels are 9 to 11 with 3 + 1 = 4 starts, and the last ten are 2 to
  // 11 with 5. Level 12 itself counts in neither.
  EXPECT_EQ(My().c_lv_times_start_pre3, 4);
  EXPECT_EQ(My().c_lv_times_start_pre10, 5);

  EXPECT_EQ(My().AddLvTimesSuccess(3, "main", "1"), 1);
  EXPECT_EQ(My().AddLvTimesSuccess(3, "main", "1"), 2);
}

TEST_F(ServicesProfile, TagsAndNotifications) {
  for (const char* tag : {"a", "b", "a", ""}) KorvoSDK::UAddTag(tag);
  // A tag that is already there and an empty one add nothing.
  EXPECT_EQ(My().u_tag_list, "a,b");
  KorvoSDK::URemoveTag("a");
  EXPECT_EQ(My().u_tag_list, "b");
  My().RemoveAllListByUserAttribute("u_tag_list", "");
  EXPECT_EQ(My().u_tag_list, "");
  My().AddPush(7, 60, 0);
  My().AddPush(7, 90, 10);
  // A second notification with the same number replaces the first.
  EXPECT_EQ(My().GetPush(7), (std::vector<std::string>{"90", "10"}));
  My().RemovePush(7);
  EXPECT_TRUE(My().GetPush(7).empty());
}

// Nobody changes his group of a test, no mark is paid for twice, and nothing that analysts have heard of is taken back,
// because the game was killed.
TEST_F(ServicesProfile, WhatHoldsForGoodSurvivesAKill) {
  // Nothing is saved by hand here. Only what the change has stored by itself, within a tenth of a
  // second, is there after the restart.
  const auto survives = [this](const std::function<void()>& change, const auto& isThere) {
    change();
    game.Run(.1f);
    game.Restart();
    return isThere();
  };
  const auto play = [this] {
    // 179 seconds are two full minutes; the 59 seconds left over do not count yet.
    game.Run(179);
    KVDEvent::Instance().onLvStart(3, "main", "1");
  };
  EXPECT_TRUE(survives(play, [] { return My().u_lv_times_start == 1 && My().u_online_times == 2; }));
  const auto goOn = [] { KVDEvent::Instance().onRestart(3, "main", "1"); };
  // This builds on the step before: the start was the first try and the restart the second, so the
  // success is told as the third. The order of these checks cannot be changed.
  EXPECT_TRUE(survives(goOn, [] { return My().AddLvTimesSuccess(3, "main", "1") == 3; })) << "which try it is";
  EXPECT_TRUE(survives([] { My().AddABTest("price", "low"); }, [] { return My().u_testlist == "low"; }));
  EXPECT_TRUE(survives([] { My().AddEventUploadOnce("a", 1); }, [] { return My().m_EventUploadOnce.size() == 1; }));
  EXPECT_TRUE(
      survives([] { My().AddEventUploadOnceDay("a", 1); }, [] { return My().m_EventUploadOnceDay.size() == 1; }));
  const auto advance = [] {
    StandIn::Instance().answers[CODE_INCREMENT] = "";  // it will say later whether it has counted them
    KVOPGSMgr::Increment("steps", 3);
  };
  // The device has not confirmed the 3 steps, so they have to stay in the list and outlive the
  // restart.
  EXPECT_TRUE(survives(advance, [] { return ValueOf(My().m_List_PGSIncrement, "steps") == 3; }));
}

TEST_F(ServicesProfile, MinutesAreCountedUntilHeLeaves) {
  game.Run(179);
  EXPECT_EQ(My().GetCurrentOnlineTimes(), 2);
  // Pausing moves the minutes of this stay into the total and begins a new stay at 0, so they are
  // not counted twice.
  Channel::Raise(CODE_PAUSE);
  EXPECT_EQ(My().u_online_times, 2);
  EXPECT_EQ(My().GetOnLineTime(), 0);
  EXPECT_NE(KVStorage::GetString(KVDUserData::STR_SAVE_KEY, ""), "") << "he may never come back";
}

TEST_F(ServicesProfile, MinutesOfYesterdayAreNotTodays) {
  My().Fresh();
  game.Run(50 * 60);
  now += DAY;
  // The 50 minutes belong to the day before and leave today at 0, but they stay in the total: 50 +
  // 5 = 55.
  EXPECT_EQ(My().GetTodayOnlineTime(), 0);
  game.Run(5 * 60);
  Channel::Raise(CODE_PAUSE);
  EXPECT_EQ(My().GetTodayOnlineTime(), 5);
  EXPECT_EQ(My().u_online_times, 55);
}

// The store tells at the start what was paid before a kill.
TEST_F(ServicesProfile, APaymentHasItsDayBeforeTheTimeIsKnown) {
  // Begin is not used here, because the sources have to be replaced before Init asks them. The
  // only one left never answers, so the local time stays 0, which means unknown.
  game.Restart();
  KVUTime::Instance().deviceClock = [this] { return now; };
  KVUTimeClient::Instance().sources = {[](const auto&) {}};
  KorvoSDK::Init({});
  ASSERT_EQ(KVUTime::Instance().GetLocalTime(), 0);
  My().SetPaySuccess(4.99);
  now += 40 * DAY;
  Restart();
  // The days are counted from the payment, although the time was not known when it was made.
  EXPECT_EQ(My().GetCurrentRecency(), 40);
  EXPECT_EQ(My().GetCurrentFrequency(), 0);
}

TEST_F(ServicesProfile, WhoSentHimIsAskedAtEachStart) {
  My().u_origin_campaign = "winter";
  game.Run(6);
  // The answer replaces what was stored as a whole: the old campaign goes when the new origin has
  // none.
  EXPECT_EQ(My().u_origin_network, "Organic");
  EXPECT_EQ(My().u_origin_campaign, "");
}

TEST_F(ServicesProfile, OnlyChangedAttributesAreTold) {
  auto& tracker = KVDUserAttributeMgr_New::Instance();
  My().u_ltv = 1.234;
  EXPECT_TRUE(tracker.GetUserAttribute().empty()) << "the device is not ready";
  game.Run(11);
  const Table first = tracker.GetUserAttribute();
  // Amounts are told with two decimals, cut and not rounded: 1.234 and 1.239 both give 1.23, so
  // the later change to 1.239 is none for the tracker. Rounding would give 1.24 and tell it again.
  EXPECT_EQ(first.Find("u_ltv")->ToText(), "1.23");
  EXPECT_TRUE(first.Contains("u_tend_iap"));
  EXPECT_FALSE(first.Contains("u_lv_max"));
  My().u_ltv = 1.239;
  // Each call returns what differs from what was told before, so asking twice in a row gives
  // nothing the second time.
  EXPECT_TRUE(tracker.GetUserAttribute().empty());
  My().u_lv_max = 3;
  EXPECT_EQ(KVUtil::GetJsonByHashtable(tracker.GetUserAttribute()), R"({"u_lv_max":"3"})");
}

TEST_F(ServicesProfile, PlacesAreCappedCooledDownAndPaced) {
  auto may = [](const KVOPersona::Calculation& rules) {
    return KVOPersona::Instance().AnalyzingCalculation("menu", rules);
  };
  EXPECT_FALSE(
      KVOPersona::Instance().AnalyzingCalculation("shop", {{"initTimes", "2147483647"}, {"hitGapTimes", "3"}}));
  EXPECT_TRUE(may({{"initTimes", "2"}, {"hitGapTimes", "3"}}));
  EXPECT_FALSE(may({{"hitGapTimes", "3"}}));
  KVOPersona::Instance().SetShowByNode("menu");
  // The cooldown runs from SetShowByNode: after 10 of 30 seconds the place is still closed, after
  // 10 + 21 = 31 it is open.
  game.Run(10);
  EXPECT_FALSE(may({{"cdSeconds", "30"}}));
  game.Run(21);
  EXPECT_TRUE(may({{"cdSeconds", "30"}}));

  KVOPersona::Instance().SetClickByNode("menu");
  EXPECT_TRUE(may({{"maxTimes", "2"}}));
  // The second click reaches the limit of 2. The count is stored with the day, so a restart keeps
  // the place closed and the next day opens it.
  KVOPersona::Instance().SetClickByNode("menu");
  Restart();
  EXPECT_FALSE(may({{"maxTimes", "2"}})) << "a restart is no new day";
  now += DAY;
  EXPECT_TRUE(may({{"maxTimes", "2"}}));
  EXPECT_TRUE(may({{"maxTimes", "many"}})) << "what is no number is no rule";
}

// ---- the clock

TEST_F(ServicesProfile, PointsInTimeByName) {
  using Time = KVUNetworkTime;
  const auto at = [](const char* text) { return *KVUTime::GetUTCTimeByDate(text); };
  // Values out of range are moved to the nearest possible one: -3 days become 0 and hour 100
  // becomes 24, which is midnight at the end of 13 March, and day 100 of the month becomes the
  // 31st. Where a former time is given, one from today leads to tomorrow, and one from yesterday
  // leads to today.
  const struct {
    const char* what;
    std::int64_t is;
    const char* expected;
  } CASES[] = {
      {"today", Time::GetTimeStampByHour(false, 9, 5), "2024-03-13 09:05:00"},
      {"hour 24", Time::GetTimeStampByHour(false, 24, 30), "2024-03-14 00:30:00"},
      {"in two days", Time::GetTimeStampByDay(false, 2, 8), "2024-03-15 08:00:00"},
      {"never back", Time::GetTimeStampByDay(false, -3, 100), "2024-03-14 00:00:00"},
      {"was today", Time::GetTimeStampByTomorrow(false, at("2024-03-13 01:00:00"), 10, 0), "2024-03-14 10:00:00"},
      {"was yesterday", Time::GetTimeStampByTomorrow(false, at("2024-03-12 16:00:00"), 10, 0), "2024-03-13 10:00:00"},
      {"Monday", Time::GetTimeStampByWeekAndHour(false, 1, 0), "2024-03-11 00:00:00"},
      {"after Sunday", Time::GetTimeStampByWeekAndHour(false, 7, 24), "2024-03-18 00:00:00"},
      {"next Monday", Time::GetTimeStampByNextWeek(false, at("2024-03-11 10:00:00"), 1, 0), "2024-03-18 00:00:00"},
      {"this Monday", Time::GetTimeStampByNextWeek(false, at("2024-03-10 23:00:00"), 1, 0), "2024-03-11 00:00:00"},
      {"the last day", Time::GetTimeStampByMonth(false, 100, 5), "2024-03-31 05:00:00"},
      {"end of the month", Time::GetTimeStampByEndMonth(false), "2024-04-01 00:00:00"},
      {"end of the next", Time::GetTimeStampByNextEndMonth(false), "2024-05-01 00:00:00"},
      {"a date", Time::GetTimeStampByLocalDate("20240331 24"), "2024-04-01 00:00:00"},
  };
  for (const auto& [what, is, expected] : CASES) EXPECT_EQ(KVUTime::ToText(is), expected) << what;
  // Weeks begin on Monday, so Sunday is 7 and not 0. 1 January 2024 was a Monday, and 13 March is
  // day 73 of that year: ten full weeks lie before it, so it falls in week 11.
  EXPECT_EQ(Time::GetWeek(at("2024-03-17 12:00:00")), 7);
  EXPECT_EQ(Time::GetOnWeekOfYear(at("2024-01-01 00:00:00")), 1);
  EXPECT_EQ(Time::GetOnWeekOfYear(at("2024-03-13 00:00:00")), 11);
  // 2024 has a 29 February, which makes it two days. Dates in the wrong order give 0 and no
  // negative number.
  EXPECT_EQ(KVUTime::GetGapDay(20240228, 20240301), 2);
  EXPECT_EQ(KVUTime::GetGapDay(20240301, 20240228), 0);
  EXPECT_EQ(Time::GetTimeStampByDate(20240231, 0), 0) << "there is no such day";
}

TEST(WithoutADevice, AnybodyMayPlay) {
  Game game;
  Channel& device = Channel::Instance();
  device.m_UserDataList = {{"u_lv_max", "12"},   {"u_ltv", "0.5"},
                           {"u_tag", "new"},     {"", "1"},
                           {"kv_tag", ""},       {"u_lv_times_start", "x"},
                           {"u_lvl", "3"},       {"u_origin_network", "friends"},
                           {"kv_country", "PT"}, {"u_adjust_cost_amount", "0.25"}};
  const KVDUserData& his = KVDUserData::GetInstance();
  // As long as there is a device, the list is not taken over, so u_lv_max stays 0.
  KVDUserData::GetInstance().SetUserAttribute();
  EXPECT_EQ(his.u_lv_max, 0) << "there is one";

  device.hasNativeSide = false;
  // The expected messages have to be named before Init, which reads the list. One entry has a text
  // that is no number, the other a name that no field has; the entries beside them are still taken
  // over.
  ExpectLog("no u_lv_times_start that could be x");
  ExpectLog("no u_lvl that could be 3");
  KorvoSDK::Init({});
  EXPECT_EQ(his.u_lv_max, 12);
  EXPECT_EQ(his.u_ltv, .5);
  EXPECT_EQ(his.u_tag, "new");
  EXPECT_EQ(his.kv_tag, "0");

  game.Run(6);  // the services ask who sent him
  EXPECT_EQ(his.u_origin_network, "friends");
  EXPECT_EQ(his.kv_country, "PT");
  EXPECT_EQ(his.u_adjust_cost_amount, .25);
  EXPECT_EQ(KorvoSDK::GaAdjustGetAttribution("id"), his.u_adjust_id);
  EXPECT_EQ(his.u_adjust_id.size(), 36u);
}
}  // namespace
