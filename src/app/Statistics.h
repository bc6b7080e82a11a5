#pragma once
#include <functional>
#include <string>
#include <vector>

// What frames cost: processor time of the rules and of the draw list, draw calls, allocations. Written as JSON.
class Statistics {
 public:
  void Rules(const std::function<void()>& work) { Measure(_rules, work); }
  void Drawing(const std::function<void()>& work) { Measure(_drawing, work); }
  void EndFrame(std::size_t quads);

  // Figures of what a script measured by name start anew there.
  void Begin();
  std::string Write(const std::string& path) const;  // empty on success

 private:
  struct Series {
    std::vector<float> milliseconds;
    std::vector<std::uint32_t> allocations;
  };
  void Measure(Series& series, const std::function<void()>& work);
  Series _rules, _drawing;
  std::vector<std::uint32_t> _quads;
  double _start = 0;
};
