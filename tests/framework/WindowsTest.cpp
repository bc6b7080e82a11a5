#include <gtest/gtest.h>

#include "battle/core/BattleManager.h"
#include "battle/run/BattleData.h"
#include "engine/ClipFamily.h"
#include "engine/Pointer.h"
#include "engine/Renderer.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/CrossWindow.h"
#include "framework/WindowBase.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"

namespace {
std::vector<std::string> story;  // what windows and the bus told, since somebody looked

// Argument: a word for the story. A window named like that opens another one, if there is `next`.
class Storybook : public WindowBase {
 public:
  void OnInit() override { story.push_back(WindowName() + " made"); }
  void OnOpen() override {
    WindowBase::OnOpen();
    story.push_back(WindowName() + " opens " + Arg<std::string>(0));
    AddListener<EGameEvent::DayChange>([this] { story.push_back(WindowName() + " hears"); });
  }
  void OnClose() override {
    WindowBase::OnClose();
    story.push_back(WindowName() + " closes");
  }
  void OnAnswer() { Answer(answer); }
  std::function<void()> answer;
  ACTIONS(&Storybook::OnAnswer)
};
class Plain : public Component {};
}  // namespace
EXPORT_CLASS(Storybook)
EXPORT_CLASS(Plain)

namespace {
constexpr ClassEntry CLASSES[] = {Class<Plain>, Class<Storybook>};
class Red;
class Green;
class Blue;
class Broken;

using Story = std::vector<std::string>;
Story Told() { return std::exchange(story, {}); }

class WindowsTest : public testing::Test {
 protected:
  void SetUp() override {
    RegisterClasses(CLASSES);
    AddTemplate("Red", "<Storybook/>");
    AddTemplate("Green", R"(<Storybook totalOrder="10"/>)");
    AddTemplate("Blue",
                R"(<Storybook glide="Scale"><Button name="Content" size="300 200" click="OnAnswer"/></Storybook>)");
    AddTemplate("Broken", "<Plain/>");
    story.clear();
  }
  void TearDown() override { ForgetTemplates(); }
  Storybook& Get(std::string_view name) { return dynamic_cast<Storybook&>(*UIManager::GetOpenedWindow(name)); }
  Game game;
};

TEST_F(WindowsTest, OpenInTheNextFrameAndStayForAMinute) {
  UIManager::OpenWindow<Red>("first");
  UIManager::OpenWindow<Red>("second");
  EXPECT_TRUE(UIManager::IsOpen<Red>());
  EXPECT_TRUE(UIManager::HasOpeningWindow(EWindowLayer::Normal));
  EXPECT_EQ(Told(), Story{});
  game.Run(.1f);
  EXPECT_EQ(Told(), (Story{"Red made", "Red opens first"})) << "what is asked while it is made is dropped";
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  EXPECT_EQ(Told(), Story{"Red hears"});

  UIManager::CloseWindow<Red>();
  UIManager::CloseWindow<Red>();
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  EXPECT_FALSE(UIManager::IsOpen<Red>());
  game.Run(59);
  UIManager::OpenWindow<Red>("again");
  EXPECT_EQ(Told(), (Story{"Red closes", "Red opens again"}));
  game.Run(61);
  UIManager::CloseWindow<Red>();
  game.Run(61);
  EXPECT_FALSE(Scene::Find("Red"));
  UIManager::OpenWindow<Red>("anew");
  game.Run(.1f);
  EXPECT_EQ(Told(), (Story{"Red closes", "Red made", "Red opens anew"}));
}

TEST_F(WindowsTest, TheNewestLiesOnTopOfItsLayer) {
  UIManager::OpenWindow<Green>();
  UIManager::OpenWindow<Red>();
  UIManager::OpenPop<Blue>();
  game.Run(.1f);
  EXPECT_EQ(Get("Green").CurOrder(), 101);
  EXPECT_EQ(Get("Red").CurOrder(), 112) << "above all ten of the green one";
  EXPECT_EQ(Get("Blue").CurOrder(), 201);
  EXPECT_TRUE(UIManager::HasUpLayerUI(EWindowLayer::Popup));
  EXPECT_FALSE(UIManager::HasUpLayerUI(EWindowLayer::Float));
  EXPECT_TRUE(UIManager::HasUpUI(200));
  EXPECT_FALSE(UIManager::HasUpUI(201));

  UIManager::OpenWindow<Green>();  // shown: stays where it is
  EXPECT_EQ(Get("Green").CurOrder(), 101);
  UIManager::CloseWindow<Red>();
  UIManager::CloseWindow<Green>();
  UIManager::OpenWindow<Green>(EWindowLayer::Base);
  UIManager::OpenWindow<Red>();
  EXPECT_EQ(Get("Green").CurOrder(), 1);
  EXPECT_EQ(Get("Red").CurOrder(), 101) << "what is hidden or elsewhere does not count";
}

// The content of a window with a safe area is laid out anew in every frame.
TEST_F(WindowsTest, ATabPushesTheOtherOneAside) {
  AddTemplate("Red", R"(<WindowBase glide="Slide"><SafeArea name="root"/></WindowBase>)");
  AddTemplate("Green", R"(<WindowBase glide="Slide"><SafeArea name="root"/></WindowBase>)");
  const auto place = [](std::string_view name) { return Scene::Find(std::string(name) + "/root")->Middle().x; };
  UIManager::OpenWindow<Red>();
  game.Run(.1f);
  const float middle = place("Red");
  UIManager::CloseWindow<Red>(true);
  UIManager::OpenWindow<Green>(true);
  game.Run(.1f);
  EXPECT_LT(place("Red"), middle - 200);
  EXPECT_GT(place("Green"), middle + 200);
  game.Run(.3f);
  EXPECT_FALSE(Scene::Find("Red")->IsActive());
  EXPECT_FLOAT_EQ(place("Green"), middle);
  UIManager::OpenWindow<Red>();
  game.Run(.1f);
  EXPECT_FLOAT_EQ(place("Red"), middle);
}

TEST_F(WindowsTest, ManyCloseAtOnce) {
  const auto open = [&] {
    UIManager::OpenPop<Red>();
    UIManager::OpenPop<Blue>();
    UIManager::OpenWindowWithOrder("UIFloatTips", EWindowLayer::Popup);
    UIManager::OpenWindow<Green>();
    game.Run(1);
    Told();
  };
  AddTemplate("UIFloatTips", "<Storybook staysOpen='true'/>");
  const struct {
    const char* what;
    std::function<void()> close;
    Story closed;
  } CASES[] = {
      {"all but tips", [] { UIManager::CloseAll(); }, {"Green closes", "Blue closes", "Red closes"}},
      {"a layer", [] { UIManager::CloseAllByLayer(EWindowLayer::Popup); }, {"Blue closes", "Red closes"}},
      {"others", [] { UIManager::CloseOther("Blue"); }, {"Green closes", "UIFloatTips closes", "Red closes"}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    open();
    c.close();
    EXPECT_EQ(Told(), c.closed);
    EXPECT_EQ(UIManager::HasOpenedWindow("Red")->State(), EWindowState::Hide);
  }
}

TEST_F(WindowsTest, OneThatIsClosedBeforeItOpensStaysAway) {
  std::string closed;
  const Life life;
  GlobalEvent::AddEvent<EGameEvent::WindowClose>(life, [&](std::string_view name) { closed += name; });
  UIManager::OpenPop<Red>();
  UIManager::CloseWindow<Red>();
  EXPECT_EQ(closed, "Red") << "whoever waits for it";
  game.Run(.1f);
  EXPECT_EQ(Told(), Story{});
  EXPECT_FALSE(UIManager::IsOpen<Red>());
}

TEST_F(WindowsTest, OpeningAShownWindowClosesItFirst) {
  const Life bus;
  GlobalEvent::AddEvent<EGameEvent::WindowOpen>(
      bus, [](std::string_view name) { story.push_back(fmt::format("+{}", name)); });
  GlobalEvent::AddEvent<EGameEvent::WindowClose>(
      bus, [](std::string_view name) { story.push_back(fmt::format("-{}", name)); });
  GlobalEvent::AddEvent<EGameEvent::PopupClosed>(
      bus, [](std::string_view name) { story.push_back(fmt::format("popup {}", name)); });
  UIManager::OpenPop<Blue>("one");
  game.Run(1);
  Told();
  UIManager::OpenPop<Blue>("two");
  EXPECT_EQ(Told(), (Story{"-Blue", "Blue closes", "+Blue", "Blue opens two"}));
  game.Run(1);
  EXPECT_TRUE(Get("Blue").object->IsActive()) << "the end of the old one does not hide the new one";
  EXPECT_EQ(Get("Blue").object->Find("Content")->scale, (glm::vec2{1, 1}));
  Get("Blue").OnClickClose();
  EXPECT_EQ(Told(), (Story{"-Blue", "Blue closes", "popup Blue"}));
  UIManager::OpenPop<Blue>("three");  // while it still shrinks
  game.Run(1);
  EXPECT_EQ(Get("Blue").object->Find("Content")->scale, (glm::vec2{1, 1}));
}

TEST_F(WindowsTest, AQuestionIsAnsweredOnce) {
  UIManager::OpenPop<Blue>();
  game.Run(1);
  const Object& button = *Scene::Find("Blue/Content");
  int answers = 0;
  const struct {
    const char* what;
    std::function<void()> answer;
    bool staysOpen;
  } CASES[] = {
      {"says nothing", nullptr, false},
      {"closes all windows", [] { UIManager::CloseAll(); }, false},
      {"asks the next question", [] { UIManager::OpenPop<Blue>("next"); }, true},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    answers = 0;
    UIManager::OpenPop<Blue>();
    Get("Blue").answer = [&] {
      ++answers;
      if (c.answer) c.answer();
    };
    game.Run(1);
    EXPECT_TRUE(Pointer::Tap(button));
    EXPECT_EQ(UIManager::IsOpen<Blue>(), c.staysOpen);
    if (!c.staysOpen) EXPECT_FALSE(Pointer::Tap(button)) << "a second tap while it closes";
    EXPECT_EQ(answers, 1);
    game.Run(1);
    EXPECT_EQ(Scene::Find("Blue")->IsActive(), c.staysOpen);
  }
}

TEST_F(WindowsTest, WhatIsGreyMayTakeNoClicks) {
  UIManager::OpenPop<Blue>();
  game.Run(1);
  int answers = 0;
  Get("Blue").answer = [&] { ++answers; };
  Object* window = Get("Blue").object;
  for (const bool isOff : {true, false}) {
    UIManager::SetImageGray(window, true, isOff);
    Pointer::Tap(*window->Find("Content"));
    EXPECT_EQ(answers, isOff ? 0 : 1);
    UIManager::SetImageGray(window, false, isOff);
  }
}

TEST_F(WindowsTest, AClosingClipPlaysFirst) {
  ReadClips(R"(<clips><family name="curtain"><clip name="Out"><self pos="1: 0 300"/></clip></family></clips>)");
  AddTemplate("Green",
              R"(<Storybook Clips.clips="curtain"><Button name="ok" size="99 99" click="OnAnswer"/></Storybook>)");
  UIManager::OpenWindow<Green>("a");
  game.Run(1);
  Told();
  const Life pause;
  GameTime::Pause(pause, "test");
  UIManager::CloseWindow<Green>();
  UIManager::CloseWindow<Green>();
  game.Run(.5f);
  EXPECT_FALSE(Pointer::Tap(*Scene::Find("Green/ok")));
  EXPECT_EQ(Told(), Story{});
  game.Run(.6f);
  EXPECT_EQ(Told(), Story{"Green closes"});
  EXPECT_FALSE(Scene::Find("Green")->IsActive());

  UIManager::OpenWindow<Green>("b");
  UIManager::CloseWindow<Green>();
  UIManager::OpenWindow<Green>("c");
  game.Run(2);
  EXPECT_EQ(Told(), (Story{"Green opens b", "Green closes", "Green opens c"})) << "the clip closes only the old one";
  EXPECT_EQ(Get("Green").object->position, (glm::vec2{0, 0}));
  EXPECT_TRUE(Pointer::Tap(*Scene::Find("Green/ok")));
}

TEST_F(WindowsTest, WaitingPopUpsComeOneByOne) {
  UIManager::PushPop<Red>(5, false, "a");
  UIManager::PushPop<Blue>(10, false, "b");
  game.Run(.15f);
  EXPECT_EQ(Told(), Story{});
  game.Run(.1f);
  EXPECT_EQ(Told(), (Story{"Blue made", "Blue opens b"})) << "the highest index first";
  game.Run(1);
  EXPECT_TRUE(UIManager::HasPushPop<Red>());
  UIManager::CloseWindow<Blue>();
  game.Run(.3f);
  EXPECT_EQ(Told(), (Story{"Blue closes", "Red made", "Red opens a"}));

  // A pop-up of another origin keeps them waiting; what cannot be made holds up nobody.
  UIManager::OpenPop<Green>();
  UIManager::PushPop("Missing", 9, false, {});
  UIManager::PushPop<Broken>(8, false);
  UIManager::PushPop<Blue>(7, false, "c");
  UIManager::CloseWindow<Red>();
  game.Run(1);
  EXPECT_TRUE(UIManager::HasPushPop<Blue>());
  Told();
  ExpectLog("not find window Prefab by name:Missing");
  ExpectLog("window prefab Broken not get component WindowBase !");
  UIManager::CloseWindow<Green>();
  game.Run(1);
  EXPECT_EQ(Told(), (Story{"Green closes", "Blue opens c"}));

  UIManager::PushPop<Red>(1, false);
  UIManager::ClearWaitPop();
  UIManager::CloseAll();
  game.Run(1);
  EXPECT_FALSE(UIManager::IsOpen<Red>());
}

TEST_F(WindowsTest, SomePopUpsWaitForTheEndOfABattle) {
  OpenTables();
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 1);
  UIManager::PushPop<Red>(9, true, "reward");
  UIManager::PushPop<Blue>(1, false, "hint");
  game.Run(1);
  EXPECT_EQ(Told(), (Story{"Blue made", "Blue opens hint"}));
  BattleManager::Out();
  UIManager::CloseWindow<Blue>();
  game.Run(1);
  EXPECT_EQ(Told(), (Story{"Blue closes", "Red made", "Red opens reward"}));
}

class UIMainWindow;
TEST_F(WindowsTest, AWallHidesTheWayBetweenMenuAndBattle) {
  OpenTables();
  BattleManager::Init();
  const Object& wall = *UIManager::Cross().object;
  BattleManager::Start(EBattleType::Main, 1);
  EXPECT_FALSE(wall.IsActive()) << "whoever comes from no menu sees the board at once";
  BattleManager::Out();
  EXPECT_TRUE(wall.IsActive());
  game.Run(1.1f);
  EXPECT_FALSE(wall.IsActive());

  const Life pause;
  GameTime::Pause(pause, "test");
  BattleManager::Start(EBattleType::Main, 1);
  EXPECT_EQ(wall.alpha, 1);
  const Object& half = *wall.Find("topLeft");
  EXPECT_EQ(half.position, (glm::vec2{0, 0}));
  game.Run(1);
  EXPECT_LT(wall.alpha, .5f);
  EXPECT_NE(half.position, (glm::vec2{0, 0}));
  UIManager::Cross().Show();  // covers again, whatever it was about to do
  game.Run(3);
  EXPECT_TRUE(wall.IsActive());
  EXPECT_EQ(wall.alpha, 1);
  EXPECT_EQ(half.position, (glm::vec2{0, 0}));
  const auto hit = [] {
    std::vector<Object*> hits;
    Camera::FindHits({360, 200}, hits);
    return hits.empty() ? "" : hits.front()->Name();
  };
  EXPECT_EQ(hit(), "CrossWindow") << "what is covered feels no finger";
  UIManager::Cross().Hide(1);
  game.Run(.2f);
  EXPECT_NE(hit(), "CrossWindow");
}

TEST(WindowArgs, KeepTheirKind) {
  enum class Side { Left, Right };
  const std::string_view word = "word";
  int calls = 0;
  const auto args = WindowArgs::Of(
      7u, true, Side::Right, word, [&calls] { ++calls; }, std::vector{1, 2}, .5f);
  EXPECT_EQ(args.Get<int>(0), 7);
  EXPECT_FALSE(args.Has<bool>(0));
  EXPECT_TRUE(args.Get<bool>(1));
  EXPECT_EQ(args.Get<Side>(2), Side::Right);
  EXPECT_EQ(args.Get<std::string>(3), "word");
  args.Get<std::function<void()>>(4)();
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(args.Get<std::vector<int>>(5).size(), 2u);
  EXPECT_EQ(args.Get<float>(6), .5f);
  EXPECT_EQ(args.Get<int>(7), 0) << "nobody gave one";
  ExpectLog("another argument 3 than the int it reads");
  EXPECT_EQ(args.Get<int>(3), 0);
}
}  // namespace
