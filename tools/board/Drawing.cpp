#include "board/Drawing.h"

#include <random>

#include "battle/board/RoadPlacement.h"
#include "engine/Json.h"

namespace {
class Reader {
 public:
  Reader(std::string_view drawing, std::span<const BuildingCfg> rows) : _rows(rows) {
    int row = 0, col = 0;
    _signs.fill('.');
    for (char c : drawing) {
      if (c == '\n') {
        ++row, col = 0;
        continue;
      }
      if (row < GRID_ROW && col < GRID_COL) _signs[static_cast<std::size_t>(row * GRID_COL + col)] = c;
      ++col;
    }
  }

  std::optional<BattleMapData> Run() {
    for (const BuildingCfg& row : _rows)
      for (int offset = 0; row.BuildingType == EBuildingType::Home && offset < GRID_MAX; ++offset) {
        _exits.clear();
        if (!IsHome(row.Shape, offset)) continue;
        _layout.buildings = {{.id = row.ID, .index = offset}};
        if (!LayRoads(0, _exits[0])) continue;
        AddTheRest();
        return _layout;
      }
    return {};
  }

 private:
  char Sign(int cell) const { return cell < 0 ? ' ' : _signs[static_cast<std::size_t>(cell)]; }
  int Count(char sign) const { return static_cast<int>(std::count(_signs.begin(), _signs.end(), sign)); }

  bool IsHome(const Shape& shape, int offset) {
    if (!IsInBattleRect(shape, offset)) return false;
    int covered = 0;
    bool fits = true;
    ForEachCell(shape, offset, [&](int cell, int code) {
      if (code == GRID_OPEN_END)
        _exits.push_back({.cells = {cell}});
      else
        ++covered;
      fits = fits && Sign(cell) == (code == GRID_OPEN_END ? '=' : '#');
    });
    return fits && covered == Count('#') && static_cast<int>(_exits.size()) == Count('O');
  }

  struct Road {
    CellList cells;  // from the exit on; the last one is open
  };

  // Tries all pieces that go on from the open end and stay on the drawn road, long ones first.
  bool LayRoads(std::size_t exit, Road road) {
    int end = road.cells.Back();
    if (Sign(end) == 'O') {
      _laid += road.cells.Count() - 1;
      if (exit + 1 < _exits.size() ? LayRoads(exit + 1, _exits[exit + 1]) : _laid == Count('=')) return true;
      _laid -= road.cells.Count() - 1;
      return false;
    }
    int before = road.cells.Count() > 1 ? road.cells[road.cells.Count() - 2] : end + GRID_COL;
    for (int length = 4; length > 0; --length)
      for (const BuildingCfg& row : _rows)
        for (int r = 0; row.BuildingType == EBuildingType::Road && r < 4; ++r) {
          Shape turned = Rotated(row.Shape, r);
          for (int offset : Anchors(turned, end)) {
            Road longer = road;
            if (!Follow(turned, offset, before, length, longer.cells)) continue;
            _layout.buildings.push_back({.id = row.ID, .index = offset, .rotType = r});
            if (LayRoads(exit, longer)) return true;
            _layout.buildings.pop_back();
          }
        }
    return false;
  }

  // Where a shape may lie so that it covers the cell.
  static CellList Anchors(const Shape& turned, int cell) {
    CellList anchors;
    for (int offset = 0; offset < GRID_MAX; ++offset)
      if (IsInBattleRect(turned, offset) && CodeOnGrid(turned, offset, cell) == GRID_ROAD) anchors.Add(offset);
    return anchors;
  }

  // Walks over the piece from the open end to its far connector.
  bool Follow(const Shape& turned, int offset, int before, int length, CellList& road) const {
    if (CodeOnGrid(turned, offset, before) != GRID_OPEN_END) return false;
    int from = before;
    for (int i = 0; i < length; ++i) {
      int at = road.Back(), next = -1;
      for (int step : NEARBY_OFFSET)
        if (int cell = GetNearbyIndex(at, step); cell >= 0 && cell != from && CodeOnGrid(turned, offset, cell) > 0)
          next = cell;
      if (next < 0 || road.Contains(next) || (Sign(next) != '=' && Sign(next) != 'O')) return false;
      road.Add(next);
      from = at;
      bool last = CodeOnGrid(turned, offset, next) == GRID_OPEN_END;
      if (last || Sign(next) == 'O') return last && i == length - 1;
    }
    return false;
  }

  void AddTheRest() {
    for (int cell = 0; cell < GRID_MAX; ++cell) {
      glm::vec2 pos = GetGridPos(cell) * 1000.0f;
      if (Sign(cell) == 'H') _layout.heroIndex = cell;
      if (Sign(cell) != 'R') continue;
      for (const BuildingCfg& row : _rows)
        if (row.BuildingType == EBuildingType::RaidPoint) {
          _layout.raids.push_back({row.ID, static_cast<int>(std::lround(pos.x)), static_cast<int>(std::lround(pos.y))});
          break;
        }
    }
  }

  std::span<const BuildingCfg> _rows;
  std::array<char, GRID_MAX> _signs;
  std::vector<Road> _exits;
  int _laid = 0;
  BattleMapData _layout;
};
}  // namespace

std::optional<BattleMapData> LayoutFromDrawing(std::string_view drawing, std::span<const BuildingCfg> rows) {
  return Reader(drawing, rows).Run();
}

std::string DrawLayout(const BattleMapData& layout, std::span<const BuildingCfg> rows) {
  std::string drawing = DrawBoard(ReadLayout(layout, rows));
  auto mark = [&](int cell, char sign) {
    if (IsOnGrid(cell)) drawing[static_cast<std::size_t>(cell + cell / GRID_COL)] = sign;
  };
  if (layout.heroIndex > 0) mark(layout.heroIndex, 'H');
  for (const RaidHoleData& raid : layout.raids) mark(raid.Cell(), 'R');
  return drawing;
}

std::string LayoutText(const BattleMapData& layout) {
  auto lines = [](const auto& items) {
    std::string text;
    for (const auto& item : items) text += (text.empty() ? "\n    " : ",\n    ") + ToJson(item);
    return text.empty() ? "[]" : "[" + text + "\n  ]";
  };
  return fmt::format("{{\n  \"buildings\": {},\n  \"raids\": {},\n  \"heroIndex\": {}\n}}\n", lines(layout.buildings),
                     lines(layout.raids), layout.heroIndex);
}

int GrownLength(const BattleMapData& layout, std::span<const BuildingCfg> rows, unsigned seed) {
  std::mt19937 random(seed);
  BattleMapData grown = layout;
  for (;;) {
    BattleMap map = ReadLayout(grown, rows);
    struct Option {
      int id;
      std::vector<RoadPlacement> places;
    };
    std::vector<Option> options;
    for (const BuildingCfg& row : rows)
      if (auto places = GetDefaultIndexList(map, row.Shape); row.BuildingType == EBuildingType::Road && !places.empty())
        options.push_back({row.ID, places});
    if (options.empty()) {
      int length = 0;
      for (const CellList& road : map.RoadPath()) length += road.Count();
      return length;
    }
    Option& option = options[random() % options.size()];
    const BuildingCfg& row =
        *std::find_if(rows.begin(), rows.end(), [&](const BuildingCfg& r) { return r.ID == option.id; });
    SortPlacements(map, row.Shape, {0, -6}, option.places);
    const RoadPlacement& place = option.places[0];
    grown.buildings.push_back({.id = option.id, .index = place.offset, .rotType = place.rotType});
  }
}
