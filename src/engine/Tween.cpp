/*
 * Keeps motions in a pool of reusable states and advances them once a frame. Make takes a slot and
 * hands out a Tween, which is the slot and a number; the chained calls then fill in the state.
 * Step moves what plays, calls back, and releases what is over. Motions inside a sequence are
 * marked as parts: Step leaves them to their sequence, which also gives back their slots.
 */
#include "engine/Tween.h"

#include <algorithm>
#include <deque>

#include "engine/TweenState.h"

struct Tween::Pool {
  std::deque<State> states;  // they stay where they are while others are added
  std::vector<std::uint32_t> free, playing;
  std::uint32_t next = 1;

  void Release(std::uint32_t slot) {
    State& state = states[slot];
    // Parts go first, at any depth. Find fails for a slot already released, so a part that is
    // listed twice is freed once.
    for (State::Part& part : state.parts)
      if (part.tween.Find()) Release(part.tween._slot);
    // With number 0 the old handles no longer match. The callbacks are emptied here so that what
    // they captured does not live on in a free slot.
    state.number = 0;
    state.playing = false;
    state.set = nullptr, state.onStep = nullptr, state.onLoop = nullptr, state.onDone = nullptr, state.onEnd = nullptr;
    state.parts.clear(), state.points.clear();
    free.push_back(slot);
  }
};
Tween::Pool& Tween::All() {
  // Allocated and never deleted, so that it is still there when destructors run at the end of the
  // program.
  static auto& pool = *new Pool;
  return pool;
}

