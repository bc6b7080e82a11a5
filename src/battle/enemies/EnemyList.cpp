#include "battle/enemies/EnemyList.h"

#include "battle/enemies/ActorEnemyBase.h"
#include "engine/Rect.h"

EnemyList::EnemyList() : ActorRegistry(EActorType::Enemy) {}

void EnemyList::Add(ActorEnemyBase& enemy) {
  ActorRegistry::Add(enemy);
  if (enemy.EnemyQuality() == EEnemyQuality::Boss) _boss = &enemy;
}

bool EnemyList::HasBoss() const { return _boss && _boss->IsShown() && _boss->EnemyQuality() == EEnemyQuality::Boss; }

ActorEnemyBase* EnemyList::Nearest(glm::vec2 pos, float distance, int targetTypes) const {
  return FindNearest(pos, distance, [=](const ActorEnemyBase& enemy) { return enemy.CanHit(targetTypes); });
}
ActorEnemyBase* EnemyList::Aim(ActorEnemyBase* held, glm::vec2 pos, float distance, int targetTypes) const {
  const bool stays = held && held->CanHit(targetTypes) && glm::distance(held->WorldPos(), pos) <= distance;
  return stays ? held : Nearest(pos, distance, targetTypes);
}
ActorEnemyBase* EnemyList::AreaNearest(glm::vec2 pos, float minRadius, float maxRadius, int targetTypes) const {
  const auto fits = [=](const ActorEnemyBase& enemy) { return enemy.CanHit(targetTypes); };
  return FindNearest(pos, maxRadius, fits, minRadius);
}

ActorEnemyBase* EnemyList::NearBoss(int targetTypes) const {
  constexpr float NEAR = 3;
  ActorEnemyBase* nearest = nullptr;
  float least = NEAR;
  for (ActorEnemyBase* enemy : All()) {
    const float height = std::abs(enemy->WorldPos().y);
    if (height >= least || enemy->EnemyQuality() < EEnemyQuality::Elite || !enemy->CanHit(targetTypes)) continue;
    nearest = enemy;
    least = height;
  }
  return nearest;
}

// Among equal crowds the lowest on the board, who is nearest to the home.
ActorEnemyBase* EnemyList::Densest(glm::vec2 pos, float distance, int targetTypes) const {
  constexpr float CROWD = 2;
  const ActorList<ActorEnemyBase> found = InDistance(pos, distance, targetTypes);
  ActorEnemyBase* densest = nullptr;
  int most = 0;
  for (ActorEnemyBase* enemy : found) {
    const glm::vec2 at = enemy->WorldPos();
    int count = 0;
    for (const ActorEnemyBase* other : All())
      count += glm::distance(other->WorldPos(), at) < CROWD && other->CanHit(targetTypes);
    if (count < most || (count == most && at.y >= densest->WorldPos().y)) continue;
    densest = enemy;
    most = count;
  }
  return densest;
}

// ---- all in an area

// The pieces of one follow each other in the list.
static void AddWhole(ActorList<ActorEnemyBase>& found, ActorEnemyBase& enemy) {
  const ActorEnemyBase* last = found.Empty() ? nullptr : found[found.Count() - 1];
  if (!last || last->Whole() != enemy.Whole()) found.Add(enemy);
}

ActorList<ActorEnemyBase> EnemyList::InArea(glm::vec2 pos, float radius, int targetTypes, bool useBodyPos) const {
  ActorList<ActorEnemyBase> found;
  for (ActorEnemyBase* enemy : All())
    if (glm::distance(useBodyPos ? enemy->BodyPos() : enemy->WorldPos(), pos) < radius && enemy->CanHit(targetTypes))
      AddWhole(found, *enemy);
  return found;
}

ActorList<ActorEnemyBase> EnemyList::InBounds(const Rect& bounds, int targetTypes) const {
  ActorList<ActorEnemyBase> found;
  for (ActorEnemyBase* enemy : All())
    if (bounds.Contains(enemy->WorldPos()) && enemy->CanHit(targetTypes)) AddWhole(found, *enemy);
  return found;
}

ActorList<ActorEnemyBase> EnemyList::InDistance(glm::vec2 pos, float distance, int targetTypes) const {
  ActorList<ActorEnemyBase> found;
  for (ActorEnemyBase* enemy : All()) {
    const float away = glm::distance(enemy->WorldPos(), pos);
    if (away > .01f && away < distance && enemy->CanHit(targetTypes)) AddWhole(found, *enemy);
  }
  return found;
}

ActorList<ActorEnemyBase> EnemyList::Hittable(int targetTypes) const {
  ActorList<ActorEnemyBase> found;
  for (ActorEnemyBase* enemy : All())
    if (enemy->CanHit(targetTypes)) AddWhole(found, *enemy);
  return found;
}
