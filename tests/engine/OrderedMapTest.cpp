/*
 * Fills a map with keys in falling order, so that an order by insertion cannot be mistaken for a
 * sorted one.
 */
#include "engine/OrderedMap.h"

#include <gtest/gtest.h>

namespace {
TEST(OrderedMap, KeepsItsOrderAndFindsEachKeyHoweverManyThereAre) {
  constexpr int COUNT = 3000, FACTOR = 4096;  // keys of tables often have a common factor
  OrderedMap<int, int> map;
  for (int i = COUNT; i > 0; --i) map[i * FACTOR] = i;
  map[FACTOR] = -1;
  // Erases 2, 1002 and 2002, hence the three missing below. Writing to FACTOR again replaced its
  // value without adding an entry.
  for (int i = 2; i <= COUNT; i += 1000) EXPECT_TRUE(map.Erase(i * FACTOR));
  EXPECT_FALSE(map.Erase(7));
  EXPECT_EQ(map.size(), COUNT - 3u);
  int before = COUNT + 1;
  for (const auto& [key, value] : map) {
    EXPECT_LT(key / FACTOR, before);
    before = key / FACTOR;
    ASSERT_TRUE(map.Find(key));
    EXPECT_EQ(map.Find(key), &value);
  }
  EXPECT_EQ(*map.Find(FACTOR), -1);
  map.clear();
  EXPECT_FALSE(map.Contains(FACTOR));
  map[FACTOR] = 5;
  EXPECT_EQ(map.size(), 1u);
}
}  // namespace
