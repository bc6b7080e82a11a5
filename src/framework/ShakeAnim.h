#pragma once
#include "engine/Tween.h"

// Turns its object to and fro a few times, rests, and again.
class ShakeAnim final : public Component {
 public:
  float amplitudeMin = 5, amplitudeMax = 15;  // degrees
  float shakeDuration = .15f, pauseDuration = 1;
  int shakeCount = 5;
  bool isLooping = true;
  bool autoPlay = false;  // for as long as it is shown
  FIELDS_OF(Component, amplitudeMin, amplitudeMax, shakeDuration, pauseDuration, shakeCount, isLooping, autoPlay)

  void PlayShakeAnimation();
  void CancelShakeAnimation();
  void OnEnabled() override {
    if (autoPlay) PlayShakeAnimation();
  }
  void OnDisabled() override {
    if (autoPlay) CancelShakeAnimation();
  }

 private:
  Tween _shake;
};
