#include "framework/SdkManager.h"

#include "battle/controller/BattleData.h"
#include "battle/controller/BattleModule.h"
#include "battle/core/BattleManager.h"
#include "config/Levels.h"
#include "framework/GameEvents.h"
#include "framework/IAPManager.h"
#include "framework/Tavrix.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/BagModule.h"
#include "player/LevelModule.h"
#include "player/SettingModule.h"
#include "services/analytics/KVDEvent.h"
#include "services/core/KVUCallback.h"
#include "services/core/KorvoSDK.h"
#include "services/native/Codes.h"

class UIEnjoyPromptPop;
class UIRatePop;

using Korvo::KorvoSDK;
using Korvo::KVDEvent;
using Korvo::KVUCallback;

namespace {
constexpr const char *SUPPORT = "E001", *CRITICISM = "E002";  // entries of the support chat
constexpr const char* TOPIC = "main";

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

// "12&success&receipt": the product, how it went, and what to finish it with.
void OnPurchase(const std::string& answer) {
  const std::size_t how = answer.find('&'), receipt = answer.find('&', how + 1);
  int product = 0;
  if (receipt == answer.npos || !ParseInt(std::string_view(answer).substr(0, how), product))
    return Log::Error("the store answered something else than a purchase");
  const std::string_view result = std::string_view(answer).substr(how + 1, receipt - how - 1);
  IAPManager::OnPurchase(product,
                         result == "success"     ? EIAPResultType::Success
                         : result == "cancelled" ? EIAPResultType::Cancel
                                                 : EIAPResultType::Failed,
                         answer.substr(receipt + 1));
}

// Levels count from 1 in each mode, and so do the modes.
std::string ModeOf(int level) { return std::to_string(level / LevelModule::MODE + 1); }
}  // namespace

SdkManager::SdkManager() {
  Tavrix::AutoRegister();
  KVUCallback::Instance().AddListener(Korvo::CODE_TIME_READY, [this](const std::string&) { OnTimeReady(); });
  KorvoSDK::Init({});
  KorvoSDK::CallBack().Add(_life, [this](int code, const std::string&) { OnInterruption(code); });
  GlobalEvent::AddEvent<EGameEvent::AppFocus>(_life, [this] { _interruption.End(); });  // he is back, whatever was said
  GlobalEvent::AddEvent<EGameEvent::LanguageChange>(_life, [this] { OnLanguageChange(); });
  WatchBattles();
}

Task<> SdkManager::Init() {
  if (!_isTimeReady)
    co_await Until([this, end = GameTime::Now() + 2] { return _isTimeReady || GameTime::Now() >= end; });
  SyncTime();
}

void SdkManager::SyncTime() const {
  if (const std::int64_t time = UtcTimestamp(); time > 0) TimeHelper::SyncTimeStamp(static_cast<double>(time));
}

// The battle stands still until then, unless it did so before.
void SdkManager::OnInterruption(int code) {
  if (code == Korvo::CODE_INTERRUPTED && BattleManager::State() == EBattleState::Battle)
    GameTime::Pause(_interruption, "interruption");
  if (code == Korvo::CODE_INTERRUPTION_OVER) _interruption.End();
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

void SdkManager::OpenStore() {
  KVUCallback::Instance().AddOneListener(Korvo::CODE_BUY, OnPurchase);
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

// ---- how levels go

namespace {
// The run, if analytics wants to hear of it. The dragon's battles are not counted.
const BattleData* Run() {
  const BattleData* run = BattleModule::Instance().Data();
  return run && run->Type == EBattleType::Main ? run : nullptr;
}

KVDEvent::Params TimesOf(const BattleData& run) {
  return {{"lv_cost_time", std::to_string(static_cast<int>(run.CostTime))},
          {"lv_continue_times", std::to_string(run.ContinueTimes)}};
}

void OnLevelStart(const BattleData& run) {
  for (const auto& [name, prop] : {std::pair("gold", 1), {"diamond", 2}})
    KorvoSDK::UCustomAttr(name, fmt::format("{:.0f}", BagModule::Instance().GetPropNum(prop)));
  KVDEvent::Instance().onLvStart(LevelModule::NumberOf(run.Level), TOPIC, ModeOf(run.Level));
}

void OnLevelComplete(const BattleData& run) {
  KVDEvent::Params event = TimesOf(run);
  event["lv_times_winning_client"] = std::to_string(LevelModule::Instance().WinningStreak());
  event["lv_config"] = fmt::format(R"({{"refresh":{},"road":{},"road_ad":{}}})", run.RefreshTimes, run.RefreshRoadTimes,
                                   run.GetRoadTimes);
  KVDEvent::Instance().onLvComplete(event);
}

void OnLevelFailed(const BattleData& run) {
  const LevelCfg* level = LevelConfig::Get(run.Level);
  const int waves = level ? static_cast<int>(level->WaveID.size()) : 0;
  const int best = LevelModule::Instance().GetLevelData(run.Level).TopWave;
  KVDEvent::Params event = TimesOf(run);
  event["lv_node"] = "lvFailed_outLife";
  event["lv_wave"] = std::to_string(run.Wave);
  event["lv_process"] = std::to_string(waves ? (best * 100 + waves - 1) / waves : 0);  // percent, rounded up
  KVDEvent::Instance().onLvFailed(event);
}

void OnLevelRevive(const BattleData& run) {
  KVDEvent::Params event = TimesOf(run);
  event["lv_type"] = "lvRevive_diamond";
  event["lv_node"] = "lvFailed_outLife";
  KVDEvent::Instance().onLvRevive(event);
}
}  // namespace

void SdkManager::WatchBattles() {
  GlobalEvent::AddEvent<EGameEvent::BattleNew>(_life, [] {
    if (const BattleData* run = Run()) OnLevelStart(*run);
  });
  GlobalEvent::AddEvent<EGameEvent::BattleWave>(_life, [](bool isRevive, bool isResumed) {
    const BattleData* run = Run();
    if (run && isRevive) OnLevelRevive(*run);
    const bool isFirst = run && run->Wave == 1 && !isRevive;  // the run may have been killed before it
    if (run && (isResumed || isFirst))
      KVDEvent::Instance().onRestart(LevelModule::NumberOf(run->Level), TOPIC, ModeOf(run->Level));
  });
  GlobalEvent::AddEvent<EGameEvent::BattleSettle>(_life, [](EBattleType, int, bool isWin) {
    if (const BattleData* run = Run()) isWin ? OnLevelComplete(*run) : OnLevelFailed(*run);
  });
}

void SdkManager::OnLevelQuit() {
  if (Run()) KVDEvent::Instance().onLvQuit();
}
