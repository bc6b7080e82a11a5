#include "tests/support/Game.h"

#include <cmath>
#include <cstdlib>
#include <ctime>

#include "battle/core/BattleEvents.h"
#include "engine/Engine.h"
#include "engine/Random.h"
#include "engine/Store.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "start/GameManager.h"

namespace {
constexpr double START = 1799236800;

void End() {
  Engine::Clear();
  Singletons::Clear();
  GlobalEvent::Clear();
  BattleEvent::Clear();
}
void Begin() {
  Random::Seed(1);
  TimeHelper::SyncTimeStamp(START);
  GameManager::Instance();
}
}  // namespace

Game::Game() {
  setenv("TZ", "UTC", 1);
  tzset();
  End();
  GameStore().Close();
  Begin();
}
Game::~Game() {
  End();
  GameStore().Close();
}

void Game::Run(float seconds) {
  for (long frames = std::lround(seconds / GameTime::FRAME); frames > 0; --frames) Engine::Frame();
}

void Game::Restart() {
  End();
  Begin();
}
