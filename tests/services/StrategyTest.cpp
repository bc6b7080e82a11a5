/*
 * Hands small strategies to KVOPStrategy and checks what a place gives for a certain player at a
 * certain time. A place leads to the first of its rows that holds, the row's weights to an item,
 * and the item's own condition, hours and window decide whether it comes. Windows that have begun
 * are kept in the profile, so one question can change the answer to the next. Tests therefore ask
 * in a fixed order, move now, or clear the windows between questions.
 */
#include "tests/services/StrategyTest.h"

#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVOPersona.h"
#include "services/strategy/KVOPSCondition.h"
#include "tests/support/ExpectLog.h"

namespace {
using namespace Korvo;

TEST_F(Strategy, ConditionsAskThePlayerAndTheEvent) {
  My().u_lv_max = 13;
  My().u_tag_list = "kind,patient";
  My().u_pass_state = 0;
  KorvoSDK::OPSSetUserProperty("coins", 50);
  KVOPersona::Instance().SetOPSTAG("offer", "bought");
  My().AddABTest("price", "low");
  My().kv_install_data = 20240313;
  StandIn::Instance().onlineConfig = {{"min_lv", "12"}};
  // One number that binary fractions cannot hold exactly, and one text that looks like a number:
  // both matter to the comparisons below.
  const Table event{{"lv", 5}, {"what", "win"}, {"text5", "5"}, {"ltv", .3}};
  // Conditions side by side must all hold, and values divided by | are alternatives. In
  // online_int_20_min_lv, 20 stands in when the studio has sent no min_lv: it sent 12, so 13
  // passes, while the key "other" is unknown and 13 fails against 20.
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
      {"{ltv=0.3},{ltv>=0.3},{ltv<=0.3}", true},
      {"{text5>3}", false},  // a text is no number
      {"{nobody_knows=1}", false},
      {"{nobody_knows=rate}", false},  // and an event that does not tell it is not meant
      {"{u_pass_state=none}", false},
      {"{state_sale=conduct}", false},
      {"{state_sale!=conduct}", true},
      {"{kv_install_data>=20240314}", false},
      {"{kv_install_data=20240313}", true},
  };
  // Expected before the loop, as one of its cases writes this line.
  ExpectLog("names no value of the studio: online_int");
  for (const auto& [condition, holds] : CASES)
    EXPECT_EQ(KVOPSCondition::AnalyzingCondition(condition, &event), holds) << condition;
  // The signs that compare in a condition change the value here, from left to right: 0 + 3 - 1 =
  // 2. On a text, += puts the new part in front, so "vip" becomes "avip".
  KVOPSUserPortrait::Instance().SetUserPortraitByFormat("{u_pass_state+=3},{u_pass_state-=1},{u_tag=vip},{u_tag+=a}");
  EXPECT_EQ(My().u_pass_state, 2);
  EXPECT_EQ(My().u_tag, "avip");
  // 2 + 2147483647 does not fit an int, so the counter stops at its ceiling. The second part shows
  // that only the first sign divides name from value, and a later > belongs to the text.
  KorvoSDK::SetUserPortrait("{u_pass_state+=2147483647},{u_tag=a>b}");
  EXPECT_EQ(My().u_pass_state, 2'000'000'000) << "counters go on from there";
  EXPECT_EQ(My().u_tag, "a>b");
}

TEST_F(Strategy, TheFirstRowThatHoldsDecides) {
  // The player is still below level 5, so neither the first row nor item c is for him yet.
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
  // Its own item c needs level 5, so it turns to "menu". There only the first row counts, and that
  // asks for level 9; the second row would have given b.
  EXPECT_EQ(At("filled"), "") << "the first row of that name stands for it";
  // This place refers to itself, and the question must still come to an end.
  EXPECT_EQ(At("circle"), "");
  EXPECT_EQ(At("never"), "");
  EXPECT_EQ(At("unknown"), "");
  // Level 9 satisfies the first row, which serves both menu and shop, and also item c, so "filled"
  // no longer needs another place.
  My().u_lv_max = 9;
  EXPECT_EQ(At("menu"), "a");
  EXPECT_EQ(At("shop"), "a");
  EXPECT_EQ(At("filled"), "c");
}

TEST_F(Strategy, WindowsOpenRestAndComeAgain) {
  // An hour open, ten minutes of rest, and two shows in each window.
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
  // At 3601 seconds the window has closed, but the rest lasts until 4200. Two hours more make it
  // 10801, well past that.
  now += HOUR + 1;
  EXPECT_FALSE(show()) << "it rests";
  now += 2 * HOUR;
  EXPECT_TRUE(show()) << "a new window";

  // Until the player acts, and for good after that.
  KVOPSItemModel gift = Item("gift");
  // A duration of -1 has no end, so the window is still there after 30 days. The single click
  // allowed uses it up, and without a loop no other follows.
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
  // The number after the dash is the hour, and 24 is the end of that day: week:6-0 to week:7-24
  // runs from the start of Saturday to the end of Sunday. A date names its year too, so it does
  // not come back the next December.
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
    // Cases with the same opening share their windows: the one begun at 18:00:00 must be closed at
    // 21:00:01 and open again the next evening. A new opening starts with none.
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
  // The weights add up to 100, so b should come about 300 times. The usual spread is near 14.5,
  // and a margin of 50 is more than three times that.
  for (int i = 0; i < 1000; ++i) {
    shown += At("menu") == "b";
    // Otherwise a window begun in one round would still be there in the next, and the draws would
    // not be independent.
    My().m_List_EffectiveTime.clear();
  }
  EXPECT_NEAR(shown, 300, 50);
  // Weights at both ends of int must neither overflow the sum nor win when they are zero or
  // negative.
  EXPECT_EQ(getWeightItem({{"a", "2147483647"}, {"b", "0"}, {"c", "-2147483648"}}), "a");
  EXPECT_EQ(getWeightItem({{"a", "-1"}}), "");

  // A chance is drawn once.
  KVOPStrategy::Instance().Use(
      {.OPSITEMLIST = {Item("a", "{random=30}")}, .OPSNODE = {{.NODE = "menu", .STRATEGY = "{a=1}"}}});
  shown = 0;
  // If one question drew the chance twice, both draws would have to succeed, and only about 90 of
  // 1000 would be left.
  for (int i = 0; i < 1000; ++i) shown += At("menu") == "a";
  EXPECT_NEAR(shown, 300, 50);
}

TEST_F(Strategy, SomeOnlyGoOnWithWhatHasBegun) {
  KVOPSItemModel first = Item("first"), second = Item("second");
  second.GROUP = "first";
  second.IS_FILTER = KVOPSItemModel::OFF;
  KVOPStrategy::Instance().Use(
      {.OPSITEMLIST = {first, second},
       .OPSNODE = {{.NODE = "menu", .STRATEGY = "{second=-10}"}, {.NODE = "shop", .STRATEGY = "{first=1}"}}});
  // The same question is put before and after the shop has begun "first". Only that window makes
  // the difference, so these three lines must keep their order.
  EXPECT_EQ(At("menu"), "");
  EXPECT_EQ(At("shop"), "first");
  EXPECT_EQ(At("menu"), "second");
}

TEST_F(Strategy, WhatGoesWithAWindowGoesWhenItEnds) {
  KVOPSItemModel sale = Item("sale"), more = Item("more");
  sale.OPS_DURATION = more.OPS_DURATION = "3600";
  more.GROUP = "sale";
  more.IS_FILTER = KVOPSItemModel::OFF;
  // Holds while the sale runs or rests, but not before it has begun or after its rest is over.
  more.CONDITION = "{state_sale=conduct|CD}";
  KVOPStrategy::Instance().Use(
      {.OPSITEMLIST = {sale, more},
       .OPSNODE = {{.NODE = "menu", .STRATEGY = "{sale=1}"}, {.NODE = "shop", .STRATEGY = "{more=1}"}}});
  EXPECT_EQ(At("shop"), "");
  EXPECT_EQ(At("menu"), "sale");
  EXPECT_EQ(At("shop"), "more");
  // No question renews the sale's stored window in between, so its state has to be worked out from
  // the time when the condition is read.
  now += 2 * HOUR;
  EXPECT_EQ(At("shop"), "") << "the sale is over, though nobody has asked since";
}

TEST_F(Strategy, ARowMayBeForOneMomentOnly) {
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {Item("a"), Item("b")},
                                .OPSNODE = {{.NODE = "menu", .NODE_PARAMS = "{moment=won|lost}", .STRATEGY = "{a=1}"},
                                            {.NODE = "menu", .STRATEGY = "{b=1}"}}});
  // Moments are compared as whole words: "wo" is not "won" and falls through to the second row, as
  // does an empty one.
  for (const auto& [moment, shown] : {std::pair("won", "a"), {"lost", "a"}, {"wo", "b"}, {"", "b"}})
    EXPECT_EQ(KVOPSNode(moment).GetOPSItem("menu")->item->ID, shown) << moment;
}

