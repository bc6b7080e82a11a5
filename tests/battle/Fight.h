#pragma once
#include "battle/core/ActorBase.h"
#include "config/Levels.h"
#include "config/Skills.h"
#include "tests/support/Game.h"

class ActorEnemyBase;
class ActorTower;
class BattleModeBase;

// A tower and an enemy on an empty board in the middle of a fight, for tests of buffs, skills and bullets:
//
//   Fight fight;
//   fight.enemy->AddBuff(fight.Row({.Actor = "BuffDamage", .TriggerType = ETriggerType::OnHurt, ...}));
//   EXPECT_EQ(fight.Hit(100).Damage, 80);
//
// The tower has no skills and an attack of 100; the enemy has 1000 health, stands one unit away and does nothing by
// itself. Health does not grow in between, and rules begin with seed 1. All tables are those of the game.
class Fight {
 public:
  Fight();
  ~Fight();

  Game game;
  ActorTower* tower;
  ActorEnemyBase* enemy;

  // Puts a row into its table and answers its id. Without one it gets a free id.
  int Row(BuffCfg row);
  int Row(SkillCfg row);
  int Row(BulletCfg row);
  int Row(MonsterCfg row);
  // The tower hits the enemy; what became of the hit.
  DamageData Hit(double damage, int skill = 0);
  ActorEnemyBase* AddEnemy(glm::vec2 pos);
  // One of the game's kinds of towers, or of its enemies, in place of the test's own.
  ActorTower& Build(int kind);
  ActorEnemyBase& Meet(int monster);
  // Another tower without skills, of one of the game's templates.
  ActorTower* AddTower(std::string_view res, int cell, int quality = 1);
  void Run(float seconds) { game.Run(seconds); }

 private:
  struct Tables;
  std::unique_ptr<Tables> _tables;
};
