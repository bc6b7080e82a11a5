#include <gtest/gtest.h>

#include "battle/AutoPlayer.h"
#include "battle/board/BattleMap.h"
#include "battle/core/BattleEvents.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "config/Levels.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"
#include "player/AutoLearn.h"
#include "player/CollectModule.h"
#include "tests/battle/Onlooker.h"
#include "tests/battle/PlayedRun.h"

namespace {
int AnyBoss(Random& dice) {
  constexpr int COIL = 8001;
  std::vector<int> bosses;
  for (const MonsterCfg& row : MonsterConfig::GetList())
    if (row.Quality == EEnemyQuality::Boss && row.MonsterInfoId != COIL && row.ChangeOrder.empty())
      bosses.push_back(row.ID);
  return bosses[static_cast<std::size_t>(dice.Int(0, static_cast<int>(bosses.size())))];
}

// He holds out until enough was shot at him to tell whether it hurts.
Task<> SendAhead(int boss) {
  constexpr double STAYS = 20, HEALTH = 1e7;
  const glm::vec2 hole = GetGridPos(BattleManager::Map().RoadPath()[0].Front());
  const int id = BattleManager::CreateEnemy(boss, hole, {.ID = boss, .Line = 0});
  BattleManager::GetActor(id)->SetHp(HEALTH, HEALTH);
  co_await Seconds(STAYS);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(id);
}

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
    const int boss = AnyBoss(dice);
    GlobalEvent::AddEvent<EGameEvent::BattleWaveStart>(player, [&] { ::Start(player, SendAhead(boss)); });
    ::Start(player, AutoPlay(0, {.byEye = dice.Int(0, 2) == 0, .cards = AutoStyle::Any}));
    while (BattleManager::State() < EBattleState::HomeDead) {
      run.game.Run(GameTime::FRAME);
      onlooker.Look();
    }
  }
  Onlooker::Judge(aims);
}
}  // namespace
