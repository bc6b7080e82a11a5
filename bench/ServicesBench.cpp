#include <gtest/gtest.h>

#include "bench/Budget.h"
#include "engine/Engine.h"
#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"
#include "services/profile/KVDUserData.h"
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

  KVOPSItemModel item;
  item.ID = item.GROUP = "a";
  item.ACTION = "opsEvent";
  KVOPSNodeModel node{.NODE = "menu", .STRATEGY = "{a=1}"};
  for (int i = 0; i < 200; ++i) node.CONDITION += fmt::format("{}{{u_lv_max>={}}}", i ? "," : "", i);
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {item}, .OPSNODE = {node}});
  ASSERT_TRUE(KorvoSDK::OPSGetItem("menu"));
  TimeBudget("services_200_conditions", Milliseconds([] { KorvoSDK::OPSGetItem("menu"); }), .1);
}
}  // namespace
