#include "app/Statistics.h"

#include <time.h>
#include <unistd.h>

#include <fstream>

#include "engine/Allocations.h"

namespace {
double Clock(clockid_t clock) {
  timespec time{};
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
}

template <class T>
std::string Spread(std::vector<T> all) {
  if (all.empty()) return "null";
  std::sort(all.begin(), all.end());
  auto at = [&](double share) { return all[static_cast<std::size_t>(share * static_cast<double>(all.size() - 1))]; };
  return fmt::format(R"({{"median": {:.4g}, "p90": {:.4g}, "p99": {:.4g}, "worst": {:.4g}}})",
                     static_cast<double>(at(.5)), static_cast<double>(at(.9)), static_cast<double>(at(.99)),
                     static_cast<double>(all.back()));
}

double OwnMegabytes() {
  std::ifstream file("/proc/self/statm");
  double size = 0, resident = 0, shared = 0;
  file >> size >> resident >> shared;
  return (resident - shared) * static_cast<double>(sysconf(_SC_PAGESIZE)) / (1 << 20);
}
}  // namespace

void Statistics::Measure(Series& series, const std::function<void()>& work) {
  if (_start == 0) Begin();
  std::uint64_t allocations = AllocationCount();
  double start = Clock(CLOCK_THREAD_CPUTIME_ID);
  work();
  series.milliseconds.push_back(static_cast<float>(Clock(CLOCK_THREAD_CPUTIME_ID) - start));
  series.allocations.push_back(static_cast<std::uint32_t>(AllocationCount() - allocations));
}

void Statistics::EndFrame(std::size_t quads) { _quads.push_back(static_cast<std::uint32_t>(quads)); }

void Statistics::Begin() {
  _rules = {}, _drawing = {};
  _quads.clear();
  _start = Clock(CLOCK_MONOTONIC);
}

std::string Statistics::Write(const std::string& path) const {
  std::ofstream file(path);
  double seconds = (Clock(CLOCK_MONOTONIC) - _start) / 1e3;
  file << fmt::format(
      R"({{
  "frames": {},
  "rules_ms": {},
  "drawing_ms": {},
  "rules_allocations": {},
  "drawing_allocations": {},
  "quads": {},
  "own_memory_mb": {:.1f},
  "game_seconds_per_second": {:.1f}
}}
)",
      _rules.milliseconds.size(), Spread(_rules.milliseconds), Spread(_drawing.milliseconds),
      Spread(_rules.allocations), Spread(_drawing.allocations), Spread(_quads), OwnMegabytes(),
      static_cast<double>(_rules.milliseconds.size()) / 60 / std::max(1e-3, seconds));
  return file ? std::string{} : fmt::format("cannot write {}", path);
}
