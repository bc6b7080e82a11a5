#include <gtest/gtest.h>

#include "battle/flow/BattleModeBase.h"
#include "bench/Budget.h"
#include "engine/Caches.h"
#include "engine/Engine.h"
#include "engine/Font.h"
#include "engine/Pack.h"
#include "engine/Pictures.h"
#include "engine/Template.h"
#include "framework/SettingModule.h"
#include "framework/WindowBase.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/ui/Samples.h"

class UIBackground;
class UIMainWindow;

namespace {
// A frame with all that the graphics are given.
void PlayAndDraw() {
  Engine::Frame();
  Engine::BuildDrawList();
  int first = 0, count = 0;
  Fonts::Page(first, count, Fonts::A_FRAME);
}

TEST(Screen, MainMenu) {
  Game game;
  OpenTables();
  UIManager::OpenWindow<UIBackground>(EWindowLayer::Background);
  UIManager::OpenWindow<UIMainWindow>();
  game.Run(3);
  ASSERT_TRUE(UIManager::IsOpen("UIMainWindow"));
  EXPECT_GT(Engine::BuildDrawList().Quads().size(), 100u);
  TimeBudget("main_menu", Milliseconds(PlayAndDraw), .3);
  CountBudget("main_menu_draw_calls", DrawCalls(), "calls", 4);
  std::vector<std::byte> page(std::size_t{4} * PICTURE_PAGE.x * PICTURE_PAGE.y);
  ASSERT_TRUE(GamePack().ReadInto("page/0", page));
  TimeBudget("read_page", Milliseconds([&] { GamePack().ReadInto("page/0", page); }), 10);
}

// Every window of the game, the first time: its template is still text, its letters were never seen, and the caches are
// full of other things, as they are when a player has looked at the menu for a while.
TEST(Screen, WindowsOpenAtOnce) {
  Game game;
  OpenTables();
  SettingModule::Instance().SetLanguage(ELanguageType::Chinese);  // has the most letters
  int mostFrames = 0;
  double mostCalls = 0;
  std::vector<std::pair<double, std::string>> costs;
  for (std::string_view entry : GamePack().Names("template/")) {
    const std::string name(entry.substr(entry.find('/') + 1));
    if (const Object* prototype = FindPrototype(name); !prototype || !prototype->Get<WindowBase>()) continue;
    ForgetTemplates();
    ASSERT_TRUE(Fonts::Load(GamePack()));
    PlayAndDraw();
    const std::function<void()> open = OpenSamples(name).back();
    EmptyCaches();
    double slowest = 0;
    int frames = 0;
    for (int frame = 1; frame <= 30; ++frame) {  // its letters come while it fades in
      slowest = std::max(slowest, Once([&] {
                           if (frame == 1) open();
                           PlayAndDraw();
                         }));
      if (!frames && UIManager::GetOpenedWindow(name)) frames = frame;
    }
    EXPECT_GT(frames, 0) << name;
    mostFrames = std::max(mostFrames, frames);
    mostCalls = std::max(mostCalls, DrawCalls());
    costs.emplace_back(slowest, name);
    UIManager::CloseAll();
    game.Run(.2f);
  }
  std::ranges::sort(costs, std::greater());
  TimeBudget("first_frame_of_a_window", costs.front().first, 4);
  CountBudget("window_opens_after", mostFrames, "frames", 2);
  CountBudget("window_draw_calls", mostCalls, "calls", 4);
  for (const auto& [cost, name] : std::span(costs).first(5)) fmt::print("{:.2f} ms {}\n", cost, name);
}
}  // namespace
