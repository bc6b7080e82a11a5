#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/run/BattleData.h"
#include "battle/towers/ActorTower.h"

// Towers that help without aiming at anybody.

// A Scholar earns Sparks.
class ActorTowerJY final : public ActorTower {
 public:
  void DoAttack(const DamageData&) override {
    const int num = static_cast<int>(std::ceil(GetAttr(EAttr::Exp) * 100 - .001f));
    BattleManager::DropReward(RunProp::SPARKS, num, BattleRoot::WorldPosToScreen(ShootPos()), 1);
  }
  void LookAtHole() override {}

 protected:
  void CheckTarget() override {}
  void LookAtTarget() override {}
};
EXPORT_CLASS(ActorTowerJY)

// A Beacon reaches a square of cells. What it lends them is its skill's affair.
class ActorTowerZY final : public ActorTower {
 public:
  void SetRange() override { SetSquareRange(); }
  void LookAtHole() override {}
};
EXPORT_CLASS(ActorTowerZY)
