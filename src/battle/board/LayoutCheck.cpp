#include "battle/board/LayoutCheck.h"

#include <fmt/format.h>

#include "battle/board/RoadPlacement.h"

namespace {
constexpr int NEEDED_PLACES = 16;  // three offers a wave, and not everything merges
constexpr int NEEDED_AHEAD = 4;    // free cells before an open end, so that a road can grow at all

struct Standing {
  const BuildingCfg* row;
  BuildingPlace place;
};

const BuildingCfg* FindRow(std::span<const BuildingCfg> rows, int id) {
  auto found = std::find_if(rows.begin(), rows.end(), [&](const BuildingCfg& row) { return row.ID == id; });
  return found == rows.end() ? nullptr : &*found;
}

BattleMap ReadBoard(const std::vector<Standing>& all) {
  std::vector<BoardBuilding> buildings;
  for (const Standing& b : all)
    buildings.push_back({.cfgID = b.row->ID, .type = b.row->BuildingType, .place = &b.place});
  BattleMap map;
  map.UpdateGridUsed(buildings);
  return map;
}

std::string CellName(int cell) {
  return fmt::format("cell {} (row {}, column {})", cell, cell / GRID_COL, cell % GRID_COL);
}
std::string NameOf(const Standing& b) {
  return fmt::format("building {} at {}", b.row->ID, CellName(b.place.offsetIndex));
}

class Checker {
 public:
  Checker(const BattleMapData& layout, std::span<const BuildingCfg> rows) : _layout(layout), _rows(rows) {}

  // Later steps only make sense once the earlier ones found nothing.
  std::vector<std::string> Run() {
    CheckBuildings();
    if (_reasons.empty()) CheckOverlaps();
    if (!_reasons.empty()) return _reasons;
    _map = ReadBoard(_all);
    CheckRoads();
    if (_reasons.empty()) CheckRoom();
    CheckHeroesAndRaids();
    return _reasons;
  }

 private:
  template <class... A>
  void Say(fmt::format_string<A...> text, A&&... args) {
    _reasons.push_back(fmt::format(text, std::forward<A>(args)...));
  }

  void CheckBuildings() {
    int homes = 0;
    for (const BattleBuildingData& b : _layout.buildings) {
      const BuildingCfg* row = FindRow(_rows, b.id);
      if (!row) {
        Say("there is no building {}", b.id);
      } else if (b.rotType < 0 || b.rotType > 3) {
        Say("building {} has rotType {}, which goes from 0 to 3", b.id, b.rotType);
      } else if (!IsInBattleRect(Rotated(row->Shape, b.rotType), b.index)) {
        Say("building {} at cell {} reaches beyond the edge of the board", b.id, b.index);
      } else {
        _all.push_back({row, BuildingPlace(row->Shape, b.index, b.rotType)});
        homes += row->BuildingType == EBuildingType::Home;
      }
    }
    if (homes != 1) Say("a board has one home, this one has {}", homes);
  }

  void CheckOverlaps() {
    for (std::size_t i = 0; i < _all.size(); ++i)
      for (std::size_t k = 0; k < i; ++k)
        for (int cell : _all[i].place.cells)
          if (_all[k].place.cells.Contains(cell)) {
            Say("{} and {} both cover {}", NameOf(_all[k]), NameOf(_all[i]), CellName(cell));
            break;
          }
  }

  void CheckRoads() {
    std::string ends;
    for (const CellList& road : _map.RoadPath()) ends += (ends.empty() ? "" : ", ") + CellName(road.Front());
    if (ends.empty()) Say("the home has no exit");
    for (const Standing& b : _all)
      if (b.row->BuildingType == EBuildingType::Road && !_map.CheckIndexInRoad(b.place.cells))
        Say("{} joins no road: its near connector belongs on a road's last cell, its first cell on the open end; "
            "roads end at {}",
            NameOf(b), ends);
    for (const CellList& road : _map.RoadPath()) {
      auto cover = std::find_if(_all.begin(), _all.end(),
                                [&](const Standing& b) { return b.place.cells.Contains(road.Front()); });
      if (road.Count() < 2)
        Say("the exit at {} has no road, and without one no piece can be joined to it", CellName(road.Front()));
      else if (cover != _all.end())
        Say("no open end: the road from the exit at {} ends under {}", CellName(road.Back()), NameOf(*cover));
    }
  }

