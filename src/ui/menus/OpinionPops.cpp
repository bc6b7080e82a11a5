#include "engine/Toggle.h"
#include "framework/DelayTimer.h"
#include "ui/parts/AnswerPop.h"

// Two questions about the game. Their answer is a number of stars, 1 to 5.

class UIEnjoyPromptPop final : public AnswerPop<int> {
 public:
  void OnClickYes() { Give(5); }
  void OnClickNo() { Give(1); }
  ACTIONS(&UIEnjoyPromptPop::OnClickYes, &UIEnjoyPromptPop::OnClickNo)
};
EXPORT_CLASS(UIEnjoyPromptPop)

// The first tap lights that star and all before it, and counts.
class UIRatePop final : public AnswerPop<int> {
 public:
  void OnInit() override {
    AnswerPop::OnInit();
    for (std::size_t i = 0; i < stars.size(); ++i)
      stars[i]->changed.Add(life, [this, i] { OnClickStar(static_cast<int>(i) + 1); });
  }
  void OnOpen() override {
    AnswerPop::OnOpen();
    ShowStars();
  }

  FIELDS_OF(AnswerPop, stars)

 private:
  void OnClickStar(int count) {
    if (_answer == 0) {
      _answer = count;
      DelayTimer::Add(shown, .5f, true, [this] { OnClickClose(); });
    }
    ShowStars();
  }
  void ShowStars() {
    for (std::size_t i = 0; i < stars.size(); ++i) stars[i]->SetOn(static_cast<int>(i) < _answer, false);
  }

  std::vector<Bound<Toggle>> stars;
};
EXPORT_CLASS(UIRatePop)
