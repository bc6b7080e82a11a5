/*
 * Checks which object a finger reaches and which calls it gets, by building small scenes from XML
 * and comparing the calls in order. Pad hears presses and clicks, Rail hears drags, and a bare
 * Wall only blocks. The handlers go through Hear, which adds to one shared text and then lets a
 * test's own reaction act in the midst of the call. Take returns that text and empties it, so each
 * comparison sees what came since the last one.
 */
#include "engine/Pointer.h"

#include <gtest/gtest.h>

#include "engine/Collider.h"
#include "tests/support/InterfaceTest.h"

namespace {
std::string heard;  // "name.call ..." in order
std::function<void(Component&, std::string_view call, const PointerEvent&)> react;

void Hear(Component& self, std::string_view call, const PointerEvent& event) {
  heard += fmt::format("{}{}.{}", heard.empty() ? "" : " ", self.object->Name(), call);
  // The call is noted first, because the reaction may destroy the object whose name is needed.
  if (react) react(self, call, event);
}

class Wall : public Component {  // in the way and nothing else
 public:
  bool Catches(glm::vec2 at) const override { return object->Covers(at); }
};
class Pad : public Wall {
 public:
  void OnPointerDown(const PointerEvent& e) override { Hear(*this, "down", e); }
  void OnPointerUp(const PointerEvent& e) override { Hear(*this, "up", e); }
  void OnPointerClick(const PointerEvent& e) override { Hear(*this, "click", e); }
};
class Rail : public Wall {
 public:
  void OnBeginDrag(const PointerEvent& e) override { Hear(*this, "begin", e); }
  void OnDrag(const PointerEvent& e) override { Hear(*this, "drag", e); }
  void OnEndDrag(const PointerEvent& e) override { Hear(*this, "end", e); }
};
}  // namespace
EXPORT_CLASS(Wall)
EXPORT_CLASS(Pad)
EXPORT_CLASS(Rail)

