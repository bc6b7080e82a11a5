#pragma once
// The room battle/board/: the rules of the board, without objects. The packer and the tools need no more.

#include <bitset>
#include <span>

#include "battle/board/Shape.h"
#include "config/Enums.h"

// The board by its rules: what lies on each cell, and the roads that lead to the home.
//
// It owns no building. Whoever does calls UpdateGridUsed after each change with all that stand on the board; every
// answer holds until then. Plain data without objects or drawing, so that the battle, the offers, the check of a
// level and the simulated player ask the same rules; a copy is a board to try things on.
//
// State of a cell, always the highest of what lies on it:
enum EGridState {
  GRID_EMPTY = 0,
  GRID_OPEN_END = 1,  // where a road ends and enemies climb out; also the connector of a piece that joins no road
  GRID_ROAD = 2,      // counted from the open end towards the home: 2, 3, 4 ... up to 998
  GRID_HOME = 999,
  GRID_TOWER = 1000,
};
constexpr bool IsRoadState(int state) { return state >= GRID_ROAD && state < GRID_HOME; }

// A building as the board sees it.
struct BoardBuilding {
  int cfgID = 0;
  int insID = 0;
  EBuildingType type = EBuildingType::None;
  const BuildingPlace* place = nullptr;
};

class BattleMap {
 public:
  // Reads the board anew. The building `ignoreID` is in the player's hand and does not count.
  void UpdateGridUsed(std::span<const BoardBuilding> buildings, int ignoreID = 0);

  // ---- cells
  int GetGridState(int cell) const { return IsOnGrid(cell) ? _state[static_cast<std::size_t>(cell)] : -1; }
  int GetGridStateByPos(glm::vec2 pos) const;  // 0 off the board
  CellList GetGridIndexByState(int state) const;
  Rect BattleRect() const;                            // the whole board
  const Rect& HomeRect() const { return _homeRect; }  // empty without a home
  const Rect& ViewRect() const { return _viewRect; }  // all that is used
  // All that is used, as if `exclude` were gone and `add` stood here already.
  Rect CalcViewRect(const BuildingPlace* add, const BuildingPlace* exclude) const;

  // ---- roads, each from its open end to the cell before the home, in the order of the home's exits
  const std::vector<CellList>& RoadPath() const { return _roadPath; }
  bool CheckGridOnRoad(int cell) const { return FindRoad(cell) != nullptr; }
  bool CheckPosInRoad(glm::vec2 pos) const;
  bool CheckIndexInRoad(const CellList& cells) const;  // one road holds them all
  int GetGridCountToPathEnd(int cell) const;           // cells from here to the home, -1 off the roads
  // Where a line enters and leaves the cells, one cell after the other.
  static std::vector<glm::vec2> GetCrossRoadPoint(glm::vec2 start, glm::vec2 end);
  // In the smallest square around the cell, or straight ahead in one of the four directions; -1 for none.
  int GetNearRoad(int cell, int range, bool isStraight = false) const;
  std::vector<glm::vec2> GetPath(glm::vec2 from, glm::vec2 to) const;  // along one road, or straight to the point
  std::vector<glm::vec2> GetEnemyPath(glm::vec2 from, bool onRoad) const;
  glm::vec2 GetNearHole(glm::vec2 pos) const;
  glm::vec2 GetNearHomePos(glm::vec2 pos) const { return _homeRect.Clamp(pos); }
  struct Hole {
    glm::vec2 pos;
    float angle;  // degrees, as the road leaves it
  };
  std::vector<Hole> GetHolePosAndRot() const;
  float GetGridByRot(int cell) const;  // how the road runs here, in degrees
  // From the road's last cell to the first of these cells that continues it: {0, 0} or one step along an axis.
  glm::vec2 GetJointStep(const CellList& cells) const;

  // ---- where things may stand
  // A tower may stand here: free, and at most two cells from a road. With `ignoreExists` also in place of a tower.
  bool CheckIndexValid(int cell, bool ignoreExists = false) const;
  bool CheckTowerCanSet(int cell, const Shape& shape, bool ignoreExists = false) const;
  // No part lies on anything but an open end.
  bool CheckShapeValid(const Shape& shape, int offset) const;
  // The cell a tower takes when it is tapped, near other towers and far from the home; -1 if there is none.
  // Traps stand on the road itself.
  int GetDefaultIndex(const Shape& shape, bool onRoad) const;

  // ---- what the offers ask
  int GetEmptyValidCount() const;  // free cells next to the roads
  // How well a road piece helps a road end near the edge to turn away: `strong`, `weak` or 0.
  int GetRoadExtraWeight(int cfgID, int strong, int weak) const;

 private:
  void Raise(int cell, int state);
  const CellList* FindRoad(int cell) const;
  void ChainRoad(const BuildingPlace& home, int exit, std::vector<const BoardBuilding*>& pieces);

  std::array<int, GRID_MAX> _state{};
  std::bitset<GRID_MAX> _tower;  // cells with a tower, traps included
  std::vector<CellList> _roadPath;
  Rect _homeRect, _viewRect;
};
