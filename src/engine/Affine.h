#pragma once
#include <cmath>
#include <glm/vec2.hpp>

constexpr float DEGREES = 57.29578f;  // in one radian

// 0 is to the right, 90 up.
inline float Degrees(glm::vec2 dir) { return std::atan2(dir.y, dir.x) * DEGREES; }
inline glm::vec2 Direction(float degrees) { return {std::cos(degrees / DEGREES), std::sin(degrees / DEGREES)}; }

// Where a thing lies: turned, scaled and moved. Maps (x, y) to (a x + c y + at.x, b x + d y + at.y).
struct Affine {
  float a = 1, b = 0, c = 0, d = 1;
  glm::vec2 at{0, 0};

  static Affine Of(glm::vec2 at, float degrees, glm::vec2 scale) {
    if (degrees == 0) return {scale.x, 0, 0, scale.y, at};
    float angle = degrees * 0.017453293f, s = std::sin(angle), k = std::cos(angle);
    return {k * scale.x, s * scale.x, -s * scale.y, k * scale.y, at};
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
  float Degrees() const { return std::atan2(b, a) * DEGREES; }
  float Scale() const { return std::sqrt(std::abs(a * d - b * c)); }
};
