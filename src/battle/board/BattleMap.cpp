#include "battle/board/BattleMap.h"

#include <glm/geometric.hpp>

#include "config/Towers.h"
#include "engine/Log.h"
#include "framework/Geometry.h"

namespace {
// Which way a road runs from one cell to the next, as the angle of what is drawn there.
float AngleOf(int step) {
  switch (step) {
    case -GRID_COL: return -90;
    case 1: return 180;
    case GRID_COL: return 90;
    default: return 0;
  }
}

// Traps stand on a road without changing it.
bool StandsOnRoad(const BoardBuilding& b) { return b.type == EBuildingType::Tower && KindOfTower(b.cfgID) == TRAP; }

// Takes the newest piece whose road begins on the open end out of the list.
const BoardBuilding* TakePiece(std::vector<const BoardBuilding*>& pieces, int openEnd) {
  for (std::size_t i = pieces.size(); i-- > 0;)
    if (CodeOnGrid(pieces[i]->place->shape, pieces[i]->place->offsetIndex, openEnd) == GRID_ROAD) {
      const BoardBuilding* piece = pieces[i];
      pieces.erase(pieces.begin() + static_cast<std::ptrdiff_t>(i));
      return piece;
    }
  return nullptr;
}

// Goes on along the piece, cell by cell, up to its far connector.
void WalkPiece(const BuildingPlace& piece, CellList& path) {
  for (bool moved = true; moved;) {
    moved = false;
    for (int offset : NEARBY_OFFSET) {
      int next = GetNearbyIndex(path.Back(), offset);
      int code = next < 0 ? 0 : CodeOnGrid(piece.shape, piece.offsetIndex, next);
      if (code == 0 || path.Contains(next)) continue;
      path.Add(next);
      if (code == GRID_OPEN_END) return;
      moved = true;
      break;
    }
  }
}
}  // namespace

void BattleMap::Raise(int cell, int state) {
  int& now = _state[static_cast<std::size_t>(cell)];
  now = std::max(now, state);
}

void BattleMap::UpdateGridUsed(std::span<const BoardBuilding> buildings, int ignoreID) {
  _state.fill(GRID_EMPTY);
  _tower.reset();
  _roadPath.clear();
  _homeRect = _viewRect = {};

  const BoardBuilding* home = nullptr;
  std::vector<const BoardBuilding*> roads, others;
  for (const BoardBuilding& b : buildings) {
    if (ignoreID != 0 && b.insID == ignoreID) continue;
    if (b.type == EBuildingType::Home)
      home = &b;
    else
      (b.type == EBuildingType::Road ? roads : others).push_back(&b);
    if (b.type == EBuildingType::Tower)
      for (int cell : b.place->cells) _tower.set(static_cast<std::size_t>(cell));
  }
  if (home) {
    const BuildingPlace& place = *home->place;
    ForEachCell(place.shape, place.offsetIndex, [&](int cell, int code) {
      if (cell < 0) return;
      if (code == GRID_OPEN_END)
        ChainRoad(place, cell, roads);
      else
        Raise(cell, code);
    });
  }
  others.insert(others.end(), roads.begin(), roads.end());  // pieces that join no road
  for (const BoardBuilding* b : others)
    if (!StandsOnRoad(*b))
      ForEachCell(b->place->shape, b->place->offsetIndex, [this](int cell, int code) {
        if (cell >= 0) Raise(cell, code);
      });

  for (int cell = 0; cell < GRID_MAX; ++cell) {
    if (GetGridState(cell) == GRID_HOME) _homeRect.Add(GetGridRectByIndex(cell));
    if (GetGridState(cell) > GRID_EMPTY) _viewRect.Add(GetGridRectByIndex(cell));
  }
}

void BattleMap::ChainRoad(const BuildingPlace& home, int exit, std::vector<const BoardBuilding*>& pieces) {
  int start = -1;
  for (int offset : NEARBY_OFFSET) {
    int cell = GetNearbyIndex(exit, offset);
    if (start < 0 && cell >= 0 && CodeOnGrid(home.shape, home.offsetIndex, cell) > 1) start = cell;
  }
  if (start < 0) {
    Log::Error("-----not find path start index");
    return;
  }
  CellList path{start, exit};
  while (const BoardBuilding* piece = TakePiece(pieces, path.Back())) WalkPiece(*piece->place, path);
  path.Reverse();
  path.RemoveLast();
  for (int i = 0; i < path.Count(); ++i) Raise(path[i], i + 1);
  _roadPath.push_back(path);
}

// ---- cells

int BattleMap::GetGridStateByPos(glm::vec2 pos) const { return std::max(0, GetGridState(GetGridIndexByPos(pos))); }

CellList BattleMap::GetGridIndexByState(int state) const {
  CellList cells;
  for (int cell = 0; cell < GRID_MAX; ++cell)
    if (GetGridState(cell) == state) cells.Add(cell);
  return cells;
}

