#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "engine/Files.h"
#include "engine/Pointer.h"
#include "services/actions/KVOFirebaseMgr.h"
#include "services/actions/KorvoSDK.h"
#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPStrategy.h"
#include "tests/support/Game.h"

namespace {
using namespace Korvo;
using K = KorvoSDK;

// For messages whose content is left open; the code itself must still be sent.
constexpr const char* ANYTHING = "*";

// A command, what sends it, and what it says.
struct Case {
  int code;
  std::function<void()> call;
  // Left out, it means that the message has to be empty, not that it is ignored.
  std::string msg = "";
};

// All of Codes.h, by name.
struct AllCodes {
  AllCodes() {
    // A file that cannot be opened leaves both maps empty, which the tests notice by counting the
    // codes.
    std::ifstream in("src/services/native/Codes.h");
    bool isHeard = false;
    for (std::string line; std::getline(in, line);) {
      // The state lasts from the marker line to the next empty line. An empty line inside a block
      // of heard codes would turn the rest of it into codes that must be sent.
      isHeard = line.empty() ? false : isHeard || line == "  // only heard";
      const std::size_t is = line.find(" = ");
      // From "  CODE_X = 12," the name is cut as CODE_X, and atoi reads 12 and stops at the comma.
      // Only decimal numbers can be read this way.
      if (line.starts_with("  CODE_") && is != line.npos)
        (isHeard ? heard : sent)[line.substr(2, is - 2)] = std::atoi(line.c_str() + is + 3);
    }
  }
  std::map<std::string, int> sent, heard;
};

class Commands : public testing::Test {
 protected:
  void Begin(const std::string& platform) {
    // The restart comes first and the phone is set up after it, but before Init, which already
    // asks the device and reads its configuration.
    game.Restart();
    StandIn& phone = StandIn::Instance();
    phone.heard = [this](int code, const std::string& msg) {
      // Only the last message of a code is kept here. The set beside it is never cleared, so it
      // gathers codes over several platforms.
      said[code] = msg;
      ever.insert(code);
    };
    phone.platform = platform;
    // What the table of commands relies on: default_price=1, for example, is the price that
    // adjPublisher reports under 1302.
    phone.onlineConfig = {{"adjust_ad_track", "{u_lv_max>=0}"},
                          {"adjust_publisher", "{default_price=1}"},
                          {"ad_units", R"({"bidding":[],"version":[]})"}};
    KVOPSPushModel push{.NODE = "away", .ID = 7, .GROUP = "away", .AUTO = "yes", .REPEATING = "3600"};
    // The text is given for German only, which is why the phone speaks de-DE below.
    push.INFO_de = "{title=Hallo},{content=Komm wieder}";
    // Cancelling "away" has to send 7, the ID of this push, and not its name.
    KVOPStrategy::Instance().Use({.PUSHLIST = {push}, .AJLIST = {{.NAME = "playtime", .TOKEN_ANDROID = "p"}}});
    phone.language = "de-DE";
    phone.showVideo = phone.showInterstitial = [](const std::string&, auto answer) { answer(true); };
    K::Init({});
    game.Run(2);  // until the questions at the start are answered
  }
  void Check(std::initializer_list<Case> cases) {
    for (const auto& [code, call, msg] : cases) {
      // Forgets the codes of earlier rows, so a row cannot pass on what another one sent. Codes
      // sent besides the expected one are not looked at.
      said.clear();
      call();
      // Leaves Check at the first missing code, since later rows may build on this one. The test
      // itself goes on after Check.
      ASSERT_TRUE(said.contains(code)) << code;
      if (msg != ANYTHING) EXPECT_EQ(said[code], msg) << code;
    }
  }
  void Play(float seconds) {
    Pointer::Press(0, {0, 0});
    game.Run(seconds);
    Pointer::Release(0, {0, 0});
  }
  // What an item of the strategy does.
  static void Do(const char* action, const char* node = "menu") {
    // Static, because the item is handed over by address and what it starts may go on after Do has
    // returned. Each call overwrites the same item.
    static KVOPSItemModel item;
    item = {};
    item.ID = item.GROUP = item.ACTION = action;
    KVOPSItem({.node = node, .item = &item}).ActionClick({}, {.width = 3, .height = 2});
  }
  Game game;
  std::map<int, std::string> said;
  // Codes sent since the test began, including those from Init and from between the rows.
  std::set<int> ever;
};

TEST_F(Commands, ReachTheDeviceByNumber) {
  Begin("android_max");
  // The rows run in this order within one session, and some lean on the one before: 1282 calls
  // nothing and lets two seconds pass after the ngs_video of 1281. Expected messages show
  // conversions too: 4.99f goes out as 499, and a vibration of 9 as 3.
  Check({
      {0, [] { K::Init({}); }, R"({"cloud_keys":""})"},
      {512, [] { K::OPFbFollow({}); }},
      {513, [] { K::OPTwFollow(); }},
      {514, [] { K::OPFbShare("a \"b\"", "c.png"); }, R"({"text":"a \"b\"","image":"c.png"})"},
      {515, [] { K::OPTwShare("a", ""); }, R"({"text":"a","image":""})"},
      {516, [] { K::OPShare({}, "a", "", "d"); }, R"({"text":"a","link":"d"})"},
      {517, [] { K::OPRate(); }},
      {518, [] { K::OPRateInGame(); }},
      {519, [] { K::OPMail({.address = "a@b.c", .title = "Hi"}); },
       R"({"address":"a@b.c","copy":"","title":"Hi","text":"","attachment":""})"},
      {520, [] { K::OPOpenUrl("https://example.com"); }, "https://example.com"},
      {521, [] { K::OPOpenUrlInGame("https://example.com"); }, "https://example.com"},
      {528, [] { K::OPOpenPrivacy(); }},
      {529, [] { K::OPOpenTerms(); }},
      {531, [] { K::OpOpenFbGroup("7"); }, "7"},
      {532, [] { K::OpOpenDiscord(); }},

      {769, [] { K::UTGetServerData("key"); }, "key"},
      {770, [] { K::UTGetIsCTL(); }},
      {772, [] { K::UTGetAppURL(); }},
      {773, [] { K::UTGetClipText(); }},
      {774, [] { K::UTGetPlatformInfo("key"); }, "key"},
      {777, [] { K::UTGetIsDarkMode(); }},
      {784, [] { K::UTVibrate(9); }, "3"},
      {785, [] { K::UTScreenToast("hi"); }, "hi"},
      {786, [] { K::UTCopyToClip("text"); }, "text"},
      {787, [] { K::UTGetSystemVersion(); }},
      {788, [] { K::UTTakePhoto("a", "b"); }, R"({"path":"a","name":"b"})"},
      {789, [] { K::UTOpenPhotoAlbum("a", "b"); }, R"({"path":"a","name":"b"})"},
      {800, [] { K::UTGetNotchHeight(); }},
      {801, [] { K::UTGetAppInstall("com.example"); }, "com.example"},
      {803, [] { K::UTGetVersionName(); }},
      {804, [] { K::UTGetStatusBarHeight(); }},
      {805, [] { K::UTGetMultiWindowStyle(); }},
      {806, [] { K::UTIsPad(); }},
      {807, [] { K::UTIsShake(); }},
      {808, [] { K::UTGetScreenHeight(); }},
      {809, [] { K::UTGetScreenDensity(); }},
      {816, [] { K::UTGetPackageName(); }},
      {818, [] { K::UTGetCountryCode(); }},
      {819, [] { K::UTGetTotalMemory(); }},
      {820, [] { K::UTVibrateNew(40); }, "40"},
      {821, [] { K::UTIsFromGP(); }},
      {822, [] { K::UTGetOnlineCountryCode(); }},
      {10496, [] { K::UTVibratePattern("1,2"); }, "1,2"},
      {10497, [] { K::UTHasVibrator(); }},
      {10498, [] { K::UTIsAmplitudeControl(); }},
      {10512, [] { K::UTVibrator(5); }, "5"},
      {12289, [] { K::GetHostData("a", "b"); }, R"({"type":"a","key":"b"})"},

      {1024,
       [] {
         // Enqueue alone leaves the event waiting; sending everything at once brings it out before
         // Check looks.
         KVDEvent::Instance().Enqueue(KVDEvent::GAEVENT, {}, {{"event_name", "a"}});
         KVDEvent::Instance().SendAllEvent();
       },
       R"({"event_name":"a"})"},
      {1026, [] { K::GAAdjustEvent("a"); }, "a"},
      {1032,
       [] {
         // The token travels as one more member next to the fields, and the number 1 as a text.
         K::GAAdjustCustom("a", {{"b", 1}});
       },
       R"({"b":"1","token":"a"})"},
      {1027, [] { K::GAFrebaseEvent("a"); }, "a"},
      {1028, [] { K::GaAdjustGetAttribution("network"); }, "network"},
      {1025,
       [] {
         Channel::Raise(CODE_ATTRIBUTES_READY);
         KVDEvent::Instance().onStoreShow("shop");
         KVDEvent::Instance().SendAllEvent();
       },
       ANYTHING},
      {1030, [] { K::GetAdjustId(); }},
      {1041,
       [this] {
         // The device first names mistplay under 1040; after that, a little over five minutes have
         // to be played.
         Channel::PlatformCallBack("1040,mistplay");
         Play(302);
       },
       ANYTHING},
      {1046, [] { Do("adjMopub"); }, "True"},
      {1302, [] { Do("adjPublisher"); }, R"({"price":"1"})"},
      {6401, [] { KVOFirebaseMgr::Instance().GetRemoteConfig("a"); }, "a"},
      {6402, [] { KVOFirebaseMgr::Instance().PostEventSubRenewal("a", .5, "EUR"); },
       R"({"name":"a","value":"0.5","currency":"EUR"})"},
      {6403, [] { KVOFirebaseMgr::Instance().GetFCM(); }},
      {1280, [] { Do("banner"); }, R"({"show":"True","bottom":"True"})"},
      {1281, [] { Do("ngs_video"); }, "ngs_video"},
      {1282, [this] { game.Run(2); }, "ngs_video"},
      {1283, [] { Do("video"); }, "menu"},
      {1284,
       [this] {
         // Gives the video of the row above time to end before the next one is asked for.
         game.Run(1);
         Do("video");
       },
       "menu"},
      {1285, [] { Do("ngs_video", "launch"); }, "launch"},
      {1287, [] { Do("native"); }, "menu"},
      {1299, [] { K::GetParameterPortraitByInt("video_ecpm"); }},
      {1300, [] { K::GetParameterPortraitByInt("interstitial_ecpm"); }},
      {1312, [] { Do("loadAds"); }},
      {1568, [] { Do("loadRuReview"); }},
      {1286, [] { K::AdExitShow(); }},
      {1288, [] { K::AdNativeHide(); }, R"({"show":"False"})"},
      {1297, [] { K::AdIsBanner(); }},
      {1298, [] { K::AdGetBannerHeight(); }},
      {1314, [] { K::AdOpenDebugger(); }},

      {8208, [] { K::ABTestGetRemoteValue("a"); }, "a"},
      {8210, [] { K::ABTestEven("a"); }, "a"},
      {8704, [] { K::ANTIIsRegistered(); }},
      {8705, [] { K::ANTIRegister("a", "b", {}); }, R"({"name":"a","identity":"b"})"},
      {8706, [] { K::ANTIGetUserType(); }},
      {8707, [] { K::ANTIGetLeftTime(); }},
      {8708, [] { K::ANTICanPay(4.99f); }, "499"},
      {8709, [] { K::ANTIPay(4.99f); }, "499"},
      {8710, [] { K::ANTIGetMaxAmount(); }},
      {8711, [] { K::ANTIGetLeftAmount(); }},
      {8712, [] { K::ANTILoginOut(); }},
      {8713, [] { K::ANTIGetMaxTime(); }},
      {8720, [] { K::ANTILogin(); }},

      {2049, [] { K::PushRequestPermission({}); }},
      {2051, [] { K::PushCancel("away"); }, "7"},
      {2052, [] { K::PushRemoveAll(); }},
      {2053, [] { K::PushGotoNotification(); }},
      {2054, [] { K::PushIsBatieryOp(); }},
      {2055, [] { K::PushGotoBatieryOp(); }},
      {2080, [] { K::PushClickNode(); }},
      {9216, [] { K::AIHelpOpenRPA("E001"); }, R"({"entry":"E001","text":""})"},
      {9217, [] { K::AIHelpOpenRPA("E001"); }, ANYTHING},
      {9218,
       [] {
         K::AIHelpCustomData({{"a", 1}});
       },
       R"({"a":"1"})"},
      {9219, [] { K::AIHelpLanguage("de"); }, "de"},
      {9984, [] { K::PGSIsSignIn(); }},
      {9986, [] { K::PGSUnlock("a", {}); }, "a"},
      {9987, [] { K::PGSIncrement("a", 2, {}); }, R"({"id":"a","steps":"2"})"},
      {9988, [] { K::PGSShowAchievements({}); }},
      {9985, [] { K::PGSSignIn({}); }},

      {9488, [] { K::CloudArchiveGetData("a"); }, "a"},
      {9489, [] { K::CloudArchiveSetData("a", "b"); }, "a"},
      {9520, [] { K::CASaveLocal("a", "b"); }, "a"},
      {9490, [] { K::CloudArchiveChooseStorage(true); }, "True"},
      {9491, [] { K::CloudArchiveGetLocalData("a"); }, "a"},
      {9492, [] { K::CloudArchiveGetCloudData("a"); }, "a"},
      {9493, [] { K::CloudArchiveUpload({}); }},
      {9494, [] { K::CloudArchiveDelete({}); }},
      {9521, [] { K::CAQueryCloud({}); }},
      {9522, [] { K::CAGetGameStorage(); }},
      {9524, [] { K::CASaveCloud(); }},
      {9525, [] { K::CASetCloudStorageStatus(1); }, "1"},
      {9527, [] { K::CAQueryCloudByID("a", "b", {}); }, R"({"user_id":"a","archive_id":"b"})"},
      {9528, [] { K::CAGetCloudStorageStatus(); }},
      {9744, [] { K::AAgentQuery({}); }},
      {9745, [] { K::AAgentRegist("a", {}); }, "a"},
      {9746, [] { K::AAgentVerify("a", "b", {}); }, R"({"code":"a","request_id":"b"})"},
      {12545, [] { K::BuyProduct(3); }, "3"},
      {12546, [] { K::FinishPurchase("a"); }, "a"},
      {12547, [] { K::RestorePurchases(); }},
      {9747, [] { K::AAgentDefine("a", 2); }, R"({"user_id":"a","archive_id":"2"})"},
  });

