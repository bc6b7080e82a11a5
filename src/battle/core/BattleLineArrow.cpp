#include "battle/core/BattleLineArrow.h"

#include "battle/controller/BattleActors.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"

void BattleLineArrow::Show(glm::vec2 from, glm::vec2 to) {
  _end = to;
  _follows = false;
  line->SetPoints(std::array{from, to});
}

void BattleLineArrow::Follow(int enemy) {
  _actor = static_cast<ActorEnemyBase*>(BattleManager::Actors().GetActor(enemy));
  _follows = true;
}

void BattleLineArrow::OnLateFrame() {
  if (!_follows) return;
  if (const ActorEnemyBase* enemy = _actor.Get())
    line->SetPoints(std::array{enemy->WorldPos(), _end});
  else
    object->SetActive(false);
}

EXPORT_CLASS(BattleLineArrow)
