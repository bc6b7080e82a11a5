#include <gtest/gtest.h>

#include "services/actions/KVOAdjustMgr.h"
#include "services/actions/KVOFirebaseMgr.h"
#include "services/actions/KorvoSDK.h"
#include "services/base/KVLog.h"
#include "services/native/StandIn.h"
#include "tests/support/Game.h"

namespace {
using namespace Korvo;
using K = KorvoSDK;

class Commands : public testing::Test {
 protected:
  Commands() {
    StandIn::Instance().heard = [this](int code, const std::string& msg) { said[code] = msg; };
    K::Init({});
  }
  Game game;
  std::map<int, std::string> said;
};

TEST_F(Commands, ReachTheDeviceByNumber) {
  const struct {
    int code;
    std::function<void()> call;
    const char* msg = "";
  } CASES[] = {
      {512, [] { K::OPFbFollow({}); }},
      {513, [] { K::OPTwFollow(); }},
      {514, [] { K::OPFbShare("a \"b\"", "c.png"); }, R"({"text":"a \"b\"","image":"c.png"})"},
      {515, [] { K::OPTwShare("a", ""); }, R"({"text":"a","image":""})"},
      {516, [] { K::OPShare({}, "a", "", "d"); }, R"({"text":"a","link":"d"})"},
      {517, [] { K::OPRate(); }},
      {518, [] { K::OPRateInGame(); }},
      {519, [] { K::OPMail({.address = "a@b.c", .title = "Hi"}); },
       R"({"address":"a@b.c","copy":"","title":"Hi","text":"","attachment":""})"},
      {521, [] { K::OPOpenUrlInGame("https://example.com"); }, "https://example.com"},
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

      {1027, [] { KVOFirebaseMgr::Instance().LogEvent("a"); }, "a"},
      {1028, [] { K::GaAdjustGetAttribution("network"); }, "network"},
      {6402, [] { KVOFirebaseMgr::Instance().PostEventSubRenewal("a", .5, "EUR"); },
       R"({"name":"a","value":"0.5","currency":"EUR"})"},
      {6403, [] { KVOFirebaseMgr::Instance().GetFCM(); }},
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

      {2053, [] { K::PushGotoNotification(); }},
      {2054, [] { K::PushIsBatieryOp(); }},
      {2055, [] { K::PushGotoBatieryOp(); }},
      {2080, [] { K::PushClickNode(); }},
      {9218,
       [] {
         K::AIHelpCustomData({{"a", 1}});
       },
       R"({"a":"1"})"},
      {9219, [] { K::AIHelpLanguage("de"); }, "de"},
      {9985, [] { K::PGSSignIn({}); }},

      {9488, [] { K::CloudArchiveGetData("a"); }, "a"},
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
      {9747, [] { K::AAgentDefine("a", 2); }, R"({"user_id":"a","archive_id":"2"})"},
  };
  for (const auto& [code, call, msg] : CASES) {
    said.clear();
    call();
    ASSERT_TRUE(said.contains(code)) << code;
    EXPECT_EQ(said[code], msg) << code;
  }
}

TEST_F(Commands, TheDeviceTellsByItself) {
  int unread = 0, status = 0;
  bool isReady = false;
  K::AIHelpUnreadMessageLisetner([&](int count) { unread = count; });
  K::CAMonitorCloudStorageStatus([&](int now) { status = now; });
  K::CloudArchiveStatusListener([&](bool is) { isReady = is; });
  for (const char* said : {"9220,3", "9220,", "9523,1", "9504,ready", "9504,x", "291,Ads|came late"})
    Channel::PlatformCallBack(said);
  EXPECT_EQ(unread, 3);
  EXPECT_EQ(status, 1);
  EXPECT_TRUE(isReady);
  const std::vector<std::string> ads = {"Ads"};
  EXPECT_NE(fmt::to_string(fmt::join(KVUText::Instance().GetText(ads), "\n")).find("came late"), std::string::npos);
}
}  // namespace
