#include "framework/SdkManager.h"

#include <gtest/gtest.h>

#include "battle/core/BattleManager.h"
#include "battle/run/BattleData.h"
#include "battle/run/BattleModule.h"
#include "config/Shop.h"
#include "engine/Download.h"
#include "engine/Json.h"
#include "engine/OrderedMap.h"
#include "engine/Pointer.h"
#include "framework/GameEvents.h"
#include "framework/SettingModule.h"
#include "framework/Tavrix.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "player/ADManager.h"
#include "player/TimesModule.h"
#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/StandIn.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"
#include "services/time/KVUTimeClient.h"
#include "tests/support/Content.h"
#include "tests/support/EditRun.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"
#include "tests/support/HeardByDevice.h"

namespace {
using Korvo::StandIn;

class Services : public testing::Test, protected HeardByDevice {
 protected:
  Services() {
    OpenTables();
    Listen();
  }
  ~Services() override { BattleManager::Out(); }

  void Listen() {
    HeardByDevice::Listen();
    SdkManager::Instance();
    said.clear();
  }
  struct Event {
    std::string event_name, lv, lv_topic, lv_mode, lv_revive_times, lv_process;
    OrderedMap<std::string, int> lv_config;
    FIELDS(event_name, lv, lv_topic, lv_mode, lv_revive_times, lv_process, lv_config)
  };
  Event LastEvent() {
    Korvo::KVDEvent::Instance().SendAllEvent();
    const auto events = Said(Korvo::CODE_EVENT);
    return events.empty() ? Event() : FromJson<Event>(events.back()).value_or(Event());
  }
  static void Tell(int code) { Korvo::KorvoSDK::PlatformCallBack(fmt::format("{},", code)); }

  Game game;
};

TEST_F(Services, HearHowALevelGoes) {
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 1);
  Event event = LastEvent();
  EXPECT_EQ(event.event_name, "lv_start");
  EXPECT_EQ(event.lv + event.lv_topic + event.lv_mode, "1main1");
  game.Run(1);
  BattleManager::Continue();
  BattleManager::Revive();
  EXPECT_EQ(LastEvent().event_name, "lv_revive");
  EditRun().RefreshTimes = 3;
  BattleManager::Settle(true);
  event = LastEvent();
  EXPECT_EQ(event.event_name, "lv_complete");
  EXPECT_EQ(event.lv_revive_times, "1");
  EXPECT_EQ(event.lv_config["refresh"], 3);
  BattleManager::Out();

  BattleManager::Start(EBattleType::Main, 10001);
  BattleManager::Settle(false);
  event = LastEvent();
  EXPECT_EQ(event.event_name, "lv_failed");
  EXPECT_EQ(event.lv + event.lv_mode + event.lv_process, "120");
}

// The game was killed while the player still read the preview: its events name that level nevertheless.
TEST_F(Services, HearOfTheRightLevelAfterAKill) {
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 2);
  game.Run(.1f);
  game.Restart();
  Listen();
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 2);
  game.Run(1);
  BattleManager::Settle(false);
  Event event = LastEvent();
  EXPECT_EQ(event.event_name + event.lv + event.lv_topic, "lv_failed2main");
}

// A call comes in: the fight waits, and goes on only if it did before.
TEST_F(Services, AnInterruptionStopsTheFight) {
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 1);
  game.Run(1);
  Tell(Korvo::CODE_INTERRUPTED);
  EXPECT_FALSE(GameTime::IsPaused()) << "nobody fights yet";
  BattleManager::Continue();
  Tell(Korvo::CODE_INTERRUPTED);
  EXPECT_TRUE(GameTime::IsPaused());
  Life window;
  GameTime::Pause(window, "pause window");
  Tell(Korvo::CODE_INTERRUPTION_OVER);
  EXPECT_TRUE(GameTime::IsPaused());
  window.End();
  EXPECT_FALSE(GameTime::IsPaused());
}

// The network's time, as a server says it.
void SetNetworkTime(double time) {
  Korvo::KVUTimeClient::Instance().sources = {
      [time](const auto& answer) { answer(Korvo::KVUTime::ToText(static_cast<std::int64_t>(time))); }};
}

TEST_F(Services, TheirClockHoldsOnceTheyKnowTheTime) {
  const double before = TimeHelper::GetTimeStamp();
  SetNetworkTime(before + 5000);
  EXPECT_NEAR(TimeHelper::GetTimeStamp(), before, 1) << "nobody knew it when the game started";
  game.Run(31);
  Korvo::KorvoSDK::UTGetUtcTime();
  EXPECT_NEAR(TimeHelper::GetTimeStamp(), before + 5000, 1);
}

// The device's clock was a month ahead and is set right while the game runs: limits are full once a day, not more.
TEST_F(Services, AWrongClockFillsNoLimitTwice) {
  constexpr int LIMIT = 25026;  // of Energy for an ad
  constexpr double MONTH = 30 * 86400.;
  const double now = TimeHelper::GetTimeStamp();
  TimesModule::Instance();
  const int most = TimesModule::GetMaxTimes(LIMIT);
  const auto set = [&](double time) {
    TimeHelper::SyncTimeStamp(time);
    game.Run(2.5f);
  };
  TimesModule::UseTimes(LIMIT);
  set(now + MONTH);
  EXPECT_EQ(TimesModule::GetTimes(LIMIT), most) << "another day";
  TimesModule::UseTimes(LIMIT);
  set(now);
  EXPECT_EQ(TimesModule::GetTimes(LIMIT), most - 1);
  set(now + 86400);
  EXPECT_EQ(TimesModule::GetTimes(LIMIT), most) << "the days to come count again";
}

