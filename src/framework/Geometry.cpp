/*
 * Computes points and lengths of curves, and where rays and lines cross a rectangle. The curves
 * are built by blending: the cubic one mixes two quadratic ones, and the lengths add up straight
 * pieces between sampled points. The crossing tests share Cross, which works in multiples of the
 * direction, so only callers that pass a direction of length 1 may read its results as distances.
 */
#include "framework/Geometry.h"

#include <cmath>
#include <glm/geometric.hpp>

#include "engine/Random.h"

// Blends twice between neighbours; at t = 0.5 the points weigh 1/4, 1/2 and 1/4.
glm::vec2 Util::BezierPoint(float t, glm::vec2 p0, glm::vec2 p1, glm::vec2 p2) {
  return (1 - t) * ((1 - t) * p0 + t * p1) + t * ((1 - t) * p1 + t * p2);
}

glm::vec2 Util::BezierPointCubic(float t, glm::vec2 p0, glm::vec2 p1, glm::vec2 p2, glm::vec2 p3) {
  return (1 - t) * BezierPoint(t, p0, p1, p2) + t * BezierPoint(t, p1, p2, p3);
}

namespace {
template <class F>
float LengthOf(int pieces, F point) {
  // With 4 pieces the curve is sampled at 0, 0.25, 0.5, 0.75 and 1. Chords cut corners, so the sum
  // comes out no longer than the curve, apart from rounding.
  float length = 0;
  for (int i = 0; pieces > 1 && i < pieces; ++i)
    length += glm::distance(point(static_cast<float>(i) / static_cast<float>(pieces)),
                            point(static_cast<float>(i + 1) / static_cast<float>(pieces)));
  return length;
}

// How far along its direction a ray enters the rectangle, and leaves it.
struct Crossing {
  float enter = -INFINITY, exit = INFINITY;
};
// Intersects the spans in which the ray is between the two edges of each axis. From (0, 5) along
// (1, 0), a rectangle from (2, 0) to (6, 10) gives enter 2 and exit 6. A negative enter means that
// the ray begins inside.
std::optional<Crossing> Cross(glm::vec2 origin, glm::vec2 direction, const Rect& rect) {
  Crossing ray;
  auto& [enter, exit] = ray;
  for (int axis = 0; axis < 2; ++axis) {
    if (direction[axis] == 0) {  // beside the rectangle for ever, or never
      if (origin[axis] < rect.min[axis] || origin[axis] > rect.max[axis]) return {};
      continue;
    }
    // With a negative direction the max edge is met first, hence the sorting by min and max below.
    const float a = (rect.min[axis] - origin[axis]) / direction[axis],
                b = (rect.max[axis] - origin[axis]) / direction[axis];
    enter = std::max(enter, std::min(a, b));
    exit = std::min(exit, std::max(a, b));
  }
  // In turn: the rectangle lies behind, the spans do not overlap, or the direction is zero and
  // nothing has bounded the ray.
  if (exit < 0 || exit < enter || std::isinf(exit)) return {};
  return ray;
}
}  // namespace

float Util::BezierLength(glm::vec2 p0, glm::vec2 p1, glm::vec2 p2, int pieces) {
  return LengthOf(pieces, [&](float t) { return BezierPoint(t, p0, p1, p2); });
}
float Util::BezierLength(glm::vec2 p0, glm::vec2 p1, glm::vec2 p2, glm::vec2 p3, int pieces) {
  return LengthOf(pieces, [&](float t) { return BezierPointCubic(t, p0, p1, p2, p3); });
}

bool Util::PointInCircle(glm::vec2 point, glm::vec2 centre, float radius) {
  return glm::distance(point, centre) < radius;
}

std::optional<glm::vec2> Util::GetIntersectionWithRectOptimized(glm::vec2 origin, glm::vec2 direction,
                                                                const Rect& rect) {
  const auto ray = Cross(origin, direction, rect);
  if (!ray) return {};
  return origin + (ray->enter > 0 ? ray->enter : ray->exit) * direction;
}

bool Util::IntersectLineBounds(glm::vec2 start, glm::vec2 end, const Rect& box, std::vector<glm::vec2>& points) {
  const float length = glm::distance(start, end);
  // Without a length there is no direction to divide out; the answer is then given without adding
  // a point.
  if (length <= 0) return box.Contains(start);
  return IntersectRayBounds(start, (end - start) / length, box, points, length);
}
bool Util::IntersectRayBounds(glm::vec2 origin, glm::vec2 dir, const Rect& box, std::vector<glm::vec2>& points,
                              float most) {
  const auto ray = Cross(origin, dir, box);
  if (!ray || ray->enter > most) return false;
  // A ray that begins inside has no entry point to add. If it enters at 2, leaves at 6 and `most`
  // is 4, only the entry is added.
  if (ray->enter >= 0) points.push_back(origin + ray->enter * dir);
  if (ray->exit <= most && ray->exit - ray->enter > .001f) points.push_back(origin + ray->exit * dir);
  return !points.empty();
}

// With a threshold of 0.3, 0.8 becomes 1, 0.5 becomes 0 and 2.5 stays 2.5.
glm::vec2 Util::ManualNormalize(glm::vec2 v, float threshold) {
  for (int axis = 0; axis < 2; ++axis)
    if (const float size = std::abs(v[axis]); size < 1) v[axis] = 1 - size > threshold ? 0.f : v[axis] > 0 ? 1.f : -1.f;
  return v;
}

// With a threshold of 0.3, 0.5 becomes 1, 0.2 becomes 0 and -4 becomes -1.
glm::vec2 Util::ManualNormalize2(glm::vec2 v, float threshold) {
  for (int axis = 0; axis < 2; ++axis) v[axis] = std::abs(v[axis]) <= threshold ? 0.f : v[axis] > 0 ? 1.f : -1.f;
  return v;
}

std::vector<glm::vec2> Util::GenerateRandomPath(glm::vec2 from, glm::vec2 to) {
  const float reach = 0.3f * glm::distance(from, to);
  Random& random = Random::Looks();
  const float x = random.Float(-reach, reach), y = random.Float(-reach, reach);
  // The start is not in the list. Over a distance of 10 the middle point moves by up to 3 on each
  // axis.
  return {(from + to) * 0.5f + glm::vec2{x, y}, to};
}
