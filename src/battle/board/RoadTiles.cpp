#include "battle/board/RoadTiles.h"

namespace {
// Of a cell's sides, counted clockwise from the upper one, that which touches the other cell.
int SideTo(int cell, int other) {
  const int step = other - cell;
  return step == -GRID_COL ? 0 : step == 1 ? 1 : step == GRID_COL ? 2 : 3;
}
}  // namespace

std::vector<RoadTile> GetRoadTiles(const BattleMap& map) {
  std::vector<RoadTile> tiles;
  const auto add = [&tiles](std::string_view picture, std::string_view rim, int cell, int turns) {
    tiles.push_back({picture, rim, cell, turns % 4});
  };
  for (const CellList& path : map.RoadPath())
    for (int i = 0; i < path.Count(); ++i) {
      const int cell = path[i];
      int home = cell;
      for (int step : NEARBY_OFFSET)
        if (const int next = GetNearbyIndex(cell, step); map.GetGridState(next) == GRID_HOME) home = next;
      const int in = SideTo(cell, i + 1 < path.Count() ? path[i + 1] : home);
      if (i == 0) {
        add("battle/road_end", "battle/rim_end", cell, in + 2);
        continue;
      }
      const int out = SideTo(cell, path[i - 1]);
      if ((in + out) % 2 == 0)
        add(cell % 2 ? "battle/road_straight_1" : "battle/road_straight_2", "battle/rim_straight", cell, in);
      else
        add("battle/road_corner", "battle/rim_corner", cell, (in + 1) % 4 == out ? in + 3 : out + 3);
    }
  return tiles;
}
