#include "bench/Budget.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <ctime>

#include "engine/Allocations.h"
#include "engine/Caches.h"
#include "engine/Engine.h"
#include "engine/Gpu.h"

static double ProcessorTime() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) * 1e-6;
}

double Once(const std::function<void()>& work) {
  const double start = ProcessorTime();
  work();
  return ProcessorTime() - start;
}

namespace {
// What that share of the calls of a round stay below, in the best of several rounds: the machine has other things to
// do as well.
double BestRound(int calls, double share, const std::function<void()>& work) {
  constexpr int ROUNDS = 5;
  double best = INFINITY;
  std::vector<double> times(static_cast<std::size_t>(calls));
  for (int round = 0; round < ROUNDS; ++round) {
    for (double& time : times) time = Once(work);
    const auto last = times.begin() + static_cast<std::ptrdiff_t>(share * (calls - 1));
    std::nth_element(times.begin(), last, times.end());
    best = std::min(best, *last);
  }
  return best;
}

void Print(std::string_view name, double measured, std::string_view unit, double limit) {
  fmt::print("budget {} {:.3g} {} <= {:g} {}\n", name, measured, unit, limit, measured <= limit ? "ok" : "over");
}
}  // namespace

void TimeBudget(std::string_view name, double milliseconds, double limit) { Print(name, milliseconds, "ms", limit); }

void CountBudget(std::string_view name, double count, std::string_view unit, double limit) {
  Print(name, count, unit, limit);
  EXPECT_LE(count, limit) << name;
}

double Milliseconds(const std::function<void()>& work) {
  // So many calls together that the clock's own time does not matter, and that thirty times.
  int calls = 1;
  double took = 0;
  while (true) {
    took = Once([&] {
      for (int i = 0; i < calls; ++i) work();
    });
    if (took > 2) break;
    calls *= 2;
  }
  return BestRound(10, .5,
                   [&] {
                     for (int i = 0; i < calls; ++i) work();
                   }) /
         calls;
}

double MillisecondsOf99(const std::function<void()>& work) { return BestRound(300, .99, work); }

double ColdMilliseconds(const std::function<void()>& work) {
  constexpr int TRIES = 15;
  double least = INFINITY;
  for (int i = 0; i < TRIES; ++i) {
    EmptyCaches();
    least = std::min(least, Once(work));
  }
  return least;
}

double Allocations(const std::function<void()>& work) {
  work();
  const std::uint64_t before = AllocationCount();
  work();
  return static_cast<double>(AllocationCount() - before);
}

double DrawCalls() {
  static Gpu& gpu = *new Gpu;  // takes a third of a second to open
  if (!gpu.IsOpen()) EXPECT_EQ(gpu.Open({.offscreen = true}), "");
  gpu.Draw(Engine::BuildDrawList());
  return gpu.DrawCalls();
}
