#include <gtest/gtest.h>

#include "engine/Json.h"
#include "engine/Random.h"
#include "services/actions/KVOPGSMgr.h"
#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/strategy/Cipher.h"
#include "services/strategy/KVOAutoCheckout.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPSUserPortrait.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"
#include "tests/support/HeardByDevice.h"

namespace {
using namespace Korvo;

constexpr std::int64_t HOUR = 3600, DAY = 24 * HOUR;

// A player of Wednesday, 13 March 2024, 15:20, whose clock goes as the test says.
class Strategy : public testing::Test, protected HeardByDevice {
 protected:
  Strategy() {
    Listen();
    KVUTime::Instance().deviceClock = [this] { return now; };
    KVUTime::Instance().SetDebug(true);  // the device's clock counts
    StandIn::Instance().isDebug = true;
    KorvoSDK::Init({});
    KVUTime::Instance().SetDebug(true);
  }
  static KVDUserData& My() { return KVDUserData::GetInstance(); }
  // Items go by their ID, which is their group as well.
  static KVOPSItemModel Item(const std::string& id, const std::string& condition = {}) {
    KVOPSItemModel item;
    item.ID = item.GROUP = id;
    item.ACTION = "opsEvent";
    item.CONDITION = condition;
    return item;
  }
  static std::string At(const std::string& place) {
    const auto item = KorvoSDK::OPSGetItem(place);
    return item ? item->Model().ID : "";
  }

