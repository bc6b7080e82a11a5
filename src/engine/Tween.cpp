#include "engine/Tween.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <numbers>

#include "engine/Random.h"

// ---- eases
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

// ---- what runs
namespace {
enum Kind {
  Position,
  PositionX,
  PositionY,
  WorldPosition,
  ScaleBy,
  Rotation,
  TurnBy,
  Alpha,
  SizeTo,
  Number,
  Curve,
  Shaking,
  Punching,
  Sequence_
};
enum Swings { OnPosition, OnScale, OnRotation };

struct Part {
  Tween tween;
  std::function<void()> call;
  float at = 0, length = 0;
  bool over = false;
};
}  // namespace

struct Tween::State {
  std::uint32_t number = 0;
  int kind = Position, swings = OnPosition;
  Object* target = nullptr;  // what it is grouped by
  Life::Token life, other;
  bool hasOther = false, playing = false, isPart = false, started = false;
  bool hasFrom = false, relative = false, unscaled = false;
  EEase ease = EEase::OutQuad;
  ELoop loop = ELoop::Restart;
  int loops = 1, loopsDone = 0;
  float duration = 0, delay = 0, time = 0;
  glm::vec2 from{0, 0}, to{0, 0};
  int vibrato = 10;
  float randomness = 90, elasticity = 1;
  bool fadeOut = true;
  std::function<void(float)> set;
  std::function<void()> onStep, onLoop, onDone, onEnd;
  std::vector<glm::vec2> points;
  std::vector<Part> parts;

  bool IsAlive() const { return life.Alive() && (!hasOther || other.Alive()); }
  float Whole() const { return loops < 0 ? 1e30f : duration * static_cast<float>(loops); }

