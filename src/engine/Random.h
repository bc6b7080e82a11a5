#pragma once
#include <cstdint>
#include <glm/vec2.hpp>

// Two generators, both seeded by --seed or the test: what decides the game draws from Rules, what only decorates
// from Looks. So the same seed and the same deeds give the same battle, drawn or not.
class Random {
 public:
  static Random& Rules();
  static Random& Looks();
  static void Seed(std::uint64_t seed);  // both

  explicit Random(std::uint64_t seed = 1) { SetState(seed); }
  void SetState(std::uint64_t seed);
  std::uint64_t State() const { return _state; }

  std::uint32_t Next();
  int Int(int from, int below);       // `from` if the range is empty
  float Float(float from, float to);  // both ends included
  glm::vec2 InCircle(float radius);

 private:
  std::uint64_t _state;
};
