#pragma once
#include <functional>
#include <memory>

#include "engine/Task.h"

// Work that no frame should wait for, in steps of less than a millisecond. On a desktop a thread of its own takes them
// at once. A web page has only one thread, and gives them what is left of each frame. Who needs the rest now says so
// with Until or Finish.
class StepsBeside {
 public:
  StepsBeside() = default;  // nothing to do
  // Each step does its part and answers whether there is more to do. None follows once this object is gone.
  explicit StepsBeside(std::function<bool()> step);

  // Until it has come far enough, or to its end. What a step threw comes out here.
  void Until(const std::function<bool()>& isEnough) const;
  void Finish() const {
    Until([] { return false; });
  }

 private:
  struct Impl;
  std::shared_ptr<Impl> _impl;
};

// The same for one answer, which is there in the next frame, however fast the game is played:
//
//   const std::string text = co_await BesideFrame([list = std::move(list)] { return ToJson(list); });
template <class F>
Task<std::invoke_result_t<F>> BesideFrame(F work) {
  std::optional<std::invoke_result_t<F>> answer;
  const StepsBeside step([&] {
    answer = work();
    return false;
  });
  co_await NextFrame();
  step.Finish();
  co_return std::move(*answer);
}
