#pragma once
#include "battle/board/LayoutCheck.h"

// The buildings of the game as far as the board cares, so that its tests need no tables.
inline Shape ParseShape(std::string_view text) {
  Shape shape;
  FromText({&TypeOf<Shape>::type, &shape}, text);
  return shape;
}

inline void PrintTo(const CellList& cells, std::ostream* out) {
  for (int cell : cells) *out << cell << ' ';
}

inline const std::vector<BuildingCfg>& TestBuildings() {
  static const std::vector<BuildingCfg> rows = [] {
    std::vector<BuildingCfg> all;
    auto add = [&](int id, std::string_view shape) {
      all.push_back({.ID = id, .BuildingType = static_cast<EBuildingType>(id / 10000), .Shape = ParseShape(shape)});
    };
    add(10101, "0 1 0/999 999 999/999 999 999");
    add(10102, "1 0 1/999 999 999/999 999 999");
    add(20101, "1/2/1");
    add(20102, "2 1/2 0/1 0");
    add(20103, "1/2/2/1");
    add(20105, "0 1/2 2/1 0");
    add(20106, "1 0/2 2/0 1");
    add(20107, "2 2 2/1 0 1");
    add(20108, "1 2/0 2/0 1");
    add(40101, "1000");
    add(40801, "1000");
    add(60101, "0");
    return all;
  }();
  return rows;
}

inline const Shape& ShapeOf(int id) {
  for (const BuildingCfg& row : TestBuildings())
    if (row.ID == id) return row.Shape;
  static const Shape none;
  return none;
}