Rect BattleMap::BattleRect() const {
  Rect rect = GetGridRectByIndex(0);
  rect.Add(GetGridRectByIndex(GRID_MAX - 1));
  return rect;
}

Rect BattleMap::CalcViewRect(const BuildingPlace* add, const BuildingPlace* exclude) const {
  Rect rect;
  auto covers = [](const BuildingPlace* b, int cell) { return b && CodeOnGrid(b->shape, b->offsetIndex, cell) > 0; };
  for (int cell = 0; cell < GRID_MAX; ++cell)
    if (GetGridState(cell) > GRID_EMPTY ? !covers(exclude, cell) : covers(add, cell))
      rect.Add(GetGridRectByIndex(cell));
  return rect;
}

// ---- roads

const CellList* BattleMap::FindRoad(int cell) const {
  for (const CellList& road : _roadPath)
    if (road.Contains(cell)) return &road;
  return nullptr;
}

bool BattleMap::CheckPosInRoad(glm::vec2 pos) const { return CheckGridOnRoad(GetGridIndexByPos(pos)); }

bool BattleMap::CheckIndexInRoad(const CellList& cells) const {
  return std::any_of(_roadPath.begin(), _roadPath.end(), [&](const CellList& road) {
    return std::all_of(cells.begin(), cells.end(), [&](int cell) { return road.Contains(cell); });
  });
}

std::vector<glm::vec2> BattleMap::GetCrossRoadPoint(glm::vec2 start, glm::vec2 end) {
  std::vector<glm::vec2> points;
  for (int cell = 0; cell < GRID_MAX; ++cell) Util::IntersectLineBounds(start, end, GetGridRectByIndex(cell), points);
  return points;
}

int BattleMap::GetGridCountToPathEnd(int cell) const {
  const CellList* road = FindRoad(cell);
  return road ? road->Count() - 1 - road->Find(cell) : -1;
}

int BattleMap::GetNearRoad(int cell, int range, bool isStraight) const {
  for (int layer = 1; layer <= range; ++layer) {
    if (isStraight) {
      for (int offset : NEARBY_OFFSET)
        if (int near = GetNearbyIndex(cell, offset, layer); IsRoadState(GetGridState(near))) return near;
    } else {
      for (int near : GetAroundIndex(cell, layer))
        if (IsRoadState(GetGridState(near))) return near;
    }
  }
  return -1;
}

std::vector<glm::vec2> BattleMap::GetPath(glm::vec2 from, glm::vec2 to) const {
  std::vector<glm::vec2> points;
  int start = GetGridIndexByPos(from), end = GetGridIndexByPos(to);
  for (const CellList& road : _roadPath) {
    int i = road.Find(start), last = road.Find(end);
    if (i < 0 || last < 0) continue;
    for (int step = i < last ? 1 : -1; i != last; i += step) points.push_back(GetGridPos(road[i]));
    break;
  }
  points.push_back(to);
  return points;
}

std::vector<glm::vec2> BattleMap::GetEnemyPath(glm::vec2 from, bool onRoad) const {
  std::vector<glm::vec2> points;
  if (onRoad) {
    int cell = GetGridIndexByPos(from);
    if (cell >= 0 && !CheckGridOnRoad(cell)) cell = GetNearRoad(cell, GRID_COL - 1);
    if (const CellList* road = FindRoad(cell))
      for (int i = road->Find(cell) + 1; i < road->Count(); ++i) points.push_back(GetGridPos((*road)[i]));
  }
  points.push_back(points.empty() ? _homeRect.Centre() : GetNearHomePos(points.back()));
  return points;
}

glm::vec2 BattleMap::GetNearHole(glm::vec2 pos) const {
  glm::vec2 nearest{};
  float best = -1;
  for (const CellList& road : _roadPath) {
    glm::vec2 hole = GetGridPos(road.Front());
    float distance = glm::distance(pos, hole);
    if (best < 0 || distance < best) best = distance, nearest = hole;
  }
  return nearest;
}

std::vector<BattleMap::Hole> BattleMap::GetHolePosAndRot() const {
  std::vector<Hole> holes;
  for (const CellList& road : _roadPath)
    if (road.Count() >= 2) holes.push_back({GetGridPos(road.Front()), AngleOf(road[1] - road[0])});
  return holes;
}

float BattleMap::GetGridByRot(int cell) const {
  const CellList* road = FindRoad(cell);
  int i = road ? road->Find(cell) : 0;
  return i > 0 ? AngleOf(cell - (*road)[i - 1]) : 0;
}

glm::vec2 BattleMap::GetJointStep(const CellList& cells) const {
  for (const CellList& road : _roadPath)
    if (road.Count() >= 2 && cells.Contains(road[0])) return (GetGridPos(road[0]) - GetGridPos(road[1])) / GRID_SIZE;
  return {};
}

// ---- where things may stand

