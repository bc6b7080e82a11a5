#include <gtest/gtest.h>

#include <numeric>

#include "engine/Json.h"
#include "framework/Chance.h"
#include "framework/Collections.h"
#include "framework/GameEvents.h"
#include "framework/Geometry.h"
#include "framework/Util.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"

namespace {
TEST(Tools, TextsAndColours) {
  const Game game;
  const struct {
    const char* text;
    int length;
  } CASES[] = {{"", 0}, {"Ada", 3}, {"why?", 5}, {"Grüße", 7}, {"守护者", 6}, {"🙂", 4}};
  for (const auto& [text, length] : CASES) EXPECT_EQ(Util::GetLength(text), length) << text;
  EXPECT_EQ(Util::GetDate(), "2027-01-06");
  EXPECT_GT(Util::GetIntVersion(), 0);
  EXPECT_EQ(Util::HexToColor("#d93450"), Colour::Hex(0xd93450));
  EXPECT_EQ(Util::HexToColor("pinkish"), Colour());
}

TEST(Tools, ASumFallsApart) {
  Random::Seed(3);
  const struct {
    int sum, count;
  } CASES[] = {{3, 5}, {100, 7}, {7, 7}, {1, 1}, {0, 4}};
  for (const auto& [sum, count] : CASES)
    for (int i = 0; i < 50; ++i) {
      const std::vector<int> parts = Util::GetRandomSumByNum(sum, count);
      EXPECT_LE(std::ssize(parts), std::min(sum, count));
      EXPECT_EQ(std::accumulate(parts.begin(), parts.end(), 0), sum);
      EXPECT_TRUE(std::all_of(parts.begin(), parts.end(), [](int part) { return part > 0; }));
    }
  int hits = 0;
  for (int i = 0; i < 1000; ++i) hits += Util::TriggerRandom(30, 10, 50);
  EXPECT_NEAR(hits, 500, 60);
  EXPECT_FALSE(Util::TriggerRandom(10, 10, 50));
  EXPECT_EQ(Util::RandomInArray(std::vector<int>()), 0);
}

struct Thing {
  int Id = 0;
  std::string Name;
  Rect Place;
  FIELDS(Id, Name, Place)
};

TEST(Tools, CollectionsAndRecords) {
  const std::vector<int> numbers{4, 7, 7};
  EXPECT_EQ(Util::IndexInArray(7, numbers), 1);
  EXPECT_FALSE(Util::IfArrayContainsItem(numbers, 5));
  const Thing thing{.Id = 4, .Name = "oak", .Place = {{1, 2}, {3, 4}}};
  EXPECT_EQ(Util::GetDataValue<std::string>(thing, "Name"), "oak");
  EXPECT_EQ(Util::GetDataValue<int>(thing, "Name"), 0);
  EXPECT_EQ(Util::GetDataValue<int>(thing, "Weight"), 0);
  EXPECT_EQ(Util::ToPooledList(numbers).size(), 3u);
  const auto byId = Util::ToPooledDictionary(std::vector{thing}, &Thing::Id, &Thing::Name);
  EXPECT_EQ(byId.at(4), "oak");
  const auto copy = FromJson<Thing>(ToJson(thing));
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->Place, thing.Place);
}

TEST(Tools, LinesAndBoxes) {
  const Rect box{{0, 0}, {4, 2}};
  const struct {
    const char* what;
    glm::vec2 from, to;
    std::vector<glm::vec2> points;
  } CASES[] = {
      {"through", {-1, 1}, {6, 1}, {{0, 1}, {4, 1}}},
      {"out of it", {1, 1}, {6, 1}, {{4, 1}}},
      {"into it", {-1, 1}, {2, 1}, {{0, 1}}},
      {"too short", {-3, 1}, {-1, 1}, {}},
      {"past it", {-1, 3}, {6, 3}, {}},
      {"over a corner", {-1, 1}, {1, -1}, {{0, 0}}},
      {"away", {5, 1}, {9, 1}, {}},
      {"inside", {1, 1}, {2, 1}, {}},
  };
  for (const auto& [what, from, to, points] : CASES) {
    std::vector<glm::vec2> found;
    EXPECT_EQ(Util::IntersectLineBounds(from, to, box, found), !points.empty()) << what;
    ASSERT_EQ(found.size(), points.size()) << what;
    for (std::size_t i = 0; i < points.size(); ++i) EXPECT_LT(glm::distance(found[i], points[i]), .001f) << what;
  }
  std::vector<glm::vec2> none;
  EXPECT_TRUE(Util::IntersectLineBounds({1, 1}, {1, 1}, box, none) && none.empty());
  EXPECT_TRUE(Util::PointInCircle({2.9f, 0}, {0, 0}, 3));
  EXPECT_FALSE(Util::PointInCircle({3, 0}, {0, 0}, 3));
  EXPECT_EQ(Util::BezierPointCubic(.5f, {0, 0}, {0, 4}, {4, 4}, {4, 0}), (glm::vec2{2, 3}));
  EXPECT_NEAR(Util::BezierLength({0, 0}, {1, 0}, {2, 0}, {3, 0}, 9), 3, .001f);
  EXPECT_EQ(Util::BezierLength({0, 0}, {1, 0}, {2, 0}, {3, 0}, 1), 0);
}

TEST(Tools, WhatRunsOnceRunsAtAnyRate) {
  const Life life;
  std::string heard;
  GlobalEvent::AddEvent<EGameEvent::AppQuit>(
      life, [&] { heard += "once "; }, true);
  GlobalEvent::AddEvent<EGameEvent::AppQuit>(life, [&] {
    heard += "first ";
    throw std::runtime_error("broken");
  });
  GlobalEvent::AddEvent<EGameEvent::AppQuit>(life, [&] { heard += "second "; });
  GlobalEvent::AddEvent<EGameEvent::AppQuit>(
      life, [&] { heard += "later "; }, true);
  for (int i = 0; i < 2; ++i) {
    ExpectLog("AppQuit  broken");
    GlobalEvent::DispatchEvent<EGameEvent::AppQuit>();
  }
  EXPECT_EQ(heard, "first once later first ");
  GlobalEvent::RemoveEvent<EGameEvent::AppQuit>();
  GlobalEvent::DispatchEvent<EGameEvent::AppQuit>();
  EXPECT_EQ(heard, "first once later first ");
}
}  // namespace
