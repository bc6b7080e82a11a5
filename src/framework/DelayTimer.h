#pragma once
#include <functional>

#include "engine/Singleton.h"

// Runs an action once, some time later. For more than one step write a task.
class DelayTimer final : public Singleton<DelayTimer> {
 public:
  DelayTimer();

  // In seconds of game time, or of unscaled time, which goes on in a pause; in a later frame at the earliest. What
  // falls due in the same frame runs newest first. Answers a number for Remove.
  static int Add(const Life& owner, float delay, bool unscale, std::function<void()> action);
  static void Remove(int id);

 private:
  struct DelayAction {
    int id;
    Life::Token owner;
    double time;
    bool unscale;
    std::function<void()> action;
  };
  void OnUpdate();

  Life _life;
  int _count = 1000;
  std::vector<DelayAction> _listDelays;
};
