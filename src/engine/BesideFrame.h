#pragma once
#include <future>

#include "engine/Task.h"

// Work of a few milliseconds that no frame should wait for. It runs on a thread of its own, on what it was given, and
// its answer is there in the next frame, however fast the game is played:
//
//   const std::string text = co_await BesideFrame([list = std::move(list)] { return ToJson(list); });
template <class F>
Task<std::invoke_result_t<F>> BesideFrame(F work) {
  auto answer = std::async(std::launch::async, std::move(work));
  co_await NextFrame();
  co_return answer.get();
}
