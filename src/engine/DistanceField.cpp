#include "engine/DistanceField.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr float FAR = 1e20f;
}

std::span<const float> DistanceField::Measure(const Image& letter, int border) {
  int width = letter.width + 2 * border, height = letter.height + 2 * border;
  std::size_t size = static_cast<std::size_t>(width) * height;
  _outside.assign(size, FAR);
  _inside.assign(size, 0);
  for (int y = 0; y < letter.height; ++y)
    for (int x = 0; x < letter.width; ++x) {
      std::size_t at = static_cast<std::size_t>(y + border) * width + x + border;
      // The edge runs through a pixel that is partly covered: how far from its middle, the coverage tells.
      float toEdge = .5f - letter.pixels[y * letter.pitch + x] / 255.f;
      if (toEdge == .5f) continue;
      _outside[at] = toEdge > 0 ? toEdge * toEdge : 0;
      _inside[at] = toEdge == -.5f ? FAR : toEdge < 0 ? toEdge * toEdge : 0;
    }
  Spread(_outside, width, height);
  Spread(_inside, width, height);
  for (std::size_t i = 0; i < size; ++i) _outside[i] = std::sqrt(_outside[i]) - std::sqrt(_inside[i]);
  return _outside;
}

void DistanceField::Spread(std::vector<float>& squares, int width, int height) {
  std::size_t longest = static_cast<std::size_t>(std::max(width, height));
  _line.resize(longest);
  _lowest.resize(longest);
  _bounds.resize(longest + 1);
  for (int x = 0; x < width; ++x) SpreadLine(&squares[x], height, width);
  for (int y = 0; y < height; ++y) SpreadLine(&squares[static_cast<std::size_t>(y) * width], width, 1);
}

// Every pixel i is the foot of a parabola (x - i)^2 + line[i]; the squared distance at x is the lowest of them there.
// _lowest holds the feet of those that are lowest somewhere, _bounds where each of them begins.
void DistanceField::SpreadLine(float* line, int count, int step) {
  for (int i = 0; i < count; ++i) _line[i] = line[i * step];
  int last = 0;
  _lowest[0] = 0;
  _bounds[0] = -FAR;
  for (int i = 1; i < count; ++i) {
    float meet;
    do {
      int other = _lowest[last];
      meet = (_line[i] + i * i - _line[other] - other * other) / (2.f * (i - other));
    } while (meet <= _bounds[last] && --last >= 0);
    _lowest[++last] = i;
    _bounds[last] = meet;
  }
  _bounds[last + 1] = FAR;
  for (int x = 0, at = 0; x < count; ++x) {
    while (_bounds[at + 1] < x) ++at;
    int away = x - _lowest[at];
    line[x * step] = away * away + _line[_lowest[at]];
  }
}