  void CheckRoom() {
    for (const CellList& road : _map.RoadPath()) {
      int end = road[0], step = road[0] - road[1], ahead = 0;
      while (_map.GetGridState(GetNearbyIndex(end, step, ahead + 1)) == GRID_EMPTY) ++ahead;
      if (ahead < NEEDED_AHEAD)
        Say("the open end at {} has {} free cells before it, a road needs {} to grow", CellName(end), ahead,
            NEEDED_AHEAD);
      if (std::none_of(_rows.begin(), _rows.end(), [&](const BuildingCfg& row) { return FitsEnd(row, end); }))
        Say("no road piece fits the open end at {}", CellName(end));
    }
    int places = 0;
    for (int cell = 0; cell < GRID_MAX; ++cell) places += _map.CheckIndexValid(cell);
    if (places < NEEDED_PLACES) Say("only {} places for towers, a level needs {}", places, NEEDED_PLACES);
  }

  bool FitsEnd(const BuildingCfg& row, int end) const {
    if (row.BuildingType != EBuildingType::Road) return false;
    auto placements = GetDefaultIndexList(_map, row.Shape);
    return std::any_of(placements.begin(), placements.end(), [&](const RoadPlacement& p) {
      return CodeOnGrid(Rotated(row.Shape, p.rotType), p.offset, end) == GRID_ROAD;
    });
  }

  void CheckHeroesAndRaids() {
    int heroes =
        _layout.heroIndex > 0 ? _layout.heroIndex : GetGridIndexByPos(_map.HomeRect().Centre() - glm::vec2(0, 1));
    if (_map.GetGridState(heroes) != GRID_EMPTY) Say("the heroes have no free place at {}", CellName(heroes));
    for (const RaidHoleData& raid : _layout.raids) {
      const BuildingCfg* row = FindRow(_rows, raid.ID);
      if (!row || row->BuildingType != EBuildingType::RaidPoint) Say("{} is no side hole", raid.ID);
      if (_map.GetGridState(raid.Cell()) != GRID_EMPTY)
        Say("the side hole at {}, {} is not on free ground", raid.PosX, raid.PosY);
    }
  }

  const BattleMapData& _layout;
  std::span<const BuildingCfg> _rows;
  std::vector<Standing> _all;
  BattleMap _map;
  std::vector<std::string> _reasons;
};
}  // namespace

std::vector<std::string> CheckLayout(const BattleMapData& layout, std::span<const BuildingCfg> rows) {
  return Checker(layout, rows).Run();
}

BattleMap ReadLayout(const BattleMapData& layout, std::span<const BuildingCfg> rows) {
  std::vector<Standing> all;
  for (const BattleBuildingData& b : layout.buildings)
    if (const BuildingCfg* row = FindRow(rows, b.id))
      all.push_back({row, BuildingPlace(row->Shape, b.index, b.rotType)});
  return ReadBoard(all);
}

std::string DrawBoard(const BattleMap& map) {
  std::string text;
  for (int cell = 0; cell < GRID_MAX; ++cell) {
    int state = map.GetGridState(cell);
    char sign = map.CheckIndexValid(cell) ? '+' : '.';
    if (state == GRID_TOWER)
      sign = 'T';
    else if (state == GRID_HOME)
      sign = '#';
    else if (state != GRID_EMPTY)
      sign = !map.CheckGridOnRoad(cell) ? '?' : state == GRID_OPEN_END ? 'O' : '=';
    text += sign;
    if (cell % GRID_COL == GRID_COL - 1) text += '\n';
  }
  return text;
}
