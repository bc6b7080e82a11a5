#include <gtest/gtest.h>

#include <random>

#include "battle/board/RoadPlacement.h"
#include "engine/Json.h"
#include "tests/battle/Buildings.h"
#include "tests/support/ExpectLog.h"

namespace {
constexpr std::string_view GARDEN_GATE =
    R"({"buildings":[{"id":10101,"index":93,"flagIndex":0,"rotType":0,"isLock":false},{"id":20103,"index":76,"flagIndex":0,"rotType":0,"isLock":false},{"id":20108,"index":76,"flagIndex":0,"rotType":3,"isLock":false},{"id":20107,"index":59,"flagIndex":0,"rotType":1,"isLock":false},{"id":20103,"index":57,"flagIndex":0,"rotType":1,"isLock":false},{"id":20102,"index":47,"flagIndex":0,"rotType":3,"isLock":false},{"id":20101,"index":38,"flagIndex":0,"rotType":0,"isLock":false}],"raids":[],"heroIndex":0})";
constexpr std::string_view TWO_BRIDGES =
    R"({"buildings":[{"id":10102,"index":93,"flagIndex":0,"rotType":0,"isLock":false},{"id":20103,"index":75,"flagIndex":0,"rotType":0,"isLock":false},{"id":20102,"index":73,"flagIndex":0,"rotType":1,"isLock":false},{"id":20108,"index":55,"flagIndex":0,"rotType":2,"isLock":false},{"id":20101,"index":46,"flagIndex":0,"rotType":0,"isLock":false},{"id":20103,"index":77,"flagIndex":0,"rotType":0,"isLock":false},{"id":20108,"index":77,"flagIndex":0,"rotType":3,"isLock":false},{"id":20102,"index":60,"flagIndex":0,"rotType":2,"isLock":false},{"id":20101,"index":52,"flagIndex":0,"rotType":0,"isLock":false}],"raids":[],"heroIndex":0})";

BattleMapData Parse(std::string_view layout) { return FromJson<BattleMapData>(layout).value(); }
BattleMap Read(std::string_view layout) { return ReadLayout(Parse(layout), TestBuildings()); }

// A board on which buildings are put one by one.
class Site {
 public:
  int Put(int id, int offset, int rotType = 0) {
    _places.push_back(std::make_unique<BuildingPlace>(ShapeOf(id), offset, rotType));
    int insID = static_cast<int>(_places.size());
    _all.push_back({id, insID, static_cast<EBuildingType>(id / 10000), _places.back().get()});
    map.UpdateGridUsed(_all);
    return insID;
  }
  void Lift(int insID) { map.UpdateGridUsed(_all, insID); }
  BattleMap map;