  // From here on come codes that the first platform does not send. Those already seen stay in the
  // set.
  Begin("ios_admob");
  const auto watch = [this] {
    Do("video");
    // An ad takes a while to come, and Check looks as soon as the call returns, so the waiting has
    // to be part of the call.
    game.Run(Game::AD_COMES);
  };
  Check({
      {530, [] { K::OPOpenATT({}); }},
      {1042, [] { K::GAAdjustTrackSubsessionStart(); }},
      {1043, [] { K::GAAdjustTrackSubsessionEnd(); }},
      {1329, watch},
      {1328, watch},
  });
  Begin("rustore_max");
  // The same call as under 518 further up; on this platform it sends another code.
  Check({{1569, [] { K::OPRateInGame(); }}});

  const AllCodes all;
  EXPECT_GT(all.sent.size(), 100u) << "start the tests in the project's own folder";
  // Looks in the set and not in the last messages, so codes sent at the start count as well. A new
  // code in Codes.h fails here until some row sends it or it stands among those only heard.
  for (const auto& [name, code] : all.sent) EXPECT_TRUE(ever.contains(code)) << "nobody sends " << name;
}

// Two at once, and one more out of the first answer.
TEST_F(Commands, WhoAsksHearsOneAnswer) {
  using Hear = std::function<void()>;
  // Each entry drops what its answer says and only reports that it came. Some ask for nothing,
  // such as an empty name, zero steps or an unknown place, and must be answered all the same.
  const std::pair<const char*, std::function<void(Hear)>> ASKS[] = {
      {"follow", [](Hear hear) { K::OPFbFollow([hear](bool) { hear(); }); }},
      {"share", [](Hear hear) { K::OPShare([hear](bool) { hear(); }, "a"); }},
      {"tracking", [](Hear hear) { K::OPOpenATT([hear](bool) { hear(); }); }},
      {"register", [](Hear hear) { K::ANTIRegister("a", "b", [hear](const std::string&) { hear(); }); }},
      {"may notify", [](Hear hear) { K::PushCheckNotific([hear](bool) { hear(); }); }},
      {"notify", [](Hear hear) { K::PushRequestPermission([hear](const std::string&) { hear(); }); }},
      {"sign in", [](Hear hear) { K::PGSSignIn([hear](bool) { hear(); }); }},
      {"unlock", [](Hear hear) { K::PGSUnlock("a", [hear](bool) { hear(); }); }},
      {"unlock nothing", [](Hear hear) { K::PGSUnlock("", [hear](bool) { hear(); }); }},
      {"steps", [](Hear hear) { K::PGSIncrement("a", 1, [hear](bool) { hear(); }); }},
      {"no steps", [](Hear hear) { K::PGSIncrement("a", 0, [hear](bool) { hear(); }); }},
      {"upload", [](Hear hear) { K::CloudArchiveUpload([hear](bool) { hear(); }); }},
      {"delete", [](Hear hear) { K::CloudArchiveDelete([hear](bool) { hear(); }); }},
      {"archive", [](Hear hear) { K::CAQueryCloud([hear](bool) { hear(); }); }},
      {"archive by id", [](Hear hear) { K::CAQueryCloudByID("a", "b", [hear](bool) { hear(); }); }},
      {"account", [](Hear hear) { K::AAgentQuery([hear](const std::string&, int) { hear(); }); }},
      {"new account", [](Hear hear) { K::AAgentRegist("a", [hear](const std::string&, int) { hear(); }); }},
      {"verify", [](Hear hear) { K::AAgentVerify("a", "b", [hear](const std::string&, int) { hear(); }); }},
      {"nowhere", [](Hear hear) { K::AdNgsShow("nowhere", [hear](bool) { hear(); }); }}};
  for (const bool hasDevice : {true, false}) {
    Begin("ios_max");
    // Switched off only after Begin, so the start itself still had a device to talk to.
    Channel::Instance().hasNativeSide = hasDevice;
    for (const auto& [name, ask] : ASKS) {
      int answers = 0;
      const Hear count = [&] { ++answers; };
      // A name from a structured binding is captured through an initializer here, which does not
      // depend on how a compiler treats capturing such names directly.
      ask([&, &ask = ask] {
        ++answers;
        ask(count);
      });
      ask(count);
      // The answers have to arrive within this second: they count into a local variable that is
      // gone with the next round.
      game.Run(1);
      // One for the first, one for the question asked from inside its answer and one for the
      // second. Fewer means that an answer was lost, more that one came twice.
      EXPECT_EQ(answers, 3) << name << (hasDevice ? "" : " without a device");
    }
  }
}

