#include "engine/Draw.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <utility>

namespace {
std::uint64_t Bits(int value, int low, int high, int shift) {
  return static_cast<std::uint64_t>(std::clamp(value, low, high) - low) << shift;
}
std::uint8_t Byte(float part) { return static_cast<std::uint8_t>(std::clamp(part, 0.f, 1.f) * 255 + .5f); }
std::uint16_t Texel(float at) { return static_cast<std::uint16_t>(at * 16 + .5f); }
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

void DrawList::Begin(glm::vec2 screen) {
  _screen = screen;
  _vertices.clear();
  _indices.clear();
  _runs.clear();
}

Vertex* DrawList::Add(std::uint64_t key, std::size_t quads) {
  std::size_t first = _vertices.size();
  if (_runs.empty() || _runs.back().key != key) _runs.push_back({key, static_cast<std::uint32_t>(first / 4), 0});
  _runs.back().count += static_cast<std::uint32_t>(quads);
  _vertices.resize(first + quads * 4);
  return &_vertices[first];
}

// By one byte of the key after the other, the least significant first. Bytes that all keys share are passed over.
void DrawList::Sort() {
  std::size_t n = _runs.size();
  std::array<std::array<std::uint32_t, 256>, 8> counts{};
  for (const Run& run : _runs)
    for (int byte = 0; byte < 8; ++byte) ++counts[byte][run.key >> (8 * byte) & 255];
  for (int byte = 0; byte < 8 && n > 1; ++byte) {
    auto& places = counts[byte];
    if (places[_runs[0].key >> (8 * byte) & 255] == n) continue;
    std::uint32_t place = 0;
    for (std::uint32_t& count : places) place += std::exchange(count, place);
    _spare.resize(n);
    for (const Run& run : _runs) _spare[places[run.key >> (8 * byte) & 255]++] = run;
    _runs.swap(_spare);
  }

  _indices.resize(Quads() * 6);
  std::uint32_t* out = _indices.data();
  for (const Run& run : _runs)
    for (std::uint32_t corner = run.first * 4, end = corner + run.count * 4; corner < end; corner += 4)
      for (std::uint32_t step : {0, 1, 2, 0, 2, 3}) *out++ = corner + step;
}

Colour DrawContext::Mix(Colour c, bool additive) const {
  float a = c.a / 255.f * alpha;
  return {static_cast<int>(c.r * a + .5f), static_cast<int>(c.g * a + .5f), static_cast<int>(c.b * a + .5f),
          additive ? 0 : static_cast<int>(a * 255 + .5f)};
}

Vertex* DrawContext::Quad(const std::array<Corner, 4>& corners, std::uint8_t page, const Tint& tint,
                          std::uint8_t edge) {
  Vertex* out = Place(toScreen * corners[0].at, toScreen * corners[1].at, toScreen * corners[2].at,
                      toScreen * corners[3].at, page, tint, edge);
  for (int i = 0; out && i < 4; ++i) {
    out[i].u = Texel(corners[i].texel.x);
    out[i].v = Texel(corners[i].texel.y);
  }
  return out;
}

void DrawContext::Box(glm::vec2 min, glm::vec2 max, const PageArea& area, const Tint& tint, std::uint8_t edge) {
  glm::vec2 corner = toScreen * min, right = toScreen.Turn({max.x - min.x, 0}), up = toScreen.Turn({0, max.y - min.y});
  Vertex* out = Place(corner, corner + right, corner + right + up, corner + up, area.page, tint, edge);
  if (!out) return;
  out[0].u = out[3].u = Texel(area.left);
  out[1].u = out[2].u = Texel(area.right);
  out[0].v = out[1].v = Texel(area.bottom);
  out[2].v = out[3].v = Texel(area.top);
}

Vertex* DrawContext::Place(glm::vec2 a, glm::vec2 b, glm::vec2 c, glm::vec2 d, std::uint8_t page, const Tint& tint,
                           std::uint8_t edge) {
  glm::vec2 min = glm::min(glm::min(a, b), glm::min(c, d)) * 8.f, max = glm::max(glm::max(a, b), glm::max(c, d)) * 8.f;
  if (max.x <= clip.left || min.x >= clip.right || max.y <= clip.bottom || min.y >= clip.top) return nullptr;
  Vertex* out = list.Add(key);
  Vertex vertex{a, 0, 0, Mix(tint.colour, tint.additive), page, Byte(grey), Byte(tint.flash), edge, clip};
  out[0] = vertex;
  vertex.at = b, out[1] = vertex;
  vertex.at = c, out[2] = vertex;
  vertex.at = d, out[3] = vertex;
  return out;
}