  Game game;
  std::int64_t now = *KVUTime::GetUTCTimeByDate("2024-03-13 15:20:00");
};

TEST_F(Strategy, ConditionsAskThePlayerAndTheEvent) {
  My().u_lv_max = 13;
  My().u_tag_list = "kind,patient";
  My().u_pass_state = 0;
  KorvoSDK::OPSSetUserProperty("coins", 50);
  KVOPersona::Instance().SetOPSTAG("offer", "bought");
  My().AddABTest("price", "low");
  My().kv_install_data = 20240313;
  StandIn::Instance().onlineConfig = {{"min_lv", "12"}};
  const Table event{{"lv", 5}, {"what", "win"}, {"text5", "5"}};
  const struct {
    const char* condition;
    bool holds;
  } CASES[] = {
      {"", true},
      {"{u_lv_max>=13}", true},
      {"{u_lv_max>13}", false},
      {"{u_lv_max=1|13}", true},
      {"{u_lv_max!=1|13}", false},
      {"{u_lv_max%=3|7}", true},
      {"{u_lv_max>=3},{u_lv_max<5}", false},
      {"{u_tag_list+=patient}", true},
      {"{u_tag_list-=patient}", false},
      {"{u_pass_state=0}", true},
      {"{coins>=50}", true},
      {"{hour=15},{weekday=3}", true},
      {"{tag=offer_bought}", true},
      {"{tag!=offer_bought}", false},
      {"{test=price_low}", true},
      {"{test=price_high}", false},
      {"{random=100}", true},
      {"{random=0}", false},
      {"{u_lv_max>=online_int_20_min_lv}", true},
      {"{u_lv_max>=online_int_20_other}", false},
      {"{u_lv_max>=online_int}", false},  // names no value
      {"{lv=5},{what=win}", true},
      {"{text5>3}", false},  // a text is no number
      {"{nobody_knows=1}", false},
      {"{nobody_knows=rate}", false},  // and an event that does not tell it is not meant
      {"{u_pass_state=none}", false},
      {"{state_sale=conduct}", false},
      {"{state_sale!=conduct}", true},
      {"{kv_install_data>=20240314}", false},
      {"{kv_install_data=20240313}", true},
  };
  ExpectLog("names no value of the studio: online_int");
  for (const auto& [condition, holds] : CASES)
    EXPECT_EQ(KVOPSCondition::AnalyzingCondition(condition, &event), holds) << condition;
  KVOPSUserPortrait::Instance().SetUserPortraitByFormat("{u_pass_state+=3},{u_pass_state-=1},{u_tag=vip},{u_tag+=a}");
  EXPECT_EQ(My().u_pass_state, 2);
  EXPECT_EQ(My().u_tag, "avip");
  KorvoSDK::SetUserPortrait("{u_pass_state+=2147483647},{u_tag=a>b}");
  EXPECT_EQ(My().u_pass_state, std::numeric_limits<int>::max());
  EXPECT_EQ(My().u_tag, "a>b");
}

TEST_F(Strategy, TheFirstRowThatHoldsDecides) {
  KVOPStrategy::Instance().Use(
      {.OPSITEMLIST = {Item("a"), Item("b"), Item("c", "{u_lv_max>=5}")},
       .OPSNODE = {{.NODE = "menu,shop", .CONDITION = "{u_lv_max>=9}", .STRATEGY = "{a=1}"},
                   {.NODE = "menu", .STRATEGY = "{b=1},{c=0}"},
                   {.NODE = "filled", .CALCULATION = "{defaultFill=menu}", .STRATEGY = "{c=1}"},
                   {.NODE = "circle", .CALCULATION = "{glPart=circle}", .STRATEGY = "{a=1}"},
                   {.NODE = "gone", .STRATEGY = "{nobody=1}"},
                   {.NODE = "never", .STRATEGY = "{none=5}"}}});
  EXPECT_EQ(At("menu"), "b");
  EXPECT_EQ(At("shop"), "");
  EXPECT_EQ(At("filled"), "") << "the first row of that name stands for it";
  EXPECT_EQ(At("circle"), "");
  EXPECT_EQ(At("never"), "");
  EXPECT_EQ(At("unknown"), "");
  My().u_lv_max = 9;
  EXPECT_EQ(At("menu"), "a");
  EXPECT_EQ(At("shop"), "a");
  EXPECT_EQ(At("filled"), "c");
}

TEST_F(Strategy, WindowsOpenRestAndComeAgain) {
  KVOPSItemModel sale = Item("sale");
  sale.OPS_DURATION = "3600";
  sale.LOOP_CD = "600";
  sale.TIMES_SHOW = "2";
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {sale}, .OPSNODE = {{.NODE = "menu", .STRATEGY = "{sale=1}"}}});
  const auto show = [&] {
    auto item = KorvoSDK::OPSGetItem("menu");
    if (item) item->ActionShow();
    return item.has_value();
  };
  EXPECT_TRUE(show());
  EXPECT_EQ(KVOPSUserPortrait::Instance().GetUserPortraitByStr("state_sale"), "conduct");
  EXPECT_TRUE(show());
  EXPECT_FALSE(show()) << "twice is enough";
  now += HOUR + 1;
  EXPECT_FALSE(show()) << "it rests";
  now += 2 * HOUR;
  EXPECT_TRUE(show()) << "a new window";

  // Until the player acts, and for good after that.
  KVOPSItemModel gift = Item("gift");
  gift.OPS_DURATION = "-1";
  gift.IS_LOOP = KVOPSItemModel::OFF;
  gift.TIMES_ACTION = "1";
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {gift}, .OPSNODE = {{.NODE = "menu", .STRATEGY = "{gift=1}"}}});
  EXPECT_EQ(At("menu"), "gift");
  now += 30 * DAY;
  EXPECT_EQ(KVOPSUserPortrait::Instance().GetUserPortraitByStr("state_gift"), "wait");
  KorvoSDK::OPSGetItem("menu")->ActionClick();
  EXPECT_EQ(At("menu"), "");
  now += 30 * DAY;
  EXPECT_EQ(At("menu"), "");
}

