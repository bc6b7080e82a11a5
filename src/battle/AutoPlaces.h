#pragma once
#include "battle/board/BattleMap.h"

class ActorTower;

// Where a good player puts his towers, on the board as it is now.
class AutoPlaces {
 public:
  AutoPlaces();
  int Find(const ActorTower& tower) const;  // the best free cell for its kind, -1 for none
  void PlantFlags() const;                  // of towers with units: where the others help them most
  glm::vec2 Post() const;                   // for heroes: in the thick of it

 private:
  struct Way {
    CellList cells;
    float guard = 1;  // how well the towers watch it
  };
  float Worth(const ActorTower& tower, int cell) const;
  float Guard(int cell) const { return 1 + _guard[static_cast<std::size_t>(cell)]; }

  std::vector<Way> _ways;  // the roads, and the straight ways from the side holes over the grass
  std::array<float, GRID_MAX> _guard{};
};
