#pragma once
#include "engine/Singleton.h"
#include "services/actions/KVOPSItem.h"

namespace Korvo {
// Ads that cover the screen: a video for a reward, or one between two levels.
//
// - Whoever asks hears once how it went, at once if there is none. While videos are loaded one may still come: then
//   after some seconds.
// - One of a kind at a time. But who asks again after some seconds looks at the game, so the one before is gone, or
//   never came: then a new one begins, and the answer counts for it.
// - What is said of an ad that was answered already, or was never shown, counts for nobody.
class FullScreenAds final : public Singleton<FullScreenAds> {
 public:
  using Answer = KVOPSItem::onAdCallback;
  using Begun = std::function<void()>;  // it is being shown

  void Init();
  bool StartLoading();  // true the first time
  void ShowVideo(const std::string& node, Begun begun, Answer answer);
  void ShowInterstitial(const std::string& node, Begun begun, Answer answer);

  std::function<void(bool isShown)> cover;  // over the game, until the ad is there

 private:
  struct Kind {
    int isReady, show;  // the codes
    Answer answer;
    double askedAt = 0;
    bool isShown = false;
  };
  bool Claim(Kind& kind, Answer& answer);
  void Show(Kind& kind, const std::string& node, const Begun& begun);
  void End(Kind& kind, KVResultAdType result);
  void OnCallback(Kind& kind, const std::string& what);
  Task<> WaitForVideo(std::string node, Begun begun);

  Life _waiting;
  Kind _video, _interstitial;
  bool _isLoading = false;
};
}  // namespace Korvo
