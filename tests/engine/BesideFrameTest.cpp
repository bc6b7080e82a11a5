#include "engine/BesideFrame.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace {
TEST(BesideFrames, GoesOnForAsLongAsItIsWanted) {
  std::atomic<int> steps = 0;
  {
    const StepsBeside work([&] {
      ++steps;
      return true;
    });
    work.Until([&] { return steps >= 3; });
    EXPECT_GE(steps, 3);
  }
  const int last = steps;
  std::this_thread::sleep_for(std::chrono::milliseconds(2));
  EXPECT_EQ(steps, last);
}

TEST(BesideFrames, FailsWhereSomebodyWaits) {
  const StepsBeside work([]() -> bool { throw std::runtime_error("no luck"); });
  EXPECT_THROW(work.Finish(), std::runtime_error);
}
}  // namespace
