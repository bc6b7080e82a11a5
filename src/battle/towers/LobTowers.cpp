#include <glm/geometric.hpp>

#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "engine/Random.h"

// Towers that throw over everything and therefore need not aim.

class LobTower : public ActorTower {
 public:
  void OnInit() override {
    ActorTower::OnInit();
    _mustAim = false;
    _dir = {0, 1};
  }
  void LookAtHole() override {}

 protected:
  void LookAtTarget() override {}
};

// A Mortar: the first shell falls where the target stood, others near it. It leans towards the top of their way.
class ActorTowerPJ final : public LobTower {
 protected:
  void LookAtTarget() override {
    const ActorEnemyBase* target = _target.Get();
    if (!target) return;
    const glm::vec2 way = target->WorldPos() - WorldPos();
    _dir = way / 2.f + glm::vec2{0, 2 * glm::length(way)};
    tsGun->rotation = Degrees(_dir) - 90;  // it points up
  }

  void DoShoot(DamageData hit) override {
    ShowShoot(hit, ShootPos());
    const glm::vec2 aim = hit.Pos;
    for (int i = GetAttrInt(EAttr::Bullet); i >= 0; --i) {
      hit.Pos = aim + (i > 0 ? Random::Rules().InCircle(1) : glm::vec2{0, 0});
      BattleManager::AddBullet(hit.BulletID, ShootPos(), _dir, hit);
    }
  }
};
EXPORT_CLASS(ActorTowerPJ)

// An Ember: a fan that goes up first, also after it lay on the tray.
class ActorTowerFK final : public LobTower {
 protected:
  void LookNowhere() override {}
};
EXPORT_CLASS(ActorTowerFK)
