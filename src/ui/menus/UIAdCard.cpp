#include "engine/ProgressBar.h"
#include "framework/WindowBase.h"

// Where no service shows ads, a card stands for one. It counts as watched after a few seconds or when it is skipped,
// and not if it is closed. Argument: who waits for that answer.
class UIAdCard final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    GameTime::Pause(shown, "ad");
    _isWatched = false;
    constexpr float SECONDS = 5;
    Tween::Value(shown, 0, 1, [this](float share) { progress->SetValue(share); })
        .For(SECONDS)
        .Ease(EEase::Linear)
        .Unscaled()
        .OnDone([this] { OnClickSkip(); });
  }
  void OnClose() override {
    const auto answer = Arg<std::function<void(bool)>>(0);
    WindowBase::OnClose();
    if (answer) answer(_isWatched);
  }
  void OnClickSkip() {
    _isWatched = true;
    OnClickClose();
  }

  FIELDS_OF(WindowBase, progress)
  ACTIONS(&UIAdCard::OnClickSkip)

 private:
  Bound<ProgressBar> progress;
  bool _isWatched = false;
};
EXPORT_CLASS(UIAdCard)
