#pragma once
#include "engine/Text.h"

// How much of the time is written, see TimeHelper.
enum class ETimerText { HM, MS, HMS, DHMS, Seconds, DHM };

struct TimerShow {
  std::string format = {};          // around the time: "Next in {0}"
  std::function<void()> done = {};  // when it is over
  std::function<void()> step = {};  // after each interval
  float interval = 1;               // whole seconds
  bool autoHide = false;            // when it is over
};

// Counts down to a moment of the calendar, which goes on while the game is paused, slow or asleep. It writes into its
// own text, or into one inside that is bound to txtTime:
//
//   <TimerView bind="timerView" Text.style="label" size="200 30"/>
//
// Hidden, also with its window, it forgets everything: show it again.
class TimerView final : public Component {
 public:
  // Hidden if there is no time left.
  void Show(double left, ETimerText kind = ETimerText::HMS, TimerShow how = {});

  Maybe<Text> txtTime;
  FIELDS_OF(Component, txtTime)

  void OnCreated() override;
  void OnFrame() override;
  void OnDisabled() override;

 private:
  void Write() const;

  double _leftTime = 0, _end = 0;
  ETimerText _kind = ETimerText::HMS;
  TimerShow _how;
};
