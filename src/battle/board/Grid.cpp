#include "battle/board/Grid.h"

#include "engine/Log.h"

CellList GetAroundIndex(int cell, int radius) {
  CellList around;
  int row = cell / GRID_COL, col = cell % GRID_COL;
  for (int r = std::max(0, row - radius); r <= std::min(GRID_ROW - 1, row + radius); ++r)
    for (int c = std::max(0, col - radius); c <= std::min(GRID_COL - 1, col + radius); ++c)
      if (r != row || c != col) around.Add(r * GRID_COL + c);
  return around;
}

glm::vec2 GetGridPos(int cell) {
  if (!IsOnGrid(cell)) {
    Log::Warn("-----grid index:{0} not in battle map", cell);
    return {0, 0};
  }
  return {(static_cast<float>(cell % GRID_COL) - 0.5f * (GRID_COL - 1)) * GRID_SIZE,
          (0.5f * (GRID_ROW - 1) - static_cast<float>(cell / GRID_COL)) * GRID_SIZE};
}

Rect GetGridRectByIndex(int cell) {
  return Rect::Around(GetGridPos(std::clamp(cell, 0, GRID_MAX - 1)), {GRID_SIZE, GRID_SIZE});
}

int GetGridIndexByPos(glm::vec2 pos) {
  Rect first = GetGridRectByIndex(0), last = GetGridRectByIndex(GRID_MAX - 1);
  if (pos.x < first.min.x || pos.x > last.max.x || pos.y > first.max.y || pos.y < last.min.y) return -1;
  int col = std::min(GRID_COL - 1, static_cast<int>((pos.x - first.min.x) / GRID_SIZE));
  int row = std::min(GRID_ROW - 1, static_cast<int>((first.max.y - pos.y) / GRID_SIZE));
  if (col > 0 && pos.x <= GetGridRectByIndex(col - 1).max.x) --col;
  if (row > 0 && pos.y >= GetGridRectByIndex((row - 1) * GRID_COL).min.y) --row;
  return row * GRID_COL + col;
}
