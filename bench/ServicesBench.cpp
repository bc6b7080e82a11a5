#include <gtest/gtest.h>
#include <rankinglist.pb.h>

#include "bench/Budget.h"
#include "engine/Engine.h"
#include "services/actions/KVOPSEvent.h"
#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"
#include "services/profile/KVDUserData.h"
#include "services/ranking/ReadRanking.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPStrategy.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

namespace {
using namespace Korvo;

TEST(Bench, TheServicesAroundTheGame) {
  OpenContent();
  {
    const Game game;
    TimeBudget("services_start", Once([] {
                 KorvoSDK::Init({});
                 KorvoSDK::OPSGetItem("main_1");
               }),
               10);
  }
  Game game;
  KorvoSDK::Init({});
  game.Run(10);
  TimeBudget("services_idle_frame_cold", ColdMilliseconds([] { KorvoSDK::Instance().OnFrame(); }), .05);

  // A player who has been here for long.
  KVDUserData& my = KVDUserData::GetInstance();
  for (int level = 1; level <= 300; ++level) {
    KVDEvent::Instance().onLvStart(level, "main", "1");
    KVDEvent::Instance().onLvComplete();
  }
  KVDEvent::Instance().SendAllEvent();
  TimeBudget("services_event", Milliseconds([] { KVDEvent::Instance().onStoreShow("shop"); }), .02);
  TimeBudget("services_event_leaves", Milliseconds([] {
               KVDEvent::Instance().onStoreShow("shop");
               KVDEvent::Instance().SendAllEvent();
             }),
             .04);
  TimeBudget("services_save", Milliseconds([&] {
               ++my.u_open_times;
               my.Save();
             }),
             .2);

  {
    KVOPStrategy shipped;
    TimeBudget("services_strategy_start", Once([&] { shipped.Init(); }), 3);
    const Table event{{"event_name", "lv_start"}, {"lv", 3}, {"lv_mode", "1"}};
    KVOPSEvent::TrackEvent(event);  // what happens once
    TimeBudget("services_rules_of_an_event", Milliseconds([&] {
                 KVOPSEvent::TrackEvent(event);
                 KVOPSABTest::ABTest(event);
               }),
               .02);
  }

  KVOPSItemModel item;
  item.ID = item.GROUP = "a";
  item.ACTION = "opsEvent";
  KVOPSNodeModel node{.NODE = "menu", .STRATEGY = "{a=1}"};
  for (int i = 0; i < 200; ++i) node.CONDITION += fmt::format("{}{{u_lv_max>={}}}", i ? "," : "", i);
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {item}, .OPSNODE = {node}});
  ASSERT_TRUE(KorvoSDK::OPSGetItem("menu"));
  TimeBudget("services_200_conditions", Milliseconds([] { KorvoSDK::OPSGetItem("menu"); }), .1);
}

TEST(Bench, ARankingArrives) {
  com::quillon::rankinglist::r::FetchRankingResp page;
  for (int i = 0; i < 100; ++i) {
    auto& row = *page.add_userinfos();
    row.set_user_id("c03ccfbe-52f1-4d83-9d5a-0f6b2c88a7e1");
    for (const std::uint32_t score : {2007, 180, 5}) row.add_scores(score);
    row.set_extends_info(std::string(2000, ' '));
  }
  const std::string bytes = page.SerializeAsString();
  ASSERT_EQ(ReadRanking(bytes)->size(), 100u);
  TimeBudget("ranking_read", Milliseconds([&] { ReadRanking(bytes); }), 1);  // beside the frame

  Game game;
  Life host;
  KVRaninSDK& sdk = KVRaninSDK::Instance();
  sdk.Connect("https://localhost:9/");  // where nobody is
  sdk.Init("game", "me", "DE");
  sdk.setMonBehaviour(host);
  TimeBudget("ranking_asked_cold", ColdMilliseconds([&] { sdk.FetchRanking("solo", "", 0, 100, {}); }), .2);
}
}  // namespace
