#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

#include "engine/Life.h"
#include "engine/Recycle.h"
#include "engine/Time.h"

// Functions that wait. A task is a function that takes its parameters by value, never a lambda with captures.
// It ends with the Life it was started on, and with it the tasks it waits for: locals are cleaned up, nothing after
// the wait runs. After a wait only `this` is sure to exist; keep other objects as Ref.
//
//   Task<> UIRanking::Refresh() {
//     _rows = co_await RankingModule::Instance().GetRankingData(_mode, false);
//     RefreshList();
//   }
//   Start(_refresh, Refresh());

namespace detail {
enum class Phase { Frame, EndOfFrame };

// When a sleeping task goes on. Times are compared without a call.
struct Wait {
  enum Kind { GameSeconds, UnscaledSeconds, Test } kind = Test;
  double until = 0;
  std::function<bool()> ready = {};  // for Test; empty = next time
  Phase phase = Phase::Frame;
  bool IsOver() const {
    return kind == GameSeconds       ? GameTime::Now() >= until
           : kind == UnscaledSeconds ? GameTime::UnscaledNow() >= until
                                     : !ready || ready();
  }
};

struct Running;  // a started task with all that it waits for
void Sleep(Running& root, std::coroutine_handle<> leaf, Wait wait);

struct PromiseBase {
  Running* root = nullptr;
  std::coroutine_handle<> awaiter;
  std::exception_ptr error;
  static void* operator new(std::size_t size) { return Recycle::Take(size); }
  static void operator delete(void* memory, std::size_t size) { Recycle::Return(memory, size); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  void unhandled_exception() { error = std::current_exception(); }
  struct Final {
    bool await_ready() noexcept { return false; }
    template <class P>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<P> h) noexcept {
      auto next = h.promise().awaiter;
      return next ? next : std::noop_coroutine();
    }
    void await_resume() noexcept {}
  };
  Final final_suspend() noexcept { return {}; }
};
template <class T>
struct Promise;
}  // namespace detail

template <class T = void>
class [[nodiscard]] Task {
 public:
  using promise_type = detail::Promise<T>;
  explicit Task(std::coroutine_handle<promise_type> h) : handle(h) {}
  Task(Task&& other) noexcept : handle(std::exchange(other.handle, {})) {}
  Task& operator=(Task&&) = delete;
  ~Task() {
    if (handle) handle.destroy();
  }
  struct Awaiter {
    std::coroutine_handle<promise_type> handle;
    bool await_ready() { return false; }
    template <class P>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<P> h) {
      handle.promise().awaiter = h;
      handle.promise().root = h.promise().root;
      return handle;
    }
    T await_resume() { return handle.promise().Take(); }
  };
  Awaiter operator co_await() && { return {handle}; }

  std::coroutine_handle<promise_type> handle;
};

namespace detail {
template <class T>
struct Promise : PromiseBase {
  std::optional<T> value;
  Task<T> get_return_object() { return Task<T>(std::coroutine_handle<Promise>::from_promise(*this)); }
  template <class U>
  void return_value(U&& v) {
    value.emplace(std::forward<U>(v));
  }
  T Take() {
    if (error) std::rethrow_exception(error);
    return std::move(*value);
  }
};
template <>
struct Promise<void> : PromiseBase {
  Task<void> get_return_object() { return Task<void>(std::coroutine_handle<Promise>::from_promise(*this)); }
  void return_void() {}
  void Take() {
    if (error) std::rethrow_exception(error);
  }
};

struct WaitAwaiter {
  Wait wait;
  bool await_ready() { return false; }
  template <class P>
  void await_suspend(std::coroutine_handle<P> h) {
    Sleep(*h.promise().root, h, std::move(wait));
  }
  void await_resume() {}
};
inline WaitAwaiter operator co_await(Wait wait) { return {std::move(wait)}; }
}  // namespace detail

// Runs until its first wait at once. An exception goes to the log.
void Start(Life::Token owner, Task<> task);
inline void Start(const Life& owner, Task<> task) { Start(owner.Now(), std::move(task)); }

inline detail::Wait Seconds(double seconds) { return {detail::Wait::GameSeconds, GameTime::Now() + seconds}; }
inline detail::Wait UnscaledSeconds(double seconds) {
  return {detail::Wait::UnscaledSeconds, GameTime::UnscaledNow() + seconds};
}
inline detail::Wait NextFrame() { return {}; }
inline detail::Wait EndOfFrame() { return {.phase = detail::Phase::EndOfFrame}; }  // layouts are final
inline detail::Wait Until(std::function<bool()> ready) { return {.ready = std::move(ready)}; }

// Turns a callback into something to wait for. Its first answer counts; copies share it.
//   Reply<bool> watched;
//   ShowAd(id, [watched](bool ok) { watched.Set(ok); });
//   if (co_await watched) ...
template <class T>
class Reply {
 public:
  void Set(T value) const {
    if (!*_answer) *_answer = std::move(value);
  }
  bool IsSet() const { return _answer->has_value(); }
  const T& Value() const { return **_answer; }

  struct Awaiter {
    std::shared_ptr<std::optional<T>> answer;
    bool await_ready() { return answer->has_value(); }
    template <class P>
    void await_suspend(std::coroutine_handle<P> h) {
      detail::Sleep(*h.promise().root, h, {.ready = [answer = answer] { return answer->has_value(); }});
    }
    T await_resume() { return **answer; }
  };
  Awaiter operator co_await() const { return {_answer}; }

 private:
  std::shared_ptr<std::optional<T>> _answer = std::make_shared<std::optional<T>>();
};

// The frame loop only.
class Tasks {
 public:
  static void StepFrame();
  static void StepEndOfFrame();
  static std::size_t Count();
  static void Clear();
};
