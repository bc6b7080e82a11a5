#include "engine/Task.h"

#include <vector>

#include "engine/Log.h"

namespace detail {
struct Running {
  Life::Token owner;
  Task<> task;
  std::coroutine_handle<> leaf = {};  // what sleeps; none while it runs or when it is done
  Wait wait = {};
  static void* operator new(std::size_t size) { return Recycle::Take(size); }
  static void operator delete(void* memory, std::size_t size) { Recycle::Return(memory, size); }
};
}  // namespace detail

namespace {
std::vector<std::unique_ptr<detail::Running>>& All() {
  static auto& all = *new std::vector<std::unique_ptr<detail::Running>>;
  return all;
}

bool IsOver(detail::Running& running) {
  if (running.task.handle.done()) {
    try {
      running.task.handle.promise().Take();
    } catch (const std::exception& error) {
      Log::Error("task: {0}", error.what());
    }
    return true;
  }
  return !running.owner.Alive();
}

void Step(detail::Phase phase) {
  auto& all = All();
  bool hasEnded = false;
  for (std::size_t i = 0, n = all.size(); i < n; ++i) {
    detail::Running& running = *all[i];
    if (running.owner.Alive() && running.leaf && running.wait.phase == phase && running.wait.IsOver())
      std::exchange(running.leaf, {}).resume();
    hasEnded |= !running.leaf || !running.owner.Alive();
  }
  if (hasEnded)
    // Ending one may end or start others: first move them out of the list, then let go.
    for (std::size_t i = 0; i < all.size();) {
      if (!IsOver(*all[i])) {
        ++i;
        continue;
      }
      auto over = std::move(all[i]);
      all.erase(all.begin() + static_cast<std::ptrdiff_t>(i));
    }
}
}  // namespace

void detail::Sleep(Running& root, std::coroutine_handle<> leaf, Wait wait) {
  root.leaf = leaf;
  root.wait = std::move(wait);
}

void Start(Life::Token owner, Task<> task) {
  auto& running = *All().emplace_back(new detail::Running{owner, std::move(task)});
  running.task.handle.promise().root = &running;
  running.task.handle.resume();
}

void Tasks::StepFrame() { Step(detail::Phase::Frame); }
void Tasks::StepEndOfFrame() { Step(detail::Phase::EndOfFrame); }
std::size_t Tasks::Count() { return All().size(); }
void Tasks::Clear() {
  while (!All().empty()) {
    const auto last = std::move(All().back());
    All().pop_back();
  }
}
