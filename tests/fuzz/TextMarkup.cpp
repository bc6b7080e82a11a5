// Texts with markup: whatever stands in them, every line fits, since no typeface is loaded and all letters are alike.
#include <cmath>

#include "engine/TextLayout.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  if (size < 1) return 0;
  std::string_view text(reinterpret_cast<const char*>(data) + 1, size - 1);
  TextStyle style{.size = 20, .outline = {1, 2, 3}, .sentences = (data[0] & 1) != 0};
  TextLayout layout;
  layout.Set({.text = text, .style = &style, .room = {static_cast<float>(data[0]), 50}});
  if (!std::isfinite(layout.Size().x) || !std::isfinite(layout.Size().y) || layout.Lines() < 1) __builtin_trap();
  DrawList list;
  DrawContext context{list, {}, 0, {}};
  layout.Draw(context, {0, 0}, {});
  layout.LinkAt({10, 10});
  return 0;
}
