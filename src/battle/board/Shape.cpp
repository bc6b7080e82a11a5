#include "battle/board/Shape.h"

Shape RotateArray90Degrees(const Shape& shape) {
  std::size_t rows = shape.size(), cols = rows ? shape[0].size() : 0;
  Shape turned(cols, std::vector<int>(rows));
  for (std::size_t i = 0; i < rows; ++i)
    for (std::size_t j = 0; j < cols; ++j) turned[j][rows - 1 - i] = shape[i][j];
  return turned;
}

Shape Rotated(Shape shape, int turns) {
  for (; turns > 0; --turns) shape = RotateArray90Degrees(shape);
  return shape;
}

int CodeAt(const Shape& shape, int row, int col) {
  if (row < 0 || row >= static_cast<int>(shape.size())) return 0;
  const std::vector<int>& codes = shape[static_cast<std::size_t>(row)];
  return col < 0 || col >= static_cast<int>(codes.size()) ? 0 : codes[static_cast<std::size_t>(col)];
}

int CodeOnGrid(const Shape& shape, int offset, int cell) {
  return CodeAt(shape, cell / GRID_COL - offset / GRID_COL, cell % GRID_COL - offset % GRID_COL);
}

bool IsInBattleRect(const Shape& shape, int offset) {
  bool inside = IsOnGrid(offset);
  ForEachCell(shape, offset, [&](int cell, int) { inside = inside && cell >= 0; });
  return inside;
}

glm::vec2 GetAnchorOffset(const Shape& shape) {
  Rect covered;
  for (std::size_t i = 0; i < shape.size(); ++i)
    for (std::size_t j = 0; j < shape[i].size(); ++j)
      if (const glm::vec2 at{j, i}; shape[i][j] >= 2) covered.Add({at, at});
  return covered.Empty() ? glm::vec2{} : covered.Centre() * glm::vec2{-GRID_SIZE, GRID_SIZE};
}

BuildingPlace::BuildingPlace(const Shape& configured, int offset, int rotType)
    : rotType(rotType & 3), shape(Rotated(configured, rotType & 3)) {
  offset = std::clamp(offset, 0, GRID_MAX - 1);
  int row = offset / GRID_COL, col = offset % GRID_COL, lastRow = 0, lastCol = 0;
  for (int i = 0; i < static_cast<int>(shape.size()); ++i)
    for (int j = 0; j < static_cast<int>(shape[0].size()); ++j)
      if (CodeAt(shape, i, j) >= 2) lastRow = i, lastCol = std::max(lastCol, j);
  row = std::min(row, GRID_ROW - 1 - lastRow);
  if (col + lastCol >= GRID_COL) col = GRID_COL - static_cast<int>(shape[0].size());
  offsetIndex = row * GRID_COL + col;
  ForEachCell(shape, offsetIndex, [this](int cell, int code) {
    if (code >= 2) cells.Add(cell);
  });
}

glm::vec2 BuildingPlace::Centre() const {
  Rect middles;
  for (int cell : cells) middles.Add({GetGridPos(cell), GetGridPos(cell)});
  return cells.Empty() ? glm::vec2{} : middles.Centre();
}
