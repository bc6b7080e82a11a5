#pragma once
#include "engine/Singleton.h"
#include "engine/Task.h"

// What the game has a rule of its own for among the services around it: the time, the language of the help, prompts,
// interruptions, sign-in. ADManager and IAPManager have theirs; what needs none is asked of KorvoSDK itself.
class SdkManager final : public Singleton<SdkManager> {
 public:
  SdkManager();
  Task<> Init();  // a step of the start: until the time is known, two seconds at most

  static constexpr std::string_view BundleId = "com.qv.plank.lode.fern.moray";  // as stores and leaderboards know us

  static constexpr const char *SUPPORT = "E001", *CRITICISM = "E002";  // entries of the support chat

  void OnMainWindowShow();
  void OnLanguageChange();
  void Vibrate();  // if the player likes it
  void OpenSupport();
  void OpenAchievements();

 private:
  void OnTimeReady(const std::string& msg);
  void LoadAds();
  void SyncTime() const;
  void OnInterruption(int code);
  Task<> Rate();

  Life _life;
  bool _isTimeReady = false, _isAsking = false;
};
