#include <gtest/gtest.h>
#include <rankinglist.pb.h>
#include <unistd.h>

#include <filesystem>

#include "bench/Budget.h"
#include "engine/Engine.h"
#include "framework/Tavrix.h"
#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserData.h"
#include "services/ranking/ReadRanking.h"
#include "services/strategy/KVOPStrategy.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

namespace {
using namespace Korvo;

// Somebody who has played for months: what is kept of him is as long as it gets.
void PlayForLong() {
  for (int level = 1; level <= 300; ++level) {
    for (const bool isWon : {false, true}) {
      KVDEvent::Instance().onLvStart(level, "main", "1");
      isWon ? KVDEvent::Instance().onLvComplete() : KVDEvent::Instance().onLvFailed();
    }
  }
  KVDEvent::Instance().SendAllEvent();
  KVDUserData::GetInstance().Save();
}

TEST(Bench, TheServicesAroundTheGame) {
  OpenContent();
  Game game;
  KorvoSDK::Init({});
  PlayForLong();
  Engine::Clear();  // as after a kill; the shipped strategy is read anew
  Singletons::Clear();
  TimeBudget("services_start", Once([] { KorvoSDK::Init({}); }), 10);
  ASSERT_GE(KVDUserData::GetInstance().u_lv_max, 300);
  ASSERT_TRUE(KVOPStrategy::Instance().GetOPSNodeByName("n_lvComplete"));
  game.Run(60);  // nothing is left to do

  // The engine's own part of it is small.
  TimeBudget("services_idle_frame_cold", ColdMilliseconds(Engine::Frame), .05);

  // From the first word until the device and the game's own adapter have it, with all that the shipped strategy makes
  // of it.
  Tavrix::AutoRegister();
  KVDEvent& events = KVDEvent::Instance();
  const Table told{{"event_name", "store_show"}, {"store_node", "shop"}};
  TimeBudget("services_event", Milliseconds([&] {
               events.onStoreShow("shop");
               for (const auto& step : events.steps) step(told);
               events.SendAllEvent();
             }),
             .02);

  // Into the game's own values and into the archive, which is a file here.
  KVDUserData& my = KVDUserData::GetInstance();
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / fmt::format("hearthwall-bench-{}", getpid());
  StandIn::Instance().archive.path = (folder / "archive.json").string();
  const auto save = [&] {
    ++my.u_open_times;
    my.Save();
  };
  TimeBudget("services_save", MillisecondsOf99(save), 1);
  StandIn::Instance().archive = {};  // waits until it is written
  std::filesystem::remove_all(folder);

  KVOPSItemModel item;
  item.ID = item.GROUP = "a";
  item.ACTION = "opsEvent";
  KVOPSNodeModel node{.NODE = "menu", .STRATEGY = "{a=1}"};
  for (int i = 0; i < 50; ++i)  // fields, texts, what is computed and what the device is asked
    node.CONDITION +=
        fmt::format("{{u_lv_max>={0}}},{{u_tag_list-=tag_{0}}},{{today_wins<=100{0}}},{{video_ecpm!=9{0}}},", i);
  node.CONDITION.pop_back();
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
