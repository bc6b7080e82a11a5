#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "engine/Singleton.h"
#include "engine/Task.h"

enum class EIAPResultType { Success, Failed, Cancel, Invalid };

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

  // ---- the store. From OpenStore on `heard` gets every answer, and first of all what was paid before.
  using OnPurchase = std::function<void(int iapID, EIAPResultType result, const std::string& receipt)>;
  void OpenStore(OnPurchase heard);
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

 private:
  void OnTimeReady();
  void SyncTime() const;
  void OnInterruption(int code);
  Task<> Rate();

  Life _life, _prompts;
  bool _isTimeReady = false;
};
