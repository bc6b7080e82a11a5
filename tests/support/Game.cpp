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
#include "services/strategy/KVOPStrategy.h"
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

  // There are videos to watch, at the place where rows of tests are and at all of the game's.
  Korvo::KVOPSItemModel video;
  video.ID = video.GROUP = video.ACTION = "video";
  Korvo::KVOPStrategy::Instance().Use(
      {.OPSITEMLIST = {video},
       .OPSNODE = {{.NODE = "video,v_road,v_slot,v_tower,v_buff,v_buffall,v_shop,v_speed,v_settle,v_coin,v_stamina,v_"
                            "sign,v_patrol,v_boost,v_goods,v_gift,v_sweep",
                    .STRATEGY = "{video=1}"}}});
}
}  // namespace

Game::Game() {
  setenv("TZ", "UTC", 1);
  tzset();
  for (const char* stronger : {"LANGUAGE", "LC_ALL"}) unsetenv(stronger);
  setenv("LANG", "en_GB.UTF-8", 1);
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
