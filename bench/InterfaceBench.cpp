#include <gtest/gtest.h>

#include "bench/Budget.h"
#include "engine/Engine.h"
#include "engine/Layout.h"
#include "engine/Pointer.h"
#include "engine/RecycleList.h"
#include "engine/Template.h"

namespace {
Object* Make(std::string_view xml) {
  AddTemplate("Window", fmt::format(R"(<Canvas><Camera pass="1" halfHeight="0"/>{}</Canvas>)", xml));
  Object* window = Instantiate("Window");
  Engine::Frame();
  return window;
}
void Clear() {
  Engine::Clear();
  ForgetTemplates();
}

// A shop: 60 cards, each a column with a title, a row of prices and a grid of goods.
TEST(Bench, ThousandInterfaceObjects) {
  std::string cards;
  for (int i = 0; i < 60; ++i)
    cards += R"(<Column padding="12" spacing="8" childWidth="Stretch" FitSize.height="true"><Node size="0 40"/>
      <Row spacing="8" FitSize.height="true"><Node size="80 40"/><Node size="80 40"/><Button size="80 40"><Node anchor="fill"/></Button></Row>
      <Grid cell="90 90" spacing="8" FitSize.height="true"><Node><Node/><Node/></Node><Node><Node/><Node/></Node><Node/><Node/><Node/></Grid></Column>)";
  Object* window = Make(fmt::format(
      R"(<ScrollView size="700 1200"><Column spacing="12" childWidth="Stretch">{}</Column></ScrollView>)", cards));
  int objects = 0;
  auto count = [&](auto& self, const Object* o) -> void {
    ++objects;
    for (const Object* child : o->Children()) self(self, child);
  };
  count(count, window);
  EXPECT_GE(objects, 950);
  TimeBudget("layout_1000_objects", Milliseconds(Layout::Step), 0.05);
  CountBudget("layout_1000_objects_memory", Allocations(Layout::Step), "allocations", 0);
  TimeBudget("finger_over_1000_objects", Milliseconds([] { Pointer::Under({360, 640}); }), 0.05);
  Clear();
}

TEST(Bench, ScrollingTenThousandRows) {
  RecycleList* list = Make(R"(<RecycleList size="700 1200" spacing="8"><Node anchor="fill top" size="0 96">
    <Node/><Node/><Node/><Node/><Node/></Node></RecycleList>)")
                          ->GetBelow<RecycleList>();
  int filled = 0;
  list->Show(10000, [&filled](Object&, int) { ++filled; });
  float place = 0;
  auto scroll = [&] {
    place = place > 1e6f ? 0 : place + 150;
    list->SetOffset({0, place});
  };
  TimeBudget("scroll_10000_rows", Milliseconds(scroll), 0.02);
  EXPECT_GT(filled, 100);
  EXPECT_LE(list->content->Children().size(), 20u);
  Clear();
}
}  // namespace
