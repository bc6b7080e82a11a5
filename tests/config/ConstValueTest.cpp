#include "config/ConstValue.h"

#include <gtest/gtest.h>

#include "tests/support/ExpectLog.h"

namespace {
template <class T>
struct Restored {
  explicit Restored(T& restored) : value(restored), before(restored) {}
  ~Restored() { value = before; }
  T &value, before;
};

TEST(ConstValue, TakesTheValueOfItsRow) {
  // Not in the tables, which other tests open.
  const Restored stamina(ConstValue::MaxStamina);
  const Restored interval(ConstValue::AutoMergeInterval);
  const Restored offset(ConstValue::BuildingDragOffset);
  const Restored cost(ConstValue::RenameCost);
  const Restored rules(ConstValue::SweepWeightRules);
  const Restored icons(ConstValue::Lock_Ad_icon);
  EXPECT_TRUE(ConstValue::Set({.key = "MaxStamina", .value_1 = 40}));
  EXPECT_EQ(ConstValue::MaxStamina, 40);
  EXPECT_TRUE(ConstValue::Set({.key = "AutoMergeInterval", .value_1 = 3, .value_2 = 10, .value_3 = "7"}));
  EXPECT_EQ(ConstValue::AutoMergeInterval, .3f);
  EXPECT_TRUE(ConstValue::Set({.key = "BuildingDragOffset", .value_3 = "0;1.2"}));
  EXPECT_EQ(ConstValue::BuildingDragOffset, glm::vec2(0, 1.2f));
  EXPECT_TRUE(ConstValue::Set({.key = "RenameCost", .value_3 = "2;50;7"}));
  EXPECT_EQ(ConstValue::RenameCost, (IntPair{2, 50}));
  EXPECT_TRUE(ConstValue::Set({.key = "RecommendTowerWeight", .value_3 = "1;2;3|100;200"}));
  EXPECT_EQ(ConstValue::RecommendTowerWeight.size(), 2u);
  EXPECT_EQ(ConstValue::RecommendTowerWeight[2], 200);
  EXPECT_TRUE(ConstValue::Set({.key = "SweepWeightRules", .value_3 = "0;5;1|5;-1;-2"}));
  EXPECT_EQ(ConstValue::SweepWeightRules, (std::vector<WeightRule>{{0, 5, 1}, {5, -1, -2}}));
  EXPECT_TRUE(ConstValue::Set({.key = "Lock_Ad_icon", .value_3 = "101;102;103"}));
  EXPECT_EQ(ConstValue::Lock_Ad_icon, (std::vector{101, 102, 103}));
}

TEST(ConstValue, KeepsItsValueIfTheRowDoesNotFit) {
  const ConstCfg ROWS[] = {
      {.key = "MinCameraSize", .value_1 = 3, .value_2 = 0},
      {.key = "MonsterSpeechInterval", .value_3 = "5"},
      {.key = "MonsterCrazyBuff", .value_3 = "30"},
      {.key = "MonsterCrazyBuff", .value_3 = "30;x"},
      {.key = "BattleDecRoadWeight", .value_3 = "1;2;3"},
      {.key = "BattleDecRoadWeight", .value_3 = "1;1|2;3"},
      {.key = "SettleStarRange", .value_3 = ""},
      {.key = "SettleStarRange", .value_3 = "0;;100"},
  };
  const auto roads = ConstValue::BattleDecRoadWeight;
  for (const ConstCfg& row : ROWS) {
    SCOPED_TRACE(row.key + " " + row.value_3);
    EXPECT_FALSE(ConstValue::Set(row));
  }
  EXPECT_EQ(ConstValue::MinCameraSize, 6);
  EXPECT_EQ(ConstValue::MonsterCrazyBuff, (IntPair{30, 4010101}));
  EXPECT_EQ(ConstValue::BattleDecRoadWeight, roads);
  EXPECT_EQ(ConstValue::SettleStarRange, (std::vector{0, 50, 100}));

  // the others apply all the same
  const Restored length(ConstValue::NameLengthLimit);
  ConstConfig::SetList(
      {{.key = "MonsterCrazyBuff", .value_3 = "x"}, {.key = "NameLengthLimit", .value_1 = 14}, {.key = "maxstamina"}});
  ExpectLog("MonsterCrazyBuff keeps its value");
  ConstValue::Init();
  EXPECT_EQ(ConstValue::NameLengthLimit, 14);
}
}  // namespace
