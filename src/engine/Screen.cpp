#include "engine/Screen.h"

#include <algorithm>

namespace {
struct Window {
  glm::vec2 size = Screen::SMALLEST;
  glm::vec2 corner{0, 0};  // upper left, of the picture
  float scale = 1;
  glm::vec2 screen = Screen::SMALLEST;
  Edges unsafe;  // in pixels
} window;
}  // namespace

glm::vec2 Screen::Window() { return window.size; }
glm::vec2 Screen::Size() { return window.screen; }
float Screen::PixelsPerUnit() { return window.scale; }

void Screen::SetWindow(glm::vec2 size) {
  if (size.x <= 0 || size.y <= 0) return;  // minimised
  window.size = size;
  window.scale = std::min(size.x / SMALLEST.x, size.y / SMALLEST.y);
  window.screen = {SMALLEST.x, std::max(SMALLEST.y, size.y / window.scale)};
  window.corner = (size - window.screen * window.scale) * .5f;
}
void Screen::SetUnsafe(Edges unsafe) { window.unsafe = unsafe; }

Edges Screen::Unsafe() {
  auto units = [](float pixels, float margin) { return std::max(0.f, pixels - margin) / window.scale; };
  const Edges& e = window.unsafe;
  return {units(e.left, window.corner.x), units(e.top, window.corner.y), units(e.right, window.corner.x),
          units(e.bottom, window.corner.y)};
}

glm::vec2 Screen::FromWindow(glm::vec2 pixel) {
  glm::vec2 at = (pixel - window.corner) / window.scale;
  return {at.x, window.screen.y - at.y};
}
glm::vec2 Screen::ToWindow(glm::vec2 at) {
  return window.corner + glm::vec2{at.x, window.screen.y - at.y} * window.scale;
}
