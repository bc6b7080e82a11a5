#include "battle/buildings/BoardView.h"

#include "battle/buildings/ActorBuilding.h"
#include "battle/buildings/Scenery.h"
#include "battle/core/BattleRoot.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "engine/Template.h"
#include "framework/GameEvents.h"

namespace {
// Nobody may build there, and no road, building or side hole touches it.
bool IsWild(int cell, const std::vector<RaidHoleData>& sideHoles) {
  const BattleMap& map = BattleManager::Map();
  const auto isFree = [&](int at) {
    return map.GetGridState(at) == GRID_EMPTY &&
           std::none_of(sideHoles.begin(), sideHoles.end(),
                        [at](const RaidHoleData& hole) { return hole.Cell() == at; });
  };
  const CellList around = GetAroundIndex(cell, 1);
  return isFree(cell) && !map.CheckIndexValid(cell) && std::all_of(around.begin(), around.end(), isFree);
}

const GroundLook& Look() { return LookOf(BattleRoot::Instance().Ground()); }
Colour Light() {
  const auto& ground = BattleRoot::Instance().sprMap;
  return ground ? ground->colour : Colour();
}

// Some of it moves: "battle/candle" is then the template "plant_candle".
Object* MakePlant(const Plant& plant, Object* parent) {
  const std::string living = fmt::format("plant_{}", plant.picture.substr(plant.picture.find('/') + 1));
  const bool isAlive = HasTemplate(living);
  Object* made = isAlive ? Instantiate(living, parent) : Scene::Make("plant", parent);
  if (!isAlive) made->Add<Sprite>()->SetSprite(plant.picture);
  if (Sprite* picture = made->Get<Sprite>()) picture->colour = Light() == Colour() ? plant.tint : Light();
  made->position = plant.at;
  made->sorting = SortingOf("Game");
  made->order = -10;
  return made;
}
}  // namespace

void BoardView::OnCreated() {
  for (int i = 0; i < GRID_MAX; ++i) {
    Object* made = _cells[static_cast<std::size_t>(i)] = cell->Clone(object);
    made->SetName(fmt::format("grid_{}", i));
    made->position = GetGridPos(i);
  }
}

void BoardView::OnEnabled() {
  GlobalEvent::AddEvent<EGameEvent::BattleGridStateChange>(active, [this] { Refresh(); });
  GlobalEvent::AddEvent<EGameEvent::BattleShowValidState>(
      active, [this](std::span<const int> cells, bool isValid) { ShowMarks(cells, isValid); });
}

// A battle that goes on after a kill tells nobody of its state.
void BoardView::OnFrame() {
  if (_state == BattleManager::State()) return;
  _state = BattleManager::State();
  ShowCells();
}

void BoardView::Refresh() {
  ShowCells();
  ShowRoads();
  ShowPlants();
}

void BoardView::ShowCells() {
  const BattleMap& map = BattleManager::Map();
  // Against a dragon one builds all the time, so they are quieter there.
  const bool isDragon = BattleManager::AgainstDragon();
  const bool isBuilding = isDragon || BattleManager::State() == EBattleState::Building;
  const auto all = BattleManager::Actors().buildings.All();
  const bool isForRoad = std::any_of(all.begin(), all.end(), [](const ActorBuilding* building) {
    return building->IsHeld() && building->BuildingType() == EBuildingType::Tower && building->Cfg().BindID == TRAP;
  });
  for (int i = 0; i < GRID_MAX; ++i) {
    Object* one = _cells[static_cast<std::size_t>(i)];
    one->SetActive(isBuilding && !isForRoad && map.GetGridState(i) == GRID_EMPTY && map.CheckIndexValid(i));
    one->alpha = isDragon ? .7f : 1;
    Object* plus = one->Find("plus");
    plus->SetActive(!isDragon);
    for (Object* part : {one, plus}) part->Get<Sprite>()->colour = Look().cell;
  }
}

void BoardView::ShowMarks(std::span<const int> cells, bool isValid) {
  while (_marks.size() < cells.size()) _marks.push_back(mark->object->Clone(object)->Get<Sprite>());
  for (std::size_t i = 0; i < _marks.size(); ++i) {
    _marks[i]->object->SetActive(i < cells.size());
    if (i >= cells.size()) continue;
    _marks[i]->object->position = GetGridPos(cells[i]);
    _marks[i]->SetSprite(isValid ? "battle/cell_valid" : "battle/cell_invalid");
  }
}

// ---- roads

void BoardView::ShowRoads() {
  const BattleMap& map = BattleManager::Map();
  _roadCount = 0;
  for (const RoadTile& tile : GetRoadTiles(map)) AddRoad(tile);
  for (std::size_t i = _roadCount; i < _roads.size(); ++i)
    for (const Sprite* tile : {_rims[i], _roads[i]}) tile->object->SetActive(false);

  // A piece that has become part of a road is no piece any more.
  for (const ActorBuilding* piece : BattleManager::Actors().buildings.All()) {
    if (piece->BuildingType() != EBuildingType::Road) continue;
    const bool isRoad = piece->InBattle() && piece->SelectState() == EBuildingSelectState::None &&
                        map.CheckIndexInRoad(piece->Place().cells);
    if (Object* look = piece->object->Find("base")) look->SetActive(!isRoad);
  }
}

void BoardView::AddRoad(const RoadTile& tile) {
  if (_roadCount == _roads.size()) {
    _rims.push_back(Scene::Make("rim", rims)->Add<Sprite>());
    _roads.push_back(Scene::Make("road", roads)->Add<Sprite>());
  }
  Sprite &rim = *_rims[_roadCount], &road = *_roads[_roadCount];
  ++_roadCount;
  rim.SetSprite(tile.rim);
  rim.colour = Look().rim;
  road.SetSprite(tile.picture);
  road.colour = Light();
  for (const Sprite* part : {&rim, &road}) {
    part->object->position = GetGridPos(tile.cell);
    part->object->rotation = -90.f * static_cast<float>(tile.turns);
    part->object->SetActive(part == &road || rim.colour.a > 0);
  }
}

// ---- plants

void BoardView::ShowPlants() {
  const BattleData* run = BattleModule::Instance().Data();
  if (!run) return;
  if (_level != run->Level || _ground != Look().ground) {
    _level = run->Level;
    _ground = Look().ground;
    ShowAir();
    for (auto& [at, plant] : _plants) plant->Destroy();
    _plants.clear();
    for (const Plant& plant : PlantScenery(Look().ground, _level))
      _plants.emplace_back(plant.cell, MakePlant(plant, plants));
  }
  for (auto& [at, plant] : _plants) plant->SetActive(at < 0 || IsWild(at, run->MapData.raids));
}

void BoardView::ShowAir() {
  if (!air) return;
  for (Object* one : air->Children()) one->Destroy();
  const std::string_view ground = Look().ground;
  const std::string name = fmt::format("air_{}", ground.substr(ground.find('/') + 1));
  if (HasTemplate(name)) Instantiate(name, air);
}

EXPORT_CLASS(BoardView)
