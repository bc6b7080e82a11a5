#pragma once
#include <future>

#include "engine/Task.h"

// Whether such work has a thread of its own or, where there is but one, is done when its answer is wanted.
extern const std::launch BESIDE;

// Work of a few milliseconds that no frame should wait for. It runs on a thread of its own, on what it was given, and
// its answer is there in the next frame, however fast the game is played:
//
//   const std::string text = co_await BesideFrame([list = std::move(list)] { return ToJson(list); });
template <class F>
Task<std::invoke_result_t<F>> BesideFrame(F work) {
  auto answer = std::async(BESIDE, std::move(work));
  co_await NextFrame();
  co_return answer.get();
}
