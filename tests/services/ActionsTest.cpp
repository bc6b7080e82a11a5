/*
 * Plays the device, and later an app around the game, against the actions the game offers. Words
 * of the device go in through Channel::PlatformCallBack as a code, a comma and a text; the tests
 * let the game run for some seconds and then ask Said what it told the device under a code. Said
 * takes out what it returns, so the next question starts from nothing, and Said(0) serves to drop
 * what came before. In the last tests a Container takes the place of the device and writes into a
 * log what is asked of it.
 */
#include <gtest/gtest.h>

#include "engine/Pointer.h"
#include "services/actions/AdUnits.h"
#include "services/actions/KVOFirebaseMgr.h"
#include "services/actions/KVORevenueBPMgr.h"
#include "services/actions/KorvoSDK.h"
#include "services/actions/MiniGames.h"
#include "services/actions/Startup.h"
#include "services/native/KVUCallback.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"
#include "tests/support/HeardByDevice.h"

namespace {
using namespace Korvo;

// Wednesday, 13 March 2024, 15:20, somewhere in Germany.
class Actions : public testing::Test, protected HeardByDevice {
 protected:
  Actions() {
    Listen();
    // The language and the country in the tests below both come from this: German texts for
    // notifications, DE for ad units.
    Phone().language = "de-DE";
    // The clock reads the field at each call, so a test moves the time by changing now; running
    // the game does not move it.
    KVUTime::Instance().deviceClock = [this] { return now; };
  }
  static StandIn& Phone() { return StandIn::Instance(); }
  static KVDUserData& My() { return KVDUserData::GetInstance(); }
  Game game;
  std::int64_t now = *KVUTime::GetUTCTimeByDate("2024-03-13 15:20:00");
};

TEST_F(Actions, NotificationsKnowWhenAndInWhichLanguage) {
  constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
  // From 15:20 to 20:00 are 4:40 hours, and one second is added so that the time has surely come.
  // 9:00 is over today, so it counts from tomorrow. In "week:3-15" Wednesday's hour passed twenty
  // minutes ago, which gives a week less twenty minutes; day 7 is Sunday. Zero days, a past date,
  // a number too large to add to and plain words all give 0.
  const struct {
    const char* repeating;
    std::int64_t start, interval;
  } CASES[] = {{"3600", HOUR, HOUR},
               {"day:20-0", 4 * HOUR + 40 * MINUTE + 1, DAY},
               {"day:9-0", 17 * HOUR + 40 * MINUTE + 1, DAY},
               {"days:2-15-20", 2 * DAY + 1, 2 * DAY},
               {"days:0-9-0", 0, 0},
               {"week:3-15", 7 * DAY - 20 * MINUTE + 1, 7 * DAY},
               {"week:7-0", 3 * DAY + 8 * HOUR + 40 * MINUTE + 1, 7 * DAY},
               {"date:2024-03-13 15:21:00", MINUTE + 1, 0},
               {"date:2024-03-12 15:21:00", 0, 0},
               {"9223372036854775807", 0, 0},
               {"soon", 0, 0}};
  for (const auto& [repeating, start, interval] : CASES) {
    const KVOPSPushModel push{.REPEATING = repeating, .LOOP = "yes"};
    EXPECT_EQ(KVOPushMgr::GetStartSeconds(push), start) << repeating;
    EXPECT_EQ(KVOPushMgr::GetIntervalSeconds(push), interval) << repeating;
  }
  // Without LOOP it comes once, even if REPEATING is a number.
  EXPECT_EQ(KVOPushMgr::GetIntervalSeconds({.REPEATING = "3600"}), 0);

  KVOPSPushModel push{.NODE = "away", .ID = 7, .GROUP = "away", .AUTO = "yes", .REPEATING = "3600"};
  push.INFO = "{title=Hello},{content=Come back}";
  push.INFO_de = "{title=Hallo},{content=Komm wieder}";
  KVOPSPushModel silent = push;
  silent.ID = 8;
  // This player has not reached level 50, so of the two only number 7 may be sent.
  silent.CONDITION = "{u_lv_max>=50}";
  KVOPStrategy::Instance().Use({.PUSHLIST = {push, silent}});
  Phone().mayNotify = false;
  KorvoSDK::Init({});
  game.Run(.1f);
  EXPECT_TRUE(Said(CODE_PUSH_SEND).empty()) << "he was not asked yet";
  KorvoSDK::PushRequestPermission([](const std::string&) {});
  game.Run(.1f);
  EXPECT_EQ(
      Said(CODE_PUSH_SEND),
      std::vector<std::string>{R"({"id":"7","title":"Hallo","content":"Komm wieder","start":"3600","interval":"0"})"});
  // The planned time is kept with the player's data, which is how a later return can tell that it
  // has passed.
  EXPECT_EQ(My().GetPush(7).front(), std::to_string(now + HOUR));

  // He comes back two hours later, and reads another language than his device speaks.
  now += 2 * HOUR;
  // The time planned was one hour after the start and is now an hour ago, so coming back plans it
  // again from now.
  Channel::Raise(CODE_RESUME);
  game.Run(.1f);
  EXPECT_EQ(My().GetPush(7).front(), std::to_string(now + HOUR));
  Said(0);
  KVOPushMgr::Instance().SetLanguage("fr-FR");
  game.Run(.1f);
  const auto sent = Said(CODE_PUSH_SEND);
  ASSERT_EQ(sent.size(), 1u);
  EXPECT_NE(sent[0].find("Hello"), std::string::npos) << "there are no French words";
  // Chinese needs the region to tell two sets of words apart, and a language without a region
  // gives no name at all.
  for (const auto& [device, name] :
       {std::pair("pt-BR", "pt"), {"zh-CN", "cn"}, {"zh-HK", "tc"}, {"ja-JP", "jp"}, {"ko-KR", "ko"}, {"de", ""}}) {
    KVOPushMgr::Instance().SetLanguage(device);
    EXPECT_EQ(KVOPushMgr::Instance().GetLanguage(), name) << device;
  }
  // Cancelling also forgets the kept time.
  KorvoSDK::PushCancel("away");
  EXPECT_TRUE(My().GetPush(7).empty());
}

TEST_F(Actions, RevenueIsToldInRounderSums) {
  auto& firebase = KVOFirebaseMgr::Instance();
  firebase.usesModule = true;
  std::string told;
  KVUDllInvoke::Instance().entries["PostEvent"] = [&](const std::vector<std::string>& event) {
    // Three significant digits hide the rounding errors of the sums, which would spoil a
    // comparison of text.
    told += fmt::format("{} {:.3g}, ", event[0], KVUtil::ParseDouble(event[1]));
    return "";
  };
  const auto put = [&](const char* kind, double revenue) {
    KVORevenueBPMgr::Instance().PutAllEvent(kind, revenue, "USD");
    // Hands out what was told and empties it, so each call shows its own payment alone.
    return std::exchange(told, {});
  };
  EXPECT_EQ(put("ad", .004), "korvo_revenue 0.004, ");
  // The first .004 was only held back. With the second the sum is .008, large enough to be told in
  // one piece, while korvo_revenue tells each payment as it is.
  EXPECT_EQ(put("ad", .004), "korvo_ad_revenue_0005 0.008, korvo_all_revenue_0005 0.008, korvo_revenue 0.004, ");
  put("iap", .15);
  // The ads count too: .008 + .15 + .15 = .308. At .158, one payment earlier, it was still too
  // little.
  EXPECT_NE(put("iap", .15).find("korvo_all_revenue_ltv_020 0.308"), std::string::npos);
  EXPECT_NE(put("iap", .01).find("korvo_all_revenue_ltv_020 0.01"), std::string::npos) << "from then on all of it";
  // All payments so far make 2.118, and a third of that is .706, told more than once.
  EXPECT_NE(put("iap", 1.8).find("korvo_all_revenue_ltv_200_div3 0.706, korvo_all_revenue_ltv_200_div3 0.706"),
            std::string::npos);
  EXPECT_EQ(put("ad", std::numeric_limits<double>::infinity()), "") << "would spoil the sums for ever";

  // Larger sums follow every five seconds, in steps.
  KVOPStrategy::Instance().Use({.AJLIST = {{.NAME = "ad_revenue_010", .TOKEN_ANDROID = "abc"}}});
  // Both sums start from zero, so that the earlier payments do not mix into the steps.
  My().korvo_all_revenue_010 = My().korvo_aj_ad_revenue_010 = 0;
  Said(0);
  // 2.35 is cut into 1, 1 and .35. The first goes out at once, the others after five and ten
  // seconds: none within 4, both within 12. The attribution events come in the same three steps.
  EXPECT_NE(put("ad", 2.35).find("korvo_all_revenue_010 1,"), std::string::npos);
  game.Run(4);
  EXPECT_EQ(told, "");
  game.Run(8);
  EXPECT_EQ(told, "korvo_all_revenue_010 1, korvo_all_revenue_010 0.35, ");
  EXPECT_EQ(Said(CODE_ATTRIBUTION_EVENT).size(), 3u);
}

TEST_F(Actions, RevenueOfAnAdIsTakenApart) {
  KorvoSDK::Init({});
  KVOFirebaseMgr::Instance().usesModule = true;
  std::string told;
  KVUDllInvoke::Instance().entries["PostRevenue"] = [&](const std::vector<std::string>& event) {
    told += fmt::format("{} ", fmt::join(event, ","));
    return "";
  };
  // The parts are counted from both ends: three in front, two behind, and the rest is the place,
  // which may hold an underscore itself, as main_menu does. The last text has too few parts and is
  // not told.
  for (const char* said : {"281,max_net_video_menu_0.5_USD", "281,max_net_video_main_menu_0.5_USD", "281,max_net_0.5"})
    Channel::PlatformCallBack(said);
  EXPECT_EQ(told, "max,net,video,menu,0.5,USD max,net,video,main_menu,0.5,USD ");
}

TEST_F(Actions, TheDeviceTellsOfRevenueAndConsent) {
  int asked = 0;
  Startup::AddPermissionListener([&] { ++asked; });
  KorvoSDK::Init({});
  // Only the two full texts under 280 add to the sum, .5 + .25; the ones without an amount and the
  // one under 289 leave it alone. 288 comes twice, but the listener is called once.
  for (const char* said :
       {"288,", "288,", "280,ad&0.5", "280,ad&0.25&iap&unit&DE&2", "280,", "280,ad", "289,ad&1", "281,a_b", "1313,x"})
    Channel::PlatformCallBack(said);
  EXPECT_EQ(My().u_ltv, .75);
  game.Run(1);
  EXPECT_EQ(asked, 1);
  EXPECT_TRUE(My().m_IsUMP);
  // Half a minute is longer than the game waits for a silent device, so the time limit must not
  // call the listener a second time.
  game.Run(30);
  EXPECT_EQ(asked, 1);
}

// The network that sent him pays by the minute, so only minutes count in which he touches the game.
TEST_F(Actions, TimePlayedIsToldToWhoPaysForIt) {
  KVOPStrategy::Instance().Use({.AJLIST = {{.NAME = "playtime", .TOKEN_ANDROID = "abc"}}});
  KorvoSDK::Init({});
  const auto play = [&](int touches) {  // one every twenty seconds
    for (int i = 0; i < touches; ++i) {
      Pointer::Press(0, {360, 640});
      game.Run(.1f);
      Pointer::Release(0, {360, 640});
      game.Run(19.9f);
    }
    return Said(CODE_PLAYTIME).size();
  };
  EXPECT_EQ(play(20), 0u) << "nobody pays";
  Channel::PlatformCallBack("1040,Mistplay");
  // 14 touches make 280 seconds, just short of five minutes. The 400 seconds played before anybody
  // paid are not made up for.
  EXPECT_EQ(play(14), 0u);
  game.Run(600);
  EXPECT_EQ(play(0), 0u) << "he left it lying there";
  // 280 and 80 seconds pass the first five minutes. 220 more make 580, and the last 40 pass the
  // second five. Had the ten idle minutes counted, the event would have come before.
  EXPECT_EQ(play(4), 1u);
  EXPECT_EQ(play(11), 0u);
  EXPECT_EQ(play(2), 1u) << "five minutes later";
  EXPECT_EQ(My().mistplayAttribution, 1);
}

TEST_F(Actions, NobodyWaitsForQuestionsThatAreNotAnswered) {
  int asked = 0;
  const auto begin = [&] {
    asked = 0;
    // The device takes the question and never answers, so only the time limit can call the
    // listener.
    for (const int code : {CODE_INIT, CODE_PUSH_ASK}) Phone().answers[code] = "";  // and nothing more
    KorvoSDK::AddPermissionListener([&] { ++asked; });
    KorvoSDK::Init({});
  };
  begin();
  game.Run(19.5f);
  EXPECT_EQ(asked, 0);
  game.Run(1);
  EXPECT_EQ(asked, 1);

  My().m_IsUMP = true;
  // Saved because the restart reads the player's data again.
  My().Save();
  game.Restart();
  begin();
  // With consent on record the wait is longer: over at about 20 seconds before, still going on
  // here after 20.5 and over by 30.5.
  game.Run(20.5f);
  EXPECT_EQ(asked, 0);
  game.Run(10);
  EXPECT_EQ(asked, 1);
}

TEST_F(Actions, LinksAreReadAndNeverOpenedBlindly) {
  KorvoSDK::Init({});
  std::string given;
  KVUCallback::Instance().AddListener(CODE_LINK_VALUE, [&](const std::string& value) { given += value; });
  // Parts are split at the dash, and a value ends at the next equals sign, so "=x" is dropped.
  Channel::PlatformCallBack("1040,type=custom-value=gift7=x");
  EXPECT_EQ(given, "gift7");
  EXPECT_EQ(My().m_DLCustomValue, "gift7");
  Channel::PlatformCallBack("1040,type=custom");
  game.Run(1);
  Said(0);
  Channel::PlatformCallBack("1040,[1e999-type=event-value=x]");  // nearly a list, of a number that nothing can hold
  game.Run(1);
  const auto told = Said(CODE_EVENT);
  ASSERT_EQ(told.size(), 1u) << "a link must not silence all events";
  // The text goes out as a quoted string. Taken for a list, its number would make the whole event
  // unreadable.
  EXPECT_NE(told[0].find(R"("event_value":"[1e999-type=event-value=x]")"), std::string::npos) << told[0];
  Phone().isDebug = false;
  EXPECT_TRUE(KorvoSDK::OPOpenUrl("https://example.com"));
  EXPECT_FALSE(KorvoSDK::OPOpenUrl("file:///etc/passwd"));
  // The refused address never reaches the device.
  EXPECT_EQ(Said(CODE_OPEN_URL), std::vector<std::string>{"https://example.com"});

  My().u_lv_max = 12;
  // Tags are gathered first and go out when the help opens, behind the level taken from u_lv_max.
  KorvoSDK::AIHelpAddTags("gold", "50");
  KorvoSDK::AIHelpOpenRPA("E001");
  EXPECT_EQ(Said(CODE_SUPPORT_TAGS), std::vector<std::string>{"free,level_12,gold:50"});
}

TEST_F(Actions, AdUnitsOfHisCountry) {
  // The device is in DE, which Pack_nation puts under EU, so unit a is worth 3 and not the 5 of
  // the lower-case entry. Unit b has no price for this country, and c is closed in spite of having
  // one.
  Phone().onlineConfig["ad_units"] =
      R"({"bidding":[{"ID":"a","TYPE":"video","PRICE":"{EU=3},{de=5}"},{"ID":"b","TYPE":"video","PRICE":"{US=1}"},
      {"ID":"c","TYPE":"video","PRICE":"{DE=1}","STATE":"closed"}],
      "Pack_nation":[{"TAG":"EU","COUNTRY":"{countries=FR|DE}"}],"version":[{"info":"9"}]})";
  AdUnits::InitMultiAdUnits();
  EXPECT_EQ(
      Said(CODE_AD_UNITS),
      std::vector<std::string>{R"({"units":[{"id":"a","type":"video","value":"3"}],"country":"DE","version":"9"})"});
  // A config that cannot be read sends nothing, not even an empty list.
  Phone().onlineConfig["ad_units"] = "{broken";
  AdUnits::InitMultiAdUnits();
  EXPECT_TRUE(Said(CODE_AD_UNITS).empty());
}

