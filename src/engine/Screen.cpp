#include "engine/Screen.h"

#include <algorithm>

namespace {
struct Window {
  glm::vec2 size = Screen::SMALLEST;
  glm::vec2 corner{0, 0};  // upper left, of the picture
  float scale = 1;
  glm::vec2 screen = Screen::SMALLEST;
  Edges unsafe;
} window;
}  // namespace

glm::vec2 Screen::Window() { return window.size; }
glm::vec2 Screen::Size() { return window.screen; }
Edges Screen::Unsafe() { return window.unsafe; }
float Screen::PixelsPerUnit() { return window.scale; }

void Screen::SetWindow(glm::vec2 size, Edges unsafe) {
  if (size.x <= 0 || size.y <= 0) return;  // minimised
  window.size = size;
  window.scale = std::min(size.x / SMALLEST.x, size.y / SMALLEST.y);
  window.screen = {SMALLEST.x, std::max(SMALLEST.y, size.y / window.scale)};
  window.corner = (size - window.screen * window.scale) * .5f;
  auto units = [](float pixels, float bar) { return std::max(0.f, pixels - bar) / window.scale; };
  window.unsafe = {units(unsafe.left, window.corner.x), units(unsafe.top, window.corner.y),
                   units(unsafe.right, window.corner.x), units(unsafe.bottom, window.corner.y)};
}

glm::vec2 Screen::FromWindow(glm::vec2 pixel) {
  glm::vec2 at = (pixel - window.corner) / window.scale;
  return {at.x, window.screen.y - at.y};
}
glm::vec2 Screen::ToWindow(glm::vec2 at) {
  return window.corner + glm::vec2{at.x, window.screen.y - at.y} * window.scale;
}
