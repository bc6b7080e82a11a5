#include <gtest/gtest.h>

#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "engine/Clips.h"
#include "tests/battle/Fight.h"

namespace {
constexpr int CANNON = 13001;

class Home : public testing::Test {
 protected:
  Home() {
    for (ActorHomeTower* tower : home.homeTowers) tower->AddSkill(CANNON);
  }
  static std::size_t Bullets() {
    std::vector<BulletBase*> all;
    BattleRoot::Instance().EffectRoot->CollectBelow(all);
    return static_cast<std::size_t>(
        std::count_if(all.begin(), all.end(), [](const BulletBase* bullet) { return bullet->object->IsActive(); }));
  }
  static const Clips* Shield() {
    const Object* shield = BattleManager::Home()->object->FindBelow("eff_zjd_buff_hudun");
    return shield ? shield->GetBelow<Clips>() : nullptr;
  }

  Fight fight;
  ActorHome& home = *BattleManager::Buildings().Home();
};

// Nobody reaches the gate of the first level unhurt.
TEST_F(Home, ItsCannonsHelp) {
  const CellList& road = BattleManager::Map().RoadPath()[0];
  ActorEnemyBase* far = fight.AddEnemy(GetGridPos(road[2]));
  ActorEnemyBase* near = fight.AddEnemy(GetGridPos(road[road.Count() - 2]));
  fight.Run(3);
  EXPECT_EQ(far->Hp(), 1000);
  const double left = near->Hp();
  EXPECT_LE(left, 1000 - 6 * 10);  // two cannons, one of them with two barrels
  EXPECT_GE(left, 1000 - 12 * 15);

  // Whoever is beaten makes room for the next one.
  near->OnHurt({.Damage = 1e9});
  ActorEnemyBase* next = fight.AddEnemy(GetGridPos(road.Back()));
  fight.Run(2);
  EXPECT_LT(next->Hp(), 1000);

  const Life away;
  next->GoAway(away);
  fight.Run(.3f);
  for (ActorHomeTower* cannon : home.homeTowers) EXPECT_FALSE(cannon->GetTarget()) << "nobody is there";
}

TEST_F(Home, EachCannonHasTheSkillOfItsPlaceInTheRow) {
  auto rows = TowerInfoConfig::GetList();
  for (TowerInfoCfg& row : rows)
    if (row.Type == ETowerType::None) row.Skills = {CANNON};
  TowerInfoConfig::SetList(rows);
  home.ShowBuilding(home.CfgID(), home.InsID(), home.OffsetIndex(), 0);
  ASSERT_EQ(home.homeTowers.size(), 2u);
  EXPECT_TRUE(home.homeTowers[0]->GetSkill(CANNON));
  EXPECT_FALSE(home.homeTowers[1]->GetSkill(CANNON));
  EXPECT_EQ(home.GetSkill(CANNON), home.homeTowers[0]->GetSkill(CANNON));
  home.AddAttr(EAttr::Atk, 5, EAttrFrom::Buff);
  EXPECT_EQ(home.homeTowers[1]->GetAttr(EAttr::Atk), home.GetAttr(EAttr::Atk)) << "they share its numbers";
}

TEST_F(Home, AShieldIsSeenUntilItBreaks) {
  home.AddShield(50);
  ASSERT_TRUE(Shield());
  EXPECT_EQ(Shield()->Current(), "Show");
  home.OnHurt({.Damage = 60});
  EXPECT_EQ(home.Hp(), 990);
  EXPECT_EQ(Shield()->Current(), "Crush");
  fight.Run(.5f);
  home.AddShield(50);  // a new one in time
  fight.Run(1);
  ASSERT_TRUE(Shield());
  home.OnHurt({.Damage = 50});
  fight.Run(1.1f);
  EXPECT_FALSE(Shield());
}

TEST_F(Home, NothingHurtsItWhileItIsInvincible) {
  home.SetInvincible(true);
  home.OnHurt({.Damage = 100, .DamageExtra = 100});
  EXPECT_EQ(home.HpPercent(), 1);
  home.SetInvincible(false);
  home.OnHurt({.Damage = 100, .DamageExtra = 100});
  EXPECT_EQ(home.Hp(), 800);
}

TEST_F(Home, ItsRuinIsSeenUntilItRises) {
  home.OnHurt({.Damage = 1e9});
  EXPECT_TRUE(home.goNormal->IsActiveSelf());
  fight.Run(1.1f);
  EXPECT_TRUE(home.goDead->IsActiveSelf());
  EXPECT_FALSE(home.goNormal->IsActiveSelf());
  BattleManager::Revive();
  EXPECT_TRUE(home.goNormal->IsActiveSelf());
  EXPECT_EQ(home.HpPercent(), 1);
}

TEST_F(Home, ABeamSweepsAcrossTheLineToItsTarget) {
  ActorHomeTowerDouble& cannon = *home.DoubleTower();
  const glm::vec2 from = cannon.shootPosMiddle->WorldPosition();
  cannon.Scan({0, 1}, 2, 2, 4);
  EXPECT_EQ(cannon.ScanDuration(), 1);
  EXPECT_NEAR(cannon.ScanPoint().x, from.x + 2, .01f);
  fight.Run(.5f);
  EXPECT_NEAR(cannon.ScanPoint().x, cannon.shootPosMiddle->WorldPosition().x, .1f);
  EXPECT_FALSE(cannon.CanDoSkill());
  fight.Run(.6f);
  EXPECT_FALSE(cannon.IsScanning());
  EXPECT_TRUE(cannon.CanDoSkill());

  cannon.Scan({0, 1}, 2, 2, .1f);
  BattleManager::BattleMode()->SetState(EBattleState::Building);
  EXPECT_FALSE(cannon.IsScanning());
}
}  // namespace
