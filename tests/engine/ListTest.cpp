/*
 * Builds small trees from markup and drives scroll views, recycled lists and copied rows with
 * pointer calls, code and frames. Offsets grow from 0 at the start of the content as a finger
 * moves up, while the vertical Normalized value goes from 1 at the start to 0 at the end. Rows
 * report through statics of Entry: Fill appends each line number and Filled hands the text out and
 * empties it. An expectation on Filled therefore covers just what was filled since the last call.
 */
#include "engine/Button.h"
#include "engine/Layout.h"
#include "engine/RecycleList.h"
#include "tests/support/InterfaceTest.h"

namespace {
class Entry : public Component {
 public:
  void OnPress() { pressed = line; }
  int line = -1;
  static inline int pressed = -1;
  static inline std::string filled;
  FIELDS_OF(Component, line)
  ACTIONS(&Entry::OnPress)
};
class Board : public Component {
 public:
  Bound<Entry> sample;
  FIELDS_OF(Component, sample)
};
}  // namespace
EXPORT_CLASS(Entry)
EXPORT_CLASS(Board)

namespace {
constexpr ClassEntry CLASSES[] = {Class<Board>, Class<Entry>};

class ListTest : public InterfaceTest {
 protected:
  void SetUp() override {
    RegisterClasses(CLASSES);
    Entry::pressed = -1;
    Entry::filled.clear();
  }
  static void Fill(Entry& row, int line) {
    row.line = line;
    Entry::filled += fmt::format("{} ", line);
  }
  static std::string Filled() { return std::exchange(Entry::filled, {}); }
};

TEST_F(ListTest, ScrollsUnderAFinger) {
  Object* list = Make(R"(<ScrollView name="list" size="300 400">
    <Column name="content" align=".5 1"><Button name="a" size="200 300"/><Button name="b" size="200 300"/><Node size="200 400"/></Column>
  </ScrollView>)")
                     ->Find("list");
  ScrollView* view = list->Get<ScrollView>();
  int clicks = 0;
  for (const char* name : {"a", "b"})
    list->Find("content")->Find(name)->Get<Button>()->clicked.Add(view->life, [&] { ++clicks; });
  // The column is 300 + 300 + 400 = 1000 high and the view 400, which leaves 600 to scroll.
  EXPECT_EQ(view->Range(), glm::vec2(0, 600));
  EXPECT_EQ(view->Normalized().y, 1);

  // Slowly by hand: the content follows the finger from where it started to be a drag, and no button is clicked.
  Pointer::Press(0, MIDDLE);
  // These 20 only turn the press into a drag. The offset counts from here, so 170 gives 170 - 20 =
  // 150, and the 30 sideways do nothing.
  Pointer::Move(0, MIDDLE + glm::vec2{0, 20});
  Pointer::Move(0, MIDDLE + glm::vec2{30, 170});
  EXPECT_EQ(view->Offset(), glm::vec2(0, 150));
  // The finger rests before it lifts, so no speed is left and the content stays: 1 - 150 / 600 =
  // .75.
  Run(30);
  Pointer::Release(0, MIDDLE + glm::vec2{30, 170});
  Run(30);
  EXPECT_EQ(view->Offset(), glm::vec2(0, 150));
  EXPECT_EQ(view->Normalized(), glm::vec2(0, .75f));
  EXPECT_EQ(clicks, 0);

  // Pulled beyond its start it gives less and less, and comes back.
  Pointer::Press(0, MIDDLE);
  Pointer::Move(0, MIDDLE - glm::vec2{0, 20});
  // Another 300 down from an offset of 150 would give -150 if the content followed the finger
  // fully.
  Pointer::Move(0, MIDDLE - glm::vec2{0, 320});
  EXPECT_LT(view->Offset().y, -40);
  EXPECT_GT(view->Offset().y, -100);
  Run(30);
  Pointer::Release(0, MIDDLE - glm::vec2{0, 320});
  Run(60);
  EXPECT_EQ(view->Offset().y, 0);

  // One finger scrolls. Another one waits until that is gone.
  for (int finger : {0, 1}) {
    Pointer::Press(finger, MIDDLE + glm::vec2{0, 150 * finger});
    Pointer::Move(finger, MIDDLE + glm::vec2{0, 150 * finger + 20});
  }
  Pointer::Move(0, MIDDLE + glm::vec2{0, 50});
  EXPECT_EQ(view->Offset().y, 30);
  Pointer::Move(1, MIDDLE + glm::vec2{0, 190});
  EXPECT_EQ(view->Offset().y, 30);
  Run(30);
  Pointer::Release(0, MIDDLE + glm::vec2{0, 50});
  // Finger 1 takes over with its first move after the release, at 180 and not at 190 where it
  // waited, so 160 takes 20 off the 30.
  for (float y : {180, 160}) Pointer::Move(1, MIDDLE + glm::vec2{0, y});
  EXPECT_EQ(view->Offset().y, 10);
  Run(30);
  Pointer::Release(1, MIDDLE + glm::vec2{0, 160});
  view->SetOffset({0, 0});

  // A flick goes on by itself, and a touch stops it without clicking.
  Drag(MIDDLE, {0, 60}, 3);
  Run(5);
  const float gliding = view->Offset().y;
  EXPECT_GT(gliding, 60);
  Pointer::Press(0, MIDDLE);
  Run(10);
  EXPECT_NEAR(view->Offset().y, gliding, 1);
  Pointer::Release(0, MIDDLE);
  EXPECT_EQ(clicks, 0);
  Pointer::Press(0, MIDDLE);
  Pointer::Release(0, MIDDLE);
  EXPECT_EQ(clicks, 1);

  // What lies outside the view is not there for a finger.
  view->SetNormalized({0, 1});
  // At offset 0 button b spans 300 to 600 from the top, so its middle at 450 is beyond the 400 of
  // the view. The press below aims at the same height.
  EXPECT_FALSE(Pointer::Tap(*list->Find("content")->Find("b")));
  Pointer::Press(0, MIDDLE - glm::vec2{0, 250});
  Pointer::Release(0, MIDDLE - glm::vec2{0, 250});
  EXPECT_EQ(clicks, 1);
}

TEST_F(ListTest, ScrollsByCode) {
  Object* list = Make(R"(<ScrollView name="list" size="300 400"><Column name="content">
    <Node name="a" size="200 300"/><Node name="b" size="200 300"/><Node name="c" size="200 400"/></Column></ScrollView>)")
                     ->Find("list");
  ScrollView* view = list->Get<ScrollView>();
  int heard = 0;
  view->changed.Add(view->life, [&](glm::vec2) { ++heard; });
  const Object& content = *list->Find("content");
  // The target goes to the middle of the view: b has its own middle at 450, minus half a view of
  // 200 gives 250. For c it is 800 - 200 = 600.
  view->ScrollTo(*content.Find("b"));
  EXPECT_EQ(view->Offset().y, 250);
  view->ScrollTo(*content.Find("c"), .5f);
  Run(15);
  EXPECT_GT(view->Offset().y, 250);
  EXPECT_LT(view->Offset().y, 600);
  Run(20);
  EXPECT_EQ(view->Offset().y, 600);
  EXPECT_EQ(view->Normalized().y, 0);
  EXPECT_GT(heard, 10);
  view->ScrollTo(*content.Find("a"), .5f);
  Run(5);
  view->Stop();
  const float stopped = view->Offset().y;
  Run(30);
  EXPECT_EQ(view->Offset().y, stopped);
  // The content became shorter.
  view->SetNormalized({0, 0});
  content.Find("c")->SetActive(false);
  Run(60);
  EXPECT_EQ(view->Offset().y, 200);
}

// A row of cards inside a list: each takes what moves its way.
TEST_F(ListTest, NestedViewsShareADrag) {
  Object* outer = Make(R"(<ScrollView name="outer" size="300 400"><Column name="content" align=".5 1">
    <ScrollView name="inner" size="300 300" horizontal="true" vertical="false"><Row name="cards"><Button size="400 200"/><Button size="400 200"/></Row></ScrollView>
    <Node size="200 500"/></Column></ScrollView>)")
                      ->Find("outer");
  ScrollView *list = outer->Get<ScrollView>(), *cards = outer->Find("content/inner")->Get<ScrollView>();
  EXPECT_EQ(cards->Range(), glm::vec2(500, 0));
  // Mostly sideways, so the inner view takes it. The next drag starts at the same spot but goes
  // mostly up, and belongs to the outer one.
  Drag(MIDDLE + glm::vec2{0, 50}, {-100, 10}, 5, 30);
  EXPECT_GT(cards->Offset().x, 50);
  EXPECT_EQ(list->Offset().y, 0);
  const float before = cards->Offset().x;
  Drag(MIDDLE + glm::vec2{0, 50}, {-10, 100}, 5, 30);
  EXPECT_EQ(cards->Offset().x, before);
  EXPECT_GT(list->Offset().y, 50);

  // Two fingers on the row, each its own way.
  list->SetOffset({0, 0});
  for (int finger : {0, 1}) Pointer::Press(finger, MIDDLE + glm::vec2{0, 50});
  for (float way : {20, 60}) {
    Pointer::Move(0, MIDDLE + glm::vec2{-way, 50});
    Pointer::Move(1, MIDDLE + glm::vec2{0, 50 + way});
  }
  EXPECT_GT(cards->Offset().x, before);
  EXPECT_GT(list->Offset().y, 20);
}

TEST_F(ListTest, OnlyVisibleRowsExist) {
  Object* object = Make(R"(<RecycleList name="list" size="300 400" spacing="10" padding="0 20">
    <Entry name="row" anchor="fill top" size="-20 90" click="OnPress"/></RecycleList>)")
                       ->Find("list");
  RecycleList* list = object->Get<RecycleList>();
  list->Show(10000, Fill);
  // Rows start every 90 + 10 = 100 after a padding of 20: at 20, 120, 220 and 320. Row 4 would
  // start at 420, outside the 400 of the view.
  EXPECT_EQ(Filled(), "0 1 2 3 ");
  EXPECT_EQ(list->Range().y, 10000 * 100 - 10 + 40 - 400);
  EXPECT_EQ(list->Living(0)->Size(), glm::vec2(280, 90));
  EXPECT_EQ(list->Living(0)->WorldPosition().y + list->Living(0)->Size().y * .5f, 200 - 20);
  EXPECT_TRUE(Pointer::Tap(*object->Find("Content/row_2")));
  EXPECT_EQ(Entry::pressed, 2);

  list->SetOffset({0, 125});
  // The view now covers 125 to 525. Row 0 ended at 110 and row 5 starts at 520, so 1 to 5 live and
  // just the two new ones are filled.
  EXPECT_EQ(Filled(), "4 5 ");
  EXPECT_EQ(list->First(), 1);
  EXPECT_EQ(object->Find("Content")->Children().size(), 5u);
  list->ScrollTo(9999, 1);
  Run(70);
  EXPECT_EQ(list->Normalized().y, 0);
  EXPECT_EQ(list->Living(9999)->Get<Entry>()->line, 9999);
  EXPECT_LE(object->Find("Content")->Children().size(), 7u);
  Filled();

  // A new list in the middle of a drag, of the same place and of another.
  Pointer::Press(0, MIDDLE);
  Pointer::Move(0, MIDDLE + glm::vec2{0, 20});
  // The offset is near a million when the list shrinks to a range of 30 * 100 - 10 + 40 - 400 =
  // 2630, so it has to settle at the new end.
  list->Show(30, Fill, RecycleList::STAY);
  Pointer::Move(0, MIDDLE + glm::vec2{0, 40});
  Run(60);
  Pointer::Release(0, MIDDLE + glm::vec2{0, 40});
  Run(60);
  EXPECT_EQ(list->Offset().y, list->Range().y);
  EXPECT_EQ(list->Living(29)->Get<Entry>()->line, 29);
  EXPECT_EQ(list->Living(30), nullptr);
  // Row 10 starts at 20 + 10 * 100 = 1020. Row 14 would start at 1420, exactly at the lower edge,
  // and is not filled.
  list->Show(30, Fill, 10);
  EXPECT_EQ(list->Offset().y, 20 + 1000);
  Filled();
  list->Refresh();
  EXPECT_EQ(Filled(), "10 11 12 13 ");
  list->Show(0, Fill);
  EXPECT_TRUE(list->Living().empty());
  EXPECT_EQ(list->Range().y, 0);
}

TEST_F(ListTest, RowsMayHaveLengthsOfTheirOwn) {
  RecycleList* list =
      Make(
          R"(<RecycleList name="list" size="300 400" spacing="10"><Entry name="row" anchor="fill top" size="0 1"/></RecycleList>)")
          ->Find("list")
          ->Get<RecycleList>();
  list->length = [](int line) { return line % 2 ? 190.f : 90.f; };  // a pair of them takes 300
  list->Show(1000, Fill);
  EXPECT_EQ(Filled(), "0 1 2 ");
  EXPECT_EQ(list->Range().y, 500 * 300 - 10 - 400);
  EXPECT_EQ(list->Living(1)->Size(), glm::vec2(300, 190));
  // Row 200 starts at 30'000 and ends exactly at this offset, so it is left out. Row 203 starts at
  // 30'400, before the view ends at 30'490, and row 204 at 30'600.
  list->SetOffset({0, 30'000 + 90});
  EXPECT_EQ(Filled(), "201 202 203 ");
  list->ScrollTo(999);
  EXPECT_EQ(list->Normalized().y, 0);
  list->Show(0, Fill);
  EXPECT_TRUE(list->Living().empty());
}

TEST_F(ListTest, RowsMayAskForANewListWhileTheyAreFilled) {
  RecycleList* list =
      Make(
          R"(<RecycleList name="list" size="300 200" columns="3" spacing="10"><Entry name="row" size="90 90"/></RecycleList>)")
          ->Find("list")
          ->Get<RecycleList>();
  list->Show(50, [list](Entry& row, int line) {
    Fill(row, line);
    if (line == 2) list->Show(4, Fill);
  });
  EXPECT_EQ(Filled(), "0 1 2 3 4 5 ");
  Run(1);
  EXPECT_EQ(Filled(), "0 1 2 3 ");
  EXPECT_EQ(list->Count(), 4);
  // Three cells of 90 with two gaps of 10 are centred in the view, with their middles at -100, 0
  // and 100.
  EXPECT_EQ(list->Living(1)->WorldPosition(), glm::vec2(0, 100 - 45));
  EXPECT_EQ(list->Living(3)->WorldPosition(), glm::vec2(-100, 100 - 145));
}

TEST_F(ListTest, FewRowsOutOfOne) {
  Board* board =
      Make(
          R"(<Board><Row name="rows"><Node name="title"/><Entry name="reward" bind="sample" size="50 50"/><Node name="more"/></Row></Board>)")
          ->Find("Board")
          ->Get<Board>();
  Object* rows = board->object->Find("rows");
  // Holds rows by reference, so it reads the tree of the copy once rows points there.
  auto names = [&] {
    std::string all;
    for (const Object* child : rows->Children())
      if (child->IsActive()) all += child->Name() + " ";
    return all;
  };
  ShowRows(board->sample, std::vector{5, 6, 7}, [](Entry& row, int item, int index) { row.line = item * 10 + index; });
  EXPECT_EQ(names(), "title reward_0 reward_1 reward_2 more ");
  EXPECT_EQ(rows->Find("reward_2")->Get<Entry>()->line, 72);
  Object* kept = rows->Find("reward_0");
  ShowRows(board->sample, std::array{8}, [](Entry& row, int item) { row.line = item; });
  EXPECT_EQ(names(), "title reward_0 more ");
  EXPECT_EQ(kept->Get<Entry>()->line, 8);
  // A destroyed row stays a child until the frame ends. ShowRows must not use it again, so a
  // second reward_0 appears beside it.
  kept->Destroy();
  ShowRows(board->sample, std::vector{1, 2}, [](Entry& row, const int& item) { row.line = item; });
  EXPECT_EQ(names(), "title reward_0 reward_0 reward_1 more ");  // the old one is still on its way out
  Run(1);
  EXPECT_EQ(names(), "title reward_0 reward_1 more ");

  // ShowRows has to know its rows by something other than their names: it takes the renamed one
  // again and gives it back its number, here within the copy.
  rows->Find("reward_0")->SetName("bonus");
  board = board->object->Clone()->Get<Board>();
  rows = board->object->Find("rows");
  EXPECT_EQ(names(), "title bonus reward_1 more ");
  ShowRows(board->sample, std::vector{1, 2, 3}, [](Entry& row, int item) { row.line = item; });
  EXPECT_EQ(names(), "title reward_0 reward_1 reward_2 more ") << "whatever they were called, also in a copy";
}
}  // namespace
