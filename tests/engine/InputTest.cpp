#include "engine/Input.h"

#include <SDL.h>

#include "engine/Screen.h"
#include "tests/support/InterfaceTest.h"

namespace {
// What a phone's screen and a mouse report.
class InputTest : public InterfaceTest {
 protected:
  void SetUp() override {
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_EVENTS), 0);
    Screen::SetWindow({360, 640});
    Poll();  // what happened to windows of others
  }
  void TearDown() override {
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
    Screen::SetWindow(Screen::SMALLEST);
    InterfaceTest::TearDown();
  }
  static void Finger(Uint32 type, SDL_FingerID id, float x, float y) {
    SDL_Event event{};
    event.tfinger = {.type = type, .fingerId = id, .x = x, .y = y};
    SDL_PushEvent(&event);
  }
  static std::string Poll() {
    std::string told;
    Input::Poll([&](Input::EWindow what) { told += fmt::format("{} ", EnumName(what)); });
    return told;
  }
};

TEST_F(InputTest, NumbersFingersFromZero) {
  Finger(SDL_FINGERDOWN, 0x7F0012, 0, 0);
  Finger(SDL_FINGERDOWN, 5, .5f, .5f);
  Finger(SDL_FINGERMOTION, 5, .5f, .75f);
  Finger(SDL_FINGERUP, 0x7F0012, 0, 0);
  Finger(SDL_FINGERDOWN, 77, 1, 1);
  Finger(SDL_FINGERMOTION, 123, .1f, .1f);  // nobody knows that one
  Poll();
  EXPECT_EQ(Pointer::Count(), 2);
  EXPECT_EQ(Pointer::Get(0).at, glm::vec2(720, 0));
  EXPECT_TRUE(Pointer::Get(0).wentUp && Pointer::Get(0).wentDown);
  EXPECT_EQ(Pointer::Get(1).at, glm::vec2(360, 320));

  SDL_Event lost{};
  lost.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST};
  SDL_PushEvent(&lost);
  Finger(SDL_FINGERMOTION, 77, .5f, .5f);
  EXPECT_EQ(Poll(), "FocusLost ");
  EXPECT_EQ(Pointer::Count(), 0);
  EXPECT_EQ(Pointer::Get(0).at, glm::vec2(720, 0));
}

TEST_F(InputTest, TheMouseIsTheFirstFinger) {
  SDL_Event press{};
  press.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .x = 90, .y = 160};
  SDL_PushEvent(&press);
  SDL_Event move{};
  for (int x : {100, 110, 120}) {
    move.motion = {.type = SDL_MOUSEMOTION, .x = x, .y = 160};
    SDL_PushEvent(&move);
  }
  // A touch that the system also reports as a mouse counts once.
  press.button.which = SDL_TOUCH_MOUSEID;
  press.button.type = SDL_MOUSEBUTTONUP;
  SDL_PushEvent(&press);
  SDL_Event leave{};
  leave.type = SDL_QUIT;
  SDL_PushEvent(&leave);
  EXPECT_EQ(Poll(), "Close ");
  EXPECT_TRUE(Pointer::Get().isDown);
  EXPECT_EQ(Pointer::Get().start, glm::vec2(180, 960));
  EXPECT_EQ(Pointer::Get().at, glm::vec2(240, 960));
}
}  // namespace
