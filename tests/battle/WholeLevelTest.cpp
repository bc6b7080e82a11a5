#include <gtest/gtest.h>

#include "battle/AutoPlayer.h"
#include "battle/flow/BattleModeBase.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "player/AutoLearn.h"
#include "player/CollectModule.h"
#include "tests/battle/Onlooker.h"
#include "tests/battle/PlayedRun.h"

namespace {
TEST(WholeLevel, HasSomethingToDoForEverybody) {
  constexpr int LEVELS = 60, PLAYED = 6, HEROES = 3, KINDS = 18;
  const int seed = Onlooker::Seed();
  Random dice(static_cast<std::uint64_t>(seed));
  Onlooker::Aims aims;
  for (int part = 0; part < PLAYED; ++part) {
    const int level = part * LEVELS / PLAYED + dice.Int(1, LEVELS / PLAYED + 1);
    SCOPED_TRACE(fmt::format("level {} with seed {}", level, seed));
    PlayedRun run(level, [] {
      for (int hero = 1; hero <= HEROES; ++hero) CollectModule::Instance().UnlockHero(hero);
      AutoLearn();
    });
    for (int kind = part + 1; kind <= KINDS; kind += PLAYED) PlayedRun::Build(kind, 3);  // each has its level
    Onlooker onlooker(aims);
    Random::Seed(dice.Next());
    BattleManager::SetSpeed(dice.Int(0, 2));
    Life player;
    ::Start(player, AutoPlay(0, {.byEye = dice.Int(0, 2) == 0, .cards = AutoStyle::Any}));
    while (BattleManager::State() < EBattleState::HomeDead) {
      run.game.Run(GameTime::FRAME);
      onlooker.Look();
    }
  }
  Onlooker::Judge(aims);
}
}  // namespace
