#include "app/AutoPlayer.h"

#include <glm/geometric.hpp>

#include "app/Script.h"
#include "battle/controller/BattleModeBase.h"
#include "battle/controller/BattleModule.h"
#include "battle/core/ActorBuilding.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"

class UIChooseBuffPop;

namespace {
constexpr double PATIENCE = 3600;  // game seconds for a battle
constexpr int TRAP = 8;            // lies on the road

std::vector<ActorBuilding*> Towers() {
  std::vector<ActorBuilding*> towers;
  for (ActorBuilding* building : BattleManager::AllBuilding())
    if (building->BuildingType() == EBuildingType::Tower && !building->IsLock()) towers.push_back(building);
  return towers;
}

// The first two that are equal, the one on the board second: it keeps its place.
bool Merge() {
  for (const ActorBuilding* tower : Towers())
    for (int partner : BattleManager::GetMergeTower(tower->InsID())) {
      const ActorBuilding* other = BattleManager::GetBuilding(partner);
      if (!other || other->IsLock() || (!other->InBattle() && tower->InBattle())) continue;
      return BattleManager::MergeTower(tower->InsID(), partner);
    }
  return false;
}

// The free cell from which it sees most of the roads.
int FindPlace(const ActorBuilding& tower) {
  constexpr float REACH = 2;
  const BattleMap& map = BattleManager::Map();
  if (tower.Cfg().BindID == TRAP) return map.GetDefaultIndex(tower.Cfg().Shape, true);
  int best = -1;
  std::ptrdiff_t most = -1;
  for (int cell = 0; cell < GRID_MAX; ++cell) {
    if (!map.CheckTowerCanSet(cell, tower.Cfg().Shape)) continue;
    std::ptrdiff_t seen = 0;
    for (const CellList& road : map.RoadPath())
      seen += std::count_if(road.begin(), road.end(),
                            [cell](int other) { return glm::distance(GetGridPos(cell), GetGridPos(other)) <= REACH; });
    if (seen > most) best = cell, most = seen;
  }
  return best;
}

void Build() {
  while (Merge()) {
  }
  for (ActorBuilding* tower : Towers()) {
    if (!tower->InStandby()) continue;
    const int cell = FindPlace(*tower);
    if (cell < 0) continue;
    tower->SetDefaultGridIndex(cell, 0, EBuildingMove::None);
    BattleManager::UpdateMap();
  }
}

void Choose() {
  const std::vector<int>& cards = BattleModule::Instance().Data()->ListRandBuff;
  std::vector<int> chosen;
  if (!cards.empty()) chosen.push_back(cards[cards.size() / 2]);
  GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(chosen);
  UIManager::CloseWindow<UIChooseBuffPop>();
}
}  // namespace

Task<> AutoPlay(int untilWave) {
  const double end = GameTime::Now() + PATIENCE;
  while (const BattleModeBase* mode = BattleManager::BattleMode()) {
    switch (mode->State()) {
      case EBattleState::Building:
        if (untilWave > 0 && mode->Wave() >= untilWave) co_return;
        Build();
        BattleManager::Continue();
        break;
      case EBattleState::RandBuff: Choose(); break;
      case EBattleState::HomeDead: BattleManager::Settle(false); break;
      case EBattleState::Settle: co_return;
      default: break;
    }
    if (GameTime::Now() > end) throw Script::Failure("the battle does not end");
    co_await NextFrame();
  }
}