TEST_F(Commands, AnswersAreReadWithCare) {
  Begin("amazon_cb");
  auto& answers = StandIn::Instance().answers;
  // Sets what the device will say and asks for the notch straight away.
  const auto notch = [&](const char* answer) {
    answers[CODE_NOTCH] = answer;
    return K::UTGetNotchHeight();
  };
  EXPECT_EQ(notch(""), -1);
  // Four numbers are the edges of a rectangle, and its height counts: 200 - 80 = 120.
  EXPECT_EQ(notch("0-80-1080-200"), 120);
  // The 120 from the rectangle was not remembered, so this is 0 again. The plain 96 below is kept.
  EXPECT_EQ(notch("0"), 0);
  EXPECT_EQ(notch("96"), 96);
  EXPECT_EQ(notch("0"), 96) << "a phone keeps its notch";

  EXPECT_EQ(K::UTGetSDKPlatfromCode(), 10) << "nobody knows who mediates its ads";
  auto& online = StandIn::Instance().onlineConfig;
  // A missing key gives the default. One that is there but cannot be read gives 0 and not 5.
  EXPECT_EQ(K::UTGetOnlineConfig("a", 5), 5);
  online["a"] = "many";
  EXPECT_EQ(K::UTGetOnlineConfig("a", 5), 0);
  // Without a min_version there is nothing to fall short of; with one far above the own version
  // the answer turns to no.
  EXPECT_TRUE(K::UTIsNewVersion());
  online["min_version"] = "99999999";
  EXPECT_FALSE(K::UTIsNewVersion());
  answers[CODE_LEFT_TIME] = "-5";
  EXPECT_EQ(K::ANTIGetLeftTime(), -5);
  EXPECT_FALSE(K::ANTICanPay(0));
}

