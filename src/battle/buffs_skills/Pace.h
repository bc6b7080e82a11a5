#pragma once
#include <cmath>
#include <limits>

#include "engine/Time.h"

// For pauses that go on while the game stands still and are as long at any speed. Unlike the calendar nobody sets this
// clock: not the network, and no phone that slept.
inline double WholeSeconds() { return std::floor(GameTime::UnscaledNow()); }

// Something that happens so many times a second, counted by whoever asks it in every frame.
class Pace {
 public:
  void Set(float perSecond) { _interval = 1 / perSecond; }  // 0: never, as at first
  void Hurry() { _time = _interval; }                       // the next time comes at once
  bool IsTime() {
    _time += GameTime::Delta();
    if (_time + GameTime::Delta() / 2 < _interval) return false;  // in the frame that is nearest to it
    _time = std::min(_time - _interval, _interval);
    return true;
  }

 private:
  float _interval = std::numeric_limits<float>::infinity(), _time = 0;
};
