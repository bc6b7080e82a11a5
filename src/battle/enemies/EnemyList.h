#pragma once
#include "battle/core/ActorList.h"
#include "battle/core/ActorRegistry.h"

class ActorEnemyBase;
struct Rect;

// The enemies on the board, and who of them is where.
//
// Distances count on the board; targetTypes as in DamageData: 0 hits every kind. Among equals the one who came first.
class EnemyList : public ActorRegistry<ActorEnemyBase> {
 public:
  EnemyList();
  void Add(ActorEnemyBase& enemy);
  bool HasBoss() const;  // the last who came is still there

  ActorEnemyBase* Nearest(glm::vec2 pos, float distance, int targetTypes) const;
  // Whoever is aimed at already stays so as long as he can be hit there.
  ActorEnemyBase* Aim(ActorEnemyBase* held, glm::vec2 pos, float distance, int targetTypes) const;
  // For who cannot reach those beside him.
  ActorEnemyBase* AreaNearest(glm::vec2 pos, float minRadius, float maxRadius, int targetTypes) const;
  ActorEnemyBase* NearBoss(int targetTypes) const;  // or an elite: who is about half way down the board
  ActorEnemyBase* Densest(glm::vec2 pos, float distance, int targetTypes) const;  // in the middle of most others
  ActorList<ActorEnemyBase> InArea(glm::vec2 pos, float radius, int targetTypes, bool useBodyPos = false) const;
  ActorList<ActorEnemyBase> InBounds(const Rect& bounds, int targetTypes) const;
  ActorList<ActorEnemyBase> InDistance(glm::vec2 pos, float distance, int targetTypes) const;  // but not on the spot
  ActorList<ActorEnemyBase> Hittable(int targetTypes) const;                                   // wherever they are

 private:
  Ref<ActorEnemyBase> _boss;
};
