#include <gtest/gtest.h>

#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/ActorDropBox.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "engine/Pointer.h"
#include "engine/Template.h"
#include "framework/UIManager.h"
#include "player/BagModule.h"
#include "tests/battle/Fight.h"

namespace {
constexpr int GEMS = 2;

class DropBox : public testing::Test {
 protected:
  DropBox() { AddTemplate("RewardsShowPop", "<WindowBase/>"); }  // it has its own tests
  static int Gems() { return static_cast<int>(BagModule::Instance().GetPropNum(GEMS)); }
  static std::vector<ActorDropBox*> Boxes() {
    std::vector<ActorDropBox*> boxes;
    BattleRoot::Instance().EffectRoot->CollectBelow(boxes);
    return boxes;
  }
  void BeatCarrier() {
    CreateMonsterInfo info{.ID = 2101, .Line = 0};
    info.AddReward(GEMS, 3);
    BattleManager::GetActor(BattleManager::CreateEnemy(2101, {0, 0}, info))->OnHurt({.Damage = 1e9});
  }

  Fight fight;
  int gems = Gems();
};

TEST_F(DropBox, StaysInTheViewUntilItIsTapped) {
  BeatCarrier();
  ASSERT_EQ(Boxes().size(), 1u);
  const ActorDropBox& box = *Boxes()[0];
  const Camera& camera = *BattleRoot::Instance().sceneCamera;
  fight.Run(15);  // it has come to the middle
  for (int i = 0; i < 60; ++i) {
    fight.Run(1);
    const glm::vec2 off = box.object->position - camera.object->WorldPosition();
    EXPECT_LE(std::abs(off.x), camera.HalfView().x);
    EXPECT_LE(std::abs(off.y), camera.HalfView().y);
  }
  EXPECT_EQ(Gems(), gems);
  UIManager::CloseAll();
  ASSERT_TRUE(Pointer::Tap(*box.object));
  EXPECT_EQ(Gems(), gems + 3);
  EXPECT_EQ(BattleModule::Instance().Data()->WaveBox, 1);
  fight.Run(.1f);
  EXPECT_TRUE(Boxes().empty());
}

TEST_F(DropBox, BelongsToThePlayerWhenTheWaveIsOver) {
  BeatCarrier();
  BeatCarrier();
  BattleModeBase& mode = *BattleManager::BattleMode();
  mode.waves.roads.clear();
  fight.enemy->OnHurt({.Damage = 1e9});
  fight.Run(2.5f);
  ASSERT_EQ(BattleManager::State(), EBattleState::Building);
  EXPECT_TRUE(Boxes().empty());
  EXPECT_EQ(Gems(), gems + 6);
}

TEST_F(DropBox, IsNotToldWhileFoesAreAbout) {
  BeatCarrier();
  BattleModeBase& mode = *BattleManager::BattleMode();
  mode.waves.roads.clear();
  fight.enemy->OnHurt({.Damage = 1e9});
  while (BattleManager::State() != EBattleState::Building) fight.Run(.1f);
  UIManager::CloseAll();
  mode.Continue();  // sooner than he could be told
  fight.Run(3);
  ASSERT_EQ(BattleManager::State(), EBattleState::Battle);
  EXPECT_FALSE(UIManager::IsOpen("RewardsShowPop"));
  mode.SetState(EBattleState::Building, false);
  fight.Run(3);
  EXPECT_TRUE(UIManager::IsOpen("RewardsShowPop"));
}

TEST_F(DropBox, IsPaidWithTheLevelEvenIfThatIsLost) {
  BeatCarrier();
  BattleManager::Settle(false);
  EXPECT_TRUE(Boxes().empty());
  const auto& paid = BattleModule::Instance().SettleReward();
  const auto found = std::find_if(paid.begin(), paid.end(), [](const RewardShow& r) { return r.ID == GEMS; });
  ASSERT_NE(found, paid.end());
  EXPECT_EQ(found->Num, 3);

  BeatCarrier();  // too late for anybody
  BattleManager::Out();
  EXPECT_TRUE(Boxes().empty());
}
}  // namespace