  glm::vec2 Read() const {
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
  void Write(glm::vec2 v) const {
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

  void Begin() {
    started = true;
    if (kind == Sequence_) return;
    if (!hasFrom) from = Read();
    if (kind == Rotation && !relative) to.x = from.x + std::remainder(to.x - from.x, 360.f);
    if (relative || kind == TurnBy) to += from;
    if (kind == Curve) points.insert(points.begin(), from);
    if (kind == Shaking) {
      // Points to swing through, each in another direction and, if it fades, nearer to the middle.
      int count = std::max(2, static_cast<int>(static_cast<float>(vibrato) * std::max(duration, .1f)));
      float angle = Random::Looks().Float(0, 360);
      for (int i = 0; i < count; ++i) {
        float left = fadeOut ? 1 - static_cast<float>(i) / static_cast<float>(count) : 1;
        points.push_back(glm::vec2{std::cos(angle * PI / 180), std::sin(angle * PI / 180)} * to * left);
        angle += 180 + Random::Looks().Float(-randomness, randomness);
      }
      points.push_back({0, 0});
    }
  }

  glm::vec2 OnCurve(float t) const {  // Catmull-Rom through all points
    float place = t * static_cast<float>(points.size() - 1);
    auto i = static_cast<std::ptrdiff_t>(std::min(place, static_cast<float>(points.size() - 2)));
    float k = place - static_cast<float>(i);
    auto p = [&](std::ptrdiff_t n) {
      return points[static_cast<std::size_t>(std::clamp<std::ptrdiff_t>(n, 0, std::ssize(points) - 1))];
    };
    glm::vec2 a = p(i - 1), b = p(i), c = p(i + 1), d = p(i + 2);
    return .5f * (2.f * b + (c - a) * k + (2.f * a - 5.f * b + 4.f * c - d) * k * k +
                  (3.f * b - a - 3.f * c + d) * k * k * k);
  }

  void Show(float t, int round) {  // t: 0 to 1 of this loop, before easing
    if (kind == Shaking) {
      float place = t * static_cast<float>(points.size());
      auto i = std::min(static_cast<std::size_t>(place), points.size() - 1);
      glm::vec2 before = i ? points[i - 1] : glm::vec2{0, 0};
      Write(from + before + (points[i] - before) * std::min(1.f, place - static_cast<float>(i)));
    } else if (kind == Punching) {
      float swing = std::cos(t * static_cast<float>(vibrato) * PI / 2 - PI / 2) * (1 - t);
      Write(from + to * (swing < 0 ? swing * elasticity : swing));
    } else if (kind == Curve && points.size() > 1) {
      Write(OnCurve(std::clamp(::Ease(ease, t), 0.f, 1.f)));
    } else {
      glm::vec2 way = to - from, start = loop == ELoop::Incremental ? from + way * static_cast<float>(round) : from;
      Write(t >= 1 && loop != ELoop::Incremental ? to : start + way * ::Ease(ease, t));
    }
  }

  void ShowParts(float at, bool back) {
    auto show = [&](Part& part) {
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

  // To that moment after the start, delay included. True when it is over.
  bool GoTo(float moment) {
    if (moment < delay) return false;
    if (!started) Begin();
    float along = moment - delay;
    bool over = along >= Whole();
    int round = over ? loops - 1 : duration > 0 ? static_cast<int>(along / duration) : 0;
    float in = over ? duration : along - static_cast<float>(round) * duration;
    bool back = loop == ELoop::Yoyo && round % 2 == 1;
    for (; loopsDone < round; ++loopsDone) {
      if (kind == Sequence_) {
        ShowParts(loop == ELoop::Yoyo && loopsDone % 2 ? 0 : duration, loop == ELoop::Yoyo && loopsDone % 2);
        for (Part& part : parts) part.over = false;
      }
      if (onLoop) onLoop();
    }
    if (back) in = duration - in;
    if (kind == Sequence_)
      ShowParts(in, back);
    else
      Show(duration > 0 ? in / duration : back ? 0 : 1, round);
    if (onStep) onStep();
    return over;
  }
};

struct Tween::Pool {
  std::deque<State> states;  // they stay where they are while others are added
  std::vector<std::uint32_t> free, playing;
  std::uint32_t next = 1;

  void Release(std::uint32_t slot) {
    State& state = states[slot];
    for (Part& part : state.parts)
      if (part.tween.Find()) Release(part.tween._slot);
    state.number = 0;
    state.playing = false;
    state.set = nullptr, state.onStep = nullptr, state.onLoop = nullptr, state.onDone = nullptr, state.onEnd = nullptr;
    state.parts.clear(), state.points.clear();
    free.push_back(slot);
  }
};
Tween::Pool& Tween::All() {
  static auto& pool = *new Pool;
  return pool;
}

Tween::State* Tween::Find() const {
  Pool& pool = All();
  return _number && pool.states[_slot].number == _number ? &pool.states[_slot] : nullptr;
}
Tween::State& Tween::Get() const {
  static State nobody;  // what is said to a motion that is over
  State* state = Find();
  return state ? *state : nobody = State{};
}

Tween Tween::Make(Object* target, int kind, glm::vec2 to) {
  Pool& pool = All();
  if (pool.free.empty()) {
    pool.free.push_back(static_cast<std::uint32_t>(pool.states.size()));
    pool.states.emplace_back();
  }
  Tween tween;
  tween._slot = pool.free.back();
  tween._number = pool.next++;
  pool.free.pop_back();
  State& state = pool.states[tween._slot];
  auto points = std::move(state.points);  // its memory is used again
  auto parts = std::move(state.parts);
  state = State{};
  state.points = std::move(points), state.parts = std::move(parts);
  state.number = tween._number;
  state.kind = kind;
  state.target = target;
  state.to = to;
  if (target) state.life = target->life.Now();
  state.playing = true;
  pool.playing.push_back(tween._slot);
  return tween;
}

Tween Tween::Move(Object* object, glm::vec2 to) { return Make(object, Position, to); }
Tween Tween::MoveX(Object* object, float to) { return Make(object, PositionX, {to, 0}); }
Tween Tween::MoveY(Object* object, float to) { return Make(object, PositionY, {0, to}); }
Tween Tween::MoveWorld(Object* object, glm::vec2 to) { return Make(object, WorldPosition, to); }
Tween Tween::Scale(Object* object, glm::vec2 to) { return Make(object, ScaleBy, to); }
Tween Tween::Rotate(Object* object, float degrees) { return Make(object, Rotation, {degrees, 0}); }
Tween Tween::Turn(Object* object, float degrees) { return Make(object, TurnBy, {degrees, 0}); }
Tween Tween::Fade(Object* object, float alpha) { return Make(object, Alpha, {alpha, 0}); }
Tween Tween::Size(Object* object, glm::vec2 to) { return Make(object, SizeTo, to); }

Tween Tween::Value(Object* target, float from, float to, std::function<void(float)> set) {
  Tween tween = Make(target, Number, {to, 0});
  State& state = tween.Get();
  state.from = {from, 0};
  state.hasFrom = true;
  state.set = std::move(set);
  return tween;
}
Tween Tween::Value(const Life& owner, float from, float to, std::function<void(float)> set) {
  Tween tween = Value(nullptr, from, to, std::move(set));
  tween.Get().life = owner.Now();
  return tween;
}
Tween Tween::Path(Object* object, std::vector<glm::vec2> points) {
  Tween tween = Make(object, Curve, points.empty() ? object->WorldPosition() : points.back());
  tween.Get().points = std::move(points);
  return tween;
}
Tween Tween::Bezier(Object* object, glm::vec2 control1, glm::vec2 control2, glm::vec2 to) {
  constexpr int PIECES = 10;
  glm::vec2 from = object->WorldPosition();
  std::vector<glm::vec2> points;
  for (int i = 1; i <= PIECES; ++i) {
    float t = static_cast<float>(i) / PIECES, u = 1 - t;
    points.push_back(from * (u * u * u) + control1 * (3 * u * u * t) + control2 * (3 * u * t * t) + to * (t * t * t));
  }
  return Path(object, std::move(points));
}

Tween Tween::Shake(Object* object, glm::vec2 strength, int vibrato, float randomness, bool fadeOut) {
  Tween tween = Make(object, Shaking);
  State& state = tween.Get();
  state.to = strength;
  state.vibrato = vibrato, state.randomness = randomness, state.fadeOut = fadeOut;
  return tween;
}
Tween Tween::ShakeScale(Object* object, float strength, int vibrato) {
  Tween tween = Shake(object, {strength, strength}, vibrato);
  tween.Get().swings = OnScale;
  return tween;
}
Tween Tween::ShakeRotation(Object* object, float degrees, int vibrato) {
  Tween tween = Shake(object, {degrees, 0}, vibrato, 0);
  tween.Get().swings = OnRotation;
  return tween;
}
Tween Tween::Punch(Object* object, glm::vec2 by, int vibrato, float elasticity) {
  Tween tween = Make(object, Punching);
  State& state = tween.Get();
  state.to = by;
  state.vibrato = vibrato, state.elasticity = elasticity;
  return tween;
}
Tween Tween::PunchScale(Object* object, glm::vec2 by, int vibrato, float elasticity) {
  Tween tween = Punch(object, by, vibrato, elasticity);
  tween.Get().swings = OnScale;
  return tween;
}
Tween Tween::PunchRotation(Object* object, float degrees, int vibrato, float elasticity) {
  Tween tween = Punch(object, {degrees, 0}, vibrato, elasticity);
  tween.Get().swings = OnRotation;
  return tween;
}

// ---- how
Tween& Tween::For(float seconds) { return Get().duration = std::max(0.f, seconds), *this; }
Tween& Tween::Ease(EEase ease) { return Get().ease = ease, *this; }
Tween& Tween::After(float seconds) { return Get().delay = seconds, *this; }
Tween& Tween::By() { return Get().relative = true, *this; }
Tween& Tween::Unscaled() { return Get().unscaled = true, *this; }
Tween& Tween::OnStep(std::function<void()> call) { return Get().onStep = std::move(call), *this; }
Tween& Tween::OnLoop(std::function<void()> call) { return Get().onLoop = std::move(call), *this; }
Tween& Tween::OnDone(std::function<void()> call) { return Get().onDone = std::move(call), *this; }
Tween& Tween::OnEnd(std::function<void()> call) { return Get().onEnd = std::move(call), *this; }
Tween& Tween::Loop(int times, ELoop kind) {
  State& state = Get();
  state.loops = times == 0 ? 1 : times;
  state.loop = kind;
  return *this;
}
Tween& Tween::With(const Life& life) {
  State& state = Get();
  state.other = life.Now();
  state.hasOther = true;
  return *this;
}
Tween& Tween::From(glm::vec2 value) {
  State* state = Find();
  if (!state) return *this;
  state->from = value;
  state->hasFrom = true;
  if (state->kind <= SizeTo) state->Write(value);
  return *this;
}

// ---- sequences
Tween Tween::Sequence(Object* target) { return Make(target, Sequence_); }
Tween Tween::Sequence(const Life& owner) {
  Tween tween = Make(nullptr, Sequence_);
  tween.Get().life = owner.Now();
  return tween;
}
Tween& Tween::Then(Tween next) {
  State& state = Get();
  if (State* part = next.Find()) {
    part->isPart = true;
    float length = part->delay + part->duration * static_cast<float>(std::max(1, part->loops));
    state.parts.push_back({next, {}, state.duration, length});
    state.duration += length;
  }
  return *this;
}
Tween& Tween::Join(Tween beside) {
  State& state = Get();
  State* part = beside.Find();
  if (!part) return *this;
  part->isPart = true;
  float at = 0, length = part->delay + part->duration * static_cast<float>(std::max(1, part->loops));
  for (const Part& before : state.parts)
    if (!before.call) at = before.at;
  state.parts.push_back({beside, {}, at, length});
  state.duration = std::max(state.duration, at + length);
  return *this;
}
Tween& Tween::Pause(float seconds) { return Get().duration += seconds, *this; }
Tween& Tween::Call(std::function<void()> call) {
  State& state = Get();
  state.parts.push_back({{}, std::move(call), state.duration});
  return *this;
}

// ---- later
bool Tween::IsPlaying() const {
  State* state = Find();
  return state && state->playing && state->IsAlive();
}

bool Tween::IsEndless() const {
  const State* state = Find();
  return state && state->loops < 0;
}

void Tween::Stop(bool complete) {
  State* state = Find();
  if (!state || !state->playing) return;
  state->playing = false;  // first, since the callbacks may stop it again
  bool isAlive = state->IsAlive();
  if (complete && isAlive && state->loops > 0) {
    state->GoTo(state->delay + state->Whole());
    if (state->onDone) state->onDone();
  }
  if (isAlive && state->onEnd) state->onEnd();
}
void Tween::Stop(const Object* target, bool complete) {
  Pool& pool = All();
  for (std::size_t i = 0, n = pool.playing.size(); i < n; ++i) {
    State& state = pool.states[pool.playing[i]];
    if (state.target != target || !state.playing || state.isPart) continue;
    Tween tween;
    tween._slot = pool.playing[i], tween._number = state.number;
    tween.Stop(complete);
  }
}
bool Tween::IsMoving(const Object* target, bool countEndless) {
  Pool& pool = All();
  for (std::uint32_t slot : pool.playing) {
    const State& state = pool.states[slot];
    if (state.target == target && state.playing && !state.isPart && state.IsAlive() &&
        (countEndless || state.loops > 0))
      return true;
  }
  return false;
}

void Tween::Step() {
  Pool& pool = All();
  float game = GameTime::Delta(), unscaled = GameTime::UnscaledDelta();
  for (std::size_t i = 0, n = pool.playing.size(); i < n; ++i) {
    State& state = pool.states[pool.playing[i]];
    if (!state.playing || state.isPart) continue;
    if (!state.IsAlive()) {
      state.playing = false;
      continue;
    }
    float step = state.unscaled ? unscaled : game;
    if (step == 0 && state.started) continue;
    state.time += step;
    if (!state.GoTo(state.time) || !state.playing) continue;
    state.playing = false;
    if (state.onDone) state.onDone();
    if (state.onEnd) state.onEnd();
  }
  // Those that are over give their place back; parts go with their sequence.
  std::erase_if(pool.playing, [&](std::uint32_t slot) {
    State& state = pool.states[slot];
    if (state.playing && !state.isPart) return false;
    if (!state.isPart) pool.Release(slot);
    return true;
  });
}
std::size_t Tween::Count() { return All().playing.size(); }
void Tween::Clear() {
  Pool& pool = All();
  for (std::uint32_t slot : pool.playing)
    if (!pool.states[slot].isPart) pool.Release(slot);
  pool.playing.clear();
}
