#pragma once
#include "engine/Singleton.h"
#include "services/actions/KVOPSItem.h"
#include "services/native/Codes.h"

namespace Korvo {
// Ads that cover the screen: a video for a reward, one between two levels, or one when the game comes up.
//
// - Whoever asks hears once how it went, at once if there is none. While videos are loaded one may still come: then
//   after some seconds. One between two levels is announced, so that nobody touches it by accident.
// - One of a kind at a time. But who asks again after some seconds looks at the game, so the one before is gone, or
//   never came: then a new one begins, and the answer counts for it.
// - What is said of an ad that was answered already, or before the device was asked, counts for nobody.
class FullScreenAds final : public Singleton<FullScreenAds> {
 public:
  using Answer = KVOPSItem::onAdCallback;
  struct Request {
    std::string node;
    std::function<void()> begun;  // it was asked of the device
    std::function<void()> done;   // he has seen it: a video to its end, another one at all
    Answer answer;
  };

  void Init();
  bool StartLoading();               // true the first time
  static void LendSound(bool toAd);  // some phones have one voice only: an ad takes it, and the game gets it back
  void ShowVideo(Request request);
  void ShowInterstitial(Request request);
  void ShowSplash(Request request);

  std::function<void(bool isShown)> cover;  // over the game, until the ad is there
  void Cover(bool isShown);
  bool IsCovered() const;

 private:
  struct Kind {
    int show;         // the command
    Request request;  // nobody waits if it has no answer
    double askedAt = 0;
    bool isSent = false, isShown = false;
    Life waiting;
  };
  bool Claim(Kind& kind, Request& request);
  void Show(Kind& kind);
  void End(Kind& kind, KVResultAdType result);
  void OnCallback(Kind& kind, const std::string& what);
  void Count(const Kind& kind);
  Task<> WaitForVideo();
  Task<> Announce();

  Kind _video{CODE_VIDEO}, _interstitial{CODE_INTERSTITIAL}, _splash{CODE_SPLASH};
  bool _isLoading = false;
  double _coveredUntil = 0;
};
}  // namespace Korvo