// What comes of each is what other tests are about.
TEST(Callbacks, AreHeardInSomeTest) {
  std::string tests;
  // Reads the test sources as plain text, this one included. Comments count as well, so a code
  // named in a comment in one of the forms below would pass as heard.
  for (const auto& entry : std::filesystem::directory_iterator("tests/services")) tests += Files::Read(entry.path());
  const AllCodes all;
  EXPECT_GT(all.heard.size(), 10u);
  // A code counts if it opens a quoted message or if its name is passed as an argument. The quote
  // in front and the sign behind keep longer numbers and names from matching.
  for (const auto& [name, code] : all.heard)
    EXPECT_TRUE(tests.find(fmt::format("\"{},", code)) != tests.npos || tests.find(name + ")") != tests.npos ||
                tests.find(name + ", ") != tests.npos)
        << name;
}

TEST_F(Commands, TheDeviceTellsByItself) {
  K::Init({});
  int unread = 0, status = 0;
  bool isReady = false;
  K::AIHelpUnreadMessageLisetner([&](int count) { unread = count; });
  K::CAMonitorCloudStorageStatus([&](int now) { status = now; });
  K::CloudArchiveStatusListener([&](bool is) { isReady = is; });
  int signedIn = 0;
  K::CACloudStorageLoginSuccess([&] { ++signedIn; });
  // An empty count after the 3 must not reset it, and x after ready must not take the readiness
  // back. The last one is a log line whose tag stands before the bar.
  for (const char* said : {"9220,3", "9220,", "9523,1", "9504,ready", "9504,x", "291,Ads|came <size=900%>late"})
    Channel::PlatformCallBack(said);
  EXPECT_EQ(signedIn, 1);
  EXPECT_EQ(unread, 3);
  EXPECT_EQ(status, 1);
  EXPECT_TRUE(isReady);
  const std::vector<std::string> ads = {"Ads"};
  // The blank behind the opening bracket is put in on purpose, so that a text from the device is
  // not taken for markup when shown.
  EXPECT_NE(fmt::to_string(fmt::join(KVUText::Instance().GetText(ads), "\n")).find("came < size=900%>late"),
            std::string::npos);
}

