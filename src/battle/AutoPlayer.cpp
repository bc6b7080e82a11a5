#include "battle/AutoPlayer.h"

#include <glm/geometric.hpp>
#include <stdexcept>

#include "battle/board/RoadPlacement.h"
#include "battle/buffs_skills/SkillActive.h"
#include "battle/controller/BattleModeBase.h"
#include "battle/controller/BattleModule.h"
#include "battle/core/ActorBuilding.h"
#include "battle/core/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/towers/ActorTower.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Skills.h"
#include "config/Towers.h"
#include "engine/Random.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "player/GuideModule.h"
#include "player/TimesModule.h"

class UIChooseBuffPop;
class UILevelPreviewWindow;

namespace {
constexpr double PATIENCE = 3600;  // game seconds for a battle

std::vector<ActorBuilding*> Buildings(EBuildingType type) {
  std::vector<ActorBuilding*> found;
  for (ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (building->BuildingType() == type && !building->IsLock()) found.push_back(building);
  return found;
}
std::vector<ActorBuilding*> Towers() { return Buildings(EBuildingType::Tower); }

// The first two that are equal, the one on the board second: it keeps its place.
bool Merge() {
  for (const ActorBuilding* tower : Towers())
    for (int partner : BattleManager::Buildings().GetMergeTower(tower->InsID())) {
      const ActorBuilding* other = BattleManager::Actors().buildings.Find(partner);
      if (!other || other->IsLock() || (!other->InBattle() && tower->InBattle())) continue;
      return BattleManager::Buildings().MergeTower(tower->InsID(), partner);
    }
  return false;
}

// How many cells of a road lie within reach.
float Seen(const CellList& road, glm::vec2 from, float reach) {
  return static_cast<float>(std::count_if(road.begin(), road.end(),
                                          [&](int cell) { return glm::distance(from, GetGridPos(cell)) <= reach; }));
}
float ReachOf(const ActorBuilding& tower) { return std::max(1.f, tower.GetAttr(EAttr::AtkRange)); }

// The roads, and the straight ways from the side holes over the grass.
std::vector<CellList> WaysHome() {
  std::vector<CellList> ways = BattleManager::Map().RoadPath();
  for (const RaidHoleData& hole : BattleModule::Instance().Data()->MapData.raids) {
    const glm::vec2 from = glm::vec2(hole.PosX, hole.PosY) / 1000.f, to = BattleManager::Map().GetNearHomePos(from);
    CellList& way = ways.emplace_back();
    constexpr int STEPS = 2 * GRID_COL;
    for (int step = 0; step <= STEPS; ++step) {
      const int cell = GetGridIndexByPos(from + (to - from) * (static_cast<float>(step) / STEPS));
      if (cell >= 0 && !way.Contains(cell)) way.Add(cell);
    }
  }
  return ways;
}

// The free cell from which it sees most of the ways home, above all of those that few others see.
int FindPlace(const ActorBuilding& tower, const AutoStyle& style) {
  const BattleMap& map = BattleManager::Map();
  const bool isTrap = tower.Cfg().BindID == TRAP;
  if (style.taps || isTrap) return map.GetDefaultIndex(tower.Cfg().Shape, isTrap);
  const std::vector<CellList> ways = WaysHome();
  std::vector<float> guarded;
  for (const CellList& road : ways) {
    float sum = 1;
    for (const ActorBuilding* other : Towers())
      if (other->InBattle()) sum += Seen(road, other->WorldPos(), ReachOf(*other)) * other->GetAttr(EAttr::Atk);
    guarded.push_back(sum);
  }
  int best = -1;
  float most = -1;
  for (int cell = 0; cell < GRID_MAX; ++cell) {
    if (!map.CheckTowerCanSet(cell, tower.Cfg().Shape)) continue;
    float worth = 0;
    for (std::size_t way = 0; way < ways.size(); ++way)
      worth += Seen(ways[way], GetGridPos(cell), ReachOf(tower)) / guarded[way];
    if (worth > most) best = cell, most = worth;
  }
  return best;
}

void LengthenRoads() {
  for (ActorBuilding* road : Buildings(EBuildingType::Road)) {
    if (!road->InStandby()) continue;
    std::vector<RoadPlacement> places = GetDefaultIndexList(BattleManager::Map(), road->Cfg().Shape);
    if (places.empty()) continue;
    SortPlacements(BattleManager::Map(), road->Cfg().Shape, road->WorldPos(), places);
    road->SetDefaultGridIndex(places.front().offset, places.front().rotType, EBuildingMove::None);
    BattleManager::Buildings().UpdateMap();
  }
}

void Place(const AutoStyle& style) {
  LengthenRoads();
  while (style.merges && Merge()) {
  }
  for (ActorBuilding* tower : Towers()) {
    if (!tower->InStandby()) continue;
    const int cell = FindPlace(*tower, style);
    if (cell < 0) continue;
    tower->SetDefaultGridIndex(cell, 0, EBuildingMove::None);
    BattleManager::Buildings().UpdateMap();
  }
}

void Build(const AutoStyle& style) {
  Place(style);
  const WaveCfg* wave = GetWaveCfg(*BattleModule::Instance().Data());
  while (style.rerolls && wave && wave->RandBuilding > 0 && TimesModule::GetTimes(ConstValue::BattleRefreshTimes) > 0 &&
         BattleModule::Instance().Data()->Coin >= ConstValue::BattleRefreshCost &&
         BattleModule::Instance().RefreshRandBuilding(true, false)) {
    TimesModule::UseTimes(ConstValue::BattleRefreshTimes);
    Place(style);
  }
}

// While a dragon comes: as quick as a finger, one deal at a time.
void BuildMeanwhile(const AutoStyle& style, double& next) {
  constexpr double HANDS = 1.5;  // seconds to put three towers in their places
  if (GameTime::Now() < next) return;
  next = GameTime::Now() + HANDS;
  Place(style);
  if (style.rerolls && BattleModule::Instance().Data()->Coin >= ConstValue::BattleRefreshCost)
    BattleModule::Instance().RefreshRandBuilding(true, false);
}

// What a card is worth: of a kind, as much as that kind has done so far.
double Worth(int id) {
  const BuffCfg* card = BuffConfig::Get(id);
  const BattleData& run = *BattleModule::Instance().Data();
  if (!card) return 0;
  if (card->BindType == EBindType::Home || card->BindType == EBindType::MyAll)
    return BattleManager::Home()->HpPercent() < .6f ? 1 : .05;
  double all = 1, own = 0;
  for (const auto& [kind, damage] : run.DicDamage) {
    all += damage;
    if (kind == card->BindID) own = damage;
  }
  return card->BindID > 0 ? own / all : .35;
}

void Choose(const AutoStyle& style) {
  const std::vector<int>& cards = BattleModule::Instance().Data()->ListRandBuff;
  std::vector<int> chosen;
  if (!cards.empty()) switch (style.cards) {
      case AutoStyle::None: break;
      case AutoStyle::Middle: chosen.push_back(cards[cards.size() / 2]); break;
      case AutoStyle::Any: chosen.push_back(cards[Random::Looks().Next() % cards.size()]); break;
      case AutoStyle::Best:
        chosen.push_back(
            *std::max_element(cards.begin(), cards.end(), [](int a, int b) { return Worth(a) < Worth(b); }));
    }
  GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(chosen);
  UIManager::CloseWindow<UIChooseBuffPop>();
}

// It pays when some are there.
void Cast() {
  constexpr std::size_t CROWD = 3;
  if (BattleManager::Actors().enemies.All().size() < CROWD || !BattleManager::Home()) return;
  for (const SkillActive* skill : BattleManager::Home()->KeeperSkills())
    if (skill->CdTime() <= 0) BattleEvent::DispatchEvent<EBattleEvent::DoSkillActive>(skill->ID());
}

// Everybody grows once, whenever he comes.
void Strengthen(float power, std::vector<int>& known) {
  if (power == 1) return;
  for (ActorBuilding* building : BattleManager::Actors().buildings.All()) {
    const bool isHome = building->BuildingType() == EBuildingType::Home;
    if (!isHome && building->BuildingType() != EBuildingType::Tower) continue;
    if (std::find(known.begin(), known.end(), building->InsID()) != known.end()) continue;
    known.push_back(building->InsID());
    building->AddAttr(EAttr::Atk,
                      static_cast<int>(static_cast<float>(building->GetAttrInt(EAttr::Atk, false)) * (power - 1)),
                      EAttrFrom::Buff);
    if (isHome) building->SetHp(building->Hp() * power, building->GetHpMax() * power);
  }
}
}  // namespace

Task<> AutoPlay(int untilWave, AutoStyle style) {
  GuideModule::Instance().SetOpenGuide(false);  // he knows it all
  const double end = GameTime::Now() + PATIENCE;
  std::vector<int> known;
  double nextDeal = 0;
  while (const BattleModeBase* mode = BattleManager::BattleMode()) {
    Strengthen(style.power, known);
    const bool isFight = mode->State() == EBattleState::Wait || mode->State() == EBattleState::Battle;
    if (isFight && mode->BattleType() == EBattleType::Dragon) BuildMeanwhile(style, nextDeal);
    switch (mode->State()) {
      case EBattleState::Start: UIManager::CloseWindow<UILevelPreviewWindow>(); break;
      case EBattleState::Building:
        if (untilWave > 0 && mode->Wave() >= untilWave) co_return;
        Build(style);
        Strengthen(style.power, known);
        BattleManager::Continue();
        break;
      case EBattleState::Battle:
        if (style.casts) Cast();
        break;
      case EBattleState::RandBuff: Choose(style); break;
      case EBattleState::HomeDead: BattleManager::Settle(false); break;
      case EBattleState::Settle: co_return;
      default: break;
    }
    if (GameTime::Now() > end) throw std::runtime_error("the battle does not end");
    co_await NextFrame();
  }
}
