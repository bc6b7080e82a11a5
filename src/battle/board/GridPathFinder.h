#pragma once
#include <optional>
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

  // ---- what the search asks
  std::optional<GridPosition> FindGridPosition(int index) const;    // none off the grid
  std::vector<GridPosition> FindAllGridPositions(int state) const;  // row by row
  std::vector<GridPosition> GetNeighbors(GridPosition pos) const;   // above, below, left and right, as far as there are
  static int Heuristic(GridPosition a, GridPosition b);             // steps between them if nothing is in the way

 private:
  int IndexOf(GridPosition pos) const { return pos.Row * _cols + pos.Col; }

  std::span<const int> _grids;  // states, row by row
  int _rows, _cols;
};
