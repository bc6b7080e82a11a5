/*
 * Turns a moment of a motion into a value on its object. GoTo leads: it waits out the delay, calls
 * Begin once to fix start and end, and finds the round and the place in it. Show then computes the
 * value and Write stores it; for a sequence ShowParts calls GoTo of the parts instead.
 */
#include "engine/TweenState.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/Random.h"

static constexpr float PI = std::numbers::pi_v<float>;

glm::vec2 Tween::State::Read() const {
  switch (kind) {
    case Position:
    case PositionX:
    case PositionY: return target->position;
    case WorldPosition:
    case Curve: return target->WorldPosition();
    case ScaleBy: return target->scale;
    case Rotation:
    case TurnBy: return {target->rotation, 0};
    case Alpha: return {target->alpha, 0};
    case SizeTo: return target->size;
    case Shaking:
    case Punching:
      return swings == OnPosition ? target->position
             : swings == OnScale  ? target->scale
                                  : glm::vec2{target->rotation, 0};
    default: return from;
  }
}
void Tween::State::Write(glm::vec2 v) const {
  switch (kind) {
    case Position: target->position = v; break;
    case PositionX: target->position.x = v.x; break;
    case PositionY: target->position.y = v.y; break;
    case WorldPosition:
    case Curve: target->SetWorldPosition(v); break;
    case ScaleBy: target->scale = v; break;
    case Rotation:
    case TurnBy: target->rotation = v.x; break;
    case Alpha: target->alpha = v.x; break;
    case SizeTo: target->size = v; break;
    case Shaking:
    case Punching:
      if (swings == OnPosition)
        target->position = v;
      else if (swings == OnScale)
        target->scale = v;
      else
        target->rotation = v.x;
      break;
    default: set(v.x);
  }
}

void Tween::State::Begin() {
  started = true;
  if (kind == Sequence) return;
  if (!hasFrom) from = Read();
  // The remainder lies between -180 and 180, which is the short way: from 350 to 10 it is 20, so
  // the end becomes 370.
  if (kind == Rotation && !relative) to.x = from.x + std::remainder(to.x - from.x, 360.f);
  if (relative || kind == TurnBy) to += from;
  if (kind == Curve) points.insert(points.begin(), from);
  // With vibrato 10 and 0.5 s there are 5 points, which fade by the factors 1, 0.8, 0.6, 0.4 and
  // 0.2. There are at least 2, and a duration below 0.1 counts as 0.1.
  if (kind == Shaking) {
    // Points to swing through, each in another direction and, if it fades, nearer to the middle.
    int count = std::max(2, static_cast<int>(static_cast<float>(vibrato) * std::max(duration, .1f)));
    float angle = Random::Looks().Float(0, 360);
    for (int i = 0; i < count; ++i) {
      float left = fadeOut ? 1 - static_cast<float>(i) / static_cast<float>(count) : 1;
      points.push_back(glm::vec2{std::cos(angle * PI / 180), std::sin(angle * PI / 180)} * to * left);
      // Half a turn, give or take the randomness, leads to the other side of the middle.
      angle += 180 + Random::Looks().Float(-randomness, randomness);
    }
    // The last point is the middle, so the shake ends where it began.
    points.push_back({0, 0});
  }
}

glm::vec2 Tween::State::OnCurve(float t) const {
  float place = t * static_cast<float>(points.size() - 1);
  // With 5 points and t = 0.6 the place is 2.4: 0.4 of the way from point 2 to point 3. The limit
  // makes t = 1 the end of the last piece; it needs at least two points.
  auto i = static_cast<std::ptrdiff_t>(std::min(place, static_cast<float>(points.size() - 2)));
  float k = place - static_cast<float>(i);
  auto p = [&](std::ptrdiff_t n) {
    return points[static_cast<std::size_t>(std::clamp<std::ptrdiff_t>(n, 0, std::ssize(points) - 1))];
  };
  // A Catmull-Rom curve: it passes through b and c, while a and d shape the bend. At the ends the
  // outermost point stands in for the missing neighbour.
  glm::vec2 a = p(i - 1), b = p(i), c = p(i + 1), d = p(i + 2);
  return .5f *
         (2.f * b + (c - a) * k + (2.f * a - 5.f * b + 4.f * c - d) * k * k + (3.f * b - a - 3.f * c + d) * k * k * k);
}

