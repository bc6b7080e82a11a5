#pragma once
#include "battle/board/BattleMap.h"

// How a road is drawn: a picture on each of its cells, turned by quarters clockwise. All together are one band. Some
// grounds want a rim below all of them.
struct RoadTile {
  std::string_view picture, rim;
  int cell = 0, turns = 0;
};
std::vector<RoadTile> GetRoadTiles(const BattleMap& map);
