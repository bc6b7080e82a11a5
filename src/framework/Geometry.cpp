#include "framework/Geometry.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "engine/Random.h"

glm::vec2 Util::BezierPoint(float t, glm::vec2 p0, glm::vec2 p1, glm::vec2 p2) {
  return (1 - t) * ((1 - t) * p0 + t * p1) + t * ((1 - t) * p1 + t * p2);
}

float Util::BezierLength(glm::vec2 p0, glm::vec2 p1, glm::vec2 p2, int pieces) {
  float length = 0;
  if (pieces < 2) return length;
  glm::vec2 last = p0;
  for (int i = 1; i <= pieces; ++i) {
    const glm::vec2 next = BezierPoint(static_cast<float>(i) / static_cast<float>(pieces), p0, p1, p2);
    length += glm::distance(last, next);
    last = next;
  }
  return length;
}

std::optional<glm::vec2> Util::GetIntersectionWithRectOptimized(glm::vec2 origin, glm::vec2 direction,
                                                                const Rect& rect) {
  float enter = -INFINITY, exit = INFINITY;
  for (int axis = 0; axis < 2; ++axis) {
    if (direction[axis] == 0) {  // beside the rectangle for ever, or never
      if (origin[axis] < rect.min[axis] || origin[axis] > rect.max[axis]) return {};
      continue;
    }
    const float a = (rect.min[axis] - origin[axis]) / direction[axis],
                b = (rect.max[axis] - origin[axis]) / direction[axis];
    enter = std::max(enter, std::min(a, b));
    exit = std::min(exit, std::max(a, b));
  }
  if (exit < 0 || exit < enter || std::isinf(exit)) return {};
  return origin + (enter > 0 ? enter : exit) * direction;
}

glm::vec2 Util::ManualNormalize(glm::vec2 v, float threshold) {
  for (int axis = 0; axis < 2; ++axis)
    if (const float size = std::abs(v[axis]); size < 1) v[axis] = 1 - size > threshold ? 0.f : v[axis] > 0 ? 1.f : -1.f;
  return v;
}

glm::vec2 Util::ManualNormalize2(glm::vec2 v, float threshold) {
  for (int axis = 0; axis < 2; ++axis) v[axis] = std::abs(v[axis]) <= threshold ? 0.f : v[axis] > 0 ? 1.f : -1.f;
  return v;
}

std::vector<glm::vec2> Util::GenerateRandomPath(glm::vec2 from, glm::vec2 to) {
  const float reach = 0.3f * glm::distance(from, to);
  Random& random = Random::Looks();
  const float x = random.Float(-reach, reach), y = random.Float(-reach, reach);
  return {(from + to) * 0.5f + glm::vec2{x, y}, to};
}
