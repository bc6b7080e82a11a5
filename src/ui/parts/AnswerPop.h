#pragma once
#include "framework/WindowBase.h"

// A window somebody waits for. Its first argument hears what was chosen as soon as it closes, in whatever way; an empty
// value if nothing was.
template <class T>
class AnswerPop : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _answer = T();
  }
  void OnClose() override {
    const auto hear = Arg<std::function<void(T)>>(0);
    WindowBase::OnClose();
    if (hear) hear(_answer);
  }

 protected:
  void Give(T answer) {
    _answer = answer;
    OnClickClose();
  }
  T _answer = T();
};
