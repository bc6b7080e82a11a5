#pragma once
#include <string>
#include <vector>

// What frames cost: processor time of the rules and of the draw list, allocations, quads. Written as JSON.
class Statistics {
 public:
  void Begin() { *this = {}; }
  void MeasureFrame();                               // plays it
  std::string Write(const std::string& path) const;  // empty on success

 private:
  struct Series {
    std::vector<float> milliseconds;
    std::vector<std::uint32_t> allocations;
  };
  Series _rules, _drawing;
  static inline double firstFrame = 0;  // seconds of all processors from the start of the program to its end
  std::vector<std::uint32_t> _quads;
};
