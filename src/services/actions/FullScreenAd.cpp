#include "services/actions/FullScreenAd.h"

#include "engine/Time.h"
#include "services/native/Channel.h"
#include "services/native/KVUCallback.h"

namespace Korvo {
void FullScreenAd::Init() {
  KVUCallback::Instance().AddListener(_show, [this](const std::string& what) { OnCallback(what); });
}

void FullScreenAd::Show(const std::string& node, Answer answer) {
  constexpr double PATIENCE = 5;
  const bool isBusy = _answer && GameTime::UnscaledNow() < _askedAt + PATIENCE;
  if (isBusy || !Channel::Ask(_isReady, node)) {
    if (answer) answer(false);
    return;
  }
  const Answer before = std::exchange(
      _answer, answer ? std::move(answer) : [](bool) {});
  _askedAt = GameTime::UnscaledNow();
  if (before) before(false);
  Channel::Invoke(_show, node);
}

void FullScreenAd::OnCallback(const std::string& what) {
  if (what == "shown") _isShown = true;
  const bool isSeen = what == "success" && _isShown;
  if (!isSeen && what != "failed") return;
  _isShown = false;
  if (const Answer answer = std::exchange(_answer, {})) answer(isSeen);
}
}  // namespace Korvo
