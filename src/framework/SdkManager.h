#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "engine/Singleton.h"
#include "engine/Task.h"

// The services around the game: ads, the store, analytics, help, the phone itself. Nobody else talks to them. What they
// bring is granted by whoever knows the rules: ADManager for ads, IAPManager for purchases.
class SdkManager final : public Singleton<SdkManager> {
 public:
  using Answer = std::function<void(bool)>;

  SdkManager();
  Task<> Init();  // a step of the start: until the time is known, two seconds at most

  std::string Version() const;
  std::string CountryCode() const;    // "BR"; nothing while it is unknown, as with the next two
  std::string UserId() const;         // of the player
  std::int64_t UtcTimestamp() const;  // 0

  // ---- ads
  void LoadAds();
  void ShowBanner();
  void ShowVideo(const std::string& node, Answer answer);  // whether it was watched to its end
  void ShowInterstitial(const std::string& node);

  // ---- the store. It answers through IAPManager::OnPurchase, from OpenStore on, and begins with what was paid before.
  void OpenStore();
  bool Purchase(int iapID);                         // false if there is none
  void FinishPurchase(const std::string& receipt);  // it was granted, and that is saved

  // ---- pages, prompts, the device
  void OnMainWindowShow();
  void OnLanguageChange();
  void Vibrate();  // if the player likes it
  void OpenTerms();
  void OpenPrivacy();
  void OpenSupport();
  void OpenAchievements();
  void UpdateAchievement(const std::string& type, int increment);
  bool IsFromGooglePlay() const;

  // ---- how levels go, for those who balance them. What happens in the battle is heard by itself.
  void OnLevelQuit();

 private:
  void WatchBattles();
  void OnTimeReady();
  void SyncTime() const;
  void OnInterruption(int code);
  Task<> Rate();

  Life _life, _prompts, _interruption;
  bool _isTimeReady = false;
};
