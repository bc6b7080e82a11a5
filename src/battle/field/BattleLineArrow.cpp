#include "battle/field/BattleLineArrow.h"

#include <glm/geometric.hpp>

#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"

void BattleLineArrow::Show(glm::vec2 from, glm::vec2 to) {
  _end = to;
  _follows = false;
  Draw(from, .4f);
}

// It ends before the wall.
void BattleLineArrow::Draw(glm::vec2 from, float gap) {
  constexpr float WALL = 1.2f;
  const glm::vec2 way = _end - from;
  const float length = glm::length(way);
  if (length <= gap + WALL) return line->SetPoints({});
  line->SetPoints(std::array{from + way * (gap / length), _end - way * (WALL / length)});
}

void BattleLineArrow::Follow(int enemy) {
  _actor = static_cast<ActorEnemyBase*>(BattleManager::GetActor(enemy));
  _follows = true;
}

void BattleLineArrow::OnLateFrame() {
  if (!_follows) return;
  if (const ActorEnemyBase* enemy = _actor.Get())
    Draw(enemy->WorldPos(), 0);
  else
    object->SetActive(false);
}

EXPORT_CLASS(BattleLineArrow)