namespace {
constexpr ClassEntry CLASSES[] = {Class<Pad>, Class<Rail>, Class<Wall>};

class PointerTest : public InterfaceTest {
 protected:
  void SetUp() override {
    RegisterClasses(CLASSES);
    NameSortingLayers({"Default", "Game"});
    heard.clear();
  }
  void TearDown() override {
    // A reaction may refer to locals of the test body, which are gone by now, so it is emptied
    // before the scene is taken down.
    react = {};
    InterfaceTest::TearDown();
    NameSortingLayers({"Default"});
  }
  static std::string Take() { return std::exchange(heard, {}); }
  static std::string Tap(glm::vec2 fromMiddle) {
    Pointer::Press(0, fromMiddle + MIDDLE);
    Pointer::Release(0, fromMiddle + MIDDLE);
    return Take();
  }
};

TEST_F(PointerTest, ReachesWhatIsDrawnOnTop) {
  const struct {
    const char *what, *xml, *heard;
  } CASES[] = {
      {"later siblings lie above", "<Pad name='a' size='9 9'/><Pad name='b' size='9 9'/>", "b.down b.up b.click"},
      {"an order inside", "<Pad name='a' size='9 9' order='1'/><Pad name='b' size='9 9'/>", "a.down a.up a.click"},
      {"canvases by their order",
       "<Node sorting='Default' order='300'><Pad name='a' size='9 9'/></Node><Node sorting='Default' order='100'><Pad "
       "name='b' size='9 9' order='50'/></Node>",
       "a.down a.up a.click"},
      {"a layer before the order",
       "<Node sorting='Game' order='1'><Pad name='a' size='9 9'/></Node><Node sorting='Default' order='9'><Pad "
       "name='b' size='9 9'/></Node>",
       "a.down a.up a.click"},
      {"the nearest above that listens", "<Pad name='a'><Node><Wall name='face' size='9 9'/></Node></Pad>",
       "a.down a.up a.click"},
      {"a body in front of a mask", "<Pad name='mask' anchor='fill'/><Wall name='body' size='9 9'/>", ""},
      {"invisible, but there", "<Pad name='a' size='9 9'/><Pad name='b' size='9 9' alpha='0'/>", "b.down b.up b.click"},
      {"hidden or switched off",
       "<Pad name='a' size='9 9'/><Pad name='b' size='9 9' active='false'/><Pad name='c' size='9 9' "
       "Pad.enabled='false'/>",
       "a.down a.up a.click"},
      {"scaled to nothing", "<Pad name='a' size='9 9'/><Pad name='b' size='9 9' scale='0 1'/>", "a.down a.up a.click"},
      {"turned away", "<Pad name='a' size='9 9'/><Pad name='b' size='100 9' pivot='-.2 .5' rot='90'/>",
       "a.down a.up a.click"},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Make(c.xml);
    EXPECT_EQ(Tap({0, 0}), c.heard);
    Scene::Clear();
  }
}

// A thumb is 88 units wide.
TEST_F(PointerTest, MeansASmallControlBesideTheFinger) {
  // Half a thumb is 44 units, counted from the control's middle along each axis: (43, -43) still
  // hits though it is about 61 away, and (0, 45) misses.
  const std::string small = "<Pad name='a' size='40 40'/>", pair = small + "<Pad name='b' size='40 40' pos='60 0'/>",
                    mask = "<Pad name='mask' anchor='fill'/>";
  const struct {
    const char* what;
    std::string xml;
    glm::vec2 at;
    std::string_view heard;
  } CASES[] = {
      {"beside it", small, {43, -43}, "a"},
      {"too far", small, {0, 45}, ""},
      {"a large one has its own size", "<Pad name='a' size='200 40'/>", {101, 0}, ""},
      {"on another, however close", "<Pad name='b' size='40 40' pos='60 0'/>" + small, {41, 0}, "b"},
      {"between two, the nearer one", pair, {28, 0}, "a"},
      {"on what closes the window", mask + small, {30, 0}, "a"},
      {"on what lies above", small + "<Wall name='body' size='40 90' pos='40 0'/>", {30, 0}, ""},
      {"on the panel that it lies on", "<Wall name='body' size='300 300'/>" + small, {30, 0}, "a"},
      {"on the ground of a scene", "<Pad name='scene'><Wall name='map' size='300 300'/></Pad>" + small, {30, 0}, "a"},
      {"drawn smaller", "<Pad name='a' size='80 80' scale='.5'/>", {43, 0}, "a"},
  };
  // Of the pair, a ends at 20 and b begins at 40, so a finger at 28 is 8 from one and 12 from the
  // other. The pad that is drawn smaller is 80 * .5 = 40 wide and reaches as far as the small one.
  for (const auto& c : CASES) {
    Make(c.xml);
    const std::string calls = Tap(c.at);
    // Without any call, find gives npos and the whole text, which is empty, is compared.
    EXPECT_EQ(calls.substr(0, calls.find('.')), c.heard) << c.what;
  }
}

// The board lies below the interface and has colliders instead of rectangles.
TEST_F(PointerTest, ReachesTheBoardThroughGapsOfTheInterface) {
  Make(R"(<Wall anchor="top" pivot=".5 1" size="720 300"/>)");
  AddTemplate("Board", R"(<Node>
    <Camera halfHeight="8" pos="3 0"/>
    <Pad name="tower" pos="3 2" Collider.size="1 1"><Node name="range" Collider.radius="3"/></Pad>
    <Node name="area" pos="3 2" Collider.radius="5"/>
    <Pad name="home" pos="3 5" Collider.size="1 1"/>
  </Node>)");
  Object* board = Instantiate("Board");
  glm::vec2 world{0, 0};
  react = [&](Component&, std::string_view, const PointerEvent& event) { world = event.world; };
  // The camera shows 8 units of the world above its middle, at 80 interface units each. So 160 up
  // is 2 in the world, the place of the tower. 400 up is 5, the place of home, but there the wall
  // covers 340 to 640.
  EXPECT_EQ(Tap({0, 160}), "tower.down tower.up tower.click");
  EXPECT_EQ(world, glm::vec2(3, 2));
  EXPECT_EQ(Tap({0, 400}), "");
  // A tap on an object must get through the interface as well: home lies behind the wall, so its
  // tap fails.
  EXPECT_TRUE(Pointer::Tap(*board->Find("tower")));
  EXPECT_FALSE(Pointer::Tap(*board->Find("home")));
}

TEST_F(PointerTest, TellsClicksFromDrags) {
  const struct {
    const char* what;
    std::vector<glm::vec2> way;  // from the middle
    const char* heard;
  } CASES[] = {
      {"a shaky tap", {{0, 0}, {5, 5}, {-5, 0}}, "a.down a.up a.click"},
      {"a scroll that began on a button",
       {{0, 0}, {0, 20}, {0, 40}, {0, 0}},
       "a.down list.begin a.up list.drag list.drag list.drag list.end"},
      {"beside the button", {{0, 100}, {0, 0}}, "list.begin list.drag list.end"},
      {"from one button to another", {{200, 200}, {300, 200}}, "b.down b.up"},
      {"on one thing that does both", {{-200, -200}, {-180, -200}}, "c.down c.begin c.drag c.up c.click c.end"},
  };
  // The attribute gives the last pad a Rail of its own, so one object hears both presses and
  // drags.
  Make(R"(<Rail name="list" size="400 400"><Pad name="a" size="50 50"/></Rail>
    <Pad name="b" pos="200 200" size="50 50"/><Pad name="bb" pos="300 200" size="50 50"/>
    <Pad name="c" pos="-200 -200" size="50 50" Rail.enabled="true"/>)");
  std::string dragged;
  react = [&](Component&, std::string_view call, const PointerEvent& e) {
    if (call == "click") dragged += e.dragged ? 'y' : 'n';
  };
  // Once the list takes the scroll, the button gets its up and no click. The list then hears a
  // drag for each of the three later points, at 20, 40 and 0.
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Pointer::Press(0, c.way.front() + MIDDLE);
    // The first point is where the finger went down, so that move goes nowhere and must call
    // nothing. The same holds for the release, which repeats the last point.
    for (glm::vec2 at : c.way) Pointer::Move(0, at + MIDDLE);
    Pointer::Release(0, c.way.back() + MIDDLE);
    EXPECT_EQ(Take(), c.heard);
  }
  // Two gestures end in a click: the shaky tap, which did not become a drag, and the one on c,
  // which did.
  EXPECT_EQ(dragged, "ny");
}