// ---- inside another app

struct Container final : KVOIMiniGame {
  // The log belongs to the test and is only referred to, so it has to live longer than the
  // container.
  explicit Container(std::string& log) : log(log) {}
  void InitSDK(std::function<void(int)> answer) override {
    begin = std::move(answer);
    // A slow app keeps the answer in begin, and the test calls it when it likes; otherwise it
    // comes before InitSDK returns.
    if (!isSlow) begin(200);
  }
  bool InContainerEnv() override { return isThere; }
  std::string GameVersion() override { return "2.0"; }
  void Login(std::function<void(const std::string&)> success) override { success("open"); }
  void InitAppLifeCycle(std::function<void()>, std::function<void()>) override {}
  void SetString(const std::string& key, const std::string& value) override { kept[key] = value; }
  // Ignores the default: a key that was never set gives an empty text.
  std::string GetString(const std::string& key, const std::string&) override { return kept[key]; }
  void Preload(int code, const std::string& unit) override { log += fmt::format("{}:{} ", code, unit); }
  void ShowBanner(bool isShown) override { log += isShown ? "banner " : "no banner "; }
  int GetBannerHeight() override { return 90; }
  // Answers within the call, which lets a test see whether the game passes that on too early.
  void ShowAd(int, Done done) override { done(true); }
  void Vibrate(bool isLong) override { log += isLong ? "long " : "short "; }
  void AdDestroy() override { log += "over "; }
  std::string& log;
  bool isThere = true, isSlow = false;
  std::function<void(int)> begin;
  // Shared by all containers, so that it outlives them like the storage of a real app; a test that
  // depends on its content fills it first.
  inline static std::map<std::string, std::string> kept;
};

