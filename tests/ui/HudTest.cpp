#include <gtest/gtest.h>

#include "battle/controller/BattleModule.h"
#include "battle/core/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "engine/Image.h"
#include "framework/UIManager.h"
#include "tests/battle/Fight.h"
#include "ui/battle/BattleFloatView.h"
#include "ui/battle/HUDView.h"

class UIBattleWindow;

namespace {
class Hud : public testing::Test {
 protected:
  Hud() { fight.Run(.1f); }

  // What of a kind is shown.
  template <class T>
  static std::vector<T*> Shown(std::string_view group) {
    std::vector<T*> all;
    for (Object* one : Scene::Find("UIBattleWindow/Root/hud")->Find(group)->Children())
      if (T* found = one->Get<T>(); found && one->IsActiveSelf()) all.push_back(found);
    return all;
  }
  static std::size_t Kept(std::string_view group) {
    return Scene::Find("UIBattleWindow/Root/hud")->Find(group)->Children().size();
  }

  Fight fight;
};

TEST_F(Hud, ABarComesWithTheFirstHitAndShowsWhatItTook) {
  EXPECT_TRUE(Shown<ActorBar>("bars").empty());
  fight.Hit(400);
  fight.Run(.1f);
  ASSERT_EQ(Shown<HpBarView>("bars").size(), 1u);
  const HpBarView& bar = *Shown<HpBarView>("bars").front();
  const ProgressBar& rest = *bar.object->Find("previous")->Get<ProgressBar>();
  EXPECT_FLOAT_EQ(bar.value, .6f);
  EXPECT_FLOAT_EQ(rest.value, 1);
  fight.Run(1);
  EXPECT_LT(rest.value, .9f);
  EXPECT_GT(rest.value, .6f);
  fight.Run(2);
  EXPECT_FLOAT_EQ(rest.value, .6f);
}

// Actors and bars both come out of a pool: nobody gets the bar of who was there before him.
TEST_F(Hud, ABarEndsWithTheLifeItBelongsTo) {
  ActorBase* before = fight.enemy;
  fight.Hit(400);
  fight.Run(.1f);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(fight.enemy->InsID());
  ActorEnemyBase* next = fight.AddEnemy({2, -3});
  ASSERT_EQ(next, before);
  fight.Run(.1f);
  EXPECT_TRUE(Shown<ActorBar>("bars").empty());

  next->OnHurt({.Damage = 100});
  fight.Run(.1f);
  ASSERT_EQ(Shown<ActorBar>("bars").size(), 1u);
  EXPECT_FLOAT_EQ(Shown<ActorBar>("bars").front()->value, .9f);
  EXPECT_EQ(Kept("bars"), 1u);
}

TEST_F(Hud, NumbersAreCappedAndUsedAgain) {
  for (int i = 0; i < 200; ++i) fight.Hit(2);
  EXPECT_EQ(Shown<BattleFloatView>("floats").size(), static_cast<std::size_t>(HUDView::MOST_FLOATS));
  fight.Run(.4f);
  EXPECT_TRUE(Shown<BattleFloatView>("floats").empty());
  fight.Hit(2);
  EXPECT_EQ(Kept("floats"), static_cast<std::size_t>(HUDView::MOST_FLOATS));
}

TEST_F(Hud, WhatIsEarnedCountsAtOnceAndNothingFliesIntoTheNextBattle) {
  constexpr int PENNIES = 102;
  const int before = BattleModule::Instance().Data()->Coin;
  BattleManager::DropReward(PENNIES, 30, {300, 600}, 10, true);
  EXPECT_EQ(BattleModule::Instance().Data()->Coin, before + 30);
  EXPECT_EQ(Shown<Image>("drops").size(), 10u);
  fight.Run(.3f);

  UIManager::CloseWindow<UIBattleWindow>();
  fight.Run(.3f);
  UIManager::OpenWindow<UIBattleWindow>(EWindowLayer::Base);
  fight.Run(.1f);
  EXPECT_TRUE(Shown<Image>("drops").empty());
  BattleManager::DropReward(PENNIES, 1, {300, 600}, 10, true);
  EXPECT_EQ(Shown<Image>("drops").size(), 1u);
  fight.Run(2.5f);
  EXPECT_TRUE(Shown<Image>("drops").empty());
  EXPECT_EQ(Kept("drops"), 10u);
}
}  // namespace
