#pragma once
#include <string>
#include <vector>

#include "engine/PictureMemory.h"

// What frames cost: processor time of the rules and of the draw list, allocations, quads. Written as JSON.
//
// Frames that follow one another at once find all they need in the caches. A player sees sixty a second, and in between
// the processor sleeps or works for others: every sixteenth frame begins with empty caches and is counted apart.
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
  double Megabytes() const;  // that the measuring itself takes
  Series _rules, _drawing;
  std::vector<float> _cold;            // milliseconds of whole frames
  static inline PictureMemory memory;  // as a phone would have it
  int _lateBefore = memory.Late();
  unsigned _played = 0;
  unsigned _moved = 0;  // frames that look other than the one before; the rest is not drawn again
  int _version = 0;
  static inline double firstFrame = 0;  // seconds of all processors from the start of the program to its end
  std::vector<std::uint32_t> _quads;
};
