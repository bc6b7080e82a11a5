#include "engine/BesideFrame.h"

#include <atomic>
#include <thread>

struct StepsBeside::Impl {
  explicit Impl(std::function<bool()> what) : step(std::move(what)) {
    try {
      thread = std::thread([this] { Run(); });
    } catch (const std::system_error&) {  // the system has no more threads: then this frame waits
      Run();
    }
  }
  ~Impl() {
    isUnwanted = true;
    if (thread.joinable()) thread.join();
  }
  void Run() {
    try {
      while (!isUnwanted && step()) Tell();
    } catch (...) {
      problem = std::current_exception();
    }
    isOver = true;
    Tell();
  }
  void Tell() {
    ++taken;
    taken.notify_all();
  }

  const std::function<bool()> step;
  std::atomic<unsigned> taken = 0;  // steps
  std::atomic<bool> isOver = false, isUnwanted = false;
  std::exception_ptr problem;
  std::thread thread;
};

StepsBeside::StepsBeside(std::function<bool()> step) : _impl(std::make_shared<Impl>(std::move(step))) {}

void StepsBeside::Until(const std::function<bool()>& isEnough) const {
  if (!_impl) return;
  for (unsigned taken = _impl->taken; !_impl->isOver && !isEnough(); taken = _impl->taken) _impl->taken.wait(taken);
  if (_impl->isOver && _impl->problem) std::rethrow_exception(_impl->problem);
}
