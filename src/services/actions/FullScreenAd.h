#pragma once
#include <functional>
#include <string>

namespace Korvo {
// One kind of ad that covers the screen: a video for a reward, or one between two levels.
//
// - Whoever asks hears once whether it was seen to its end, at once if there is no ad.
// - One at a time. But who asks again after some seconds looks at the game, so the one before is gone, or never came:
//   then a new one begins, and the answer counts for it.
// - What is said of an ad that was answered already, or was never shown, counts for nobody.
class FullScreenAd {
 public:
  using Answer = std::function<void(bool isSeen)>;

  FullScreenAd(int isReady, int show) : _isReady(isReady), _show(show) {}
  void Init();  // listens
  void Show(const std::string& node, Answer answer);

 private:
  void OnCallback(const std::string& what);

  const int _isReady, _show;  // the codes
  Answer _answer;
  double _askedAt = 0;
  bool _isShown = false;
};
}  // namespace Korvo
