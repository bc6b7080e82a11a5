#include "engine/BesideFrame.h"

#include <chrono>
#include <list>

#include "engine/browser/SpareTime.h"

namespace {
struct Steps {
  std::function<bool()> step;
  bool isOver = false;
  std::exception_ptr problem = {};

  void Take() {
    try {
      isOver = !step();
    } catch (...) {
      problem = std::current_exception();
      isOver = true;
    }
  }
};
std::list<Steps*> waiting;  // they take turns
}  // namespace

struct StepsBeside::Impl : Steps {
  explicit Impl(std::function<bool()> what) : Steps{std::move(what)} { waiting.push_back(this); }
  ~Impl() { waiting.remove(this); }
};

StepsBeside::StepsBeside(std::function<bool()> step) : _impl(std::make_shared<Impl>(std::move(step))) {}

void StepsBeside::Until(const std::function<bool()>& isEnough) const {
  if (!_impl) return;
  while (!_impl->isOver && !isEnough()) _impl->Take();
  if (_impl->problem) std::rethrow_exception(_impl->problem);
}

bool SpareTime::IsWanted() { return !waiting.empty(); }
bool SpareTime::Spend(double milliseconds) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double, std::milli>(milliseconds);
  do {
    waiting.remove_if([](const Steps* steps) { return steps->isOver; });
    if (waiting.empty()) return false;
    waiting.splice(waiting.end(), waiting, waiting.begin());
    waiting.back()->Take();
  } while (std::chrono::steady_clock::now() < end);
  return true;
}
