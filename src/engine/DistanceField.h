#pragma once
#include <cstdint>
#include <span>
#include <vector>

// Turns the smooth picture of a letter into distances from its edge, in pixels: below 0 inside, above 0 outside. What
// it needs is kept from call to call.
class DistanceField {
 public:
  static constexpr int BORDER = 8;  // pixels around the letter. Larger distances are unknown

  struct Image {
    const std::uint8_t* pixels;  // coverage, 0 to 255
    int width, height, pitch;
  };
  // The letter with its border; valid until the next call.
  std::span<const float> Measure(const Image& letter);

 private:
  void Spread(std::vector<float>& squares, int stride);

  std::vector<float> _outside, _inside, _columns;  // squared distances
  std::vector<float> _distances;
};
