#pragma once
#include <optional>
#include <vector>

#include "engine/Rect.h"

namespace Util {
// A curve that leaves p0 towards p1 and arrives at p2 from there; t goes from 0 to 1.
glm::vec2 BezierPoint(float t, glm::vec2 p0, glm::vec2 p1, glm::vec2 p2);
// One that arrives at p3 from p2.
glm::vec2 BezierPointCubic(float t, glm::vec2 p0, glm::vec2 p1, glm::vec2 p2, glm::vec2 p3);
// Their length, measured along so many straight pieces; 0 for fewer than two.
float BezierLength(glm::vec2 p0, glm::vec2 p1, glm::vec2 p2, int pieces);
float BezierLength(glm::vec2 p0, glm::vec2 p1, glm::vec2 p2, glm::vec2 p3, int pieces);

bool PointInCircle(glm::vec2 point, glm::vec2 centre, float radius);  // the line itself is outside
// Adds the points where a line enters and leaves the box, one if both are the same. Whether there is any.
bool IntersectLineBounds(glm::vec2 start, glm::vec2 end, const Rect& box, std::vector<glm::vec2>& points);
// The same for a ray that reaches so far; `dir` has the length 1.
bool IntersectRayBounds(glm::vec2 origin, glm::vec2 dir, const Rect& box, std::vector<glm::vec2>& points, float most);

// Where a ray enters the rectangle, or leaves it if it begins inside.
std::optional<glm::vec2> GetIntersectionWithRectOptimized(glm::vec2 origin, glm::vec2 direction, const Rect& rect);

// x and y each become -1, 0 or 1. The first keeps what is 1 or more and asks the rest to come within the threshold of
// 1, the second asks it to be larger than the threshold.
glm::vec2 ManualNormalize(glm::vec2 v, float threshold);
glm::vec2 ManualNormalize2(glm::vec2 v, float threshold);

// A different curve each time, for Tween::Path of something that flies from one place to another.
std::vector<glm::vec2> GenerateRandomPath(glm::vec2 from, glm::vec2 to);
}  // namespace Util