TEST_F(Commands, TheArchiveOfTheStudioStaysChosen) {
  K::Init({});
  int heard = 0;
  // The choice must outlive a restart, so it is saved by hand before the game goes down.
  K::CASetCloudStorageStatus(2);
  KVDUserData::GetInstance().Save();
  game.Restart();
  KVDUserData::GetInstance();
  K::Init({});
  K::CAMonitorCloudStorageStatus([&](int) { ++heard; });
  Channel::PlatformCallBack("9523,1");
  // The saved 2 holds against the 1 that the device reports, and the listener is not even told.
  EXPECT_EQ(heard, 0);
  // With 1 chosen the device has its say again: its 3 is both told and stored.
  K::CASetCloudStorageStatus(1);
  Channel::PlatformCallBack("9523,3");
  EXPECT_EQ(heard, 1);
  EXPECT_EQ(KVDUserData::GetInstance().m_QueryCloudStorageStatus, 3);
}

TEST_F(Commands, TimeAwayIsNoTimePlayed) {
  K::Init({});
  game.Run(70);
  Channel::PlatformCallBack("256,");
  game.Run(70);
  Channel::PlatformCallBack("257,");
  game.Run(70);
  // A repeated return must not start the count anew, and a repeated leaving must not add the same
  // stretch twice.
  Channel::PlatformCallBack("257,");  // twice
  Channel::PlatformCallBack("256,");
  Channel::PlatformCallBack("256,");
  // 70 seconds before and 70 after the break make 140, which is 2 full minutes. With the 70
  // seconds away it would be 210, and so 3.
  EXPECT_EQ(KVDUserData::GetInstance().u_online_times, 2);
}
}  // namespace
