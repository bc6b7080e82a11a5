#include "bench/Budget.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <ctime>

#include "engine/Allocations.h"

namespace {
double ProcessorTime() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) * 1e-6;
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
    const double start = ProcessorTime();
    for (int i = 0; i < calls; ++i) work();
    took = ProcessorTime() - start;
    if (took > 2) break;
    calls *= 2;
  }
  std::vector<double> times(30);
  for (double& time : times) {
    const double start = ProcessorTime();
    for (int i = 0; i < calls; ++i) work();
    time = (ProcessorTime() - start) / calls;
  }
  std::nth_element(times.begin(), times.begin() + 15, times.end());
  return times[15];
}

double Allocations(const std::function<void()>& work) {
  work();
  const std::uint64_t before = AllocationCount();
  work();
  return static_cast<double>(AllocationCount() - before);
}
