/*
 * Lets the app in which the game runs play the part of the device: Invoke turns codes into calls
 * of that app's adapter. Enter puts the side in place, CODE_INIT reads the config and starts the
 * adapter's SDK, and only when that works does Begin load the player, log in and preload ads. How
 * banners and ads went is queued by Say and handed to Channel in OnFrame, so whoever asked hears
 * it later and not within the call.
 */
#include "services/actions/MiniGames.h"

#include "engine/Json.h"
#include "engine/Pack.h"
#include "services/base/KVLog.h"
#include "services/events/KVOITavrix.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/profile/KVDUserData.h"

namespace Korvo {
namespace {
// Indexed by EMiniGame, so the order must stay that of the enum. The same names make the asset
// path, the answer to CODE_PLATFORM and the store in the analytics.
constexpr const char* NAMES[] = {"weixin", "douyin", "tiktok"};
struct BannerArgs {
  std::string show = TRUE_TEXT;
  FIELDS(show)
};
}  // namespace

MiniGameSide::~MiniGameSide() {
  if (_adapter) _adapter->AdDestroy();
}

bool MiniGameSide::Enter(EMiniGame kind, std::unique_ptr<KVOIMiniGame> adapter) {
  std::unique_ptr<NativeSide>& app = Channel::Instance().app;
  // Whoever is in place already stays, and the adapter is not even asked then. A refused adapter
  // is destroyed on return, as it was passed by value.
  if (app || !adapter->InContainerEnv()) return false;
  app = std::make_unique<MiniGameSide>(kind, std::move(adapter));
  return true;
}

MiniGameSide::Config MiniGameSide::ReadConfig(EMiniGame kind) {
  const std::string asset = std::string("minigame/") + NAMES[static_cast<int>(kind)];
  const std::string_view text = GamePack().FindText(asset);
  const auto config = FromJson<Config>(text);
  // An empty config does not stop the start: without ids nothing is preloaded, and each request
  // for an ad is answered with "failed".
  if (!config)
    KVLog::Log_Warning("nobody can tell the ids of its ads: ", asset, text.empty() ? " is missing" : " is no JSON");
  return config.value_or(Config());
}

void MiniGameSide::Init(Config config) {
  // Looks up begun when the answer comes, not when Init is called, so it may still be set while
  // the SDK is starting.
  const auto answer = [this](bool isReady) {
    if (begun) begun(isReady);
  };
  // Once it works, a further Init only reports so again; its config is dropped.
  if (_isReady) return answer(true);
  _config = std::move(config);
  if (!_adapter) {
    KVLog::Log_Warning(NAMES[static_cast<int>(_kind)], " is not there");
    return answer(false);
  }
  _adapter->InitSDK([this, answer](int code) {
    constexpr int OK = 200;
    // If the SDK answers again after a success, Begin must not run twice, and begun is not told
    // again.
    if (_isReady) return;
    // 0 is a success everywhere, 200 only outside Tiktok: Weixin begins with 200, while Tiktok
    // logs it and answers false.
    if (code == 0 || (code == OK && _kind != EMiniGame::Tiktok))
      Begin();
    else
      KVLog::Log_Warning(NAMES[static_cast<int>(_kind)], " does not begin: ", code);
    answer(_isReady);
  });
}

void MiniGameSide::Begin() {
  _isReady = true;
  // The stored player is loaded before the login, because the login writes its openId into the
  // same data.
  KVDUserData::GetInstance().SetData(_adapter->GetString(KVDUserData::ARCHIVE_KEY, ""));
  _adapter->Login([](const std::string& openId) { KVDUserData::GetInstance().m_TT_Openid = openId; });
  _adapter->InitAppLifeCycle([] { Channel::Raise(CODE_RESUME); }, [] { Channel::Raise(CODE_PAUSE); });

  const auto preload = [this](int ad, const std::string& unit) {
    if (!unit.empty()) _adapter->Preload(ad, unit);
  };
  preload(CODE_BANNER, _config.BannerAdId);
  preload(CODE_VIDEO, _config.RewardAdId);
  // Copies preload, since on Tiktok this runs 35 seconds later, when Begin has long returned.
  // Elsewhere it runs at once.
  const auto later = [this, preload] { preload(CODE_INTERSTITIAL, _config.InterstitialAdId); };
  constexpr double TOO_EARLY = 35;  // one app shows none before
  _kind == EMiniGame::Tiktok ? Start(_life, KVUtil::IE_RealtimeFunc(TOO_EARLY, later)) : later();

  const TavrixConfig analytics{.AppId = _config.TavrixAppId,
                               .PkgName = _config.GameAppId,
                               .CurrentVersion = _adapter->GameVersion(),
                               .Store = NAMES[static_cast<int>(_kind)],
                               .RequestUrl = _config.RequestUrl,
                               .RegUrl = _config.RegUrl,
                               .FidUrl = _config.FidUrl};
  // The analytics config is a local passed by its address, so it is valid only until Begin
  // returns.
  if (KVOTavrixBridge::Instance) KVOTavrixBridge::Instance->Init(&analytics);
}

std::string MiniGameSide::Invoke(int code, const std::string& msg, const std::string& msg2) {
  const auto flag = [](bool isTrue) { return std::string(isTrue ? TRUE_TEXT : FALSE_TEXT); };
  switch (code) {
    case CODE_INIT: Init(ReadConfig(_kind)); break;
    case CODE_DEBUG: return TRUE_TEXT;
    case CODE_PLATFORM: return NAMES[static_cast<int>(_kind)];
    case CODE_VERSION: return _adapter ? _adapter->GameVersion() : "";
    case CODE_VIBRATE:
      // Only "3" makes a long vibration; any other text makes a short one.
      if (_adapter) _adapter->Vibrate(msg == "3");
      break;
    case CODE_BANNER: {
      // A message that cannot be read falls back on the defaults of BannerArgs, and so counts as a
      // wish to show the banner.
      const bool isShown = FromJson<BannerArgs>(msg).value_or(BannerArgs()).show == TRUE_TEXT;
      if (!_adapter || _config.BannerAdId.empty()) {
        Say(code, "failed");
        break;
      }
      _adapter->ShowBanner(isShown);
      Say(code, isShown ? "shown" : "failed");
      break;
    }
    // This and the two questions below tell whether an id is configured, not whether an ad is
    // loaded. Before Init the config is empty and the answer is no.
    case CODE_HAS_BANNER: return flag(!_config.BannerAdId.empty());
    case CODE_BANNER_HEIGHT: return std::to_string(_adapter ? _adapter->GetBannerHeight() : 0);
    case CODE_HAS_INTERSTITIAL: return flag(!_config.InterstitialAdId.empty());
    case CODE_HAS_VIDEO: return flag(!_config.RewardAdId.empty());
    case CODE_INTERSTITIAL: ShowAd(code, _config.InterstitialAdId); break;
    case CODE_VIDEO: ShowAd(code, _config.RewardAdId); break;
    case CODE_SPLASH: Say(code, "failed"); break;  // such apps have none
    case CODE_ARCHIVE_SET:
      if (_isReady) _adapter->SetString(msg, msg2);  // or a new player would take the place of who is not read yet
      break;
    case CODE_ARCHIVE_GET: return _adapter ? _adapter->GetString(msg, "") : "";
  }
  return {};
}

// The adapter reports once, when the ad is over. An ad seen to the end gives two answers in this
// order, "shown" and "success"; any other gives only "failed".
void MiniGameSide::ShowAd(int code, const std::string& unit) {
  if (!_adapter || unit.empty()) return Say(code, "failed");
  _adapter->ShowAd(code, [this, code](bool isSeen) {
    if (isSeen) Say(code, "shown");
    Say(code, isSeen ? "success" : "failed");
  });
}

void MiniGameSide::OnFrame() {
  // The queue is emptied before the first answer goes out. An ad asked for by a listener may thus
  // add to it without disturbing this loop, and its answer waits for the next frame.
  for (const auto& [code, what] : std::exchange(_answers, {}))
    Channel::PlatformCallBack(fmt::format("{},{}", code, what));
}
}  // namespace Korvo
