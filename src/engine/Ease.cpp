#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Tween.h"

namespace {
constexpr float PI = std::numbers::pi_v<float>;

float BounceOut(float t) {
  constexpr float n = 7.5625f, d = 2.75f;
  if (t < 1 / d) return n * t * t;
  if (t < 2 / d) return t -= 1.5f / d, n * t * t + .75f;
  if (t < 2.5f / d) return t -= 2.25f / d, n * t * t + .9375f;
  return t -= 2.625f / d, n * t * t + .984375f;
}

// 1 - cos(t * PI / 2), as a series: hundreds of actors breathe and hop by it, and it is the same on every machine.
float SineIn(float t) {
  const float x = t * PI / 4, q = x * x;
  const float sine = x * (1 + q * (-1 / 6.f + q * (1 / 120.f + q * (-1 / 5040.f + q / 362880))));
  return 2 * sine * sine;
}

// Every family by its in-curve; out is the same seen from the end, in-out both halves after each other.
float In(int family, float t) {
  switch (family) {
    case 0: return SineIn(t);
    case 1: return t * t;
    case 2: return t * t * t;
    case 3: return t * t * t * t;
    case 4: return t * t * t * t * t;
    case 5: return t <= 0 ? 0 : std::pow(2.f, 10 * t - 10);
    case 6: return 1 - std::sqrt(std::max(0.f, 1 - t * t));
    case 7: return t <= 0 ? 0 : t >= 1 ? 1 : -std::pow(2.f, 10 * t - 10) * std::sin((t * 10 - 10.75f) * 2 * PI / 3);
    case 8: return t * t * (2.70158f * t - 1.70158f);
    default: return 1 - BounceOut(1 - t);
  }
}
}  // namespace

float Ease(EEase ease, float t) {
  if (ease == EEase::Linear) return t;
  int number = static_cast<int>(ease) - 1, family = number / 3;
  switch (number % 3) {
    case 0: return In(family, t);
    case 1: return 1 - In(family, 1 - t);
    default: return t < .5f ? In(family, 2 * t) / 2 : 1 - In(family, 2 - 2 * t) / 2;
  }
}
