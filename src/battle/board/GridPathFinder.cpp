#include "battle/board/GridPathFinder.h"

#include <algorithm>
#include <cstdlib>
#include <queue>
#include <tuple>

std::vector<int> GridPathFinder::FindPathAStar(GridPosition start, GridPosition end) const {
  auto indexOf = [this](GridPosition p) { return p.Row * _cols + p.Col; };
  auto estimate = [&](GridPosition p) { return std::abs(p.Row - end.Row) + std::abs(p.Col - end.Col); };

  std::vector<int> cost(_grids.size(), -1), cameFrom(_grids.size(), -1);
  using Open = std::tuple<int, int, int>;  // cost of the whole way, order of discovery, cell
  std::priority_queue<Open, std::vector<Open>, std::greater<>> open;
  int found = 0;
  cost[static_cast<std::size_t>(indexOf(start))] = 0;
  open.emplace(estimate(start), found++, indexOf(start));

  while (!open.empty()) {
    int current = std::get<2>(open.top());
    open.pop();
    if (current == indexOf(end)) {
      std::vector<int> path;
      for (int cell = current; cell >= 0; cell = cameFrom[static_cast<std::size_t>(cell)]) path.push_back(cell);
      std::reverse(path.begin(), path.end());
      return path;
    }
    auto [row, col] = PositionOf(current);
    for (GridPosition next : {GridPosition{row - 1, col}, {row + 1, col}, {row, col - 1}, {row, col + 1}}) {
      if (next.Row < 0 || next.Row >= _rows || next.Col < 0 || next.Col >= _cols) continue;
      auto cell = static_cast<std::size_t>(indexOf(next));
      int nextCost = cost[static_cast<std::size_t>(current)] + 1;
      if (_grids[cell] < StateStart || _grids[cell] > StateEnd || (cost[cell] >= 0 && cost[cell] <= nextCost)) continue;
      cost[cell] = nextCost;
      cameFrom[cell] = current;
      open.emplace(nextCost + estimate(next), found++, indexOf(next));
    }
  }
  return {};
}

std::vector<int> GridPathFinder::FindAllGrids(int state) const {
  std::vector<int> cells;
  for (std::size_t i = 0; i < _grids.size(); ++i)
    if (_grids[i] == state) cells.push_back(static_cast<int>(i));
  return cells;
}

std::vector<int> GridPathFinder::FindPath(int startIndex) const {
  std::vector<int> best;
  if (startIndex < 0 || startIndex >= static_cast<int>(_grids.size())) return best;
  for (int end : FindAllGrids(StateEnd))
    for (int middle : FindAllGrids(StateMiddle)) {
      std::vector<int> path = FindPathAStar(PositionOf(startIndex), PositionOf(middle));
      std::vector<int> rest = FindPathAStar(PositionOf(middle), PositionOf(end));
      if (path.empty() || rest.empty()) continue;
      path.insert(path.end(), rest.begin() + 1, rest.end());
      if (best.empty() || path.size() < best.size()) best = std::move(path);
    }
  return best;
}
