#pragma once
#include "battle/core/BattleManager.h"
#include "battle/enemies/EnemyList.h"

class ActorBuilding;
class ActorHeroBase;
class ActorTowerSummonBase;
class ActorWall;

// Who is in the battle, each kind in a list of its own. BattleManager finds somebody among all of them.
struct BattleActors {
  Life life;  // as long as the battle: for what waits in nobody's name

  EnemyList enemies;
  ActorRegistry<ActorHeroBase> heroes{EActorType::Hero};
  ActorRegistry<ActorBuilding> buildings{EActorType::Building};  // the home among them
  ActorRegistry<ActorTowerSummonBase> summons{EActorType::TowerSummon};
  ActorRegistry<ActorWall> walls{EActorType::Wall};
};
