#include "engine/Toggle.h"
#include "framework/DelayTimer.h"
#include "framework/WindowBase.h"

// Two questions about the game. Argument: who waits for the stars, 1 to 5, or 0 if the window was closed.
class OpinionPop : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _stars = 0;
  }
  void OnClose() override {
    const auto answer = Arg<std::function<void(int)>>(0);
    WindowBase::OnClose();
    if (answer) answer(_stars);
  }

 protected:
  int _stars = 0;
};

class UIEnjoyPromptPop final : public OpinionPop {
 public:
  void OnClickYes() { Give(5); }
  void OnClickNo() { Give(1); }
  ACTIONS(&UIEnjoyPromptPop::OnClickYes, &UIEnjoyPromptPop::OnClickNo)

 private:
  void Give(int stars) {
    _stars = stars;
    OnClickClose();
  }
};
EXPORT_CLASS(UIEnjoyPromptPop)

// A tap lights that star and all before it. A better one may follow for half a second.
class UIRatePop final : public OpinionPop {
 public:
  void OnInit() override {
    OpinionPop::OnInit();
    for (std::size_t i = 0; i < stars.size(); ++i)
      stars[i]->changed.Add(life, [this, i] { OnClickStar(static_cast<int>(i) + 1); });
  }
  void OnOpen() override {
    OpinionPop::OnOpen();
    ShowStars();
  }

  FIELDS_OF(OpinionPop, stars)

 private:
  void OnClickStar(int count) {
    if (_stars == 0) DelayTimer::Add(shown, .5f, true, [this] { OnClickClose(); });
    _stars = std::max(_stars, count);
    ShowStars();
  }
  void ShowStars() {
    for (std::size_t i = 0; i < stars.size(); ++i) stars[i]->SetOn(static_cast<int>(i) < _stars, false);
  }

  std::vector<Bound<Toggle>> stars;
};
EXPORT_CLASS(UIRatePop)
