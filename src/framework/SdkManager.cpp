#include "framework/SdkManager.h"

#include "framework/GameEvents.h"
#include "framework/SettingModule.h"
#include "framework/Tavrix.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "services/actions/KorvoSDK.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/time/KVUTime.h"

class UIEnjoyPromptPop;
class UIRatePop;

using Korvo::KorvoSDK;
using Korvo::KVUCallback;

namespace {
constexpr const char *SUPPORT = "E001", *CRITICISM = "E002";  // entries of the support chat

const char* SupportLanguage(ELanguageType language) {
  switch (language) {
    case ELanguageType::None:
    case ELanguageType::English: return "en-US";
    case ELanguageType::Chinese: return "zh-CN";
    case ELanguageType::ZhChinese: return "zh-TW";
    case ELanguageType::French: return "fr-FR";
    case ELanguageType::German: return "de-DE";
    case ELanguageType::Japanese: return "ja-JP";
    case ELanguageType::Korean: return "ko-KR";
    case ELanguageType::Spanish: return "es-ES";
    case ELanguageType::Portuguese: return "pt-PT";
  }
  return "en-US";
}
}  // namespace

SdkManager::SdkManager() {
  Tavrix::AutoRegister();
  Korvo::KVUTime::Instance().deviceClock = [] { return static_cast<std::int64_t>(TimeHelper::GetTimeStamp()); };
  KVUCallback::Instance().AddListener(Korvo::CODE_TIME_READY, [this](const std::string&) { OnTimeReady(); });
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
  if (Korvo::KVUTime::Instance().IsTrusted()) TimeHelper::SyncTimeStamp(static_cast<double>(UtcTimestamp()));
}

void SdkManager::OnInterruption(int code) {
  if (code == Korvo::CODE_INTERRUPTED) GlobalEvent::DispatchEvent<EGameEvent::Interruption>(true);
  if (code == Korvo::CODE_INTERRUPTION_OVER) GlobalEvent::DispatchEvent<EGameEvent::Interruption>(false);
}

void SdkManager::OnTimeReady() {
  SyncTime();
  _isTimeReady = true;
  LoadAds();
}

std::string SdkManager::Version() const { return KorvoSDK::UTGetVersionName(); }
std::string SdkManager::CountryCode() const { return KorvoSDK::UTGetCountryCode(); }
std::string SdkManager::UserId() const { return KorvoSDK::GetAdjustId(); }
std::int64_t SdkManager::UtcTimestamp() const { return KorvoSDK::UTGetUtcTime(); }

// ---- ads

void SdkManager::LoadAds() { KorvoSDK::AdStartLoadADS(); }
void SdkManager::ShowBanner() { KorvoSDK::AdBannerShow("ad_banner", true); }
void SdkManager::ShowVideo(const std::string& node, Answer answer) { KorvoSDK::AdVideoShow(node, std::move(answer)); }
void SdkManager::ShowInterstitial(const std::string& node) { KorvoSDK::AdNgsShow(node, {}); }

// ---- the store

// It answers "12&success&receipt": the product, how it went, and what to finish it with.
void SdkManager::OpenStore(OnPurchase heard) {
  KVUCallback::Instance().AddOneListener(Korvo::CODE_BUY, [heard = std::move(heard)](const std::string& answer) {
    const std::size_t how = answer.find('&'), receipt = answer.find('&', how + 1);
    int product = 0;
    if (receipt == answer.npos || !ParseInt(std::string_view(answer).substr(0, how), product))
      return Log::Error("the store answered something else than a purchase");
    const std::string_view result = std::string_view(answer).substr(how + 1, receipt - how - 1);
    heard(product,
          result == "success"     ? EIAPResultType::Success
          : result == "cancelled" ? EIAPResultType::Cancel
                                  : EIAPResultType::Failed,
          answer.substr(receipt + 1));
  });
  KorvoSDK::RestorePurchases();
}
bool SdkManager::Purchase(int iapID) { return KorvoSDK::BuyProduct(iapID); }
void SdkManager::FinishPurchase(const std::string& receipt) { KorvoSDK::FinishPurchase(receipt); }

// ---- pages, prompts, the device

void SdkManager::OnLanguageChange() { KorvoSDK::AIHelpLanguage(SupportLanguage(SettingModule::Instance().Language())); }

void SdkManager::Vibrate() {
  if (SettingModule::Instance().IsOpenVibration()) KorvoSDK::UTVibrate(2);
}

void SdkManager::OpenTerms() { KorvoSDK::OPOpenTerms(); }
void SdkManager::OpenPrivacy() { KorvoSDK::OPOpenPrivacy(); }
void SdkManager::OpenSupport() { KorvoSDK::AIHelpOpenRPA(SUPPORT); }

void SdkManager::OpenAchievements() {
  if (KorvoSDK::PGSIsSignIn()) return KorvoSDK::PGSShowAchievements();
  KorvoSDK::PGSSignIn([](bool isSignedIn) {
    if (isSignedIn)
      KorvoSDK::PGSShowAchievements();
    else
      Util::FloatTips("login_failed_tips");
  });
}
void SdkManager::UpdateAchievement(const std::string& type, int increment) {
  KorvoSDK::PGSSetAchievement(type, increment);
}
bool SdkManager::IsFromGooglePlay() const { return KorvoSDK::UTIsFromGP(); }

void SdkManager::OnMainWindowShow() {
  LoadAds();
  _prompts.End();
  Start(_prompts, Rate());
}

// One prompt after the other. Who is not content may say why instead of rating the game.
Task<> SdkManager::Rate() {
  for (const Korvo::KVOPSItem& item : KorvoSDK::OPSPopMainList()) {
    const std::string* kind = item.GetInfos().Find("UI");
    if (!kind) continue;
    if (*kind == "rateGame") KorvoSDK::OPRateInGame();
    constexpr int CONTENT = 5;
    int stars = CONTENT;
    if (*kind == "rateGameLike" || *kind == "rateGame5star") {
      const Reply<int> reply;
      const std::function<void(int)> answer = [reply](int given) { reply.Set(given); };
      if (*kind == "rateGameLike")
        UIManager::OpenPop<UIEnjoyPromptPop>(answer);
      else
        UIManager::OpenPop<UIRatePop>(answer);
      stars = co_await reply;
    }
    if (stars >= CONTENT)
      item.ActionClick();
    else if (stars > 0)
      KorvoSDK::AIHelpOpenRPA(CRITICISM);
  }
}