TEST_F(Strategy, WindowsFollowTheCalendar) {
  const struct {
    const char *open, *close, *local;  // and at which of these times it comes
    bool comes;
  } CASES[] = {{"day:18-0", "day:21-0", "2024-03-13 17:59:59", false},  // a Wednesday
               {"day:18-0", "day:21-0", "2024-03-13 18:00:00", true},
               {"day:18-0", "day:21-0", "2024-03-13 20:59:59", true},
               {"day:18-0", "day:21-0", "2024-03-13 21:00:01", false},
               {"day:18-0", "day:21-0", "2024-03-14 09:00:00", false},
               {"day:18-0", "day:21-0", "2024-03-14 19:00:00", true},
               {"week:6-0", "week:7-24", "2024-03-15 23:00:00", false},
               {"week:6-0", "week:7-24", "2024-03-16 00:00:00", true},
               {"week:6-0", "week:7-24", "2024-03-17 23:00:00", true},
               {"week:6-0", "week:7-24", "2024-03-18 00:00:01", false},
               {"month:28-0", "month:end", "2024-03-27 12:00:00", false},
               {"month:28-0", "month:end", "2024-03-31 12:00:00", true},
               {"month:28-0", "month:end", "2024-04-01 12:00:00", false},
               {"date:20241224-8", "date:20241226-24", "2024-12-24 07:00:00", false},
               {"date:20241224-8", "date:20241226-24", "2024-12-26 20:00:00", true},
               {"date:20241224-8", "date:20241226-24", "2024-12-27 08:00:00", false},
               {"date:20241224-8", "date:20241226-24", "2025-12-25 08:00:00", false}};
  std::string before;
  for (const auto& [open, close, local, comes] : CASES) {
    if (std::exchange(before, open) != open) My().m_List_EffectiveTime.clear();  // the windows of one row go on
    KVOPSItemModel item = Item("event");
    item.OPS_OPEN_TIME = open;
    item.OPS_CLOSE_TIME = close;
    KVOPStrategy::Instance().Use({.OPSITEMLIST = {item}, .OPSNODE = {{.NODE = "menu", .STRATEGY = "{event=1}"}}});
    now = *KVUTime::GetUTCTimeByDate(local);
    EXPECT_EQ(At("menu"), comes ? "event" : "") << open << " to " << close << " at " << local;
  }
}

TEST_F(Strategy, WeightsDecideHowOften) {
  KVOPStrategy::Instance().Use(
      {.OPSITEMLIST = {Item("a"), Item("b")}, .OPSNODE = {{.NODE = "menu", .STRATEGY = "{a=0},{b=30},{none=70}"}}});
  int shown = 0;
  for (int i = 0; i < 1000; ++i) {
    shown += At("menu") == "b";
    My().m_List_EffectiveTime.clear();
  }
  EXPECT_NEAR(shown, 300, 50);
  EXPECT_EQ(getWeightItem({{"a", "2147483647"}, {"b", "0"}, {"c", "-2147483648"}}), "a");
  EXPECT_EQ(getWeightItem({{"a", "-1"}}), "");

  // A chance is drawn once.
  KVOPStrategy::Instance().Use(
      {.OPSITEMLIST = {Item("a", "{random=30}")}, .OPSNODE = {{.NODE = "menu", .STRATEGY = "{a=1}"}}});
  shown = 0;
  for (int i = 0; i < 1000; ++i) shown += At("menu") == "a";
  EXPECT_NEAR(shown, 300, 50);
}

TEST_F(Strategy, AnOfferStandsForAList) {
  KVOPSItemModel list = Item("list"), dear = Item("dear", "{u_iap_times>=1}");
  list.ACTION = "proList";
  list.ITEM = "{list=1},{dear=1}";
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {list, dear}, .OPSNODE = {{.NODE = "shop", .STRATEGY = "{list=1}"}}});
  const auto take = [] {
    std::optional<KVResultAdType> result;
    auto item = KorvoSDK::OPSGetItem("shop");
    item->ActionShow("blue");
    item->ActionClick([&](KVResultAdType how) { result = how; });
    return result;
  };
  EXPECT_EQ(take(), KVResultAdType::fail) << "its only offer is the list itself";
  list.ITEM = "{dear=1}";
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {list, dear}, .OPSNODE = {{.NODE = "shop", .STRATEGY = "{list=1}"}}});
  EXPECT_EQ(take(), KVResultAdType::fail) << "not for him";
  My().u_iap_times = 1;
  said.clear();
  EXPECT_EQ(take(), KVResultAdType::success);
  KVDEvent::Instance().SendAllEvent();
  const std::string success = Said(CODE_EVENT).back();
  EXPECT_NE(success.find(R"("ops_id":"dear")"), std::string::npos) << success;
  EXPECT_NE(success.find(R"("ops_extra":"blue")"), std::string::npos) << success;
}