TEST_F(PointerTest, ForgetsTargetsThatGoInTheMiddleOfAGesture) {
  // After the act the pad hears nothing more, not even an up. The release 50 units away then
  // belongs to the list, if that is still there.
  const struct {
    const char* what;
    void (*act)(Object& pad);
    const char* heard;
  } CASES[] = {
      {"destroyed", [](Object& pad) { pad.Destroy(); }, "list.begin list.drag list.end"},
      {"its window destroyed", [](Object& pad) { pad.Parent()->Destroy(); }, ""},
      {"hidden", [](Object& pad) { pad.SetActive(false); }, "list.begin list.drag list.end"},
      {"a row that already shows something else", [](Object& pad) { pad.SetActive(false), pad.SetActive(true); },
       "list.begin list.drag list.end"},
      {"given back and taken again", [](Object& pad) { pad.EndLives(); }, "list.begin list.drag list.end"},
      {"switched off", [](Object& pad) { pad.Get<Pad>()->SetEnabled(false); }, "list.begin list.drag list.end"},
  };
  for (const auto& c : CASES)
    for (bool atOnce : {false, true}) {
      SCOPED_TRACE(fmt::format("{} {}", c.what, atOnce ? "in the press itself" : "in a later frame"));
      Object* pad = Make(R"(<Rail name="list" size="400 400"><Pad name="a" size="50 50"/></Rail>)")->Find("list/a");
      if (atOnce)
        react = [&](Component&, std::string_view call, const PointerEvent&) {
          // Runs within Hear, so the pad goes while the pointer is still in the middle of calling
          // it.
          if (call == "down") c.act(*pad);
        };
      Pointer::Press(0, MIDDLE);
      EXPECT_EQ(Take(), "a.down");
      if (!atOnce) c.act(*pad);
      Engine::Frame();
      Pointer::Release(0, MIDDLE + glm::vec2{0, 50});
      EXPECT_EQ(Take(), c.heard);
      // The reaction refers to this round's pad and case, so it must not last into the next.
      react = {};
      Scene::Clear();
    }
}

