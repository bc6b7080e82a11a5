#include "battle/board/GridPathFinder.h"

#include <gtest/gtest.h>

TEST(GridPathFinder, GoesOverTheMiddleToTheNearestEnd) {
  const int cells[] = {
      1, 2, 2,   3,  //
      2, 0, 999, 2,  //
      2, 2, 2,   3,  //
  };
  GridPathFinder finder(cells, 3, 4);
  EXPECT_EQ(finder.FindPath(0), (std::vector{0, 1, 2, 3}));
  EXPECT_EQ(finder.FindPathAStar({1, 0}, {1, 3}), (std::vector{4, 0, 1, 2, 3, 7}));  // up before down
  EXPECT_EQ(finder.FindPathAStar({0, 0}, {0, 0}), (std::vector{0}));
  EXPECT_TRUE(finder.FindPath(12).empty());
  EXPECT_EQ(finder.FindAllGridPositions(GridPathFinder::StateEnd), (std::vector<GridPosition>{{0, 3}, {2, 3}}));
  EXPECT_EQ(finder.GetNeighbors({0, 3}), (std::vector<GridPosition>{{1, 3}, {0, 2}}));

  const int parted[] = {1, 2, 0, 3}, endless[] = {1, 2, 2, 2};
  EXPECT_TRUE(GridPathFinder(parted, 1, 4).FindPath(0).empty());
  EXPECT_TRUE(GridPathFinder(endless, 1, 4).FindPath(0).empty());
}
