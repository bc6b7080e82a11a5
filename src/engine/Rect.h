#pragma once
#include <algorithm>
#include <glm/vec2.hpp>

// An upright rectangle. A new one is empty and takes the size of whatever is added first.
struct Rect {
  glm::vec2 min{9999, 9999}, max{-9999, -9999};

  static Rect Around(glm::vec2 centre, glm::vec2 size) { return {centre - size * 0.5f, centre + size * 0.5f}; }

  bool Empty() const { return min.x > max.x || min.y > max.y; }
  glm::vec2 Centre() const { return (min + max) * 0.5f; }
  glm::vec2 Size() const { return max - min; }
  void Add(const Rect& other) {
    min = {std::min(min.x, other.min.x), std::min(min.y, other.min.y)};
    max = {std::max(max.x, other.max.x), std::max(max.y, other.max.y)};
  }
  bool Contains(glm::vec2 p) const { return min.x <= p.x && p.x <= max.x && min.y <= p.y && p.y <= max.y; }
  // The nearest point inside.
  glm::vec2 Clamp(glm::vec2 p) const {
    return {std::max(min.x, std::min(max.x, p.x)), std::max(min.y, std::min(max.y, p.y))};
  }
  bool operator==(const Rect&) const = default;
};
