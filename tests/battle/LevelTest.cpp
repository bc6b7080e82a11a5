#include <gtest/gtest.h>

#include "battle/controller/BattleModeBase.h"
#include "battle/core/ActorHome.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "config/ConstValue.h"
#include "config/Skills.h"
#include "framework/GameEvents.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"

namespace {
// The first level as it is shipped, but without anybody's tricks, played by somebody who takes no cards.
class Level : public testing::Test {
 protected:
  Level() {
    OpenTables();
    ConstValue::MonsterCrazyBuff = {1000, 0};
    auto monsters = MonsterConfig::GetList();
    for (MonsterCfg& monster : monsters) monster.Buffs.clear();
    MonsterConfig::SetList(std::move(monsters));
    auto skills = SkillConfig::GetList();
    for (SkillCfg& skill : skills) skill.BuffTrigger.clear();
    SkillConfig::SetList(std::move(skills));
    BattleManager::Init();
  }
  ~Level() override {
    BattleManager::Out();
    ConstValue::MonsterCrazyBuff = _patience;
  }

  static BattleModeBase& Mode() { return *BattleManager::BattleMode(); }

  // Plays until the level is over, at most so many minutes.
  void Play(int minutes, bool useTowers) {
    for (int frame = 0; frame < minutes * 3600 && BattleManager::State() != EBattleState::Settle; ++frame) {
      game.Run(1.f / 60);
      if (BattleManager::State() == EBattleState::RandBuff) {
        std::vector<int> none;
        GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(none);
      }
      if (BattleManager::State() != EBattleState::Building) continue;
      if (useTowers) PlaceTowers();
      BattleManager::Continue();
    }
  }

  static void PlaceTowers() {
    for (ActorBuilding* offer : std::vector(BattleManager::AllBuilding().begin(), BattleManager::AllBuilding().end())) {
      if (!offer->InStandby() || offer->BuildingType() != EBuildingType::Tower) continue;
      const int cell = BattleManager::Map().GetDefaultIndex(offer->Cfg().Shape, false);
      if (cell < 0) continue;
      offer->SetStandbyIndex(-1);
      offer->SetDefaultGridIndex(cell, 0, EBuildingMove::None);
      BattleManager::UpdateMap();
    }
  }

  Game game;

 private:
  KeepTables<MonsterConfig, SkillConfig> _keep;
  const IntPair _patience = ConstValue::MonsterCrazyBuff;
};

TEST_F(Level, IsLostWithoutTowers) {
  BattleManager::Start(EBattleType::Main, 1);
  Play(10, false);
  EXPECT_EQ(BattleManager::State(), EBattleState::Settle);
  EXPECT_EQ(BattleManager::Home()->Hp(), 0);
  EXPECT_EQ(Mode().Wave(), 1);
}

TEST_F(Level, IsWonWithThem) {
  BattleManager::Start(EBattleType::Main, 1);
  Play(30, true);
  EXPECT_EQ(BattleManager::State(), EBattleState::Settle);
  EXPECT_GT(BattleManager::Home()->Hp(), 0);
  EXPECT_EQ(Mode().Wave(), 5);
}
}  // namespace
