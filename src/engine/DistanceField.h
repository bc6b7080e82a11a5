#pragma once
#include <cstdint>
#include <span>
#include <vector>

// Turns the smooth picture of a letter into distances from its edge, in pixels: below 0 inside, above 0 outside. What
// it needs is kept from call to call.
class DistanceField {
 public:
  struct Image {
    const std::uint8_t* pixels;  // coverage, 0 to 255
    int width, height, pitch;
  };
  // The letter with `border` pixels around it; valid until the next call.
  std::span<const float> Measure(const Image& letter, int border);

 private:
  void Spread(std::vector<float>& squares, int width, int height);
  void SpreadLine(float* line, int count, int step);

  std::vector<float> _outside, _inside;  // squared distances
  std::vector<float> _line, _bounds;
  std::vector<int> _lowest;
};
