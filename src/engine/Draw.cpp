#include "engine/Draw.h"

#include <algorithm>
#include <bit>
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
std::uint16_t Sixteenths(float at) { return static_cast<std::uint16_t>(at * 16 + .5f); }
std::int16_t Eighths(float at) { return static_cast<std::int16_t>(std::clamp(std::round(at * 8), -32768.f, 32767.f)); }

// Word by word: in a page std::memcmp goes from byte to byte.
bool IsSame(const Quad& a, const Quad& b) {
  using Words = std::array<std::uint32_t, sizeof(Quad) / sizeof(std::uint32_t)>;
  const auto one = std::bit_cast<Words>(a), other = std::bit_cast<Words>(b);
  std::uint32_t differing = 0;
  for (std::size_t i = 0; i < one.size(); ++i) differing |= one[i] ^ other[i];
  return differing == 0;
}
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
  _screen = screen;
  _frames = frames;
  _count = _runCount = 0;
  _lowest = _pages = 0;
}

PageRows DrawList::Rows() const {
  PageRows rows{};
  for (const Quad& quad : Quads())
    if (quad.page < MOST_PICTURE_PAGES)
      for (const Quad::Texel& texel : quad.texels)
        rows[quad.page] = std::max(rows[quad.page], static_cast<std::uint16_t>(texel.v / 16 + 2));
  return rows;
}

void DrawList::Grow() {
  _room = _count * 2 + 64;
  _added.resize(_room);
  _runs.resize(_room);
  _spare.resize(_room);
}

// By one byte of the key after the other, the least significant first. Bytes that all keys share are passed over.
std::span<const DrawList::Run> DrawList::SortRuns() {
  const std::size_t n = _runCount;
  std::uint64_t differing = 0;
  for (std::size_t i = 0; i < n; ++i) {
    _runs[i].end = i + 1 < n ? _runs[i + 1].first : _count;
    differing |= _runs[i].key ^ _runs[0].key;
  }
  for (int shift = 0; shift < 64; shift += 8) {
    if ((differing >> shift & 255) == 0) continue;
    std::array<std::uint32_t, 256> places{};
    for (const Run& run : std::span(_runs).first(n)) ++places[run.key >> shift & 255];
    std::uint32_t place = 0;
    for (std::uint32_t& count : places) place += std::exchange(count, place);
    for (const Run& run : std::span(_runs).first(n)) _spare[places[run.key >> shift & 255]++] = run;
    _runs.swap(_spare);
  }
  return std::span(_runs).first(n);
}

std::span<const DrawList::Run> DrawList::LeaveOutHidden(std::span<const Run> runs) {
  if (runs.empty() || runs.front().key >= _lowest) return runs;
  runs = runs.subspan(static_cast<std::size_t>(std::ranges::lower_bound(runs, _lowest, {}, &Run::key) - runs.begin()));
  _count = 0, _pages = 0;
  for (const Run& run : runs) {
    _count += run.end - run.first;
    for (std::uint32_t i = run.first; i < run.end; ++i) Use(_added[i].page);
  }
  return runs;
}

void DrawList::Sort() {
  const std::span<const Run> runs = LeaveOutHidden(SortRuns());
  // Compared with the last ones that were new, or slow things would never move. Where much moves they soon differ.
  const float most = GENTLE * static_cast<float>(_frames) + UNSEEN;
  bool isGentle = _screen == _screenBefore && _count == _shown, isNew = !isGentle;
  const Quad* before = _quads.data();
  for (const Run& run : runs) {
    if (!isGentle) break;
    for (const Quad& now : std::span(&_added[run.first], run.end - run.first)) {
      const Quad& then = *before++;
      if (IsSame(now, then)) continue;  // as most are
      float way = 0;
      for (std::size_t i = 0; i < now.at.size(); ++i) {
        const glm::vec2 moved = glm::abs(now.at[i] - then.at[i]);
        way = std::max({way, moved.x, moved.y});
      }
      isNew = isNew || way >= UNSEEN || std::memcmp(&now.texels, &then.texels, sizeof(Quad) - sizeof now.at) != 0;
      isGentle = isGentle && way <= most;
    }
  }
  _gentleFor = isGentle ? _gentleFor + 1 : 0;
  if (!isNew) return;
  ++_version;
  _screenBefore = _screen;
  _shown = _count;
  if (_shown > _quads.size() || _shown < _quads.size() / 2) _quads.resize(_shown + _shown / 4);
  Quad* out = _quads.data();
  for (const Run& run : runs)
    for (std::uint32_t i = run.first; i < run.end; ++i) *out++ = _added[i];
}

