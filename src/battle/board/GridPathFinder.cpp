#include "battle/board/GridPathFinder.h"

#include <algorithm>
#include <cstdlib>
#include <queue>
#include <tuple>

std::optional<GridPosition> GridPathFinder::FindGridPosition(int index) const {
  if (index < 0 || index >= static_cast<int>(_grids.size())) return {};
  return GridPosition{index / _cols, index % _cols};
}

std::vector<GridPosition> GridPathFinder::FindAllGridPositions(int state) const {
  std::vector<GridPosition> found;
  for (int i = 0; i < static_cast<int>(_grids.size()); ++i)
    if (_grids[static_cast<std::size_t>(i)] == state) found.push_back(*FindGridPosition(i));
  return found;
}

std::vector<GridPosition> GridPathFinder::GetNeighbors(GridPosition pos) const {
  const auto [row, col] = pos;
  std::vector<GridPosition> near{{row - 1, col}, {row + 1, col}, {row, col - 1}, {row, col + 1}};
  std::erase_if(near, [this](GridPosition p) { return p.Row < 0 || p.Row >= _rows || p.Col < 0 || p.Col >= _cols; });
  return near;
}

int GridPathFinder::Heuristic(GridPosition a, GridPosition b) {
  return std::abs(a.Row - b.Row) + std::abs(a.Col - b.Col);
}

std::vector<int> GridPathFinder::FindPathAStar(GridPosition start, GridPosition end) const {
  std::vector<int> cost(_grids.size(), -1), cameFrom(_grids.size(), -1);
  using Open = std::tuple<int, int, int>;  // cost of the whole way, order of discovery, cell
  std::priority_queue<Open, std::vector<Open>, std::greater<>> open;
  int found = 0;
  cost[static_cast<std::size_t>(IndexOf(start))] = 0;
  open.emplace(Heuristic(start, end), found++, IndexOf(start));

  while (!open.empty()) {
    int current = std::get<2>(open.top());
    open.pop();
    if (current == IndexOf(end)) {
      std::vector<int> path;
      for (int cell = current; cell >= 0; cell = cameFrom[static_cast<std::size_t>(cell)]) path.push_back(cell);
      std::reverse(path.begin(), path.end());
      return path;
    }
    for (GridPosition next : GetNeighbors(*FindGridPosition(current))) {
      auto cell = static_cast<std::size_t>(IndexOf(next));
      int nextCost = cost[static_cast<std::size_t>(current)] + 1;
      if (_grids[cell] < StateStart || _grids[cell] > StateEnd || (cost[cell] >= 0 && cost[cell] <= nextCost)) continue;
      cost[cell] = nextCost;
      cameFrom[cell] = current;
      open.emplace(nextCost + Heuristic(next, end), found++, IndexOf(next));
    }
  }
  return {};
}

std::vector<int> GridPathFinder::FindPath(int startIndex) const {
  std::vector<int> best;
  const auto start = FindGridPosition(startIndex);
  if (!start) return best;
  for (GridPosition end : FindAllGridPositions(StateEnd))
    for (GridPosition middle : FindAllGridPositions(StateMiddle)) {
      std::vector<int> path = FindPathAStar(*start, middle);
      std::vector<int> rest = FindPathAStar(middle, end);
      if (path.empty() || rest.empty()) continue;
      path.insert(path.end(), rest.begin() + 1, rest.end());
      if (best.empty() || path.size() < best.size()) best = std::move(path);
    }
  return best;
}
