#pragma once
#include <coroutine>
#include <functional>
#include <glm/vec2.hpp>
#include <vector>

#include "engine/Life.h"
#include "engine/Object.h"
#include "engine/Task.h"

// clang-format off
enum class EEase {
  Linear,
  InSine,
  OutSine,
  InOutSine,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  InOutQuart,
  InQuint,
  OutQuint,
  InOutQuint,
  InExpo,
  OutExpo,
  InOutExpo,
  InCirc,
  OutCirc,
  InOutCirc,
  InElastic,
  OutElastic,
  InOutElastic,
  InBack,
  OutBack,
  InOutBack,
  InBounce,
  OutBounce,
  InOutBounce,
};
// clang-format on
float Ease(EEase ease, float t);  // t and the answer: 0 at the start, 1 at the end

enum class ELoop { Restart, Yoyo, Incremental };

// Motion over time. It starts in the next tween step, so everything can be said in one line, and ends with the life
// of what it moves:
//
//   Tween::Scale(object, 1).From(0).For(0.2f).Ease(EEase::OutBack).Unscaled();
//   co_await Tween::Move(coin, place).For(0.5f).After(0.1f);
//   Tween::Sequence(object->life).Then(Tween::Scale(object, 1.2f).For(.1f)).Pause(1).Then(...).Loop(-1);
//
// A Tween is a name for the motion, cheap to copy; once the motion is over its calls do nothing.
class Tween {
 public:
  Tween() = default;

  // ---- what moves
  static Tween Move(Object* object, glm::vec2 to);  // Object::position, so the anchored one in the interface
  static Tween MoveX(Object* object, float to);
  static Tween MoveY(Object* object, float to);
  static Tween MoveWorld(Object* object, glm::vec2 to);
  static Tween Scale(Object* object, glm::vec2 to);
  static Tween Scale(Object* object, float to) { return Scale(object, glm::vec2{to, to}); }
  static Tween Rotate(Object* object, float degrees);  // the short way round
  static Tween Turn(Object* object, float degrees);    // that much further, also beyond a full turn
  static Tween Fade(Object* object, float alpha);
  static Tween Size(Object* object, glm::vec2 to);
  // Any value: `set` hears the values between `from` and `to`. The target only groups it for End and IsMoving.
  static Tween Value(Object* target, float from, float to, std::function<void(float)> set);
  static Tween Value(const Life& owner, float from, float to, std::function<void(float)> set);
  // Through the points, in world space, as a smooth curve; from where the object is.
  static Tween Path(Object* object, std::vector<glm::vec2> points);
  static Tween Bezier(Object* object, glm::vec2 control1, glm::vec2 control2, glm::vec2 to);
  // Swings out around the present value and back to it. The same shake for the same seed.
  static Tween Shake(Object* object, glm::vec2 strength, int vibrato = 10, float randomness = 90, bool fadeOut = true);
  static Tween Punch(Object* object, glm::vec2 by, int vibrato = 10, float elasticity = 1);
  static Tween PunchScale(Object* object, glm::vec2 by, int vibrato = 10, float elasticity = 1);
  static Tween PunchRotation(Object* object, float degrees, int vibrato = 10, float elasticity = 1);

  // ---- how
  Tween& For(float seconds);     // 0: done at the next step
  Tween& Ease(EEase ease);       // out-quad if none is named
  Tween& After(float seconds);   // a delay, once
  Tween& From(glm::vec2 value);  // starts there, at once
  Tween& From(float value) { return From(glm::vec2{value, value}); }
  Tween& By();                                          // the end is counted from the start
  Tween& Loop(int times, ELoop kind = ELoop::Restart);  // -1: for ever
  Tween& Unscaled();
  Tween& With(const Life& life);  // ends with that one as well
  Tween& OnStep(std::function<void()> call);
  Tween& OnLoop(std::function<void()> call);  // at the end of each loop
  Tween& OnDone(std::function<void()> call);  // when it came to its end
  Tween& OnEnd(std::function<void()> call);   // however it ended, but not with its life

  // ---- one after the other
  static Tween Sequence(const Life& owner);
  static Tween Sequence(Object* target);
  Tween& Then(Tween next);
  Tween& Join(Tween beside);  // starts with the one before
  Tween& Pause(float seconds);
  Tween& Call(std::function<void()> call);

  // ---- later
  bool IsPlaying() const;
  bool IsEndless() const;
  void Stop(bool complete = false);  // complete: jumps to the end first; an endless one just ends
  // All of an object. A new tween never ends an old one by itself.
  static void Stop(const Object* target, bool complete = false);
  static bool IsMoving(const Object* target, bool countEndless = true);

  struct Awaiter;
  Awaiter operator co_await() const;

  static void Step();  // the frame loop only
  static std::size_t Count();
  static void Clear();

 private:
  struct State;
  struct Pool;
  static Pool& All();
  static Tween Make(Object* target, int kind, glm::vec2 to = {0, 0});
  State* Find() const;
  State& Get() const;
  std::uint32_t _slot = 0, _number = 0;
};

struct Tween::Awaiter {
  Tween tween;
  bool await_ready() { return !tween.IsPlaying(); }
  template <class P>
  void await_suspend(std::coroutine_handle<P> h) {
    detail::Sleep(*h.promise().root, h, {.ready = [t = tween] { return !t.IsPlaying(); }});
  }
  void await_resume() {}
};
inline Tween::Awaiter Tween::operator co_await() const { return {*this}; }
