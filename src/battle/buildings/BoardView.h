#pragma once
#include "battle/board/RoadTiles.h"
#include "engine/Image.h"

enum class EBattleState;

// What is seen of the board itself: roads as one band, free cells while the player builds, and what grows where nothing
// stands. It follows the battle by itself; nobody calls it.
class BoardView final : public Component {
 public:
  Bound<Object> cell;                 // copied for all cells, as grid_0 to grid_143
  Bound<Sprite> mark;                 // copied for the cells under a building in the player's hand
  Bound<Object> rims, roads, plants;  // their parents; rims lie below all roads
  Maybe<Object> air;                  // what floats over each ground, by its name
  FIELDS_OF(Component, cell, mark, rims, roads, plants, air)

  void OnCreated() override;
  void OnEnabled() override;
  void OnFrame() override;

 private:
  void Refresh();
  void ShowCells();
  void ShowMarks(std::span<const int> cells, bool isValid);
  void ShowRoads();
  void ShowPlants();
  void AddRoad(const RoadTile& tile);
  void ShowAir();

  std::array<Object*, GRID_MAX> _cells{};
  std::vector<Sprite*> _marks, _rims, _roads;  // as many as were needed so far
  std::size_t _roadCount = 0;
  EBattleState _state{};
  int _level = 0;                                // whose plants stand there
  std::string_view _ground;                      // on which ground
  std::vector<std::pair<int, Object*>> _plants;  // with their cells
};
