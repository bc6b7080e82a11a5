#pragma once
#include "engine/Task.h"
#include "framework/WindowBase.h"

// Covers the screen until something has come about that takes a moment:
//
//   if (co_await UIWaitingPop::Show([] { return RankingModule::Instance().Initialized(); })) ...
class UIWaitingPop final : public WindowBase {
 public:
  // Answers whether it came, within five seconds. Nothing is covered if it is so already.
  static Reply<bool> Show(std::function<bool()> condition);

  void OnOpen() override;
  void OnClose() override;
  FIELDS_OF(WindowBase)

 private:
  Task<> Wait();
  std::function<bool()> _condition;
  Reply<bool> _answer;
};
