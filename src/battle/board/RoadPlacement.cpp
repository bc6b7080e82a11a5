#include "battle/board/RoadPlacement.h"

#include <glm/geometric.hpp>

namespace {
// The connector on `cell` meets the last cell of a road, and the piece goes on over that road's open end.
bool JoinsRoad(const BattleMap& map, const Shape& turned, int offset, int cell) {
  return std::any_of(NEARBY_OFFSET.begin(), NEARBY_OFFSET.end(), [&](int step) {
    int next = GetNearbyIndex(cell, step);
    return next >= 0 && CodeOnGrid(turned, offset, next) > GRID_OPEN_END && map.GetGridState(next) == GRID_OPEN_END &&
           map.CheckIndexInRoad({cell, next});
  });
}

constexpr int LAST = 1000000;  // more than any score

int Score(const BattleMap& map, const Shape& turned, int offset, glm::vec2 pos) {
  int joint = -1, openEnd = -1, ahead = -1;
  ForEachCell(turned, offset, [&](int cell, int code) {
    if (code > GRID_OPEN_END) {
      if (map.GetGridState(cell) == GRID_OPEN_END) joint = cell;
    } else if (map.GetGridState(cell) == GRID_EMPTY) {
      openEnd = cell;
      for (int step : {GRID_COL, -GRID_COL, 1, -1}) {  // away from the piece's last cell
        int body = GetNearbyIndex(cell, -step);
        if (body >= 0 && CodeOnGrid(turned, offset, body) == GRID_ROAD) ahead = step;
      }
    }
  });
  if (joint < 0) return 0;
  int score = 990000 - 10000 * static_cast<int>(glm::distance(pos, GetGridPos(joint)));
  if (openEnd < 0) return score;
  if (EndsAtHome(map, turned, offset)) score -= LAST;
  int free = 0, next = GetNearbyIndex(openEnd, ahead);
  for (; next >= 0 && map.GetGridState(next) == GRID_EMPTY && CodeOnGrid(turned, offset, next) <= GRID_OPEN_END; ++free)
    next = GetNearbyIndex(next, ahead);
  bool reachesSide = next < 0 && (ahead == 1 || ahead == -1);
  return score + 100 * free + reachesSide;
}
}  // namespace

bool CheckOutValid(const BattleMap& map, const Shape& turned, int offset) {
  if (!IsInBattleRect(turned, offset)) return false;
  bool free = true;
  int joints = 0, overlaps = 0;
  ForEachCell(turned, offset, [&](int cell, int code) {
    int state = map.GetGridState(cell);
    if (code == GRID_OPEN_END) {
      free = free && (state == GRID_EMPTY || state == GRID_ROAD);
      overlaps += state == GRID_ROAD;
      joints += state == GRID_ROAD && JoinsRoad(map, turned, offset, cell);
    } else {
      free = free && state <= GRID_OPEN_END;
      overlaps += state == GRID_OPEN_END && code == GRID_ROAD;
    }
  });
  return free && joints == 1 && overlaps == 2;
}

bool EndsAtHome(const BattleMap& map, const Shape& turned, int offset) {
  constexpr float BITE = .9f;  // how far whoever walks reaches
  bool isNear = false;
  ForEachCell(turned, offset, [&](int cell, int code) {
    if (code != GRID_OPEN_END || map.GetGridState(cell) > GRID_OPEN_END) return;
    const glm::vec2 hole = GetGridPos(cell);
    isNear = isNear || glm::distance(hole, map.GetNearHomePos(hole)) < BITE;
  });
  return isNear;
}

std::vector<RoadPlacement> GetDefaultIndexList(const BattleMap& map, const Shape& shape) {
  const Shape turned[] = {shape, Rotated(shape, 1), Rotated(shape, 2), Rotated(shape, 3)};
  std::vector<RoadPlacement> found;
  auto tryAnchor = [&](int offset) {
    for (const RoadPlacement& p : found)
      if (p.offset == offset) return;
    for (int r = 0; r < 4; ++r)
      if (CheckOutValid(map, turned[r], offset)) {
        found.push_back({offset, r});
        return;
      }
  };
  for (int openEnd : map.GetGridIndexByState(GRID_OPEN_END)) {
    tryAnchor(openEnd);
    for (int distance : {1, 2})
      for (int cell : GetAroundIndex(openEnd, distance)) tryAnchor(cell);
  }
  return found;
}

void SortPlacements(const BattleMap& map, const Shape& shape, glm::vec2 pos, std::vector<RoadPlacement>& placements) {
  std::vector<std::pair<int, RoadPlacement>> scored;
  for (const RoadPlacement& p : placements)
    scored.emplace_back(Score(map, Rotated(shape, p.rotType), p.offset, pos), p);
  std::stable_sort(scored.begin(), scored.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
  for (std::size_t i = 0; i < scored.size(); ++i) placements[i] = scored[i].second;
}
