#pragma once
#include <algorithm>
#include <cmath>
#include <glm/vec2.hpp>

// terms[0] + terms[1] x + terms[2] x^2 and so on.
template <std::size_t N>
constexpr float Series(const float (&terms)[N], float x) {
  float sum = terms[N - 1];
  for (std::size_t i = N - 1; i-- > 0;) sum = sum * x + terms[i];
  return sum;
}

// Angles are in degrees: 0 is to the right, 90 up. The sines of one system's library differ in the last digit from
// those of the next, and battles would with them. These are the same everywhere, and right angles are exact.
inline glm::vec2 Direction(float degrees) {
  const float quarters = degrees / 90;
  const long whole = std::lrint(quarters);
  const float x = quarters - static_cast<float>(whole), xx = x * x;  // up to half a quarter to either side
  const float sine = x * Series({1.5707963f, -.64596348f, .07968023f, -.004602187f}, xx);
  const float cosine = Series({1, -1.2337005f, .25366941f, -.020861528f, .00090673942f}, xx);
  const glm::vec2 way = whole & 1 ? glm::vec2{-sine, cosine} : glm::vec2{cosine, sine};
  return whole & 2 ? -way : way;
}
inline float Degrees(glm::vec2 dir) {
  const float x = std::abs(dir.x), y = std::abs(dir.y), longer = std::max(x, y);
  if (longer == 0) return 0;
  const float slope = std::min(x, y) / longer;
  float angle = slope * Series({57.295774f, -19.097884f, 11.442764f, -8.0383089f, 5.6968905f, -3.4324334f, 1.4071187f,
                                -.27392673f},
                               slope * slope);
  if (y > x) angle = 90 - angle;
  if (dir.x < 0) angle = 180 - angle;
  return dir.y < 0 ? -angle : angle;
}

// Where a thing lies: turned, scaled and moved. Maps (x, y) to (a x + c y + at.x, b x + d y + at.y).
struct Affine {
  float a = 1, b = 0, c = 0, d = 1;
  glm::vec2 at{0, 0};

  static Affine Of(glm::vec2 at, float degrees, glm::vec2 scale) {
    if (degrees == 0) return {scale.x, 0, 0, scale.y, at};
    const glm::vec2 way = Direction(degrees);
    return {way.x * scale.x, way.y * scale.x, -way.y * scale.y, way.x * scale.y, at};
  }
  glm::vec2 operator*(glm::vec2 p) const { return {a * p.x + c * p.y + at.x, b * p.x + d * p.y + at.y}; }
  Affine operator*(const Affine& in) const {
    return {a * in.a + c * in.b, b * in.a + d * in.b, a * in.c + c * in.d, b * in.c + d * in.d, *this * in.at};
  }
  // The same as *this * Of(...), and half the work for what is not turned.
  Affine With(glm::vec2 place, float degrees, glm::vec2 scale) const {
    if (degrees != 0) return *this * Of(place, degrees, scale);
    return {a * scale.x, b * scale.x, c * scale.y, d * scale.y, *this * place};
  }
  glm::vec2 Turn(glm::vec2 v) const { return {a * v.x + c * v.y, b * v.x + d * v.y}; }
  // The point that this maps to p. A thing scaled to nothing answers its own middle.
  glm::vec2 Back(glm::vec2 p) const {
    float det = a * d - b * c;
    if (det == 0) return {0, 0};
    p -= at;
    return {(d * p.x - c * p.y) / det, (a * p.y - b * p.x) / det};
  }
  Affine Inverse() const {
    const float det = a * d - b * c;
    return det == 0 ? Affine{0, 0, 0, 0} : Affine{d / det, -b / det, -c / det, a / det, Back({0, 0})};
  }
  float Degrees() const { return ::Degrees({a, b}); }
  float Scale() const { return std::sqrt(std::abs(a * d - b * c)); }
};