TEST_F(Actions, AnotherAppIsTheDevice) {
  std::string log;
  MiniGameSide side(EMiniGame::Weixin, std::make_unique<Container>(log));
  EXPECT_EQ(side.Invoke(CODE_HAS_VIDEO, "", ""), FALSE_TEXT);
  EXPECT_EQ(MiniGameSide::ReadConfig(EMiniGame::Weixin).RewardAdId, "") << "this build is for no other app";
  // Only the units named here are loaded ahead, banner and reward.
  side.Init({.BannerAdId = "b", .RewardAdId = "r"});
  side.Invoke(CODE_BANNER, R"({"show":"False"})", "");
  // A request that cannot be read shows the banner; only a clear "False" hides it.
  side.Invoke(CODE_BANNER, "{broken", "");
  EXPECT_EQ(log, "1280:b 1284:r no banner banner ");
  EXPECT_EQ(side.Invoke(CODE_HAS_VIDEO, "", ""), TRUE_TEXT);
  EXPECT_EQ(My().m_TT_Openid, "open");

  std::string heard;
  Life life;
  Channel::CallBack().Add(life, [&](int code, const std::string& msg) { heard += fmt::format("{}:{} ", code, msg); });
  // Brings out what Init left waiting, so that heard then holds the answers to the three calls
  // alone.
  side.OnFrame();
  heard.clear();
  side.Invoke(CODE_VIDEO, "", "");
  side.Invoke(CODE_INTERSTITIAL, "", "");
  side.Invoke(CODE_SPLASH, "", "");
  EXPECT_EQ(heard, "") << "not from within";
  side.OnFrame();
  // Answers wait for the next frame, in the order of the calls. Interstitial and splash fail
  // because no unit was given for them.
  EXPECT_EQ(heard, "1284:shown 1284:success 1282:failed 1285:failed ");

  MiniGameSide tiktok(EMiniGame::Tiktok, std::make_unique<Container>(log));
  tiktok.Init({.RewardAdId = "r"});
  EXPECT_EQ(log, "1280:b 1284:r no banner banner ") << "200 is no success there";

  // Written through one side and read by another as it starts; both reach the same kept map.
  side.Invoke(CODE_ARCHIVE_SET, KVDUserData::ARCHIVE_KEY, R"({"u_lv_max":7})");
  MiniGameSide(EMiniGame::Douyin, std::make_unique<Container>(log)).Init({});
  EXPECT_EQ(My().u_lv_max, 7) << "that app keeps who he is";
}