// What begins with the game, and what is done then.
TEST_F(Strategy, SomeBeginByThemselves) {
  KVOPSItemModel page = Item("page"), late = Item("late");
  page.ACTION = "selfPromtion";
  page.INFO = "{url=https://example.com}";
  late.OPS_OPEN_TIME = "day:18-0";
  // All items of the row begin here instead of one being drawn, so even a weight of 0 is enough.
  // Only "late" stays out, because its hours start at 18 and it is afternoon.
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {Item("a"), page, late},
                                .OPSNODE = {{.NODE = "start", .STRATEGY = "{a=0},{page=1},{late=1},{none=9}"}}});
  // Drops what was said while the test was set up, so that only the page's address is found below.
  said.clear();
  std::string begun;
  for (KVOPSNode::Choice& choice : KVOPSNode().SetOPSItemActivate("start")) {
    begun += choice.item->ID + " ";
    // The choice is moved away here, so its ID has to be read before.
    KVOPSItem(std::move(choice)).ActionClick();
  }
  EXPECT_EQ(begun, "a page ");
  EXPECT_EQ(My().GetEffectiveTime("a")->times, 1);
  EXPECT_EQ(Said(CODE_OPEN_URL), std::vector<std::string>{"https://example.com"});
}

TEST_F(Strategy, LevelsAreAsHardAsItSays) {
  // The first column holds last digits, so level 23 belongs to the rows with a 3. Its first row
  // wants two failures, which leaves mode 4 from the next. Levels 8 and 20 find no row that holds
  // and get the plain mode 1.
  KVOPStrategy::Instance().Use({.LVLIST = {{"1,5", "", "2"}, {"3,8", "{c_lv_times_failed>=2}", "3"}, {"3", "", "4"}}});
  for (const auto& [level, mode] : {std::pair(15, 2), {23, 4}, {8, 1}, {20, 1}})
    EXPECT_EQ(KorvoSDK::GetLVMode(level), mode) << level;
  My().c_lv_times_failed = 2;
  EXPECT_EQ(KorvoSDK::GetLVMode(23), 3);
}

