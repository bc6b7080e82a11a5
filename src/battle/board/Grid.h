#pragma once
#include <algorithm>
#include <array>
#include <cassert>
#include <cstdint>
#include <initializer_list>

#include "engine/Rect.h"

// The cells of the board: 16 rows of 9, counted from the top left. Cell 13 is the fifth of the second row.
// The middle of the board is the world's origin, and up is towards row 0.
constexpr int GRID_COL = 9, GRID_ROW = 16, GRID_MAX = GRID_COL * GRID_ROW;
constexpr float GRID_SIZE = 0.76f;  // world units from cell to cell

// Steps to the cell above, below, left and right; every search looks in this order.
constexpr std::array NEARBY_OFFSET{-GRID_COL, GRID_COL, -1, 1};

constexpr bool IsOnGrid(int cell) { return cell >= 0 && cell < GRID_MAX; }

// The cell some steps away in one of the four directions; -1 beyond the edge.
constexpr int GetNearbyIndex(int cell, int offset, int distance = 1) {
  int target = cell + offset * distance;
  bool sideways = offset == 1 || offset == -1;
  return IsOnGrid(target) && (!sideways || target / GRID_COL == cell / GRID_COL) ? target : -1;
}

// Cells in the order in which they were added, kept in place: searches allocate nothing.
class CellList {
 public:
  CellList() = default;
  CellList(std::initializer_list<int> cells) {
    for (int cell : cells) Add(cell);
  }
  void Add(int cell) {
    assert(IsOnGrid(cell) && _count < GRID_MAX);
    _cells[static_cast<std::size_t>(_count++)] = static_cast<std::uint8_t>(cell);
  }
  void Reverse() { std::reverse(_cells.begin(), _cells.begin() + _count); }
  void RemoveLast() { --_count; }

  // Where the cell stands in the list; -1 if it does not.
  int Find(int cell) const {
    auto found = std::find(begin(), end(), cell);
    return found == end() ? -1 : static_cast<int>(found - begin());
  }
  bool Contains(int cell) const { return Find(cell) >= 0; }

  int operator[](int i) const { return _cells[static_cast<std::size_t>(i)]; }
  int Front() const { return (*this)[0]; }
  int Back() const { return (*this)[_count - 1]; }
  int Count() const { return _count; }
  bool Empty() const { return _count == 0; }
  const std::uint8_t* begin() const { return _cells.data(); }
  const std::uint8_t* end() const { return _cells.data() + _count; }
  bool operator==(const CellList& other) const { return std::equal(begin(), end(), other.begin(), other.end()); }

 private:
  std::array<std::uint8_t, GRID_MAX> _cells{};
  int _count = 0;
};

// The cells of the square around a cell, without that cell, row by row; nothing wraps round an edge.
CellList GetAroundIndex(int cell, int radius);

glm::vec2 GetGridPos(int cell);        // its middle; that of the board, and a warning, off the board
Rect GetGridRectByIndex(int cell);     // the nearest cell's, off the board
int GetGridIndexByPos(glm::vec2 pos);  // -1 off the board; a shared edge belongs to the lower cell
