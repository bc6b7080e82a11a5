#pragma once
#include "engine/Singleton.h"
#include "services/native/NativeSide.h"

namespace Korvo {
// Where the game runs in another app, that app is the device: it shows the ads, keeps the values and says when the game
// comes and goes. A build for such apps hands an adapter for each to MiniGameSide::Enter.
class KVOIMiniGame {
 public:
  using Done = std::function<void(bool)>;
  virtual ~KVOIMiniGame() = default;
  virtual void InitSDK(std::function<void(int code)> answer) = 0;  // 0: it works
  virtual bool InContainerEnv() = 0;                               // whether the game runs in that app
  virtual std::string GameVersion() = 0;
  virtual void Login(std::function<void(const std::string& openId)> success) = 0;
  virtual void InitAppLifeCycle(std::function<void()> show, std::function<void()> hide) = 0;
  virtual void SetString(const std::string& key, const std::string& value) = 0;
  virtual std::string GetString(const std::string& key, const std::string& otherwise) = 0;
  virtual void Preload(int code, const std::string& unit) = 0;  // CODE_BANNER, CODE_INTERSTITIAL or CODE_VIDEO
  virtual void ShowBanner(bool isShown) = 0;
  virtual int GetBannerHeight() = 0;
  virtual void ShowAd(int code, Done done) = 0;
  virtual void Vibrate(bool isLong) = 0;
  virtual void AdDestroy() {}  // the game ends, and its ads with it
};

enum class EMiniGame { Weixin, Douyin, Tiktok };

class MiniGameSide final : public NativeSide {
 public:
  MiniGameSide(EMiniGame kind, std::unique_ptr<KVOIMiniGame> adapter) : _kind(kind), _adapter(std::move(adapter)) {}
  ~MiniGameSide() override;

  // Before the services begin. The first app that the game runs in is the device from then on; true if it is this one.
  static bool Enter(EMiniGame kind, std::unique_ptr<KVOIMiniGame> adapter);

  // By which names that app knows the game, its ads and its analytics: "minigame/weixin" in the pack, as JSON.
  struct Config {
    std::string GameAppId, BannerAdId, RewardAdId, InterstitialAdId;
    std::string TavrixAppId, RequestUrl, RegUrl, FidUrl;
    FIELDS(GameAppId, BannerAdId, RewardAdId, InterstitialAdId, TavrixAppId, RequestUrl, RegUrl, FidUrl)
  };
  static Config ReadConfig(EMiniGame kind);  // all empty if there is none
  void Init(Config config);
  std::function<void(bool isReady)> begun;  // how that went
  std::string Invoke(int code, const std::string& msg, const std::string& msg2) override;
  void OnFrame() override;
  bool HearsRequests() const override { return false; }

 private:
  void Begin();
  void ShowAd(int code, const std::string& unit);
  void Say(int code, const char* what) { _answers.emplace_back(code, what); }

  Life _life;
  const EMiniGame _kind;
  const std::unique_ptr<KVOIMiniGame> _adapter;
  Config _config;
  bool _isReady = false;
  std::vector<std::pair<int, std::string>> _answers;
};
}  // namespace Korvo
