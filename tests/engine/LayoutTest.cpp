#include "engine/Layout.h"

#include <gtest/gtest.h>

#include "engine/Renderer.h"
#include "engine/Screen.h"
#include "engine/Template.h"

namespace {
// Letters of 10 x 20 that wrap at the object's width.
class Letters : public Renderer {
 public:
  int count = 0;
  FIELDS_OF(Component, count)
  void Draw(DrawContext&) override {}
  float ContentSize(int axis) const override {
    auto letters = static_cast<float>(count);
    if (axis == 0) return letters * 10;
    return std::ceil(letters / std::max(1.f, std::floor(object->Size().x / 10))) * 20;
  }
};
}  // namespace
EXPORT_CLASS(Letters)

namespace {
constexpr ClassEntry CLASSES[] = {Class<Letters>};

struct Box {
  float left, bottom, width, height;
  bool operator==(const Box&) const = default;
  friend void PrintTo(const Box& b, std::ostream* out) {
    *out << b.left << " " << b.bottom << " " << b.width << " " << b.height;
  }
};

class LayoutTest : public testing::Test {
 protected:
  void SetUp() override { RegisterClasses(CLASSES); }
  void TearDown() override {
    Scene::Clear();
    ForgetTemplates();
    Screen::SetWindow(Screen::SMALLEST);
    Screen::SetUnsafe({});
  }
  Object* Make(const char* xml) {
    AddTemplate("Window", xml);
    Object* made = Instantiate("Window");
    Layout::Step();
    return made;
  }
  // Of a child, from the lower left corner of the window.
  static Box Of(Object* window, const char* path) {
    Object* o = window->Find(path);
    glm::vec2 from =
        o->WorldPosition() - o->pivot * o->Size() - window->WorldPosition() + window->pivot * window->Size();
    return {from.x, from.y, o->Size().x, o->Size().y};
  }
};

TEST_F(LayoutTest, PlacesChildrenOfARow) {
  const struct {
    const char* attributes;
    std::array<Box, 3> boxes;
  } CASES[] = {
      {"", {{{70, 45, 20, 10}, {90, 40, 40, 20}, {130, 45, 0, 10}}}},
      {"spacing='5' align='0 1'", {{{0, 90, 20, 10}, {25, 80, 40, 20}, {70, 90, 0, 10}}}},
      {"padding='10 20' align='1 0' spacing='10'", {{{110, 20, 20, 10}, {140, 20, 40, 20}, {190, 20, 0, 10}}}},
      {"padding='10 20 30 40' childWidth='Stretch' childHeight='Stretch' spacing='20'",
       {{{10, 40, 40, 40}, {70, 40, 40, 40}, {130, 40, 40, 40}}}},
      {"childWidth='Content' align='0 .5'", {{{0, 45, 20, 10}, {20, 40, 40, 20}, {60, 45, 30, 10}}}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.attributes);
    Object* row = Make(fmt::format(R"(<Row size="200 100" {}>
      <Node name="back" anchor="fill"/>
      <Node name="a" size="20 10" pivot="0 0" anchor="top right" scale="0.9"/>
      <Node name="hidden" size="500 500" active="false"/>
      <Node name="b" size="40 20"/>
      <Letters name="c" size="0 10" count="3" pivot="1 1"/>
    </Row>)",
                                   c.attributes)
                           .c_str());
    const char* names[] = {"a", "b", "c"};
    for (std::size_t i = 0; i < 3; ++i) EXPECT_EQ(Of(row, names[i]), c.boxes[i]);
    EXPECT_EQ(Of(row, "back"), (Box{0, 0, 200, 100}));
    Scene::Clear();
  }
}

TEST_F(LayoutTest, PlacesCellsOfAGrid) {
  const struct {
    const char* attributes;
    Box first, fourth, last;
  } CASES[] = {
      {"size='340 400' align='0 1'", {0, 350, 100, 50}, {0, 290, 100, 50}, {110, 290, 100, 50}},
      {"size='319 400' align='0 1'", {0, 350, 100, 50}, {110, 290, 100, 50}, {0, 230, 100, 50}},
      {"size='320 400' align='.5 .5' columns='4'", {-55, 205, 100, 50}, {275, 205, 100, 50}, {110, 145, 100, 50}},
      {"size='320 400' align='0 1' rows='1'", {0, 350, 100, 50}, {330, 350, 100, 50}, {440, 350, 100, 50}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.attributes);
    Object* grid = Make(fmt::format(R"(<Grid cell="100 50" spacing="10" {}>
      <Node name="1"/><Node name="2"/><Node name="3"/><Node name="4"/><Node name="5"/></Grid>)",
                                    c.attributes)
                            .c_str());
    EXPECT_EQ(Of(grid, "1"), c.first);
    EXPECT_EQ(Of(grid, "4"), c.fourth);
    EXPECT_EQ(Of(grid, "5"), c.last);
    Scene::Clear();
  }
}