TEST_F(PointerTest, FollowsSeveralFingers) {
  Make(R"(<Pad name="a" pos="-100 0" size="50 50"/><Rail name="b" pos="100 0" size="50 50"/>)");
  Pointer::Press(3, MIDDLE - glm::vec2{100, 0});
  Pointer::Press(1, MIDDLE + glm::vec2{100, 0});
  EXPECT_EQ(Pointer::Count(), 2);
  EXPECT_TRUE(Pointer::Get(3).wentDown);
  Engine::Frame();
  EXPECT_FALSE(Pointer::Get(3).wentDown);
  Pointer::Move(1, MIDDLE + glm::vec2{150, 0});
  // The fingers were 200 apart and are now 250: the spread is the change, not the distance.
  EXPECT_EQ(Pointer::Spread(), 50);
  // A cancelled press gets its up but no click, and a cancelled drag still gets its end.
  Pointer::Cancel(3);
  Pointer::Cancel(1);
  EXPECT_EQ(Take(), "a.down b.begin b.drag a.up b.end");
  EXPECT_EQ(Pointer::Count(), 0);
  // Neither the release of a finger that is already gone nor a number as high as 99 may call
  // anything.
  Pointer::Release(1, MIDDLE);
  Pointer::Press(99, MIDDLE);
  Engine::Frame();
  Pointer::Wheel(-1);
  EXPECT_LT(Pointer::Spread(), 0);
  EXPECT_EQ(Take(), "");
}

TEST_F(PointerTest, HandsEventsOn) {
  Object* window = Make(R"(<Rail name="outer" size="400 400"><Rail name="inner" size="300 300"/></Rail>
    <Pad name="deep" size="20 20"/><Wall name="mask" anchor="fill"/>)");
  auto all = Pointer::AllUnder(MIDDLE);
  ASSERT_EQ(all.size(), 4u);
  EXPECT_EQ(all[0]->Name(), "mask");
  EXPECT_TRUE(Pointer::Send(all[1], PointerCall::Click, {.screen = MIDDLE}));
  EXPECT_FALSE(Pointer::Send(window->Find("mask"), PointerCall::Click, {}));
  EXPECT_EQ(Take(), "deep.click");

  // The mask lies in front of the rails and would catch the press.
  window->Find("mask")->SetActive(false);
  react = [](Component& self, std::string_view call, const PointerEvent& e) {
    if (call == "begin" && self.object->Name() == "inner") e.PassOn();
  };
  // 100 to the right is inside inner, which ends at 150, and out of reach of deep. The release
  // lies 50 further up and so makes the whole drag by itself.
  Pointer::Press(0, MIDDLE + glm::vec2{100, 0});
  Pointer::Release(0, MIDDLE + glm::vec2{100, 50});
  EXPECT_EQ(Take(), "inner.begin outer.begin outer.drag outer.end");
  // When both pass the drag on, each has heard its begin, and the drag returns to the one that was
  // asked first.
  react = [](Component&, std::string_view, const PointerEvent& e) { e.PassOn(); };
  Pointer::Press(0, MIDDLE + glm::vec2{100, 0});
  Pointer::Release(0, MIDDLE + glm::vec2{100, 50});
  EXPECT_EQ(Take(), "inner.begin outer.begin inner.drag inner.end");
}
}  // namespace
