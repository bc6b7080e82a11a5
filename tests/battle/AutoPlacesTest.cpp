#include "battle/AutoPlaces.h"

#include <glm/geometric.hpp>

#include "battle/buildings/BattleBuildings.h"
#include "battle/towers/ActorTower.h"
#include "tests/battle/Fight.h"

namespace {
int PlaceOf(int building) {
  const ActorBuilding* tower = BattleManager::Buildings().CreateStandbyBuilding(building, -1);
  const int cell = AutoPlaces().Find(static_cast<const ActorTower&>(*tower));
  EXPECT_GE(cell, 0) << building;
  return std::max(cell, 0);
}

std::ptrdiff_t RoadNear(int cell) {
  const CellList& road = BattleManager::Map().RoadPath()[0];
  return std::count_if(road.begin(), road.end(),
                       [&](int other) { return glm::distance(GetGridPos(cell), GetGridPos(other)) < 2; });
}

TEST(AutoPlaces, SuitTheKind) {
  Fight fight;
  constexpr int ARCHER = 40101, TRAP_ON_ROAD = 40801, SCHOLAR = 40901, HOOK = 41401, BEACON = 41501;
  const CellList& road = BattleManager::Map().RoadPath()[0];
  const int archer = PlaceOf(ARCHER), scholar = PlaceOf(SCHOLAR), hook = PlaceOf(HOOK);
  EXPECT_GT(RoadNear(archer), RoadNear(scholar) + 3) << "a Scholar leaves the good places to others";
  EXPECT_TRUE(road.Contains(PlaceOf(TRAP_ON_ROAD)));
  constexpr int AMONG_PLACES = 49;
  fight.AddTower("test_tower", AMONG_PLACES);
  EXPECT_TRUE(GetAroundIndex(PlaceOf(BEACON), 1).Contains(AMONG_PLACES)) << "beside whom it helps";

  // Whom a hook drags to its side has most of the way before him again.
  const auto nearest = std::min_element(road.begin(), road.end(), [&](int a, int b) {
    return glm::distance(GetGridPos(a), GetGridPos(hook)) < glm::distance(GetGridPos(b), GetGridPos(hook));
  });
  EXPECT_LT(nearest - road.begin(), road.Count() / 2);
}
}  // namespace
