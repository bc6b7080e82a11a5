#pragma once
#include <vector>

#include "battle/board/Grid.h"

// What a building covers, as rows of codes: 0 nothing, 1 a connector (a cell just outside it, where a road goes on),
// 2 road, 999 home, 1000 a tower.
using Shape = std::vector<std::vector<int>>;

// A quarter turn clockwise, and several of them.
Shape RotateArray90Degrees(const Shape& shape);
Shape Rotated(Shape shape, int turns);

// The code at a row and column of the shape, 0 outside it.
int CodeAt(const Shape& shape, int row, int col);

// The board cell of an entry when the first entry lies on `offset`; -1 beyond the right or lower edge.
constexpr int GetEntryIndex(int offset, int row, int col) {
  bool inside = offset >= 0 && offset % GRID_COL + col < GRID_COL && offset / GRID_COL + row < GRID_ROW;
  return inside ? offset + row * GRID_COL + col : -1;
}

// The code that a shape lying on `offset` puts on a cell, 0 where it does not reach.
int CodeOnGrid(const Shape& shape, int offset, int cell);

// Calls f(cell, code) for every entry above 0, row by row; cell is -1 where it lies beyond the edge.
template <class F>
void ForEachCell(const Shape& shape, int offset, F f) {
  for (int i = 0; i < static_cast<int>(shape.size()); ++i)
    for (int j = 0; j < static_cast<int>(shape[static_cast<std::size_t>(i)].size()); ++j)
      if (int code = CodeAt(shape, i, j); code > 0) f(GetEntryIndex(offset, i, j), code);
}

// True if neither the building nor its connectors reach beyond the edge.
bool IsInBattleRect(const Shape& shape, int offset);

// From the middle of what a building covers to the middle of its anchor cell.
glm::vec2 GetAnchorOffset(const Shape& shape);

// Where a building stands: a value that is replaced as a whole when the building moves, so that a place that was only
// tried changes nothing. Off the board a building has a BuildingPlace{} and covers no cell.
struct BuildingPlace {
  int offsetIndex = -1;  // anchor: the cell of the turned shape's first entry
  int rotType = 0;       // quarter turns clockwise
  Shape shape;           // as turned
  CellList cells;        // covered, without connectors

  BuildingPlace() = default;
  // An anchor beyond the edge or too near to it moves inwards until all covered cells lie on the board.
  BuildingPlace(const Shape& configured, int offset, int rotType);

  glm::vec2 Centre() const;
};
