#include "app/Statistics.h"

#include <time.h>
#include <unistd.h>

#include <fstream>
#include <numeric>

#include "engine/Allocations.h"
#include "engine/Caches.h"
#include "engine/Engine.h"

namespace {
constexpr double TEXTURE_MEGABYTES =  // pictures in four bytes a texel, letters in one
    (4. * PICTURE_PAGE.x * PICTURE_PAGE.y * PictureMemory::LAYERS + 1. * PAGE_SIZE * PAGE_SIZE) / (1 << 20);

// Time that this thread, or the whole program, had a processor: what others do on the machine does not count.
double ProcessorMilliseconds(clockid_t whose = CLOCK_THREAD_CPUTIME_ID) {
  timespec time{};
  clock_gettime(whose, &time);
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

// By itself, so that callgrind can count the lines of memory that such a frame has to fetch:
//   valgrind --tool=callgrind --cache-sim=yes --LL=4194304,16,64 --toggle-collect='ColdFrame()' hearthwall --offscreen
//   ...
[[gnu::noinline]] PageSet ColdFrame() {
  Engine::Frame();
  return Engine::BuildDrawList().Pictures();
}

void Statistics::MeasureFrame() {
  if (++_played % 16 == 0) {
    EmptyCaches();
    const double start = ProcessorMilliseconds();
    const PageSet pages = ColdFrame();
    _cold.push_back(static_cast<float>(ProcessorMilliseconds() - start));
    return memory.Show(pages);
  }
  const auto measure = [](Series& series, auto work) {
    const std::uint64_t allocations = AllocationCount();
    const double start = ProcessorMilliseconds();
    work();
    series.milliseconds.push_back(static_cast<float>(ProcessorMilliseconds() - start));
    series.allocations.push_back(static_cast<std::uint32_t>(AllocationCount() - allocations));
  };
  measure(_rules, Engine::Frame);
  std::size_t quads = 0;
  int version = 0;
  PageSet pages = 0;
  measure(_drawing, [&] {
    const DrawList& list = Engine::BuildDrawList();
    quads = list.Quads().size();
    version = list.Version();
    pages = list.Pictures();
  });
  memory.Show(pages);
  _moved += std::exchange(_version, version) != version;
  _quads.push_back(static_cast<std::uint32_t>(quads));
  if (firstFrame == 0) firstFrame = ProcessorMilliseconds(CLOCK_PROCESS_CPUTIME_ID) / 1e3;
}

double Statistics::Megabytes() const {
  std::size_t bytes = _cold.capacity() * sizeof _cold[0] + _quads.capacity() * sizeof _quads[0];
  for (const Series* series : {&_rules, &_drawing})
    bytes += series->milliseconds.capacity() * sizeof(float) + series->allocations.capacity() * sizeof(std::uint32_t);
  return static_cast<double>(bytes) / (1 << 20) + (_cold.empty() ? 0 : OTHERS_MEGABYTES);
}

std::string Statistics::Write(const std::string& path) const {
  const double own = OwnMegabytes() - Megabytes();  // before there are copies to sort
  std::vector<float> whole(_quads.size());
  for (std::size_t i = 0; i < whole.size(); ++i) whole[i] = _rules.milliseconds[i] + _drawing.milliseconds[i];
  const double frames = static_cast<double>(_quads.size());
  const double spent = std::accumulate(_rules.milliseconds.begin(), _rules.milliseconds.end(), 0.) / 1e3;
  std::ofstream file(path);
  file << fmt::format(
      R"({{
  "frames": {},
  "moved_frames": {},
  "frame_ms": {},
  "cold_frame_ms": {},
  "rules_ms": {},
  "drawing_ms": {},
  "rules_allocations": {},
  "drawing_allocations": {},
  "quads": {},
  "own_memory_mb": {:.1f},
  "texture_mb": {:.1f},
  "late_pages": {},
  "times_real_time": {:.1f},
  "first_frame_s": {:.3f},
  "processor_s": {:.3f}
}}
)",
      frames, _moved, Spread(whole), Spread(_cold), Spread(_rules.milliseconds), Spread(_drawing.milliseconds),
      Spread(_rules.allocations), Spread(_drawing.allocations), Spread(_quads), own, TEXTURE_MEGABYTES,
      memory.Late() - _lateBefore, frames / 60 / std::max(1e-6, spent), firstFrame,
      ProcessorMilliseconds(CLOCK_PROCESS_CPUTIME_ID) / 1e3);
  return file ? std::string{} : fmt::format("cannot write {}", path);
}
