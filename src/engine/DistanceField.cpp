#include "engine/DistanceField.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr float FAR = 1e20f;

// Each pixel takes the least of what lies on both sides of it. That is more steps than it takes with parabolas, but the
// processor does several pixels at once.
void TakeLeast(const std::vector<float>& from, std::vector<float>& to, int step) {
  constexpr int REACH = DistanceField::BORDER;
  const int end = static_cast<int>(from.size()) - REACH * step;
  const float* before = from.data();
  float* after = to.data();
  for (int i = REACH * step; i < end; ++i) {
    float least = before[i];
    for (int away = 1; away <= REACH; ++away)
      least = std::min(least, std::min(before[i - away * step], before[i + away * step]) + float(away * away));
    after[i] = least;
  }
}
}  // namespace

std::span<const float> DistanceField::Measure(const Image& letter) {
  const int width = letter.width + 2 * BORDER, height = letter.height + 2 * BORDER;
  // Nothing lies between two lines, above the first and below the last, so that nobody has to ask where he is.
  const int stride = width + BORDER, first = BORDER * stride + BORDER;
  const std::size_t size = static_cast<std::size_t>(stride) * (height + 2 * BORDER) + BORDER;
  _outside.assign(size, FAR);
  _inside.assign(size, 0);
  for (int y = 0; y < letter.height; ++y)
    for (int x = 0; x < letter.width; ++x) {
      const int at = first + (y + BORDER) * stride + x + BORDER;
      // The edge runs through a pixel that is partly covered: how far from its middle, the coverage tells.
      const float toEdge = .5f - letter.pixels[y * letter.pitch + x] / 255.f;
      if (toEdge == .5f) continue;
      _outside[at] = toEdge > 0 ? toEdge * toEdge : 0;
      _inside[at] = toEdge == -.5f ? FAR : toEdge < 0 ? toEdge * toEdge : 0;
    }
  Spread(_outside, stride);
  Spread(_inside, stride);
  _distances.resize(static_cast<std::size_t>(width) * height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      const int at = first + y * stride + x;
      _distances[y * width + x] = std::sqrt(_outside[at]) - std::sqrt(_inside[at]);
    }
  return _distances;
}

void DistanceField::Spread(std::vector<float>& squares, int stride) {
  _columns = squares;
  TakeLeast(squares, _columns, stride);
  TakeLeast(_columns, squares, 1);
}
