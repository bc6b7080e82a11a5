#include <gtest/gtest.h>

#include "battle/AutoPlayer.h"
#include "battle/flow/BattleModeBase.h"
#include "engine/Random.h"
#include "engine/Tween.h"
#include "framework/UIManager.h"
#include "tests/battle/PlayedRun.h"

class UICollectWindow;
class UIMainWindow;

namespace {
std::size_t CountTree(const Object& object) {
  std::size_t count = 1;
  for (const Object* child : object.Children()) count += CountTree(*child);
  return count;
}

// Whoever plays all evening must not fill his phone: what a battle or a window brings goes with it.
TEST(Evening, LeavesNoMoreBehindThanItsFirstBattles) {
  constexpr int LEVEL = 5;
  constexpr float LATER = 90;  // what may be needed again soon is gone by then
  PlayedRun run(LEVEL);
  const auto play = [&run](int battles) {
    for (; battles > 0; --battles) {
      BattleManager::Out();
      UIManager::OpenWindow<UIMainWindow>(EWindowLayer::Normal);
      UIManager::OpenWindow<UICollectWindow>(EWindowLayer::Normal);
      run.game.Run(1);
      UIManager::CloseAll();
      Random::Seed(1);  // the board keeps as many pieces as its longest road had, so that is always the same
      BattleManager::Start(EBattleType::Main, LEVEL);
      run.game.Run(.1f);
      UIManager::CloseWindow("UILevelPreviewWindow");
      Life player;
      ::Start(player, AutoPlay(0));
      for (int seconds = 0; BattleManager::State() < EBattleState::HomeDead; ++seconds) {
        ASSERT_LT(seconds, 1000);
        run.game.Run(1);
      }
    }
    BattleManager::Out();
    UIManager::CloseAll();
    run.game.Run(LATER);
  };
  const auto living = [] {
    return fmt::format("{} objects, {} tasks, {} tweens", CountTree(*Scene::Root()), Tasks::Count(), Tween::Count());
  };
  play(3);
  const std::string before = living();
  play(5);
  EXPECT_EQ(living(), before);
}
}  // namespace
