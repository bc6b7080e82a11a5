/*
 * Answers at once if the condition holds; otherwise opens the window, which asks again each frame
 * until it holds or time runs out.
 */
#include "ui/parts/UIWaitingPop.h"

Reply<bool> UIWaitingPop::Show(std::function<bool()> condition) {
  Reply<bool> answer;
  if (condition())
    answer.Set(true);
  else
    UIManager::OpenPop<UIWaitingPop>(std::move(condition), answer);
  return answer;
}

void UIWaitingPop::OnOpen() {
  WindowBase::OnOpen();
  _condition = Arg<std::function<bool()>>(0);
  _answer = Arg<Reply<bool>>(1);
  if (_condition) Start(shown, Wait());
}

Task<> UIWaitingPop::Wait() {
  constexpr double LONGEST = 5;
  // Unscaled time, so that a slowed or halted game does not lengthen the wait.
  const double end = GameTime::UnscaledNow() + LONGEST;
  while (!_condition() && GameTime::UnscaledNow() < end) co_await NextFrame();
  // Asked once more, so the answer tells how things stand now, also after the time is up.
  _answer.Set(_condition());
  UIManager::CloseWindow<UIWaitingPop>();
}

// Whoever waits goes on, also if something else closed this.
void UIWaitingPop::OnClose() {
  _answer.Set(false);
  WindowBase::OnClose();
}
EXPORT_CLASS(UIWaitingPop)
