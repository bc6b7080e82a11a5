#include "engine/Draw.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <glm/common.hpp>
#include <utility>

namespace {
std::uint64_t Bits(int value, int low, int high, int shift) {
  return static_cast<std::uint64_t>(std::clamp(value, low, high) - low) << shift;
}
std::uint8_t Byte(float part) {
  return part == 0 ? 0 : static_cast<std::uint8_t>(std::clamp(part, 0.f, 1.f) * 255 + .5f);
}
std::int16_t Eighths(float at) { return static_cast<std::int16_t>(std::clamp(std::round(at * 8), -32768.f, 32767.f)); }
}  // namespace

std::uint64_t DrawOrder::Key() const {
  return Bits(pass, 0, 3, 60) | Bits(layer, 0, 15, 56) | Bits(order, -32768, 32767, 40) | Bits(height, 0, 65535, 24) |
         Bits(unit, 0, 65535, 8) | Bits(inner, -128, 127, 0);
}

ClipBox ClipBox::Of(glm::vec2 min, glm::vec2 max) {
  return {Eighths(min.x), Eighths(min.y), Eighths(max.x), Eighths(max.y)};
}

ClipBox ClipBox::Within(const ClipBox& outer) const {
  return {std::max(left, outer.left), std::max(bottom, outer.bottom), std::min(right, outer.right),
          std::min(top, outer.top)};
}

void DrawList::Begin(glm::vec2 screen, int frames) {
  if (_isNew) {
    _screenBefore = _screen, _countBefore = _count;
    _vertices.swap(_verticesBefore);
    _indices.swap(_indicesBefore);
  }
  _screen = screen;
  _frames = frames;
  _count = _runCount = 0;
  _pages = 0;
}

void DrawList::Grow() {
  _vertices.resize(_count * 2);
  _runs.resize(_count);
  _spare.resize(_count);
}

Vertex* DrawList::Add(std::uint64_t key, std::size_t quads) {
  const std::size_t first = _count;
  _count += quads * 4;
  if (_count > _vertices.size()) Grow();
  if (_runCount == 0 || _runs[_runCount - 1].key != key)
    _runs[_runCount++] = {key, static_cast<std::uint32_t>(first / 4), 0};
  _runs[_runCount - 1].count += static_cast<std::uint32_t>(quads);
  return &_vertices[first];
}

// By one byte of the key after the other, the least significant first. Bytes that all keys share are passed over.
void DrawList::Sort() {
  const std::size_t n = _runCount;
  std::array<std::array<std::uint32_t, 256>, 8> counts{};
  for (const Run& run : std::span(_runs).first(n))
    for (int byte = 0; byte < 8; ++byte) ++counts[byte][run.key >> (8 * byte) & 255];
  for (int byte = 0; byte < 8 && n > 1; ++byte) {
    auto& places = counts[byte];
    if (places[_runs[0].key >> (8 * byte) & 255] == n) continue;
    std::uint32_t place = 0;
    for (std::uint32_t& count : places) place += std::exchange(count, place);
    for (const Run& run : std::span(_runs).first(n)) _spare[places[run.key >> (8 * byte) & 255]++] = run;
    _runs.swap(_spare);
  }

  _indices.resize(Quads() * 6);
  std::uint32_t* out = _indices.data();
  for (const Run& run : std::span(_runs).first(n))
    for (std::uint32_t corner = run.first * 4, end = corner + run.count * 4; corner < end; corner += 4)
      for (std::uint32_t step : {0, 1, 2, 0, 2, 3}) *out++ = corner + step;

  // Compared with the last one that was new, or slow things would never move. Where much moves they soon differ.
  const float most = GENTLE * static_cast<float>(_frames) + UNSEEN;
  bool isGentle = _screen == _screenBefore && _count == _countBefore;
  _isNew = !isGentle || _indices != _indicesBefore;
  for (std::size_t i = 0; isGentle && i < _count; ++i) {
    const Vertex &now = _vertices[i], &before = _verticesBefore[i];
    const float way = std::max(std::abs(now.at.x - before.at.x), std::abs(now.at.y - before.at.y));
    constexpr std::size_t REST = offsetof(Vertex, u);
    _isNew = _isNew || way >= UNSEEN || std::memcmp(&now.u, &before.u, sizeof(Vertex) - REST) != 0;
    isGentle = way <= most;
  }
  _gentleFor = isGentle ? _gentleFor + 1 : 0;
  _version += _isNew;
}

Colour DrawContext::Mix(Colour c, bool additive) const {
  if (alpha == 1 && c.a == 255 && !additive) return c;
  float a = c.a / 255.f * alpha;
  return {static_cast<int>(c.r * a + .5f), static_cast<int>(c.g * a + .5f), static_cast<int>(c.b * a + .5f),
          additive ? 0 : static_cast<int>(a * 255 + .5f)};
}

Vertex* DrawContext::Quad(const std::array<Corner, 4>& corners, std::uint8_t page, const Tint& tint,
                          std::uint8_t edge) {
  std::array<glm::vec2, 4> at;
  std::array<Texel, 4> texels;
  for (std::size_t i = 0; i < 4; ++i) {
    at[i] = toScreen * corners[i].at;
    texels[i] = {Sixteenths(corners[i].texel.x), Sixteenths(corners[i].texel.y)};
  }
  return Place(at, texels, page, tint, edge);
}

Vertex* DrawContext::Place(const std::array<glm::vec2, 4>& at, const std::array<Texel, 4>& texels, std::uint8_t page,
                           const Tint& tint, std::uint8_t edge) {
  const auto isOutside = [&] {
    const glm::vec2 min = glm::min(glm::min(at[0], at[1]), glm::min(at[2], at[3])) * 8.f;
    const glm::vec2 max = glm::max(glm::max(at[0], at[1]), glm::max(at[2], at[3])) * 8.f;
    return max.x <= clip.left || min.x >= clip.right || max.y <= clip.bottom || min.y >= clip.top;
  };
  const glm::vec2 first = at[0] * 8.f;  // most lie inside with this corner already
  const bool isInside = first.x > clip.left && first.x < clip.right && first.y > clip.bottom && first.y < clip.top;
  if (!isInside && isOutside()) return nullptr;
  Vertex* out = list.Add(key);
  list.Use(page);
  Vertex vertex{{}, 0, 0, Mix(tint.colour, tint.additive), page, Byte(grey), Byte(tint.flash), edge, clip};
  for (std::size_t i = 0; i < 4; ++i) {
    vertex.at = at[i], vertex.u = texels[i].u, vertex.v = texels[i].v;
    out[i] = vertex;
  }
  return out;
}
