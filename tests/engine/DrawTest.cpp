#include "engine/Draw.h"

#include <gtest/gtest.h>

namespace {
const ClipBox SCREEN = ClipBox::Of({0, 0}, {720, 1280});

// What is drawn from back to front, told by the red of its colour.
std::vector<int> Drawn(const DrawList& list) {
  std::vector<int> reds;
  for (const Quad& quad : list.Quads()) reds.push_back(quad.colours[0].r);
  return reds;
}

TEST(Draw, SortsByTheFirstDifference) {
  // From back to front; each differs from the one before in a more important part than in all that follow.
  const std::vector<DrawOrder> ORDERS = {
      {.order = -32768, .height = 65535},
      {.order = -98, .inner = 127},
      {.order = -98, .unit = 1, .inner = -128},
      {.order = -98, .unit = 1, .inner = -1},
      {.order = -98, .unit = 1},
      {.order = -98, .unit = 65535},
      {.order = -98, .height = 300},
      {.order = -98, .height = 301, .inner = -5},
      {.height = 0},
      {.order = 4},
      {.layer = 1, .order = -10},
      {.layer = 15, .order = 70000},  // as 32767
      {.pass = 1, .order = -100},
      {.pass = 3},
  };
  std::vector<int> expected(ORDERS.size());
  for (std::size_t i = 0; i < ORDERS.size(); ++i) expected[i] = static_cast<int>(i);
  DrawList list;
  list.Begin({720, 1280});
  for (std::size_t i = 0; i < ORDERS.size(); ++i) {
    std::size_t shuffled = (i * 5 + 3) % ORDERS.size();
    DrawContext context{list, {}, ORDERS[shuffled].Key(), SCREEN};
    context.Box({0, 0}, {10, 10}, PLAIN, {.colour = {static_cast<int>(shuffled), 0, 0}});
  }
  list.Sort();
  EXPECT_EQ(Drawn(list), expected);
}

TEST(Draw, EqualOnesKeepTheirOrder) {
  DrawList list;
  list.Begin({720, 1280});
  for (int i = 0; i < 200; ++i) {
    DrawContext context{list, {}, DrawOrder{.order = i % 3}.Key(), SCREEN};
    context.Box({0, 0}, {10, 10}, PLAIN, {.colour = {i, 0, 0}});
  }
  list.Sort();
  std::vector<int> expected;
  for (int order = 0; order < 3; ++order)
    for (int i = order; i < 200; i += 3) expected.push_back(i);
  EXPECT_EQ(Drawn(list), expected);
}

TEST(Draw, AnglesAreRightAllAround) {
  constexpr float RADIAN = 57.29578f;
  for (int i = -8000; i <= 8000; ++i) {
    const float degrees = static_cast<float>(i) / 10, angle = degrees / RADIAN;
    const glm::vec2 way = Direction(degrees);
    ASSERT_NEAR(way.x, std::cos(angle), 2e-6f) << degrees;
    ASSERT_NEAR(way.y, std::sin(angle), 2e-6f) << degrees;
    const glm::vec2 again = Direction(Degrees(way * 3.f));
    ASSERT_NEAR(again.x, way.x, 2e-6f) << degrees;
    ASSERT_NEAR(again.y, way.y, 2e-6f) << degrees;
  }
  EXPECT_EQ(Direction(90), glm::vec2(0, 1));
  EXPECT_EQ(Direction(-180), glm::vec2(-1, 0));
  EXPECT_EQ(Degrees({-2, 0}), 180);
  EXPECT_EQ(Degrees({0, -2}), -90);
  EXPECT_EQ(Degrees({0, 0}), 0);
}

TEST(Draw, LeavesOutWhatNobodySees) {
  DrawList list;
  list.Begin({720, 1280});
  ClipBox inner = ClipBox::Of({100, 100}, {200, 5000}).Within(SCREEN);
  DrawContext context{list, Affine::Of({150, 90}, 45, {1, 1}), 0, inner};
  context.Box({0, 0}, {10, 10}, PLAIN);  // its upper corner reaches in
  context.Box({0, 0}, {5, 5}, PLAIN);    // just too short
  context.Box({900, 900}, {950, 950}, PLAIN);
  list.Sort();
  EXPECT_EQ(list.Quads().size(), 1u);
  EXPECT_TRUE(ClipBox::Of({0, 0}, {50, 50}).Within(inner).IsEmpty());
}

// What fills the screen hides all that lies behind it, and the pages of that are not needed.
TEST(Draw, LeavesOutWhatIsHidden) {
  const struct {
    float alpha = 1, width = 720;
    Tint tint = {};
    std::size_t seen = 2;
  } CASES[] = {{}, {.alpha = .9f, .seen = 3}, {.width = 700, .seen = 3}, {.tint = {.additive = true}, .seen = 3}};
  for (const auto& c : CASES) {
    DrawList list;
    list.Begin({720, 1280});
    for (int order : {2, 0, 1}) {
      DrawContext context{list, {}, DrawOrder{.order = order}.Key(), SCREEN, order == 1 ? c.alpha : 1};
      context.Box({0, 0}, {50, 50}, {.page = static_cast<std::uint8_t>(order), .bottom = 100});
      if (order == 1) context.Cover({0, 0}, {c.width, 1280}, c.tint);
    }
    list.Sort();
    EXPECT_EQ(list.Quads().size(), c.seen);
    EXPECT_EQ(list.Pictures(), c.seen == 2 ? 0b110u : 0b111u);
    EXPECT_GE(list.Rows()[1], 100);
  }
}

TEST(Draw, KnowsWhetherItLooksAsBefore) {
  struct Look {
    float x = 0;
    int red = 0, order = 0;
    float width = 720;
  };
  DrawList list;
  auto version = [&](const Look& look) {
    list.Begin({look.width, 1280});
    for (int i = 0; i < 3; ++i) {
      DrawContext context{list, {}, DrawOrder{.order = i == 1 ? look.order : 0}.Key(), SCREEN};
      context.Box({look.x, 0}, {50, 50}, PLAIN, {.colour = {look.red, i, 0}});
    }
    list.Sort();
    return list.Version();
  };
  int before = version({});
  EXPECT_EQ(version({}), before);
  for (const Look& look : {Look{.x = 1}, {.red = 1}, {.order = 1}, {.width = 800}, {}}) {
    EXPECT_NE(version(look), before);
    before = list.Version();
    EXPECT_EQ(version(look), before);
  }
  for (int i = 1; i <= 4; ++i) EXPECT_EQ(version({.x = static_cast<float>(i) * .06f}), i < 4 ? before : before + 1);
  list.Begin({720, 1280});
  list.Sort();
  EXPECT_NE(list.Version(), before + 1);
}

// Then half as many frames a second are enough.
TEST(Draw, KnowsWhetherAllMovesGently) {
  DrawList list;
  const auto isGentle = [&](float x, int frames, int boxes = 1) {
    list.Begin({720, 1280}, frames);
    for (int i = 0; i < boxes; ++i) DrawContext{list, {}, 0, SCREEN}.Box({x, 0}, {x + 50, 50}, PLAIN);
    list.Sort();
    return list.GentleFor() > 0;
  };
  isGentle(0, 1);
  EXPECT_TRUE(isGentle(1, 1));
  EXPECT_TRUE(isGentle(3, 2));
  EXPECT_EQ(list.GentleFor(), 2);
  EXPECT_FALSE(isGentle(5, 1));
  EXPECT_TRUE(isGentle(5, 1));
  EXPECT_FALSE(isGentle(5, 1, 2)) << "something came";
  EXPECT_TRUE(isGentle(5, 1, 2));
}

TEST(Draw, ColoursArePremultiplied) {
  DrawList list;
  DrawContext context{list, {}, 0, SCREEN, .5f};
  EXPECT_EQ(context.Mix({200, 100, 0, 128}), Colour(50, 25, 0, 64));
  EXPECT_EQ(context.Mix({200, 100, 0}, true), Colour(100, 50, 0, 0));
}
}  // namespace