TEST_F(Services, VibrateIfThePlayerLikesIt) {
  SdkManager::Instance().Vibrate();
  EXPECT_EQ(Said(Korvo::CODE_VIBRATE), std::vector<std::string>{"2"});
  SettingModule::Instance().SetVibrationState(false);
  SdkManager::Instance().Vibrate();
  EXPECT_TRUE(Said(Korvo::CODE_VIBRATE).empty());
}

// Who is not signed in at the store is so before he sees his achievements; without network he hears why not.
TEST_F(Services, AchievementsNeedSomebodySignedIn) {
  StandIn& phone = StandIn::Instance();
  int opened = 0;
  phone.openPage = [&](int code, const std::string&) { opened += code == Korvo::CODE_ACHIEVEMENTS; };
  phone.isSignedIn = false;
  Download::IsCutOff = true;
  SdkManager::Instance().OpenAchievements();
  game.Run(.1f);
  EXPECT_EQ(opened, 0);
  EXPECT_TRUE(UIManager::GetOpenedWindow("UIFloatTips"));
  Download::IsCutOff = false;
  for (int i = 1; i < 3; ++i) {
    SdkManager::Instance().OpenAchievements();
    game.Run(.1f);
    EXPECT_EQ(opened, i);
  }
}

// Four stars are criticism, five a review; the next question comes after the answer.
TEST_F(Services, AskForAnOpinion) {
  Korvo::KVOPStrategyModel strategy;
  for (const char* kind : {"rateGame5star", "nothing", "rateGameLike"}) {
    const std::string place = fmt::format("main_{}", strategy.OPSNODE.size() + 1);
    strategy.OPSNODE.push_back({.NODE = place, .STRATEGY = fmt::format("{{{}=1}}", kind)});
    Korvo::KVOPSItemModel item;
    item.ID = item.GROUP = kind;
    item.ACTION = "rateInGame";
    item.INFO = fmt::format("{{UI={}}}", kind);
    strategy.OPSITEMLIST.push_back(item);
  }
  strategy.OPSITEMLIST[1].INFO = "{text=hello}";
  Korvo::KVOPStrategy::Instance().Use(strategy);
  const auto tap = [&](const char* window, const char* button) {
    game.Run(.5f);
    ASSERT_TRUE(UIManager::GetOpenedWindow(window)) << window;
    const auto at = Pointer::PlaceOf(*Scene::Find(std::string(window) + "/Content/" + button));
    Pointer::Press(0, *at);
    Pointer::Release(0, *at);
    game.Run(1);
  };
  SdkManager::Instance().OnMainWindowShow();
  tap("UIRatePop", "stars/star_4");
  EXPECT_EQ(Said(Korvo::CODE_SUPPORT), std::vector<std::string>{R"({"entry":"E002","text":""})"});
  tap("UIEnjoyPromptPop", "buttons/btn_yes");
  EXPECT_EQ(Said(Korvo::CODE_REVIEW).size(), 1u);
  SdkManager::Instance().OnMainWindowShow();
  game.Run(1);
  EXPECT_FALSE(UIManager::GetOpenedWindow("UIRatePop")) << "he was asked already";
}

TEST_F(Services, TheAdapterOfThisBuildSendsNothing) {
  Korvo::Channel::Instance().hasNativeSide = false;  // so all is told
  const struct {
    const char* what;
    std::optional<Korvo::TavrixConfig> config;
    std::vector<const char*> lines;
  } CASES[] = {
      {"nothing", {}, {"Init failed: config is null.", "TrackEvent failed: call Init first."}},
      {"two blanks",
       {{"", "p", "1", " ", "u", "u", "u"}},
       {"Init failed: AppId is empty.", "Init failed: Store is empty.", "TrackEvent failed: call Init first."}},
      {"all of it",
       {{"a", "p", "1", "s", "u", "u", "u"}},
       {"Init skipped outside WebGL runtime.", "TrackEvent skipped outside WebGL runtime."}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    for (const char* line : c.lines) ExpectLog(line);
    Tavrix adapter;
    adapter.Init(c.config ? &*c.config : nullptr);
    adapter.TrackEvent("lv_start", "{}");
  }
}

// The battle is over before its ad is.
TEST_F(Services, AnAdMayOutliveItsBattle) {
  std::function<void(bool)> end;
  StandIn::Instance().showVideo = [&](const std::string&, auto answer) { end = std::move(answer); };
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 2);
  game.Run(1);
  ADManager::ShowRewardAd(2001, [] {
    BattleModule::Instance().AdGetRandLine();
    BattleModule::Instance().BuySpeedUp();
    BattleModule::Instance().AddExtraBuff(1);
  });
  game.Run(Game::AD_COMES);
  BattleManager::Out();
  end(true);
  game.Run(.1f);
  EXPECT_EQ(ADManager::AdCount(), 1);
  EXPECT_FALSE(BattleModule::Instance().Data());
}
}  // namespace
