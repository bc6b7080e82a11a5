#include "battle/board/BattleMap.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"

// A Hook fetches whoever has come furthest.
class ActorTowerBL final : public ActorTower {
 protected:
  void CheckTarget() override {
    int furthest = 0;
    const auto near = BattleManager::Actors().enemies.InDistance(WorldPos(), _atkRange, _targetTypes);
    if (near.Empty()) _target = {};
    for (ActorEnemyBase* enemy : near)
      if (const int state = BattleManager::Map().GetGridStateByPos(enemy->WorldPos()); state > furthest) {
        _target = enemy;
        furthest = state;
      }
  }

  void DoShoot(DamageData hit) override {
    const glm::vec2 start = ShootPos();
    ShowShoot(hit, start);
    std::vector<ActorEnemyBase*> enemies;
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.InDistance(WorldPos(), _atkRange, _targetTypes))
      enemies.push_back(enemy);
    std::stable_sort(enemies.begin(), enemies.end(),
                     [](const auto* a, const auto* b) { return Urgency(*a) > Urgency(*b); });
    const int hooks = std::min(GetAttrInt(EAttr::Bullet) + 1, static_cast<int>(enemies.size()));
    for (int i = 0; i < hooks; ++i) {
      const ActorEnemyBase& enemy = *enemies[static_cast<std::size_t>(i)];
      hit.TargetID = enemy.InsID();
      BattleManager::AddBullet(hit.BulletID, start, enemy.BodyPos() - start, hit);
    }
  }

 private:
  // How far he has come; least of all who was caught already.
  static int Urgency(const ActorEnemyBase& enemy) {
    const int state = BattleManager::Map().GetGridStateByPos(enemy.WorldPos());
    return state >= GRID_TOWER || enemy.State() == EEnemyState::Idle ? 0 : state;
  }
};
EXPORT_CLASS(ActorTowerBL)
