#include "tests/battle/PlayedRun.h"

#include "battle/flow/BattleModeBase.h"
#include "battle/towers/ActorTower.h"
#include "config/Levels.h"
#include "config/Props.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "player/BagModule.h"
#include "player/GuideModule.h"
#include "player/LevelModule.h"
#include "tests/support/Content.h"

PlayedRun::PlayedRun(int level, const std::function<void()>& learn, EBattleType type) : _type(type), _level(level) {
  constexpr int PLENTY = 300000;
  OpenTables();
  const int next = type == EBattleType::Main ? level : LevelModule::MODE;
  for (const LevelCfg& before : LevelConfig::GetList())
    if (before.ID < next) LevelModule::Instance().PassLevel(true, before.ID, 10, 3);
  for (const PropCfg& prop : PropConfig::GetList())
    if (prop.ID < 1300 && !RunProp::Is(prop.ID)) BagModule::Instance().AddProp(prop.ID, PLENTY);
  if (learn) learn();
  Begin();
}
PlayedRun::~PlayedRun() { BattleManager::Out(); }

void PlayedRun::Begin() {
  GuideModule::Instance().SetOpenGuide(false);
  BattleManager::Init();
  BattleManager::Start(_type, _level);
  game.Run(.1f);
  UIManager::CloseWindow("UILevelPreviewWindow");
  game.Run(.3f);
}

void PlayedRun::Kill() {
  game.Run(.1f);
  game.Restart();
  Begin();
}

void PlayedRun::BeginWave() {
  BattleManager::Continue();
  BattleModeBase& mode = *BattleManager::BattleMode();
  mode.waves.ClearWave();
  mode.waves.roads[99].resize(2);  // somebody is still to come, in a thousand years
  mode.waves.interval = 3e10f;
}

void PlayedRun::EndWave() {
  BattleManager::BattleMode()->waves.ClearWave();
  game.Run(3);
}

void PlayedRun::Take(const std::vector<int>& cards) {
  auto chosen = cards;
  GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(chosen);
}

ActorTower& PlayedRun::Build(int kind, int quality) {
  constexpr int TRAP = 8;
  const int id = 40000 + kind * 100 + quality;
  const int cell = BattleManager::Map().GetDefaultIndex(BuildingConfig::Get(id)->Shape, kind == TRAP);
  auto* tower = BattleManager::BattleMode()->buildings.CreateBuilding({.id = id, .index = cell});
  BattleManager::UpdateMap();
  return static_cast<ActorTower&>(*tower);
}
