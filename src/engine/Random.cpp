#include "engine/Random.h"

#include <cmath>

Random& Random::Rules() {
  static Random random(1);
  return random;
}
Random& Random::Looks() {
  static Random random(2);
  return random;
}
void Random::Seed(std::uint64_t seed) {
  Rules().SetState(seed * 2 + 1);
  Looks().SetState(seed * 2 + 2);
}

void Random::SetState(std::uint64_t seed) { _state = seed; }

// splitmix64, the upper half
std::uint32_t Random::Next() {
  std::uint64_t z = _state += 0x9E3779B97F4A7C15u;
  z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9u;
  z = (z ^ z >> 27) * 0x94D049BB133111EBu;
  return static_cast<std::uint32_t>((z ^ z >> 31) >> 32);
}

int Random::Int(int from, int below) {
  if (below <= from) return from;
  auto range = static_cast<std::uint64_t>(static_cast<std::int64_t>(below) - from);
  return static_cast<int>(from + static_cast<std::int64_t>(Next() * range >> 32));
}
float Random::Float(float from, float to) {
  return from + (to - from) * static_cast<float>(static_cast<double>(Next()) / 4294967295.0);
}
glm::vec2 Random::InCircle(float radius) {
  float angle = Float(0, 6.2831853f), far = radius * std::sqrt(Float(0, 1));
  return {std::cos(angle) * far, std::sin(angle) * far};
}
