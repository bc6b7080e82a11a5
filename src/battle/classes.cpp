#include "engine/Object.h"

// The components of the battle that templates may name, by alphabet, one line each.
// clang-format off
constexpr ClassEntry BATTLE_CLASSES[] = {
    Class<class ActorBuilding>,
    Class<class ActorEnemyBase>,
    Class<class ActorHeroBase>,
    Class<class ActorHole>,
    Class<class ActorHome>,
    Class<class ActorHomeTower>,
    Class<class ActorHomeTowerDouble>,
    Class<class ActorRoad>,
    Class<class ActorTower>,
    Class<class ActorTowerDP>,
    Class<class ActorTowerHS>,
    Class<class ActorTowerJY>,
    Class<class ActorTowerSummonBase>,
    Class<class ActorTowerSummonBoShi>,
    Class<class ActorTowerSummonJing>,
    Class<class ActorTowerZY>,
    Class<class ActorWall>,
    Class<class AreaBase>,
    Class<class BattleLineArrow>,
    Class<class BattleRoot>,
    Class<class BattleStandby>,
    Class<class BattleStorage>,
    Class<class BattleStorageSelect>,
    Class<class BoardView>,
    Class<class BulletBase>,
    Class<class BulletTowerDP2>,
    Class<class BulletTowerGSH>,
    Class<class BulletTowerSD>,
    Class<class BulletTowerSD2>,
    Class<class ChargeView>,
    Class<class ClickAndDragHandler>,
    Class<class EffectAimingLine>,
    Class<class MergeLineView>,
    Class<class RangeTrigger>,
};
// clang-format on

std::span<const ClassEntry> BattleClasses() { return BATTLE_CLASSES; }
