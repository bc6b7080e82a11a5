#include "framework/SdkManager.h"

#include "framework/GameEvents.h"
#include "framework/Languages.h"
#include "framework/SettingModule.h"
#include "framework/Tavrix.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "services/actions/KVOPGSMgr.h"
#include "services/actions/KorvoSDK.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/panel/KVHinit.h"
#include "services/panel/KVUIGm.h"
#include "services/time/KVUTime.h"

class UIEnjoyPromptPop;
class UIRatePop;

using Korvo::KorvoSDK;
using Korvo::KVUCallback;

SdkManager::SdkManager() {
  Tavrix::AutoRegister();
  KorvoSDK::front = [] { return UIManager::Layer(EWindowLayer::Guide); };
  KorvoSDK::openPanel = Korvo::KVUIGm::ShowUI;
  KorvoSDK::showHint = Korvo::KVHinit::ShowUI;
  // The game's calendar is the device's clock for the services, once it goes.
  Korvo::KVUTime::Instance().deviceClock = [device = Korvo::KVUTime::Instance().deviceClock] {
    const auto now = TimeHelper::Now();
    return now > 0 ? now : device();
  };
  KVUCallback::Instance().AddListener(Korvo::CODE_TIME_READY, [this](const std::string& msg) { OnTimeReady(msg); });
  KorvoSDK::Init({});
  KorvoSDK::CallBack().Add(_life, [this](int code, const std::string&) { OnInterruption(code); });
  // He is back, whatever was said.
  GlobalEvent::AddEvent<EGameEvent::AppFocus>(_life,
                                              [] { GlobalEvent::DispatchEvent<EGameEvent::Interruption>(false); });
  GlobalEvent::AddEvent<EGameEvent::LanguageChange>(_life, [this] { OnLanguageChange(); });
}

Task<> SdkManager::Init() {
  if (!_isTimeReady)
    co_await Until([this, end = GameTime::Now() + 2] { return _isTimeReady || GameTime::Now() >= end; });
  SyncTime();
}

void SdkManager::SyncTime() const {
  if (!Korvo::KVUTime::Instance().IsTrusted()) return;
  TimeHelper::SyncTimeStamp(static_cast<double>(KorvoSDK::UTGetUtcTime()));
  Log::Info("SyncTime: {0}", Util::GetDate());
}

void SdkManager::OnInterruption(int code) {
  if (code == Korvo::CODE_INTERRUPTED) GlobalEvent::DispatchEvent<EGameEvent::Interruption>(true);
  if (code == Korvo::CODE_INTERRUPTION_OVER) GlobalEvent::DispatchEvent<EGameEvent::Interruption>(false);
}

void SdkManager::OnTimeReady(const std::string& msg) {
  Log::Info("UT_GET_UTC_TIME, msg: {0} Timestamp: {1}", msg, KorvoSDK::UTGetUtcTime());
  SyncTime();
  _isTimeReady = true;
  LoadAds();
}

void SdkManager::LoadAds() {
  Log::Info("Call KorvoSDK.AdStartLoadADS");
  KorvoSDK::AdStartLoadADS();
}

// ---- pages, prompts, the device

void SdkManager::OnLanguageChange() {
  const std::string language(LanguageOf(SettingModule::Instance().Language()).code);
  Log::Info("AIHelpLanguage: {0}", language);
  KorvoSDK::AIHelpLanguage(language);
  Korvo::KVOPushMgr::Instance().SetLanguage(language);
}

void SdkManager::Vibrate() {
  if (SettingModule::Instance().IsOpenVibration()) KorvoSDK::UTVibrate(2);
}

void SdkManager::OpenSupport() { KorvoSDK::AIHelpOpenRPA(SUPPORT); }

void SdkManager::OpenAchievements() {
  Korvo::KVOPGSMgr::ShowAchievements([](bool isSignedIn) {
    if (!isSignedIn) Util::FloatTips("login_failed_tips");
  });
}

void SdkManager::OnMainWindowShow() {
  LoadAds();
  if (!_isAsking) Start(_life, Rate());
}

// 1 to 5, and 0 if he does not say. Its turn comes after all that he has won and may look at.
template <class Window>
static Task<int> Ask(Korvo::KVOPSItem& item) {
  constexpr int LAST = -1;
  const Reply<int> reply;
  UIManager::PushPop<Window>(LAST, true, std::function<void(int)>([reply](int given) { reply.Set(given); }));
  co_await Until([] { return UIManager::IsOpen<Window>(); });
  item.ActionShow();
  co_return co_await reply;
}

// One prompt after the other. Who is not content may say why instead of rating the game.
Task<> SdkManager::Rate() {
  _isAsking = true;
  for (Korvo::KVOPSItem& item : KorvoSDK::OPSPopMainList()) {
    const auto infos = item.GetInfos();
    const std::string* kind = infos.Find("UI");
    if (!kind) continue;
    constexpr int CONTENT = 5;
    int stars = 0;
    if (*kind == "rateGameLike") {
      stars = co_await Ask<UIEnjoyPromptPop>(item);
    } else if (*kind == "rateGame5star") {
      stars = co_await Ask<UIRatePop>(item);
    } else {
      item.ActionShow();
      if (*kind == "rateGame") KorvoSDK::OPRateInGame();
      KorvoSDK::SetTagByActionShowOver(item.Model().ID);
      item.ActionClick();
    }
    if (stars > 0) KorvoSDK::SetTagByActionShowOver(item.Model().ID);
    if (stars >= CONTENT)
      item.ActionClick();
    else if (stars > 0)
      KorvoSDK::AIHelpOpenRPA(CRITICISM);
  }
  _isAsking = false;
}