TEST_F(Strategy, AnOfferStandsForAList) {
  KVOPSItemModel list = Item("list"), dear = Item("dear", "{u_iap_times>=1}");
  list.ACTION = "proList";
  // The list names itself among its offers. It must pass over itself instead of opening again
  // without end.
  list.ITEM = "{list=1},{dear=1}";
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {list, dear}, .OPSNODE = {{.NODE = "shop", .STRATEGY = "{list=1}"}}});
  // The answer must come before ActionClick returns: the result is a local that the callback only
  // refers to, and it stays empty otherwise.
  const auto take = [] {
    std::optional<KVResultAdType> result;
    auto item = KorvoSDK::OPSGetItem("shop");
    item->ActionShow("blue");
    item->ActionClick([&](KVResultAdType how) { result = how; });
    return result;
  };
  EXPECT_EQ(take(), KVResultAdType::fail) << "its only offer is the list itself";
  // The strategy got a copy of the item, so the change counts only once it is handed over again.
  list.ITEM = "{dear=1}";
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {list, dear}, .OPSNODE = {{.NODE = "shop", .STRATEGY = "{list=1}"}}});
  EXPECT_EQ(take(), KVResultAdType::fail) << "not for him";
  My().u_iap_times = 1;
  said.clear();
  EXPECT_EQ(take(), KVResultAdType::success);
  // Events wait until they are sent, so without this Said would not find the last one.
  KVDEvent::Instance().SendAllEvent();
  const std::string success = Said(CODE_EVENT).back();
  // The event bears the ID of the offer taken, not that of the list, yet keeps the extra given
  // when the list was shown.
  EXPECT_NE(success.find(R"("ops_id":"dear")"), std::string::npos) << success;
  EXPECT_NE(success.find(R"("ops_extra":"blue")"), std::string::npos) << success;
}