 private:
  std::vector<std::unique_ptr<BuildingPlace>> _places;
  std::vector<BoardBuilding> _all;
};

// The home in the usual place with a straight road to row 7: cells 67, 76, 85, 94.
struct StraightRoad : Site {
  StraightRoad() {
    Put(10101, 93);
    Put(20103, 76);
    Put(20101, 67);
  }
};

TEST(Board, ALineCrossesTheSidesOfCells) {
  const glm::vec2 from = GetGridPos(40), step = GetGridPos(41) - from;
  const auto points = BattleMap::GetCrossRoadPoint(from, from + 2.f * step);
  ASSERT_EQ(points.size(), 4u) << "out of the first, in and out of the second, into the third";
  for (const glm::vec2 point : points) EXPECT_FLOAT_EQ(point.y, from.y);
  EXPECT_NEAR(std::abs(points[0].x - from.x), GetGridRectByIndex(40).Size().x / 2, .001f);
}

TEST(Board, ReadsTheBoardsOfTheWorldAsTheyAreDrawn) {
  BattleMap gate = Read(GARDEN_GATE), bridges = Read(TWO_BRIDGES);
  EXPECT_EQ(DrawBoard(gate), R"(.........
.........
.........
.........
..O++++..
++=++++..
++=====++
..++++=++
..++===++
..++=++..
..++=++..
...###...
...###...
.........
.........
.........
)");
  EXPECT_EQ(DrawBoard(bridges), R"(.........
.........
.........
.........
.........
.O.....O.
+=++.++=+
+=++.++=+
+===+===+
.++=+=++.
.++=+=++.
...###...
...###...
.........
.........
.........
)");
  ASSERT_EQ(gate.RoadPath().size(), 1u);
  EXPECT_EQ(gate.RoadPath()[0], (CellList{38, 47, 56, 57, 58, 59, 60, 69, 78, 77, 76, 85, 94}));
  for (int i = 0; i < 13; ++i) EXPECT_EQ(gate.GetGridState(gate.RoadPath()[0][i]), i + 1);
  ASSERT_EQ(bridges.RoadPath().size(), 2u);
  EXPECT_EQ(bridges.RoadPath()[0].Count(), 8);
  EXPECT_EQ(bridges.RoadPath()[1].Count(), 8);
  EXPECT_EQ(CheckLayout(Parse(GARDEN_GATE), TestBuildings()), std::vector<std::string>{});
  EXPECT_EQ(CheckLayout(Parse(TWO_BRIDGES), TestBuildings()), std::vector<std::string>{});
}

TEST(Board, RoadPiecesThatDoNotMeetTheOpenEndStayAside) {
  Site site;
  site.Put(10101, 93);
  EXPECT_EQ(site.map.RoadPath()[0], (CellList{94}));  // the exit alone
  EXPECT_TRUE(site.map.GetHolePosAndRot().empty());
  EXPECT_TRUE(GetDefaultIndexList(site.map, ShapeOf(20101)).empty());  // nothing joins a bare home

  site.Put(20101, 85);
  int next = site.Put(20101, 76);
  site.Put(20101, 40);  // somewhere else
  EXPECT_EQ(site.map.RoadPath()[0], (CellList{76, 85, 94}));
  EXPECT_EQ(site.map.GetGridState(49), GRID_ROAD);
  EXPECT_FALSE(site.map.CheckGridOnRoad(49));

  site.Lift(next);  // in the player's hand
  EXPECT_EQ(site.map.RoadPath()[0], (CellList{85, 94}));
  EXPECT_EQ(site.map.GetGridState(76), GRID_EMPTY);
}

TEST(Board, EnemiesFollowTheRoadTheyStandOn) {
  BattleMap map = Read(TWO_BRIDGES);
  const CellList& left = map.RoadPath()[0];
  auto points = map.GetEnemyPath(GetGridPos(left[5]), true);
  ASSERT_EQ(points.size(), 3u);
  EXPECT_EQ(points[1], GetGridPos(93));
  EXPECT_EQ(points[2], map.GetNearHomePos(GetGridPos(93)));                       // up to the wall
  EXPECT_EQ(map.GetEnemyPath(GetGridPos(0), true).front(), GetGridPos(left[2]));  // from the meadow to the road
  EXPECT_EQ(map.GetEnemyPath(GetGridPos(left[0]), false), std::vector{map.HomeRect().Centre()});
  glm::vec2 target = GetGridPos(left[1]) + glm::vec2(0.1f, 0.1f);
  EXPECT_EQ(map.GetPath(GetGridPos(left[3]), target), (std::vector{GetGridPos(left[3]), GetGridPos(left[2]), target}));
  EXPECT_EQ(map.GetPath(GetGridPos(left[3]), GetGridPos(map.RoadPath()[1][3])).size(), 1u);  // another road
  EXPECT_EQ(map.GetGridCountToPathEnd(left[0]), 7);
  EXPECT_EQ(map.GetNearHole({3, 3}), GetGridPos(52));
  ASSERT_EQ(map.GetHolePosAndRot().size(), 2u);
  EXPECT_EQ(map.GetHolePosAndRot()[0].angle, 90);  // downwards
  EXPECT_EQ(map.GetGridByRot(75), 180);            // to the right
}

TEST(Board, TheNearestRoadIsFoundAroundOrStraightAhead) {
  StraightRoad site;
  const struct {
    int cell, around, ahead;
  } CASES[] = {{79, 76, 76}, {59, 76, -1}, {4, 76, 76}, {143, 94, -1}};
  for (const auto& [cell, around, ahead] : CASES) {
    EXPECT_EQ(site.map.GetNearRoad(cell, 8), around) << cell;
    EXPECT_EQ(site.map.GetNearRoad(cell, 8, true), ahead) << cell;
  }
  EXPECT_EQ(site.map.GetNearRoad(79, 2), -1);
}

TEST(Board, CellsAndPoints) {
  EXPECT_EQ(GetGridIndexByPos({0, 0}), 67);  // the lower cell has the shared edge
  EXPECT_EQ(GetGridIndexByPos({-3.42f, 6.08f}), 0);
  EXPECT_EQ(GetGridIndexByPos({3.42f, -6.08f}), 143);
  EXPECT_EQ(GetGridIndexByPos({3.5f, 0}), -1);
  for (int cell = 0; cell < GRID_MAX; ++cell) EXPECT_EQ(GetGridIndexByPos(GetGridPos(cell)), cell);
  ExpectLog("-----grid index:144 not in battle map");
  EXPECT_EQ(GetGridPos(144), glm::vec2(0));
  EXPECT_EQ(GetAroundIndex(0, 1), (CellList{1, 9, 10}));
  EXPECT_EQ(GetAroundIndex(8, 1), (CellList{7, 16, 17}));
  EXPECT_EQ(GetAroundIndex(143, 1), (CellList{133, 134, 142}));
}

TEST(Board, BuildingsAtTheEdgeMoveInwards) {
  const struct {
    const char *what, *shape;
    int offset, rotType, anchor;
    CellList cells;
  } CASES[] = {
      {"three columns from the last one", "1000 1000 1000", 8, 0, 6, {6, 7, 8}},
      {"two rows from the last one", "1000/1000", 143, 0, 134, {134, 143}},
      {"both", "1000 1000/1000 1000", 143, 0, 133, {133, 134, 142, 143}},
      {"connectors may reach beyond it", "2 1", 8, 0, 8, {8}},
      {"turned", "1000 1000 1000", 8, 1, 8, {8, 17, 26}},
      {"out of a damaged save", "1000 1000", 9999, -8, 142, {142, 143}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    BuildingPlace place(ParseShape(c.shape), c.offset, c.rotType);
    EXPECT_EQ(place.offsetIndex, c.anchor);
    EXPECT_EQ(place.cells, c.cells);
  }
  Shape corner = ShapeOf(20102);
  EXPECT_EQ(Rotated(corner, 1), ParseShape("1 2 2/0 0 1"));
  EXPECT_EQ(Rotated(corner, 4), corner);
}

// The open end is cell 67, the road's last cell 76 below it.
TEST(RoadPieces, JoinExactlyOneOpenEnd) {
  const struct {
    const char* what;
    int id, offset, rotType;
    bool valid;
  } CASES[] = {
      {"straight on", 20101, 58, 0, true},
      {"turned away", 20108, 58, 3, false},
      {"its connector on the road, its body beside the open end", 20101, 75, 1, false},
      {"its connector on the open end", 20101, 49, 0, false},
      {"beyond the edge", 20103, 45, 3, false},
  };
  StraightRoad site;
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    EXPECT_EQ(CheckOutValid(site.map, Rotated(ShapeOf(c.id), c.rotType), c.offset), c.valid);
  }
  for (const BuildingCfg& row : TestBuildings())
    if (row.BuildingType == EBuildingType::Road) EXPECT_TRUE(CheckCanSet(site.map, row.Shape)) << row.ID;

  site.Put(40101, 58);  // a tower in the way
  EXPECT_FALSE(CheckCanSet(site.map, ShapeOf(20103)));
}

TEST(RoadPieces, ChooseTheNearestEndAndTheLongestWayAhead) {
  BattleMap map = Read(TWO_BRIDGES);
  auto endOf = [&](glm::vec2 pos) {
    auto placements = GetDefaultIndexList(map, ShapeOf(20101));
    SortPlacements(map, ShapeOf(20101), pos, placements);
    return placements.front();
  };
  EXPECT_EQ(endOf({-3, 0}), (RoadPlacement{37, 0}));
  EXPECT_EQ(endOf({3, 0}), (RoadPlacement{43, 0}));

  // A corner in the second column turns to where there is room.
  auto corners = GetDefaultIndexList(map, ShapeOf(20102));
  SortPlacements(map, ShapeOf(20102), {-3, 0}, corners);
  BuildingPlace best(ShapeOf(20102), corners.front().offset, corners.front().rotType);
  EXPECT_EQ(best.cells, (CellList{37, 46}));
  EXPECT_EQ(CodeOnGrid(best.shape, best.offsetIndex, 38), GRID_OPEN_END);
  EXPECT_EQ(map.GetJointStep(best.cells), glm::vec2(0, 1));
}

// Who climbs out beside the home needs no road at all.
TEST(RoadPieces, EndAtTheHomeOnlyWhereNothingElseFits) {
  constexpr int PIECES[] = {20101, 20102, 20103, 20105, 20106, 20107, 20108};
  const auto isBesideHome = [](const BattleMap& map) {
    const int hole = map.RoadPath()[0].Front();
    const CellList around = GetAroundIndex(hole, 1);
    return std::any_of(around.begin(), around.end(), [&](int cell) { return map.GetGridState(cell) == GRID_HOME; });
  };
  int choices = 0;
  std::minstd_rand dice;
  for (int board = 0; board < 300; ++board) {
    StraightRoad site;
    for (int length = 0; length < 8; ++length) {
      const int id = PIECES[dice() % std::size(PIECES)];
      std::vector<RoadPlacement> places = GetDefaultIndexList(site.map, ShapeOf(id));
      if (places.empty()) break;
      const auto isFree = [&](const RoadPlacement& place) {
        return !EndsAtHome(site.map, Rotated(ShapeOf(id), place.rotType), place.offset);
      };
      SortPlacements(site.map, ShapeOf(id), {0, 0}, places);
      EXPECT_TRUE(std::is_partitioned(places.begin(), places.end(), isFree)) << DrawBoard(site.map) << id;
      choices += isFree(places.front()) && !isFree(places.back());
      const RoadPlacement place = places[dice() % places.size()];
      const bool wasFree = isFree(place);
      site.Put(id, place.offset, place.rotType);
      EXPECT_EQ(wasFree, !isBesideHome(site.map)) << DrawBoard(site.map);
    }
  }
  EXPECT_GT(choices, 0) << "all pieces could be laid in one way only";
}

TEST(Towers, StandNearARoadAndNotBeyondItsOpenEnd) {
  StraightRoad site;  // column 4, open end in row 7
  const struct {
    const char* what;
    int cell;
    bool valid;
  } CASES[] = {
      {"beside the road", 75, true},
      {"two cells away", 74, true},
      {"three cells away", 73, false},
      {"beyond the open end", 58, false},
      {"on the road", 76, false},
      {"beside the open end only", 66, false},
      {"in the first column, road in the last of the row above", 0, false},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    EXPECT_EQ(site.map.CheckIndexValid(c.cell), c.valid);
  }
  site.Put(40101, 75);
  EXPECT_TRUE(site.map.CheckIndexValid(74));  // looks past the tower
  EXPECT_FALSE(site.map.CheckIndexValid(75));
  EXPECT_TRUE(site.map.CheckIndexValid(75, true));
  EXPECT_FALSE(site.map.CheckTowerCanSet(78, ParseShape("1000 1000")));  // the right half is too far away
  EXPECT_TRUE(site.map.CheckTowerCanSet(77, ParseShape("1000 1000")));
}

TEST(Towers, GoWhereTheOthersStand) {
  StraightRoad site;
  const Shape& tower = ShapeOf(40101);
  EXPECT_EQ(site.map.GetDefaultIndex(tower, false), 75);
  site.Put(40101, 86);
  int cell = site.map.GetDefaultIndex(tower, false);
  EXPECT_LE(std::abs(cell / GRID_COL - 9), 2);

  EXPECT_EQ(site.map.GetDefaultIndex(tower, true), 76);
  site.Put(40801, 76);  // a trap leaves the road as it is
  EXPECT_EQ(site.map.GetGridState(76), GRID_ROAD);
  EXPECT_NE(site.map.GetDefaultIndex(tower, true), 76);

  Site bare;
  bare.Put(10101, 93);
  EXPECT_EQ(bare.map.GetDefaultIndex(tower, false), -1);
}

TEST(Offers, CountTheFreeCellsNextToTheRoads) {
  StraightRoad site;  // rows 8, 9 and 10 have a road cell with an end above; the home covers nothing here
  EXPECT_EQ(site.map.GetEmptyValidCount(), 12);
  site.Put(40101, 75);
  EXPECT_EQ(site.map.GetEmptyValidCount(), 11);
}

TEST(Offers, HelpRoadsAwayFromTheEdge) {
  const struct {
    const char* what;
    int homeAt, pieceAt, rotType, id, weight;
  } CASES[] = {
      {"far from every edge", 93, 76, 0, 20107, 0},  {"a turn back at the top", 30, 13, 0, 20107, 50},
      {"a corner at the top", 30, 13, 0, 20102, 20}, {"straight on at the top", 30, 13, 0, 20103, 0},
      {"no road piece", 30, 13, 0, 40107, 0},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Site site;
    site.Put(10101, c.homeAt);
    site.Put(20103, c.pieceAt, c.rotType);
    ASSERT_GE(site.map.RoadPath()[0].Count(), 2);
    EXPECT_EQ(site.map.GetRoadExtraWeight(c.id, 50, 20), c.weight);
  }
}

TEST(Layout, SaysWhyALevelCannotBePlayed) {
  const BattleMapData good = Parse(GARDEN_GATE);
  const struct {
    const char* reason;
    std::function<void(BattleMapData&)> spoil;
  } CASES[] = {
      {"there is no building 20199", [](BattleMapData& d) { d.buildings[2].id = 20199; }},
      {"has rotType 4", [](BattleMapData& d) { d.buildings[2].rotType = 4; }},
      {"at cell 8 reaches beyond the edge", [](BattleMapData& d) { d.buildings[6] = {.id = 20107, .index = 8}; }},
      {"at cell -1 reaches beyond the edge", [](BattleMapData& d) { d.buildings[6].index = -1; }},
      {"has one home, this one has 0", [](BattleMapData& d) { d.buildings.erase(d.buildings.begin()); }},
      {"both cover cell 58", [](BattleMapData& d) { d.buildings.push_back({.id = 40101, .index = 58}); }},
      {"20101 at cell 36 (row 4, column 0) joins no road", [](BattleMapData& d) { d.buildings[6].index = 36; }},
      {"has no road", [](BattleMapData& d) { d.buildings.resize(1); }},
      {"ends under building 40101", [](BattleMapData& d) { d.buildings.push_back({.id = 40101, .index = 38}); }},
      {"has 3 free cells before it", [](BattleMapData& d) { d.buildings.push_back({.id = 20101, .index = 29}); }},
      {"the heroes have no free place at cell 121",
       [](BattleMapData& d) { d.buildings.push_back({.id = 40101, .index = 121}); }},
      {"the heroes have no free place at cell 57", [](BattleMapData& d) { d.heroIndex = 57; }},
      {"20101 is no side hole", [](BattleMapData& d) { d.raids.push_back({.ID = 20101}); }},
      {"is not on free ground", [](BattleMapData& d) { d.raids.push_back({.ID = 60101, .PosX = 9000}); }},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.reason);
    BattleMapData layout = good;
    c.spoil(layout);
    std::string all = fmt::format("{}", fmt::join(CheckLayout(layout, TestBuildings()), "; "));
    EXPECT_NE(all.find(c.reason), std::string::npos) << all;
  }
  // A road walled in on all sides, and a home with next to no road.
  std::vector<BuildingCfg> rows = TestBuildings();
  std::erase_if(rows, [](const BuildingCfg& row) { return row.ID > 20103 && row.ID < 30000; });
  BattleMapData shortRoad{.buildings = {{.id = 10101, .index = 93}, {.id = 20101, .index = 85}}};
  std::string all = fmt::format("{}", fmt::join(CheckLayout(shortRoad, rows), "; "));
  EXPECT_NE(all.find("only 4 places for towers"), std::string::npos) << all;
}
}  // namespace
