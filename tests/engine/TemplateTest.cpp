#include "engine/Template.h"

#include <gtest/gtest.h>

#include "tests/support/ExpectLog.h"

namespace {
class Lamp : public Component {
 public:
  int power = 0;
  Colour colour;
  Picture picture;
  FIELDS_OF(Component, power, colour, picture)
};
class Switch : public Component {
 public:
  ActionLink click;
  std::string sound;
  FIELDS_OF(Component, click, sound)
};
class Room : public Component {
 public:
  void OnPress() { ++presses; }
  int presses = 0;
  FIELDS_OF(Component, lamp, spare, all)
  ACTIONS(&Room::OnPress)
  Bound<Lamp> lamp;
  Maybe<Object> spare;
  std::vector<Bound<Lamp>> all;
};
}  // namespace
EXPORT_CLASS(Lamp)
EXPORT_CLASS(Switch)
EXPORT_CLASS(Room)

namespace {
constexpr ClassEntry CLASSES[] = {Class<Lamp>, Class<Room>, Class<Switch>};

class TemplateTest : public testing::Test {
 protected:
  void SetUp() override {
    RegisterClasses(CLASSES);
    CheckNames("Picture", [](std::string_view name) { return name.starts_with("common/"); });
  }
  void TearDown() override {
    Scene::Clear();
    ForgetTemplates();
    CheckNames("Picture", [](std::string_view) { return true; });
  }
};

TEST_F(TemplateTest, MakesLivingObjects) {
  AddTemplate("Row", R"(<Lamp power="3"><Node name="inner"/></Lamp>)");
  AddTemplate("House", R"(<Room layer="Tower" size="200 100">
    <Lamp name="a" bind="lamp" power="5" colour="#FF0000" picture="common/panel" pos="1 2" anchor="top left"/>
    <Node name="b" bind="spare" active="false">
      <Use template="Row" name="c" bind="all" power="9" Switch.sound="claim">
        <Set child="inner" pos="3 4" Switch.sound="star"/>
        <Node name="more"/>
      </Use>
      <Lamp name="d" bind="all" click="OnPress" Switch.sound=""/>
    </Node>
  </Room>)");
  Object* house = Instantiate("House");
  ASSERT_TRUE(house);
  Room* room = house->Get<Room>();
  EXPECT_EQ(house->Name(), "House");
  EXPECT_EQ(house->layer, LayerOf("Tower"));
  EXPECT_EQ(room->lamp->power, 5);
  EXPECT_EQ(room->lamp->object->WorldPosition(), glm::vec2(-99, 52));
  EXPECT_FALSE(room->spare->IsActive());
  ASSERT_EQ(room->all.size(), 2u);
  EXPECT_EQ(room->all[0]->power, 9);
  const Object* inner = room->all[0]->object->Find("inner");
  ASSERT_TRUE(inner);
  EXPECT_EQ(inner->position, glm::vec2(3, 4));
  EXPECT_EQ(inner->Get<Switch>()->sound, "star");
  EXPECT_TRUE(room->all[0]->object->Find("more"));
  EXPECT_EQ(room->all[0]->object->Get<Switch>()->sound, "claim");
  house->Find("b/d")->Get<Switch>()->click();
  EXPECT_EQ(room->presses, 1);
}

TEST_F(TemplateTest, TellsWhatIsWrongWithFileAndLine) {
  const struct {
    const char *xml, *problem, *another = "";
  } CASES[] = {
      {"<Room>\n<Lamp bind='lamp' powr='3'/></Room>", "house.xml:2: 'Lamp' has no field 'powr'"},
      {"<Room><Lamp bind='lamp' power='lots'/></Room>", "house.xml:1: power=\"lots\" does not fit"},
      {"<Room><Lamp bind='lamp' picture='nowhere'/></Room>", "there is no such Picture"},
      {"<Room/>", "'lamp' of Room 'House' is not bound"},
      {"<Room><Node bind='lamp'/></Room>", "'lamp' needs a Lamp", "is not bound"},
      {"<Lamp>\n\n<Ghost/></Lamp>", "house.xml:3: there is no class 'Ghost'"},
      {"<Lamp><Use template='House'/></Lamp>", "there is no template 'House'", "there is no template 'House'"},
      {"<Lamp><Node Switch.click='OnSleep'/></Lamp>", "nothing above has an operation 'OnSleep'"},
      {"<Lamp>\n<Set child='bulb' power='1'/></Lamp>", "house.xml:2: 'Lamp' has no child 'bulb'"},
      {"<Lamp>\n<Lamp></Node></Lamp>", "house.xml:2: "},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.xml);
    ExpectLog(c.problem);
    if (*c.another) ExpectLog(c.another);
    AddTemplate("House", c.xml, "house.xml");
    Instantiate("House");
    Scene::Clear();
  }
}
}  // namespace