TEST_F(Strategy, AKillBringsNoQuestionAgain) {
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {Item("rate")}, .OPSNODE = {{.NODE = "menu", .STRATEGY = "{rate=1}"}}});
  KorvoSDK::OPSGetItem("menu")->ActionShow();
  // A tenth of a second is all it gets before the restart, so the show must be saved at once and
  // not at some later moment.
  game.Run(.1f);
  game.Restart();
  // Asked for after the restart, so the window comes from what was stored.
  const KVOPSLoopModel* window = My().GetEffectiveTime("rate");
  ASSERT_TRUE(window);
  EXPECT_EQ(window->showCount, 1);
  KorvoSDK::SetTagByActionShowOver("rate");
  game.Run(.1f);
  game.Restart();
  EXPECT_TRUE(KVOPSCondition::AnalyzingCondition("{tag=rate_seen}"));
}

TEST_F(Strategy, TheMainMenuAsksOneAfterTheOther) {
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {Item("a"), Item("b"), Item("more")},
                                .OPSNODE = {{.NODE = "main_1", .STRATEGY = "{a=1}"},
                                            {.NODE = "main_2", .STRATEGY = "{b=1}"},
                                            {.NODE = "main_4", .STRATEGY = "{b=1}"},
                                            {.NODE = "main_more", .STRATEGY = "{more=1}"}}});
  // Showing each item uses it up, so the next call finds neither a nor b and turns to main_more.
  const auto ask = [] {
    std::string all;
    for (KVOPSItem& item : KorvoSDK::OPSPopMainList()) {
      all += item.Model().ID + " ";
      item.ActionShow();
    }
    return all;
  };
  int told = 0;
  KVUCallback::Instance().AddListener(CODE_NODE_ASKED, [&](const std::string&) { ++told; });
  // Row main_4 names b as well, but b is asked only once.
  EXPECT_EQ(ask(), "a b ");
  EXPECT_EQ(ask(), "more ");

  // Testers may read what came, also after it has gone. Nobody else pays for that.
  KVOPStrategy::Instance().Use({});
  ask();
  // The last question brought nothing, and still the names from before can be read. It was told
  // all the same, which makes three.
  EXPECT_EQ(*KVOPStrategy::Instance().m_OPSNodeDics.Find("main"), "a, b");
  EXPECT_EQ(told, 3);
  StandIn::Instance().isDebug = false;
  // The log remembers whether this is a debug build, so the changed flag counts only after it has
  // been made to ask again.
  KVLog::AskAgain();
  ask();
  EXPECT_EQ(told, 3);
}
}  // namespace
