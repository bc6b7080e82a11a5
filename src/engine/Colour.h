#pragma once
#include <cstdint>
#include <string_view>

// A colour with its opacity, not premultiplied.
struct Colour {
  std::uint8_t r = 255, g = 255, b = 255, a = 255;

  constexpr Colour() = default;
  constexpr Colour(int red, int green, int blue, int alpha = 255)
      : r(static_cast<std::uint8_t>(red)),
        g(static_cast<std::uint8_t>(green)),
        b(static_cast<std::uint8_t>(blue)),
        a(static_cast<std::uint8_t>(alpha)) {}
  // From 0xRRGGBB.
  static constexpr Colour Hex(std::uint32_t rgb, int alpha = 255) {
    return {static_cast<int>(rgb >> 16 & 255), static_cast<int>(rgb >> 8 & 255), static_cast<int>(rgb & 255), alpha};
  }
  constexpr Colour WithAlpha(float alpha) const { return {r, g, b, static_cast<int>(alpha * 255 + .5f)}; }
  bool operator==(const Colour&) const = default;
};

// "#RRGGBB", "#RRGGBBAA" or a name of the palette such as "ink" or "green.1" (0 light, 1 face, 2 edge).
bool ParseColour(std::string_view text, Colour& colour);
// One name of the palette; templates and texts know it from then on. The game registers its own.
void NameColour(std::string_view name, Colour colour);
// Names the colours of a list, one or one tone a line: "ink #2B2140 a note" is ink, "green #B4EC5C #67C52F #3B8518" is
// green.0 to green.2. Answers the number of the first line that makes no sense, 0 if all do.
int NameColours(std::string_view list);
