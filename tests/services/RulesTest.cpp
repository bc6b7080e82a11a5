// What follows from events, and how the strategy is written and read.
#include "engine/Json.h"
#include "services/actions/KVOPGSMgr.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/strategy/Cipher.h"
#include "services/strategy/KVOAutoCheckout.h"
#include "tests/services/StrategyTest.h"
#include "tests/support/ExpectLog.h"

namespace {
using namespace Korvo;

class Rules : public Strategy {};

// ---- events, and what follows from them

TEST_F(Rules, EventsLeaveOneByOne) {
  KVDEvent& events = KVDEvent::Instance();
  game.Run(.1f);
  for (int i = 0; i < 2; ++i) {  // with these go the player's attributes
    events.onEventOn({});
    game.Run(1);
  }
  said.clear();
  events.onStoreShow("tab");
  events.onStoreClick("gems_1");
  events.onStoreSuccess();
  game.Run(.1f);
  EXPECT_TRUE(Said(CODE_EVENT).empty());
  game.Run(.1f);
  EXPECT_EQ(Said(CODE_EVENT).size(), 1u);
  Channel::Raise(CODE_PAUSE);
  const auto rest = Said(CODE_EVENT);
  ASSERT_EQ(rest.size(), 2u) << "he may never come back";
  EXPECT_NE(rest[1].find(R"("event_name":"store_success","store_id":"gems_1","store_node":"tab")"), std::string::npos)
      << rest[1];
  EXPECT_NE(rest[1].find(R"("u_lv_max":"0")"), std::string::npos);
}

TEST_F(Rules, EventsMayHaveNoName) {
  KVDEvent& events = KVDEvent::Instance();
  game.Run(1);
  said.clear();
  events.Enqueue(KVDEvent::GAEVENT, "", {{"a", 1}});
  events.Enqueue(KVDEvent::GAEVENT, "");
  events.Enqueue(KVDEvent::USEREVENT, "");
  events.SendAllEvent();
  EXPECT_EQ(said, (std::vector<std::pair<int, std::string>>{{CODE_EVENT, R"({"a":"1"})"}, {CODE_EVENT, "{}"}}));
}

TEST_F(Rules, RulesFollowFromEvents) {
  KVOPStrategy::Instance().Use(
      {.EVENTLIST = {{"seen", "event", "once", "{event_name=store_show}", "user", "", "{u_pass_state+=1}"},
                     {"daily", "event", "day ", "{event_name=store_show}", "adjust", "token", ""},
                     {"told", "event", "no", "{event_name=store_show}", "adjust_params", "params",
                      "{place=store_node},{failed=today_lv_times_start}"},
                     {"seldom", "event", "seldom", "{event_name=store_show}", "user", "", "{u_pass_state=9}"},
                     {"unfinished", "event", "once", "{event_name=store_show}", "", "", ""},
                     {"first_kills_10", "player", "once", "{u_pass_state>=1}", "unlock", "killer", ""}},
       .TESTLIST = {{"price", "event", "{event_name=store_show}", "{low=1}"},
                    {"over", "event", "{event_name=store_show}", "{low=0}"}}});
  const auto visit = [&] {
    said.clear();
    ExpectLog("nobody knows how often rule seldom may work");
    KVDEvent::Instance().onStoreShow("tab");
    game.Run(2);
  };
  visit();
  EXPECT_EQ(My().u_pass_state, 1);
  EXPECT_EQ(My().u_testlist, "low") << "the other waits until it has a group to give";
  EXPECT_EQ(My().m_EventUploadOnce.size(), 2u) << "the studio may still finish the third";
  const auto heard = said;
  EXPECT_EQ(Said(CODE_UNLOCK), std::vector<std::string>{"killer"});
  said = heard;
  EXPECT_EQ(Said(CODE_ATTRIBUTION_CUSTOM),
            std::vector<std::string>{R"({"place":"tab","failed":"0","token":"params"})"});
  visit();
  EXPECT_EQ(My().u_pass_state, 1);
  EXPECT_TRUE(Said(CODE_ATTRIBUTION_EVENT).empty()) << "once a day";
  now += DAY;
  visit();
  EXPECT_EQ(Said(CODE_ATTRIBUTION_EVENT), std::vector<std::string>{"token"});
}

// He paid, and ends the game before he closes the shop, in front of which the battle stands still.
TEST_F(Rules, WhatFollowsIsNotLostWhenHeLeaves) {
  KVOPStrategy::Instance().Use(
      {.EVENTLIST = {{"paid", "event", "once", "{event_name=store_success}", "adjust", "token"}}});
  const Life shop;
  GameTime::Pause(shop, "the shop is open");
  KVDEvent::Instance().onStoreSuccess("gems");
  game.Run(1);
  EXPECT_TRUE(Said(CODE_ATTRIBUTION_EVENT).empty());
  Channel::Raise(CODE_PAUSE);
  EXPECT_EQ(Said(CODE_ATTRIBUTION_EVENT), std::vector<std::string>{"token"});
  game.Restart();
  EXPECT_EQ(My().m_EventUploadOnce.size(), 1u) << "nor told twice";
}

TEST_F(Rules, TheLevelsClockStandsStillWhileHeIsAway) {
  KVDEvent& events = KVDEvent::Instance();
  events.onLvStart(3, "main", "1");
  game.Run(10);
  Channel::Raise(CODE_INTERRUPTED);
  game.Run(20);
  Channel::Raise(CODE_INTERRUPTED);  // devices say so twice
  game.Run(10);
  Channel::Raise(CODE_INTERRUPTION_OVER);
  game.Run(2);
  for (const int code : {CODE_INTERRUPTED, CODE_PAUSE, CODE_INTERRUPTION_OVER, CODE_RESUME}) {  // a call that he takes
    Channel::Raise(code);
    if (code != CODE_RESUME) game.Run(30);
  }
  game.Run(3);
  events.onLvComplete();
  events.SendAllEvent();
  const std::string event = Said(CODE_EVENT).back();
  EXPECT_NE(event.find(R"("lv_cost_time":"15")"), std::string::npos) << event;
  EXPECT_NE(event.find(R"("lv_frames":{"average":"60","slow":"0","low":"60"})"), std::string::npos) << event;
  EXPECT_EQ(My().u_lv_max, 3);
  EXPECT_EQ(My().today_lv_times_complete, 1);
}

TEST_F(Rules, AchievementsOweWhatWasNotConfirmed) {
  KVOPGSMgr::Increment("steps", 3);
  Channel::PlatformCallBack("9987,False");
  KVOPGSMgr::Increment("steps", 5);
  EXPECT_EQ(Said(CODE_INCREMENT).back(), R"({"id":"steps","steps":"8"})");
  EXPECT_EQ(KVDUserData::GetInstance().m_List_PGSIncrement.front().value, 8) << "a kill now would lose them";
  KVOPGSMgr::Increment("steps", 1);
  Channel::PlatformCallBack("9987,True");
  EXPECT_EQ(Said(CODE_INCREMENT).back(), R"({"id":"steps","steps":"1"})") << "the others were on their way";
  Channel::PlatformCallBack("9987,True");
  EXPECT_TRUE(KVDUserData::GetInstance().m_List_PGSIncrement.empty());
  for (const char* answer : {"9987,False", "9987,True"}) {
    KVOPGSMgr::Increment("many", 2'000'000'000);
    Channel::PlatformCallBack(answer);
  }
  EXPECT_EQ(Said(CODE_INCREMENT).back(), R"({"id":"many","steps":"2147483647"})");
  KVOPGSMgr::SetAchievementTotal("kills", 10);
  game.Run(.1f);
  KVOPGSMgr::Increment("steps", KVOPGSMgr::GetSetps("a_kills_100"));
  EXPECT_EQ(Said(CODE_INCREMENT).back(), R"({"id":"steps","steps":"10"})");
  Channel::PlatformCallBack("9987,True");
  game.Run(.1f);
  game.Restart();
  EXPECT_EQ(KVOPGSMgr::GetSetps("a_kills_100"), 0) << "a kill counts them twice";
  EXPECT_TRUE(KVOPGSMgr::IsUnlock("a_kills_10"));
  EXPECT_FALSE(KVOPGSMgr::IsUnlock("a_kills_100"));
}

TEST_F(Rules, AnAchievementThatIsRefusedStopsNoOther) {
  My().m_List_PGSUnlock = {"unknown", "won"};
  for (const char* answer : {"False", "True"}) {
    KVOPGSMgr::OmissionAchievement();
    Channel::PlatformCallBack(std::string("9986,") + answer);
  }
  EXPECT_EQ(Said(CODE_UNLOCK), (std::vector<std::string>{"unknown", "won"}));
  EXPECT_EQ(My().m_List_PGSUnlock, std::vector<std::string>{"unknown"});
}

// ---- the document

TEST_F(Rules, IsReadableWithItsOwnKeyOnly) {
  const std::string text = ToJson(KVOPStrategyModel{.VERSION = {{"7", "Game", "g"}}});
  EXPECT_EQ(Decrypt(Encrypt(text, "key"), "key"), text);
  const std::string cipher = Encrypt(text, "key");
  EXPECT_NE(Decrypt(cipher, "other"), text);
  for (const std::string& broken : {std::string(), std::string("no base64!"), cipher.substr(0, 24), cipher + "AAAA"})
    EXPECT_NE(Decrypt(broken, "key"), text);
}

TEST_F(Rules, ItsFaultsAreNamed) {
  KVOPSItemModel good =
      Item("good", "{u_lv_max>=3},{res_gem<50},{random=5},{tag!=good_seen},{test=price_low},{state_good=wait}");
  good.OPS_OPEN_TIME = "day:9-30";
  KVOPSItemModel bad = Item("bad", "{u_lvmax>=3}"), ad = Item("ad");
  bad.ACTION = "dance";
  bad.OPS_CLOSE_TIME = "tomorrow";
  bad.INFO = "UI=rate";
  ad.ACTION = "ngs";
  const KVOPStrategyModel strategy{
      .EVENTLIST = {{"e", "event", "sometimes", "{lv=3}", "user", "", "{u_tag=x}"},
                    {"all_kills_100", "event", "no", "{event_name=lv_complete}", "increment", "a", "{steps=0}"},
                    {"all_kills_100", "event", "once", "", "unlock", "a", "{complete=1}"},
                    {"params", "event", "day", "", "adjust_params", "a", "{u_lv_max=lv}"},
                    {"noted", "event", "day", "", "user", "", "{today_starts=1}"}},
      .TESTLIST = {{"price", "player", "", "{low=1},{high=1}"}},
      .OPSITEMLIST = {good, bad, ad},
      .OPSNODE = {{.NODE = "menu", .CALCULATION = "{maxTimes=many}", .STRATEGY = "{good=1}"},
                  {.NODE = "shop", .CALCULATION = "maxTimes=2", .STRATEGY = "{nobody=1}"},
                  {.NODE = "a, b", .CONDITION = "{tag=bda_seen},{test=price_none}", .STRATEGY = "{none=1}"},
                  {.NODE = "c",
                   .CONDITION = "{u_lv_max=many},{state_bda=wait},{u_day>=online_3}",
                   .STRATEGY = "{ad=1}"}},
      .VERSION = {{"1", "Game", ""}}};
  std::string all;
  for (const StrategyFault& fault : KVOAutoCheckout::Check(strategy))
    all += fmt::format("{} {} {}\n", fault.list, fault.row, fault.field);
  EXPECT_EQ(all, R"(OPSNODE 0 CALCULATION
OPSNODE 1 CALCULATION
OPSNODE 1 STRATEGY
OPSNODE 2 NODE
OPSNODE 2 CONDITION
OPSNODE 2 CONDITION
OPSNODE 3 CONDITION
OPSNODE 3 CONDITION
OPSNODE 3 CONDITION
OPSNODE 3 STRATEGY
OPSITEMLIST 1 CONDITION
OPSITEMLIST 1 ACTION
OPSITEMLIST 1 INFO
OPSITEMLIST 1 OPS_CLOSE_TIME
EVENTLIST 0 ONCE
EVENTLIST 2 ONCE
EVENTLIST 4 ACTION
)");
  EXPECT_EQ(KVOAutoCheckout::Check({}).size(), 2u) << "no version, no name";
}
}  // namespace