Tween::State* Tween::Find() const {
  Pool& pool = All();
  // A slot is used again under a new number, so handles of its former motion find nothing. A
  // default Tween has number 0, and testing that first keeps it from looking into a pool that may
  // be empty.
  return _number && pool.states[_slot].number == _number ? &pool.states[_slot] : nullptr;
}
Tween::State& Tween::Get() const {
  // The assignment belongs to the last branch only: a living state is returned untouched, while a
  // dead handle gets this shared one, wiped at each call, and whatever is written to it is lost.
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

Tween Tween::Move(Object* object, glm::vec2 to) { return Make(object, State::Position, to); }
Tween Tween::MoveX(Object* object, float to) { return Make(object, State::PositionX, {to, 0}); }
Tween Tween::MoveY(Object* object, float to) { return Make(object, State::PositionY, {0, to}); }
Tween Tween::MoveWorld(Object* object, glm::vec2 to) { return Make(object, State::WorldPosition, to); }
Tween Tween::Scale(Object* object, glm::vec2 to) { return Make(object, State::ScaleBy, to); }
Tween Tween::Rotate(Object* object, float degrees) { return Make(object, State::Rotation, {degrees, 0}); }
Tween Tween::Turn(Object* object, float degrees) { return Make(object, State::TurnBy, {degrees, 0}); }
Tween Tween::Fade(Object* object, float alpha) { return Make(object, State::Alpha, {alpha, 0}); }
Tween Tween::Size(Object* object, glm::vec2 to) { return Make(object, State::SizeTo, to); }

Tween Tween::Value(Object* target, float from, float to, std::function<void(float)> set) {
  Tween tween = Make(target, State::Number, {to, 0});
  State& state = tween.Get();
  state.from = {from, 0};
  // The start is given, so Begin does not read one.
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
  // Without points the curve has only its start, and Show then goes straight to this end: the
  // place where the object is now.
  Tween tween = Make(object, State::Curve, points.empty() ? object->WorldPosition() : points.back());
  tween.Get().points = std::move(points);
  return tween;
}
Tween Tween::Bezier(Object* object, glm::vec2 control1, glm::vec2 control2, glm::vec2 to) {
  constexpr int PIECES = 10;
  glm::vec2 from = object->WorldPosition();
  std::vector<glm::vec2> points;
  // The start, t = 0, is left out because Begin puts it in front. At t = 0.5 the four weights are
  // 0.125, 0.375, 0.375 and 0.125.
  for (int i = 1; i <= PIECES; ++i) {
    float t = static_cast<float>(i) / PIECES, u = 1 - t;
    points.push_back(from * (u * u * u) + control1 * (3 * u * u * t) + control2 * (3 * u * t * t) + to * (t * t * t));
  }
  return Path(object, std::move(points));
}

Tween Tween::Shake(Object* object, glm::vec2 strength, int vibrato, float randomness, bool fadeOut) {
  Tween tween = Make(object, State::Shaking);
  State& state = tween.Get();
  state.to = strength;
  state.vibrato = vibrato, state.randomness = randomness, state.fadeOut = fadeOut;
  return tween;
}
Tween Tween::Punch(Object* object, glm::vec2 by, int vibrato, float elasticity) {
  Tween tween = Make(object, State::Punching);
  State& state = tween.Get();
  state.to = by;
  state.vibrato = vibrato, state.elasticity = elasticity;
  return tween;
}
Tween Tween::PunchScale(Object* object, glm::vec2 by, int vibrato, float elasticity) {
  Tween tween = Punch(object, by, vibrato, elasticity);
  // The kind stays Punching; this sends Read and Write to the scale instead of the position.
  tween.Get().swings = State::OnScale;
  return tween;
}
Tween Tween::PunchRotation(Object* object, float degrees, int vibrato, float elasticity) {
  Tween tween = Punch(object, {degrees, 0}, vibrato, elasticity);
  tween.Get().swings = State::OnRotation;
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
  // 0 counts as one run. A negative number is kept, and IsEndless goes by it.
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
  // Shown now, not only at the next step. The comparison relies on the order of the kinds.
  if (state->kind <= State::SizeTo) state->Write(value);
  return *this;
}

// ---- sequences
Tween Tween::Sequence(Object* target) { return Make(target, State::Sequence); }
Tween Tween::Sequence(const Life& owner) {
  Tween tween = Make(nullptr, State::Sequence);
  tween.Get().life = owner.Now();
  return tween;
}
Tween& Tween::Then(Tween next) {
  State& state = Get();
  if (State* part = next.Find()) {
    part->isPart = true;
    // Taken now, so For, After and Loop of the part must be said before it is handed over. A delay
    // of 0.1 and 3 loops of 0.2 make 0.7; in a sequence that is 1 long so far, the part runs from
    // 1 to 1.7. An endless part counts as one run.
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
  // Calls are passed over, so it starts with the last real motion, or at 0 if there is none.
  // Beside one that runs from 1 to 1.5, a part of 0.8 ends at 1.8 and lengthens the sequence to
  // that.
  for (const State::Part& before : state.parts)
    if (!before.call) at = before.at;
  state.parts.push_back({beside, {}, at, length});
  state.duration = std::max(state.duration, at + length);
  return *this;
}
Tween& Tween::Pause(float seconds) { return Get().duration += seconds, *this; }
Tween& Tween::Call(std::function<void()> call) {
  State& state = Get();
  // A call stands at the present end and adds no length.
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
  // An endless motion has no end to jump to and gets onEnd alone; one whose owner is gone gets no
  // callback. The slot is not released here but in the next Step.
  if (complete && isAlive && state->loops > 0) {
    state->GoTo(state->delay + state->Whole());
    if (state->onDone) state->onDone();
  }
  if (isAlive && state->onEnd) state->onEnd();
}
void Tween::Stop(const Object* target, bool complete) {
  Pool& pool = All();
  // The count is fixed first, so motions that the callbacks add are not stopped too. Indices stay
  // good when the list grows. Parts are skipped: they stop with their sequence, which is found by
  // its own target.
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
  // A motion made in a callback waits for the next step, as the count is fixed here. The reference
  // to the state holds meanwhile because a deque does not move its elements when it grows at the
  // end.
  for (std::size_t i = 0, n = pool.playing.size(); i < n; ++i) {
    State& state = pool.states[pool.playing[i]];
    if (!state.playing || state.isPart) continue;
    // Ends silently when the life is over, without onDone or onEnd.
    if (!state.IsAlive()) {
      state.playing = false;
      continue;
    }
    float step = state.unscaled ? unscaled : game;
    // In a pause a motion under way rests, but a new one without delay passes once, so that it
    // shows its start.
    if (step == 0 && state.started) continue;
    state.time += step;
    // GoTo runs callbacks that may stop this motion. Stop has then called onEnd already, so it
    // must not be called again below.
    if (!state.GoTo(state.time) || !state.playing) continue;
    state.playing = false;
    if (state.onDone) state.onDone();
    if (state.onEnd) state.onEnd();
  }
  // Those that are over give their place back; parts go with their sequence.
  std::erase_if(pool.playing, [&](std::uint32_t slot) {
    State& state = pool.states[slot];
    if (state.playing && !state.isPart) return false;
    // A part leaves the list at the first step but keeps its slot until its sequence is released.
    if (!state.isPart) pool.Release(slot);
    return true;
  });
}
std::size_t Tween::Count() { return All().playing.size(); }
void Tween::Clear() {
  // Nothing is called back here, neither onDone nor onEnd.
  Pool& pool = All();
  for (std::uint32_t slot : pool.playing)
    if (!pool.states[slot].isPart) pool.Release(slot);
  pool.playing.clear();
}
