#pragma once
#include "battle/enemies/ActorEnemyBase.h"

// Breathes fire: out of one of three mouths, by where its target stands. They point to the right.
class ActorEnemyFlame final : public ActorEnemyBase {
 public:
  const Object& Mouth() const {
    const glm::vec2 way = _target ? _target->WorldPos() - WorldPos() : glm::vec2{1, 0};
    const bool looksThere = way.x * object->scale.x >= 0;  // not at whom he hardly has beside him
    if (std::abs(way.y) <= std::abs(way.x) && looksThere) return *_tsShoot;
    return way.y > 0 ? *_tsShootUp : *_tsShootDown;
  }
};
