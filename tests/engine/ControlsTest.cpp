#include "engine/Button.h"
#include "engine/InputField.h"
#include "engine/ProgressBar.h"
#include "engine/Toggle.h"
#include "engine/Utf8.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/InterfaceTest.h"

namespace {
std::string heard;

class Desk : public Component {
 public:
  void OnOk() { heard += "ok "; }
  void OnTab(bool on) {
    heard += on ? "+" : "-";
    for (const Toggle* toggle : tabs) heard += toggle->on ? '1' : '0';
    heard += " ";
  }
  void OnLevel(float value) { heard += fmt::format("{} ", value); }
  void OnName(std::string value) { heard += value + " "; }
  void OnNameDone(std::string value) { heard += value + ". "; }
  std::vector<Bound<Toggle>> tabs;
  FIELDS_OF(Component, tabs)
  ACTIONS(&Desk::OnOk, &Desk::OnTab, &Desk::OnLevel, &Desk::OnName, &Desk::OnNameDone)
};
// Locks its button after each click.
class Lock : public Component {
 public:
  void OnPointerClick(const PointerEvent&) override { object->Get<Button>()->SetInteractable(false); }
};
}  // namespace
EXPORT_CLASS(Desk)
EXPORT_CLASS(Lock)

namespace {
constexpr ClassEntry CLASSES[] = {Class<Desk>, Class<Lock>};

class ControlsTest : public InterfaceTest {
 protected:
  void SetUp() override {
    OpenContent();
    RegisterClasses(CLASSES);
    SetControlSound([](std::string_view name) { heard += fmt::format("({}) ", name); });
    heard.clear();
  }
  void TearDown() override {
    InterfaceTest::TearDown();
    SetControlSound({});
  }
  static std::string Take() { return std::exchange(heard, {}); }
};

TEST_F(ControlsTest, ButtonCallsWhoIsBoundThenWhoAskedThenTheSound) {
  Object* desk = Make(R"(<Desk><Node name="ok" size="90 90" click="OnOk" Button.sound="claim"/></Desk>)")->Find("Desk");
  Object* ok = desk->Find("ok");
  Button* button = ok->Get<Button>();
  Life late;
  button->clicked.Add(button->life, [] { heard += "a "; });
  button->clicked.Add(late, [] { heard += "b "; });
  EXPECT_TRUE(Pointer::Tap(*ok));
  EXPECT_EQ(Take(), "ok a b (claim) ");
  late.End();
  Pointer::Tap(*ok);
  EXPECT_EQ(Take(), "ok a (claim) ");
  // Replaces itself while it runs.
  button->clicked.Set(button->life,
                      [button] { button->clicked.Set(button->life, [] { heard += "d "; }), heard += "c "; });
  Pointer::Tap(*ok), Pointer::Tap(*ok);
  EXPECT_EQ(Take(), "ok c (claim) ok d (claim) ");

  button->SetInteractable(false);
  EXPECT_TRUE(Pointer::Tap(*ok));  // still in the way
  EXPECT_EQ(ok->grey, 1);
  button->SetEnabled(false);
  EXPECT_FALSE(Pointer::Tap(*ok));
  EXPECT_EQ(Take(), "");
}

TEST_F(ControlsTest, ButtonMayBeLockedByItsOwnClick) {
  Object* ok = Make(R"(<Desk><Lock name="ok" size="90 90" click="OnOk" Button.sound=""/></Desk>)")->Find("Desk/ok");
  Pointer::Tap(*ok), Pointer::Tap(*ok);
  EXPECT_EQ(Take(), "ok ");
}

TEST_F(ControlsTest, ButtonShrinksWhileItIsHeld) {
  Object* ok = Make(R"(<Button name="ok" size="90 90" scale="0.5" sound=""/>)")->Find("ok");
  GameTime::Pause(ok->life, "a window");
  Pointer::Press(0, MIDDLE);
  Run(6);
  EXPECT_NEAR(ok->World().a, .475f, .003f);
  Run(20);
  EXPECT_FLOAT_EQ(ok->World().a, .45f);
  Pointer::Release(0, MIDDLE);
  Run(1);
  EXPECT_GE(ok->World().a, .45f);
  Run(20);
  EXPECT_FLOAT_EQ(ok->World().a, .5f);
  Pointer::Press(0, MIDDLE);
  Run(20);
  ok->SetActive(false);
  EXPECT_FLOAT_EQ(ok->World().a, .5f);
}

TEST_F(ControlsTest, ButtonIsClickedAtItsEdgeHoweverLongATapLasts) {
  Object* ok = Make(R"(<Button name="ok" size="200 200" sound=""/>)")->Find("ok");
  ok->Get<Button>()->clicked.Add(ok->life, [] { heard += "ok "; });
  Pointer::Press(0, MIDDLE + glm::vec2{98, 0});
  Run(20);
  Pointer::Release(0, MIDDLE + glm::vec2{98, 0});
  EXPECT_EQ(Take(), "ok ");
}

TEST_F(ControlsTest, TogglesOfAGroup) {
  Object* desk = Make(R"(<Desk><Row ToggleGroup.allowOff="false">
    <Toggle bind="tabs" name="a" size="90 90" on="true" change="OnTab" sound=""><Node bind="ObjOn"/><Node bind="ObjOff"/></Toggle>
    <Toggle bind="tabs" name="b" size="90 90" change="OnTab" sound=""><Node bind="ObjOn"/><Node bind="ObjOff"/></Toggle>
    <Toggle bind="tabs" name="c" size="90 90" change="OnTab" sound="tab"/>
  </Row></Desk>)")
                     ->Find("Desk");
  Toggle *a = desk->Get<Desk>()->tabs[0], *b = desk->Get<Desk>()->tabs[1], *c = desk->Get<Desk>()->tabs[2];
  EXPECT_FALSE(b->ObjOn->IsActive());
  // Everybody is in his new state before the first handler runs.
  Pointer::Tap(*b->object);
  EXPECT_EQ(Take(), "-010 +010 ");
  EXPECT_TRUE(b->ObjOn->IsActive());
  EXPECT_FALSE(b->ObjOff->IsActive());
  Pointer::Tap(*b->object);  // stays on
  c->SetOn(true, false);
  b->SetOn(false);
  EXPECT_EQ(Take(), "");
  Pointer::Tap(*c->object);
  EXPECT_EQ(Take(), "(tab) ");

  // A handler that switches again: nobody hears of a state that is over.
  a->changed.Add(a->life, [b](bool on) {
    if (on) b->SetOn(true);
  });
  Pointer::Tap(*a->object);
  EXPECT_EQ(Take(), "-100 +100 -010 +010 ");

  // One made later belongs to the group, and all can be off.
  Toggle* d = c->object->Clone()->Get<Toggle>();
  d->SetOn(true);
  EXPECT_FALSE(b->on);
  EXPECT_EQ(Take(), "-000 +000 ");
  d->Group()->AllOff(false);
  EXPECT_EQ(d->Group()->On(), nullptr);
  EXPECT_EQ(Take(), "");
}

TEST_F(ControlsTest, BarsFillTheirTrack) {
  Object* desk = Make(R"(<Desk>
    <ProgressBar name="bar" size="200 20" value="7"><Node name="fill" anchor="fill" size="-10 -6" pos="1 0" bind="fill"/></ProgressBar>
    <Slider name="level" pos="0 200" size="200 20" min="10" max="20" value="10" whole="true" change="OnLevel">
      <Node anchor="fill" bind="fill" size="-20 0"/><Node name="knob" size="30 30" bind="handle"/></Slider>
  </Desk>)")
                     ->Find("Desk");
  Object* bar = desk->Find("bar");
  auto left = [](Object* o) { return o->WorldPosition().x - o->pivot.x * o->Size().x; };
  EXPECT_EQ(bar->Find("fill")->Size(), glm::vec2(190, 14));
  EXPECT_EQ(left(bar->Find("fill")), -94);
  bar->Get<ProgressBar>()->SetValue(7);
  EXPECT_EQ(bar->Find("fill")->Size().x, 190);
  bar->Get<ProgressBar>()->SetValue(.5f);
  EXPECT_EQ(bar->Find("fill")->Size(), glm::vec2(95, 14));
  EXPECT_EQ(left(bar->Find("fill")), -94);

  // A copy of one that is nearly empty.
  bar->Get<ProgressBar>()->SetValue(0);
  Object* copy = bar->Clone();
  copy->Get<ProgressBar>()->SetValue(1);
  EXPECT_EQ(copy->Find("fill")->Size(), glm::vec2(190, 14));
  EXPECT_EQ(left(copy->Find("fill")), -94);

  Object* level = desk->Find("level");
  Drag(MIDDLE + glm::vec2{-1, 200}, {39, 0}, 3);
  EXPECT_EQ(Take(), "15 16 17 ");
  EXPECT_NEAR(level->Find("knob")->WorldPosition().x, -90 + .7f * 180, .01f);
  Drag(MIDDLE + glm::vec2{36, 200}, {500, 0}, 1);
  EXPECT_EQ(Take(), "20 ");
  level->Get<Slider>()->SetValue(-5);
  EXPECT_EQ(Take(), "10 ");
}
TEST_F(ControlsTest, WritesNames) {
  Object* desk = Make(R"(<Desk><InputField name="name" text="Ann" size="300 60" change="OnName" edit="OnNameDone">
    <Text bind="label"/><Text bind="placeholder" text="your name"/></InputField><Button name="ok" pos="0 200" size="90 90" sound=""/></Desk>)")
                     ->Find("Desk");
  InputField* field = desk->Find("name")->Get<InputField>();
  // Chinese characters count twice, as in names.
  field->validate = [](std::string_view text, std::size_t, char32_t added) -> char32_t {
    std::size_t length = added >= 0x4E00 && added <= 0x9FA5 ? 2 : 1;
    for (std::string_view rest = text; !rest.empty();) length += NextCharacter(rest) >= 0x4E00 ? 2 : 1;
    return length > 9 ? 0 : added == ' ' ? '_' : added;
  };
  InputField::Type("nobody writes here");
  Pointer::Tap(*field->object);
  ASSERT_EQ(InputField::Focused(), field);
  InputField::Type("\xE5\xA1\x94");
  InputField::Press(EEditKey::Left);
  InputField::Type("a b\n\tcdef");  // pasted
  EXPECT_EQ(Take(), "Ann塔 Anna_bc塔 ");
  InputField::Press(EEditKey::End);
  InputField::Press(EEditKey::Backspace);
  InputField::Press(EEditKey::Home);
  InputField::Press(EEditKey::Backspace);
  InputField::Press(EEditKey::Delete);
  EXPECT_EQ(Take(), "Anna_bc nna_bc ");
  InputField::Compose("ta");
  EXPECT_EQ(field->label->text, "tanna_bc");
  InputField::Type("\xE5\xA1\x94");
  EXPECT_EQ(field->text, "塔nna_bc");
  Take();

  // A handler cleans what was written; that is no new change.
  field->changed.Add(field->life, [field](std::string_view) { field->SetText("***", false); });
  InputField::Press(EEditKey::Delete);
  EXPECT_EQ(Take(), "塔na_bc ");
  EXPECT_EQ(field->label->text, "***");
  field->SetText("***");
  EXPECT_EQ(Take(), "");

  // A touch elsewhere ends it before the button there does its work.
  desk->Find("ok")->Get<Button>()->clicked.Add(field->life, [] { heard += "ok"; });
  Pointer::Press(0, MIDDLE + glm::vec2{0, 200});
  Run(2);
  Pointer::Release(0, MIDDLE + glm::vec2{0, 200});
  EXPECT_EQ(Take(), "***. ok");
  EXPECT_EQ(InputField::Focused(), nullptr);
  field->SetText("", false);
  EXPECT_TRUE(field->placeholder->IsActive());
}
TEST_F(ControlsTest, PhonesWriteWholeLinesAnew) {
  Object* desk = Make(R"(<Desk><InputField name="name" text="Zoë" limit="8" size="300 60" change="OnName">
    <Text bind="label" anchor="fill"/></InputField></Desk>)")
                     ->Find("Desk");
  InputField* field = desk->Find("name")->Get<InputField>();
  field->validate = [](std::string_view, std::size_t, char32_t added) -> char32_t { return added == ' ' ? 0 : added; };
  InputField::Rewrite("nobody writes here", 0);
  Pointer::Tap(*field->object);
  const struct {
    std::string_view line;
    std::size_t caret;
    const char* text;
    const char* told;
    const char* then;  // once he types an x there
  } CASES[] = {
      {"Zoé", 4, "Zoé", "Zoé ", "Zoéx"},           // shares a byte with what was there
      {"Zoé", 1, "Zoé", "", "Zxoé"},               // only the caret moved
      {"Zoé 塔", 8, "Zoé塔", "Zoé塔 ", "Zoé塔x"},  // a letter was refused
      {"aab", 3, "aab", "aab ", "aabx"},
      {"ab", 1, "ab", "ab ", "axb"},
      {"abcdefghij", 10, "abcdefgh", "abcdefgh ", "abcdefgh"},
      {"", 0, "", " ", "x"},
  };
  for (const auto& [line, caret, text, told, then] : CASES) {
    SCOPED_TRACE(line);
    Take();
    InputField::Rewrite(line, caret);
    EXPECT_EQ(field->text, text);
    EXPECT_EQ(Take(), told);
    InputField::Type("x");
    EXPECT_EQ(field->text, then);
    field->SetText(text);
  }
  InputField::Rewrite("塔塔1", 6);
  field->SetText("**1");  // letters that take fewer bytes
  InputField::Type("+");
  EXPECT_EQ(field->text, "**+1");
}
TEST_F(ControlsTest, ATouchMovesTheCaret) {
  Object* desk = Make(R"(<Desk><InputField name="name" text="iiiWWW" size="300 60">
    <Text bind="label" anchor="fill" align="0 .5"/></InputField></Desk>)")
                     ->Find("Desk");
  InputField* field = desk->Find("name")->Get<InputField>();
  const auto touch = [](float x) {
    Pointer::Press(0, MIDDLE + glm::vec2{x, 0});
    Pointer::Release(0, MIDDLE + glm::vec2{x, 0});
  };
  touch(-149);
  InputField::Type("1");
  touch(140);
  InputField::Type("2");
  touch(-149);
  InputField::Type("3");
  touch(-149 + field->label->ContentSize(0) / 2);
  InputField::Type("4");
  EXPECT_EQ(field->text, "3iiiW4WW12") << "the first touch begins at the end";
}
}  // namespace