void Tween::State::Show(float t, int round) {
  if (kind == Shaking) {
    float place = t * static_cast<float>(points.size());
    auto i = std::min(static_cast<std::size_t>(place), points.size() - 1);
    glm::vec2 before = i ? points[i - 1] : glm::vec2{0, 0};
    Write(from + before + (points[i] - before) * std::min(1.f, place - static_cast<float>(i)));
  } else if (kind == Punching) {
    // A sine wave that fades to 0 at t = 1; vibrato 10 gives two and a half waves. Elasticity
    // scales only the swings to the far side.
    float swing = std::cos(t * static_cast<float>(vibrato) * PI / 2 - PI / 2) * (1 - t);
    Write(from + to * (swing < 0 ? swing * elasticity : swing));
  } else if (kind == Curve && points.size() > 1) {
    // Some eases overshoot, and the curve has nothing beyond its ends.
    Write(OnCurve(std::clamp(::Ease(ease, t), 0.f, 1.f)));
  } else {
    // Incremental rounds begin where the last one ended: from 0 to 10, round 2 runs from 20 to 30.
    glm::vec2 way = to - from, start = loop == ELoop::Incremental ? from + way * static_cast<float>(round) : from;
    Write(t >= 1 && loop != ELoop::Incremental ? to : start + way * ::Ease(ease, t));
  }
}

void Tween::State::ShowParts(float at, bool back) {
  auto show = [&](Part& part) {
    // Forwards, `over` lets a call run once a round. Backwards, parts not yet reached from the end
    // are skipped and calls stay silent.
    if (back ? at > part.at + part.length : at < part.at || part.over) return;
    part.over = !back && at >= part.at + part.length;
    if (part.call) {
      if (!back) part.call();
    } else if (State* state = part.tween.Find(); state && state->IsAlive()) {
      state->GoTo(std::clamp(at - part.at, 0.f, part.length));
    }
  };
  if (back)
    for (std::size_t i = parts.size(); i-- > 0;) show(parts[i]);
  else
    for (std::size_t i = 0; i < parts.size(); ++i) show(parts[i]);
}

bool Tween::State::GoTo(double moment) {
  if (moment < delay) return false;
  if (!started) Begin();
  const double along = moment - delay;
  const bool over = along >= Whole();
  // With a duration of 0.5, 1.2 s along is round 2, 0.2 s into it. Rounds count from 0, and odd
  // ones run back in a yoyo.
  const int round = over ? loops - 1 : duration > 0 ? static_cast<int>(along / duration) : 0;
  float in = over ? duration : static_cast<float>(along - static_cast<double>(round) * duration);
  const auto isBack = [this](int one) { return loop == ELoop::Yoyo && one % 2 == 1; };
  const bool back = isBack(round);
  // One long frame may leave several rounds behind. A sequence is brought to the end of each, so
  // that its remaining parts and calls still get their turn, before the marks are cleared for the
  // next round.
  for (; loopsDone < round; ++loopsDone) {
    if (kind == Sequence) {
      ShowParts(isBack(loopsDone) ? 0 : duration, isBack(loopsDone));
      for (Part& part : parts) part.over = false;
    }
    if (onLoop) onLoop();
  }
  if (back) in = duration - in;
  if (kind == Sequence)
    ShowParts(in, back);
  else
    Show(duration > 0 ? in / duration : back ? 0 : 1, round);
  if (onStep) onStep();
  return over;
}