TEST_F(Actions, AnAppThatBeginsLateKeepsWhoHeIs) {
  std::string log;
  Container::kept = {{KVDUserData::ARCHIVE_KEY, R"({"u_lv_max":7})"}};
  auto adapter = std::make_unique<Container>(log);
  // Moving the pointer leaves the object where it is, so this reference stays good while the side
  // owns it.
  Container& app = *adapter;
  app.isSlow = true;
  MiniGameSide::Enter(EMiniGame::Douyin, std::move(adapter));
  ExpectLog("minigame/douyin is missing");
  KorvoSDK::Init({});
  // The app has not answered, so its archive is still unread. This save must not replace level 7
  // with the data of a new player.
  My().Save();
  app.begin(0);
  EXPECT_EQ(My().u_lv_max, 7);
  // Once the archive is read, saves go to the app.
  My().u_lv_max = 8;
  My().Save();
  EXPECT_NE(Container::kept[KVDUserData::ARCHIVE_KEY].find(R"("u_lv_max":8)"), std::string::npos);
  // The container has to end while log still exists, as it writes there when it is destroyed.
  game.Restart();
}

TEST_F(Actions, TheAppAroundTheGameTakesTheDevicesPlace) {
  std::string log, heard;
  const auto enter = [&](EMiniGame kind, bool isThere) {
    auto adapter = std::make_unique<Container>(log);
    adapter->isThere = isThere;
    return MiniGameSide::Enter(kind, std::move(adapter));
  };
  // An app that is not around the game is refused and leaves the place free for the next.
  EXPECT_FALSE(enter(EMiniGame::Weixin, false));
  EXPECT_TRUE(enter(EMiniGame::Douyin, true));
  EXPECT_FALSE(enter(EMiniGame::Tiktok, true)) << "one is enough";
  // Drops whatever entering wrote, so that the end can compare the whole log.
  log.clear();
  ExpectLog("minigame/douyin is missing");  // by which names it knows this game
  KorvoSDK::Init({});
  EXPECT_TRUE(KorvoSDK::UTIsDouyin());
  EXPECT_EQ(My().m_TT_Openid, "open");
  EXPECT_TRUE(Said(CODE_INIT).empty()) << "nobody else is asked";
  KVUCallback::Instance().AddListener(CODE_VIDEO, [&](const std::string& what) { heard += what; });
  KorvoSDK::Invoke(CODE_VIDEO);
  // The answer comes only as the game runs on, while the sign-in below is refused within the call.
  game.Run(.1f);
  EXPECT_EQ(heard, "failed");
  KorvoSDK::PGSSignIn([&](bool isSignedIn) { heard += isSignedIn ? "+" : "-"; });
  EXPECT_EQ(heard, "failed-") << "it knows no such thing";
  game.Restart();
  // The restart lets go of the app once; the two refused containers write nothing.
  EXPECT_EQ(log, "over ");
}
}  // namespace