bool BattleMap::CheckIndexValid(int cell, bool ignoreExists) const {
  int state = GetGridState(cell);
  if (state != GRID_EMPTY && !(ignoreExists && state == GRID_TOWER)) return false;
  for (int offset : NEARBY_OFFSET)
    for (int distance = 1; distance <= 2; ++distance) {
      int near = GetGridState(GetNearbyIndex(cell, offset, distance));
      if (near < 0 || near == GRID_OPEN_END) break;
      if (IsRoadState(near)) return true;
    }
  return false;
}

bool BattleMap::CheckTowerCanSet(int cell, const Shape& shape, bool ignoreExists) const {
  if (!shape.empty() && cell % GRID_COL + static_cast<int>(shape[0].size()) > GRID_COL) return false;
  bool fits = true;
  ForEachCell(shape, cell, [&](int covered, int code) {
    if (code >= 2) fits = fits && CheckIndexValid(covered, ignoreExists);
  });
  return fits;
}

bool BattleMap::CheckShapeValid(const Shape& shape, int offset) const {
  bool fits = true;
  ForEachCell(shape, offset, [&](int cell, int code) {
    if (code >= 2 && (cell < 0 || GetGridState(cell) > GRID_OPEN_END)) fits = false;
  });
  return fits;
}

int BattleMap::GetDefaultIndex(const Shape& shape, bool onRoad) const {
  struct Spot {
    int cell, score;
  };
  std::vector<Spot> spots;
  for (const CellList& road : _roadPath)
    for (int i = 0; i < road.Count(); ++i) {
      if (GetGridState(road[i]) <= GRID_OPEN_END) continue;
      int company = 1;
      for (int near : GetAroundIndex(road[i], 2)) company += _tower.test(static_cast<std::size_t>(near));
      spots.push_back({road[i], company * 100 - i});
    }
  std::stable_sort(spots.begin(), spots.end(), [](const Spot& a, const Spot& b) { return a.score > b.score; });
  for (const Spot& spot : spots) {
    if (onRoad) {
      if (!_tower.test(static_cast<std::size_t>(spot.cell))) return spot.cell;
      continue;
    }
    for (int radius = 1; radius <= 3; ++radius)
      for (int cell : GetAroundIndex(spot.cell, radius))
        if (CheckTowerCanSet(cell, shape)) return cell;
  }
  return -1;
}

// ---- what the offers ask

int BattleMap::GetEmptyValidCount() const {
  std::bitset<GRID_MAX> free;
  for (const CellList& road : _roadPath)
    for (int cell : road) {
      if (GetGridState(cell) <= GRID_OPEN_END) continue;
      for (int offset : NEARBY_OFFSET)
        for (int distance = 1; distance <= 2; ++distance) {
          int near = GetNearbyIndex(cell, offset, distance), state = GetGridState(near);
          if (state < 0 || state == GRID_OPEN_END) break;
          if (state == GRID_EMPTY) free.set(static_cast<std::size_t>(near));
        }
    }
  return static_cast<int>(free.count());
}

int BattleMap::GetRoadExtraWeight(int cfgID, int strong, int weak) const {
  // The last digits of a piece say what it is: 2 and 8 corners, 3 and 4 straight, 5 and 6 steps, 7 a turn back.
  enum Edge { Top, Bottom, Left, Right };
  constexpr int UP = -GRID_COL, DOWN = GRID_COL, LEFT = -1, RIGHT = 1;
  static constexpr struct {
    Edge edge;
    int step;  // how the road grows at its open end
    std::string_view strong, weak;
  } HELPS[] = {
      {Top, UP, "7", "26"},     {Top, DOWN, "3", "2458"},  {Top, LEFT, "68", "25"},   {Top, RIGHT, "256", "8"},
      {Bottom, UP, "34", "28"}, {Bottom, DOWN, "7", "68"}, {Bottom, LEFT, "26", "5"}, {Bottom, RIGHT, "68", "5"},
      {Left, UP, "26", ""},     {Left, DOWN, "58", "6"},   {Left, LEFT, "7", "2568"}, {Left, RIGHT, "3", "458"},
      {Right, UP, "8", "256"},  {Right, DOWN, "26", "58"}, {Right, LEFT, "34", "25"}, {Right, RIGHT, "7", "568"},
  };
  int kind = cfgID % 100;
  if (TypeOfBuilding(cfgID) != EBuildingType::Road || kind > 9) return 0;
  for (const CellList& road : _roadPath) {
    if (road.Count() < 2) continue;
    int row = road[0] / GRID_COL, col = road[0] % GRID_COL, step = road[0] - road[1];
    const bool near[] = {row <= 1, row == GRID_ROW - 1, col <= 1, col >= GRID_COL - 2};
    for (const auto& help : HELPS) {
      if (!near[help.edge] || help.step != step) continue;
      char digit = static_cast<char>('0' + kind);
      if (help.strong.find(digit) != std::string_view::npos) return strong;
      if (help.weak.find(digit) != std::string_view::npos) return weak;
    }
  }
  return 0;
}
