#include "engine/Draw.h"

#include <gtest/gtest.h>

#include <random>

#include "bench/Budget.h"
#include "engine/Engine.h"
#include "engine/Font.h"
#include "engine/Template.h"
#include "engine/TextLayout.h"
#include "engine/Time.h"
#include "tests/support/Content.h"

namespace {
// A late battle with its interface: actors in three layers at their own heights, then quads in the order of the tree,
// among them letters.
TEST(Bench, TenThousandQuads) {
  std::mt19937 random(3);
  struct Thing {
    std::uint64_t key;
    Affine place;
    PageArea area;
  };
  std::vector<Thing> things(10'000);
  for (std::size_t i = 0; i < things.size(); ++i) {
    auto any = [&](int end) { return static_cast<int>(random() % static_cast<unsigned>(end)); };
    bool isBoard = i < 7000;
    DrawOrder order = isBoard ? DrawOrder{.layer = any(3), .order = any(12), .height = any(65536), .unit = any(400)}
                              : DrawOrder{.pass = 1, .order = static_cast<int>(i / 500)};
    std::uint8_t page = i % 3 == 0 ? GLYPH_PAGE : static_cast<std::uint8_t>(i % 4);
    things[i] = {order.Key(), Affine::Of({any(720), any(1280)}, isBoard ? any(360) : 0, {1, 1}), {page, 0, 0, 60, 60}};
  }
  DrawList list;
  auto draw = [&] {
    list.Begin({720, 1280});
    const ClipBox screen = ClipBox::Of({0, 0}, list.Screen());
    for (const Thing& thing : things)
      DrawContext{list, thing.place, thing.key, screen}.Box({-30, -30}, {30, 30}, thing.area);
    list.Sort();
  };
  TimeBudget("draw_10000_quads", Milliseconds(draw), .3);
  CountBudget("draw_10000_quads_memory", Allocations(draw), "allocations", 0);
  EXPECT_EQ(list.Quads().size(), 10'000u);
}

// Rows of a picture and a text, as in a long list or over many actors.
TEST(Bench, ThreeHundredRows) {
  OpenContent();
  AddTemplate("Row",
              "<Image sprite=\"common/pill\" size=\"200 60\"><Text name=\"text\" text=\"Quick Hands 12\" "
              "style=\"label\" size=\"180 40\"/></Image>");
  AddTemplate("Rows", "<Node><Camera name=\"camera\" halfHeight=\"0\"/></Node>");
  Object* rows = Instantiate("Rows");
  for (int i = 0; i < 300; ++i) Instantiate("Row", rows)->position = {i % 30 * 10 - 150, i / 30 * 60 - 300};
  auto draw = [] { Engine::BuildDrawList(); };
  TimeBudget("draw_300_rows", Milliseconds(draw), .5);
  CountBudget("draw_300_rows_memory", Allocations(draw), "allocations", 0);
  EXPECT_EQ(Engine::BuildDrawList().Quads().size(), 300u * (9 + 3 * 12));
  Engine::Clear();
  ForgetTemplates();
}

TEST(Bench, Letters) {
  OpenContent();
  char32_t next = 0x4E00;
  int first, count;
  Fonts::Page(first, count);
  double one = Milliseconds([&] {
    for (int i = 0; i < 20; ++i) Fonts::Area(Fonts::Find(ETypeface::Bold, 0x4E00 + next++ % 0x5000));
    GameTime::Step();
    Fonts::Page(first, count);
  });
  TimeBudget("letter_first_seen", one / 20, .2);

  const TextStyle& style = FindTextStyle("body");
  TextLayout layout;
  bool other = false;
  auto change = [&] {
    other = !other;
    layout.Set({.text = other ? "Every tower shoots <color=gain>20% faster</color> while a hero stands next to it."
                              : "Every tower shoots <color=gain>30% faster</color> while a hero stands next to it.",
                .style = &style,
                .room = {330, 130}});
  };
  TimeBudget("text_changed", Milliseconds(change), .01);
  CountBudget("text_changed_memory", Allocations(change), "allocations", 0);
}
}  // namespace
