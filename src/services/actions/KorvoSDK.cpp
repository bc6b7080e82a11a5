#include "services/actions/KorvoSDK.h"

#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Store.h"
#include "services/base/KVUText.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/native/NativeSide.h"
#include "services/profile/KVDUserAttributeMgr_New.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/time/KVUTime.h"

namespace Korvo {
KorvoSDK::KorvoSDK() : _video(CODE_HAS_VIDEO, CODE_VIDEO), _interstitial(CODE_HAS_INTERSTITIAL, CODE_INTERSTITIAL) {}

// From the ground up: the clock needs nobody, the profile the clock.
void KorvoSDK::OnCreated() {
  KVUText::Instance().Init();
  Archive::Init();
  KVDUserData& profile = KVDUserData::GetInstance();
  KVUTime::Instance().Init();
  KVOPersona::Instance().InitData();
  KVDUserAttributeMgr_New::Instance().Init();
  profile.StartOnLineTime();
  CallBack().Add(life, [&profile](int code, const std::string&) {
    if (code == CODE_PAUSE) {
      profile.StopOnLineTime();
      profile.Save();
    }
    if (code == CODE_RESUME) profile.StartOnLineTime();
  });
  _video.Init();
  _interstitial.Init();
}

void KorvoSDK::OnFrame() { TheNativeSide().OnFrame(); }

void KorvoSDK::Init(const std::string& cloudKeys) {
  Instance();
  KVUCallback::Instance().Init();
  Invoke(CODE_INIT, cloudKeys);
}

// ---- the channel

std::string KorvoSDK::Invoke(int code, const std::string& msg, const std::string& msg2) {
  return Channel::Invoke(code, msg, msg2);
}
void KorvoSDK::PlatformCallBack(const std::string& msg) { Channel::PlatformCallBack(msg); }
Signal<int, const std::string&>& KorvoSDK::CallBack() { return Channel::CallBack(); }

// ---- ads

void KorvoSDK::AdVideoShow(const std::string& node, onBoolCallback answer) {
  Instance()._video.Show(node, std::move(answer));
}
void KorvoSDK::AdNgsShow(const std::string& node, onBoolCallback answer) {
  Instance()._interstitial.Show(node, std::move(answer));
}
void KorvoSDK::AdBannerShow(const std::string& node, bool isBottom) {
  Invoke(CODE_BANNER,
         ToJson(OrderedMap<std::string, std::string>{{"node", node}, {"bottom", isBottom ? TRUE_TEXT : FALSE_TEXT}}));
}
void KorvoSDK::AdStartLoadADS() { Invoke(CODE_LOAD_ADS); }

// ---- the clock

std::int64_t KorvoSDK::UTGetUtcTime() { return KVUTime::Instance().GetUTCTime(); }
std::int64_t KorvoSDK::UTGetLocalTime() { return KVUTime::Instance().GetLocalTime(); }
void KorvoSDK::UTSetTimeState(bool isDebug) { KVUTime::Instance().SetDebug(isDebug); }

// ---- pages and prompts

void KorvoSDK::OPOpenTerms() { Invoke(CODE_TERMS); }
void KorvoSDK::OPOpenPrivacy() { Invoke(CODE_PRIVACY); }
void KorvoSDK::OPRateInGame() { Invoke(CODE_REVIEW); }
std::vector<KVOPSItem> KorvoSDK::OPSPopMainList() { return Instance().mainList; }
void KorvoSDK::AIHelpOpenRPA(const std::string& entry) { Invoke(CODE_SUPPORT, entry); }
void KorvoSDK::AIHelpLanguage(const std::string& language) { Invoke(CODE_SUPPORT_LANGUAGE, language); }

// ---- achievements

bool KorvoSDK::PGSIsSignIn() { return Channel::Ask(CODE_IS_SIGNED_IN); }
void KorvoSDK::PGSSignIn(onBoolCallback answer) {
  KVUCallback::Instance().Request(CODE_SIGN_IN, {}, [answer = std::move(answer)](const std::string& payload) {
    if (answer) answer(payload == TRUE_TEXT);
  });
}
void KorvoSDK::PGSShowAchievements() { Invoke(CODE_ACHIEVEMENTS); }

static std::string TotalOf(const std::string& type) { return "Korvo.Achievement." + type; }
void KorvoSDK::PGSSetAchievement(const std::string& type, int increment) {
  GameStore().SetInt(TotalOf(type), PGSGetAchievement(type) + increment);
}
int KorvoSDK::PGSGetAchievement(const std::string& type) { return GameStore().GetInt(TotalOf(type), 0); }

// ---- the store

bool KorvoSDK::BuyProduct(int product) { return Channel::Ask(CODE_BUY, std::to_string(product)); }
void KorvoSDK::RestorePurchases() { Invoke(CODE_UNFINISHED); }
void KorvoSDK::FinishPurchase(const std::string& receipt) { Invoke(CODE_FINISH, receipt); }
}  // namespace Korvo

EXPORT_CLASS(Korvo::KorvoSDK)
