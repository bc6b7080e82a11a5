#pragma once
#include <functional>
#include <memory>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>

#include "engine/Life.h"

// What the handlers of an event receive. Most events carry nothing; one with arguments has a line like
//   template <> struct Event<EGameEvent::PropChange> { using Handler = void(std::span<const int>); };
template <auto Id>
struct Event {
  using Handler = void();
};

namespace detail {
template <class F>
struct ArgsOf;
template <class... A>
struct ArgsOf<void(A...)> {
  using Tuple = std::tuple<A...>;
};
template <auto Id>
using EventArgs = typename ArgsOf<typename Event<Id>::Handler>::Tuple;

// "PropChange", for the log.
template <auto Id>
constexpr std::string_view EventName() {
  std::string_view s = __PRETTY_FUNCTION__;
  s = s.substr(0, s.rfind(']'));
  return s.substr(s.rfind(':') + 1);
}

// Handlers by event number. Plain code, shared by every bus.
class HandlerTable {
 public:
  HandlerTable();
  ~HandlerTable();
  using Call = std::function<void(void* args)>;
  void Add(int id, const Life& owner, Call call);
  void AddOnce(int id, const Life& owner, Call call, std::string_view name);  // the name of the event, for the log
  void Run(int id, void* args, std::string_view (*name)());
  void Remove(int id);
  void Clear();

 private:
  struct Impl;
  Impl* _impl;
};

// A handler takes all arguments or none.
template <class Args, class F>
HandlerTable::Call Unpack(F handler) {
  return [handler = std::move(handler)](void* args) mutable {
    if constexpr (std::is_invocable_v<F>)
      handler();
    else
      std::apply(handler, *static_cast<Args*>(args));
  };
}
}  // namespace detail

// Handlers run at once, in the order they were added. One added during a dispatch waits for the next, one whose
// life ended is skipped. A handler that throws is logged and ends that dispatch; those that run only once come after
// the others and do so at any rate. Nobody waits twice for the same one.
template <class Id>
class EventBus {
 public:
  // A handler takes all arguments of its event or none.
  template <Id id, class F>
  static void AddEvent(const Life& owner, F handler, bool once = false) {
    auto call = detail::Unpack<detail::EventArgs<id>>(std::move(handler));
    if (once)
      Table().AddOnce(static_cast<int>(id), owner, std::move(call), detail::EventName<id>());
    else
      Table().Add(static_cast<int>(id), owner, std::move(call));
  }

  template <Id id, class... A>
  static void DispatchEvent(A&&... a) {
    detail::EventArgs<id> args(std::forward<A>(a)...);
    Table().Run(static_cast<int>(id), &args, detail::EventName<id>);
  }

  template <Id id>
  static void RemoveEvent() {  // whoever hears it; one handler goes with its owner's life
    Table().Remove(static_cast<int>(id));
  }
  static void Clear() { Table().Clear(); }

 private:
  static detail::HandlerTable& Table() {
    static auto& table = *new detail::HandlerTable;
    return table;
  }
};

// The handlers of one thing, such as the clicks of a button.
template <class... A>
class Signal {
 public:
  template <class F>
  void Add(const Life& owner, F handler) {
    if (!_handlers) _handlers = std::make_unique<detail::HandlerTable>();
    _handlers->Add(0, owner, detail::Unpack<std::tuple<A...>>(std::move(handler)));
  }
  // In place of all others.
  template <class F>
  void Set(const Life& owner, F handler) {
    Clear();
    Add(owner, std::move(handler));
  }
  void Clear() {
    if (_handlers) _handlers->Clear();
  }
  void operator()(A... a) const {
    std::tuple<A...> args(a...);
    if (_handlers)
      _handlers->Run(
          0, &args, +[]() -> std::string_view { return "of a control"; });
  }

 private:
  std::unique_ptr<detail::HandlerTable> _handlers;
};
