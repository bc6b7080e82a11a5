#include <gtest/gtest.h>

#include "battle/core/BattleEvents.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/towers/ActorTower.h"
#include "tests/battle/Fight.h"

namespace {
TEST(Actor, PaysWithItsShieldFirst) {
  Fight fight;
  fight.enemy->SetHp(50, 50);
  fight.enemy->AddShield(20);
  double after = 0, before = 0;
  BattleEvent::AddEvent<EBattleEvent::OnHpChange>(fight.enemy->life, [&](DamageData&, double a, double b) {
    after = a;
    before = b;
  });
  fight.Hit(30);
  EXPECT_EQ(fight.enemy->Shield(), 0);
  EXPECT_EQ(fight.enemy->Hp(), 40);
  EXPECT_EQ(after, 40);
  EXPECT_EQ(before, 50);
}
}  // namespace