TEST_F(Strategy, TheMainMenuAsksOneAfterTheOther) {
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {Item("a"), Item("b"), Item("more")},
                                .OPSNODE = {{.NODE = "main_1", .STRATEGY = "{a=1}"},
                                            {.NODE = "main_2", .STRATEGY = "{b=1}"},
                                            {.NODE = "main_4", .STRATEGY = "{b=1}"},
                                            {.NODE = "main_more", .STRATEGY = "{more=1}"}}});
  const auto ask = [] {
    std::string all;
    for (KVOPSItem& item : KorvoSDK::OPSPopMainList()) {
      all += item.Model().ID + " ";
      item.ActionShow();
    }
    return all;
  };
  EXPECT_EQ(ask(), "a b ");
  EXPECT_EQ(ask(), "more ");
}

// ---- events, and what follows from them

TEST_F(Strategy, EventsLeaveOneByOne) {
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

TEST_F(Strategy, RulesFollowFromEvents) {
  KVOPStrategy::Instance().Use(
      {.EVENTLIST = {{"seen", "event", "once", "{event_name=store_show}", "user", "", "{u_pass_state+=1}"},
                     {"daily", "event", "day", "{event_name=store_show}", "adjust", "token", ""},
                     {"told", "event", "no", "{event_name=store_show}", "adjust_params", "params",
                      "{place=store_node},{failed=today_lv_times_start}"},
                     {"seldom", "event", "seldom", "{event_name=store_show}", "user", "", "{u_pass_state=9}"},
                     {"first_kills_10", "player", "once", "{u_pass_state>=1}", "unlock", "killer", ""}},
       .TESTLIST = {{"price", "event", "{event_name=store_show}", "{low=1}"}}});
  const auto visit = [&] {
    said.clear();
    ExpectLog("nobody knows how often rule seldom may work");
    KVDEvent::Instance().onStoreShow("tab");
    game.Run(2);
  };
  visit();
  EXPECT_EQ(My().u_pass_state, 1);
  EXPECT_EQ(My().u_testlist, "low");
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

TEST_F(Strategy, TheLevelsClockStandsStillWhileHeIsAway) {
  KVDEvent& events = KVDEvent::Instance();
  events.onLvStart(3, "main", "1");
  game.Run(10);
  Channel::Raise(CODE_INTERRUPTED);
  game.Run(30);
  Channel::Raise(CODE_INTERRUPTION_OVER);
  game.Run(5);
  events.onLvComplete();
  events.SendAllEvent();
  const std::string event = Said(CODE_EVENT).back();
  EXPECT_NE(event.find(R"("lv_cost_time":"15")"), std::string::npos) << event;
  EXPECT_NE(event.find(R"("lv_frames":{"average":"60","slow":"0","low":"60"})"), std::string::npos) << event;
  EXPECT_EQ(My().u_lv_max, 3);
  EXPECT_EQ(My().today_lv_times_complete, 1);
}

TEST_F(Strategy, AchievementsOweWhatWasNotConfirmed) {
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
  KVOPGSMgr::SetAchievementTotal("kills", 10);
  EXPECT_EQ(KVOPGSMgr::GetSetps("a_kills_100"), 10);
  EXPECT_EQ(KVOPGSMgr::GetSetps("a_kills_100"), 0);
  EXPECT_TRUE(KVOPGSMgr::IsUnlock("a_kills_10"));
  EXPECT_FALSE(KVOPGSMgr::IsUnlock("a_kills_100"));
}

// ---- the document

TEST_F(Strategy, IsReadableWithItsOwnKeyOnly) {
  const std::string text = ToJson(KVOPStrategyModel{.VERSION = {{"7", "Game", "g"}}});
  EXPECT_EQ(Decrypt(Encrypt(text, "key"), "key"), text);
  const std::string cipher = Encrypt(text, "key");
  EXPECT_NE(Decrypt(cipher, "other"), text);
  for (const std::string& broken : {std::string(), std::string("no base64!"), cipher.substr(0, 24), cipher + "AAAA"})
    EXPECT_NE(Decrypt(broken, "key"), text);
}

TEST_F(Strategy, ItsFaultsAreNamed) {
  KVOPSItemModel good = Item("good", "{u_lv_max>=3},{random=5},{tag!=good_seen},{test=price_low},{state_good=wait}");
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
