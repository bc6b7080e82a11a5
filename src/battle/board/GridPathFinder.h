#pragma once
#include <span>
#include <vector>

// Shortest ways over the cells of a grid, four neighbours each. Cells of the states 1 to 3 can be walked.
struct GridPosition {
  int Row = 0, Col = 0;
  bool operator==(const GridPosition&) const = default;
};

class GridPathFinder {
 public:
  enum State { StateEmpty = 0, StateStart = 1, StateMiddle = 2, StateEnd = 3 };

  GridPathFinder(std::span<const int> grids, int row, int col) : _grids(grids), _rows(row), _cols(col) {}

  // The shortest way from a cell over one middle cell to one end cell; empty if there is none.
  std::vector<int> FindPath(int startIndex) const;
  std::vector<int> FindPathAStar(GridPosition start, GridPosition end) const;

 private:
  std::vector<int> FindAllGrids(int state) const;
  GridPosition PositionOf(int index) const { return {index / _cols, index % _cols}; }

  std::span<const int> _grids;  // states, row by row
  int _rows, _cols;
};