// A panel that grows with a wrapped text, inside a list that grows with its panels.
TEST_F(LayoutTest, FitsNestedGroupsInOnePass) {
  Object* window =
      Make(R"(<Column size="300 0" childWidth="Stretch" spacing="10" padding="5" align="0 1" FitSize.height="true">
    <Column name="panel" padding="10" childWidth="Stretch" FitSize.height="true">
      <Letters name="text" count="60" FitSize.height="true"/>
      <Letters name="buttons" count="999" Row.spacing="0" FitSize.height="true"><Node name="ok" size="50 30"/><Node name="no" size="50 40"/></Letters>
    </Column>
    <Grid name="grid" cell="100 20" FitSize.height="true"><Node/><Node/><Node/></Grid>
    <Node name="above" anchor="fill"><Letters name="tag" count="50" FitSize.width="true" FitSize.height="true" FitSize.max="120 0"/></Node>
  </Column>)");
  // 27 letters a line: 3 lines. The buttons are as high as the highest.
  EXPECT_EQ(Of(window, "panel/text").height, 60);
  EXPECT_EQ(Of(window, "panel").height, 120);
  EXPECT_EQ(Of(window, "grid").height, 40);
  EXPECT_EQ(window->Size().y, 120 + 40 + 10 + 2 * 5);
  EXPECT_EQ(Of(window, "above/tag").width, 120);
  EXPECT_EQ(Of(window, "above/tag").height, 100);
  EXPECT_EQ(Of(window, "panel/buttons/ok"), (Box{100, 70, 50, 30}));

  // At once, from the middle down and as a whole.
  Object* panel = window->Find("panel");
  panel->Find("text")->Get<Letters>()->count = 5;
  panel->Find("buttons/no")->SetActive(false);
  Layout::Rebuild(panel);
  EXPECT_EQ(panel->Size().y, 20 + 20 + 30);
  EXPECT_EQ(window->Size().y, 180);
  panel->Destroy();
  Layout::Rebuild(window);
  EXPECT_EQ(window->Size().y, 50);
}

TEST_F(LayoutTest, LeavesChildrenAloneWhenSwitchedOff) {
  Object* row = Make(R"(<Row size="100 10"><Node name="a" size="10 10"/><Node name="b" size="10 10"/></Row>)");
  row->Get<Row>()->SetEnabled(false);
  row->Find("b")->SetSiblingIndex(0);
  Layout::Step();
  EXPECT_EQ(Of(row, "b").left, 50);
  row->Get<Row>()->SetEnabled(true);
  Layout::Step();
  EXPECT_EQ(Of(row, "b").left, 40);
}

TEST_F(LayoutTest, FollowsTheWindow) {
  const struct {
    const char* what;
    glm::vec2 pixels;
    Edges unsafe;
    glm::vec2 screen;
    Box safe;
  } CASES[] = {
      {"a tall phone with a notch", {1080, 2400}, {0, 120, 0, 60}, {720, 1600}, {0, 40, 720, 1480}},
      {"a tablet: bars left and right", {1536, 2048}, {0, 40, 0, 0}, {720, 1280}, {0, 0, 720, 1255}},
      {"a window on a desk", {1600, 640}, {10, 0, 0, 0}, {720, 1280}, {0, 0, 720, 1280}},
  };
  Object* canvas = Make(R"(<Canvas><SafeArea name="safe" pivot="0 1"/></Canvas>)");
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Screen::SetWindow(c.pixels);
    Screen::SetUnsafe(c.unsafe);
    Layout::Step();
    EXPECT_EQ(canvas->Size(), c.screen);
    EXPECT_EQ(Of(canvas, "safe"), c.safe);
    glm::vec2 middle = Screen::FromWindow(c.pixels / 2.f), corner = Screen::FromWindow(Screen::ToWindow({0, 0}));
    EXPECT_EQ(middle, c.screen / 2.f);
    EXPECT_NEAR(corner.x, 0, 1e-3);
    EXPECT_NEAR(corner.y, 0, 1e-3);
  }
}
}  // namespace
