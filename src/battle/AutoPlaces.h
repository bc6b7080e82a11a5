#pragma once
#include "battle/board/BattleMap.h"

class ActorTower;
struct RaidHoleData;

// Where a good player puts his towers, on the board as it is now. By eye he only sees how much road there is around a
// place, about, and whether nobody watches one of the ways yet on which they come next.
class AutoPlaces {
 public:
  explicit AutoPlaces(bool byEye = false);
  int Find(const ActorTower& tower) const;  // the best free cell for its kind, -1 for none
  void PlantFlags() const;                  // of towers with units: where the others help them most
  glm::vec2 Post() const;                   // for heroes: in the thick of it

 private:
  struct Way {
    CellList cells;
    float guard = 1;  // how well the towers watch it
  };
  void AddGrass(const RaidHoleData& hole);  // the straight way home
  float Worth(const ActorTower& tower, int cell) const;
  float Guard(int cell) const { return 1 + _guard[static_cast<std::size_t>(cell)]; }

  const bool _byEye;
  std::vector<Way> _ways;
  std::array<float, GRID_MAX> _guard{};
};
