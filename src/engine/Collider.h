#pragma once
#include <span>
#include <vector>

#include "engine/Object.h"

// Shapes that touch. There is one shape, a turned box grown by a radius: circle, capsule, box and line are cases of
// it. Enter and exit come from comparing the pairs of this frame with those of the frame before; what is switched
// off, parked or destroyed parts from everything at once.
struct Outline {
  glm::vec2 at{0, 0}, half{0, 0}, axis{1, 0};  // axis: where the box's own x points
  float radius = 0;

  bool IsRound() const { return half.x + half.y == 0; }
  bool Contains(glm::vec2 point) const;
  bool Touches(const Outline& other) const;
  glm::vec2 Reach() const;  // half of its bounds
};

class Collider : public Component {
 public:
  glm::vec2 size{0, 0};  // of the box, in the object's own space
  float radius = 0;
  glm::vec2 offset{0, 0};
  std::vector<std::string> watches;  // names of the layers whose colliders it hears of; others hear of it by theirs
  FIELDS_OF(Component, size, radius, offset, watches)

  Outline World() const;
  bool Contains(glm::vec2 point) const { return World().Contains(point); }
  bool Touches(const Collider& other) const { return World().Touches(other.World()); }

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  bool Catches(glm::vec2 point) const override;  // only if somebody there listens to fingers

 private:
  friend class Collisions;
  Outline World(const Affine& world) const;
  std::uint32_t _wants = 0;
  bool _isTarget = false;  // somebody watches for it
  std::size_t _slot = 0;   // its place among those that are on
};

// Components of a watching collider's object, or of the nearest object above it that has one, hear of touches.
class Touching : public Component {
 public:
  virtual void OnTouch(Collider& own, Collider& other) = 0;
  virtual void OnPart(Collider& own, Collider& other) = 0;
};

class Collisions {
 public:
  static void Step();  // the frame loop only

  // ---- questions, answered with where everything is right now; mask 0: all layers
  static std::span<Collider* const> At(glm::vec2 point, std::uint32_t mask = 0);
  static std::span<Collider* const> In(const Outline& shape, std::uint32_t mask = 0);
  static std::span<Collider* const> Touched(const Collider& collider, std::uint32_t mask = 0);

 private:
  friend class Collider;
  struct State;
  static State& Get();
};