Colour DrawContext::Mix(Colour c, bool additive) const {
  float a = c.a / 255.f * alpha;
  return {static_cast<int>(c.r * a + .5f), static_cast<int>(c.g * a + .5f), static_cast<int>(c.b * a + .5f),
          additive ? 0 : static_cast<int>(a * 255 + .5f)};
}

bool DrawContext::Add(Quad& quad, std::uint8_t page, const Tint& tint, std::uint8_t edge) {
  const auto& at = quad.at;
  const auto isOutside = [&] {
    const glm::vec2 min = glm::min(glm::min(at[0], at[1]), glm::min(at[2], at[3])) * 8.f;
    const glm::vec2 max = glm::max(glm::max(at[0], at[1]), glm::max(at[2], at[3])) * 8.f;
    return max.x <= clip.left || min.x >= clip.right || max.y <= clip.bottom || min.y >= clip.top;
  };
  const glm::vec2 first = at[0] * 8.f;  // most lie inside with this corner already; all four sides are compared at once
  const bool isInside = (first.x > clip.left) & (first.x < clip.right) & (first.y > clip.bottom) & (first.y < clip.top);
  if (!isInside && isOutside()) return false;
  const bool isPlain = alpha == 1 && tint.colour.a == 255 && !tint.additive;  // as most are
  quad.colours.fill(isPlain ? tint.colour : Mix(tint.colour, tint.additive));
  quad.page = page, quad.grey = Byte(grey), quad.flash = Byte(tint.flash), quad.edge = edge;
  quad.clip = clip;
  list.Use(page);
  list.Add(key);
  return true;
}

void DrawContext::Box(glm::vec2 min, glm::vec2 max, const PageArea& area, const Tint& tint, std::uint8_t edge) {
  const glm::vec2 corner = toScreen * min, right = glm::vec2(toScreen.a, toScreen.b) * (max.x - min.x),
                  up = glm::vec2(toScreen.c, toScreen.d) * (max.y - min.y);
  const std::uint16_t u0 = Sixteenths(area.left), u1 = Sixteenths(area.right), v0 = Sixteenths(area.bottom),
                      v1 = Sixteenths(area.top);
  Quad& quad = list.Next();
  quad.at = {corner, corner + right, corner + right + up, corner + up};
  quad.texels = {Quad::Texel{u0, v0}, {u1, v0}, {u1, v1}, {u0, v1}};
  Add(quad, area.page, tint, edge);
}

void DrawContext::Cover(glm::vec2 min, glm::vec2 max, const Tint& tint) const {
  if (alpha < 1 || tint.colour.a < 255 || tint.additive || toScreen.b != 0 || toScreen.c != 0) return;
  const ClipBox seen = ClipBox::Of(toScreen * min, toScreen * max).Within(clip);
  if (seen == ClipBox::Of({0, 0}, list.Screen())) list.HideBelow(key);
}

Quad* DrawContext::Shape(const std::array<Corner, 4>& corners, std::uint8_t page, const Tint& tint, std::uint8_t edge) {
  Quad& quad = list.Next();
  for (std::size_t i = 0; i < 4; ++i) {
    quad.at[i] = toScreen * corners[i].at;
    quad.texels[i] = {Sixteenths(corners[i].texel.x), Sixteenths(corners[i].texel.y)};
  }
  return Add(quad, page, tint, edge) ? &list.Last() : nullptr;
}
