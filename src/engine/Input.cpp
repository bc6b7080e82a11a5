#include "engine/Input.h"

#include <SDL.h>

#include "engine/Device.h"
#include "engine/InputField.h"
#include "engine/Pointer.h"
#include "engine/Screen.h"

namespace {
std::array<std::optional<SDL_FingerID>, Pointer::FINGERS> fingers;  // the number of a finger is its place here

// A mouse moves a thousand times a second; the game hears of it once a frame, and before anything else happens.
std::array<std::optional<glm::vec2>, Pointer::FINGERS> moves;
void TellMoves() {
  for (std::size_t finger = 0; finger < moves.size(); ++finger)
    if (auto at = std::exchange(moves[finger], {})) Pointer::Move(static_cast<int>(finger), *at);
}

int NumberOf(SDL_FingerID id, bool isNew) {
  auto place = std::find(fingers.begin(), fingers.end(), isNew ? std::optional<SDL_FingerID>() : id);
  if (place == fingers.end()) return -1;
  *place = id;
  return static_cast<int>(place - fingers.begin());
}

void HandleFinger(const SDL_TouchFingerEvent& event) {
  const glm::vec2 at = Screen::FromWindow(glm::vec2{event.x, event.y} * Screen::Window());
  const int finger = NumberOf(event.fingerId, event.type == SDL_FINGERDOWN);
  if (finger < 0) return;
  if (event.type == SDL_FINGERMOTION) {
    moves[static_cast<std::size_t>(finger)] = at;
    return;
  }
  TellMoves();
  if (event.type == SDL_FINGERDOWN) return Pointer::Press(finger, at);
  fingers[static_cast<std::size_t>(finger)].reset();
  Pointer::Release(finger, at);
}

glm::vec2 Place(int x, int y) { return Screen::FromWindow({static_cast<float>(x), static_cast<float>(y)}); }

void HandleButton(const SDL_MouseButtonEvent& event) {
  if (event.which == SDL_TOUCH_MOUSEID || event.button != SDL_BUTTON_LEFT) return;
  TellMoves();
  if (event.type == SDL_MOUSEBUTTONDOWN) return Pointer::Press(0, Place(event.x, event.y));
  Pointer::Release(0, Place(event.x, event.y));
}

void HandleKey(const SDL_KeyboardEvent& event, const std::function<void(Input::EWindow)>& tell) {
  const bool isCommand = event.keysym.mod & (KMOD_CTRL | KMOD_GUI);
  switch (event.keysym.sym) {
    case SDLK_BACKSPACE: return InputField::Press(EEditKey::Backspace);
    case SDLK_DELETE: return InputField::Press(EEditKey::Delete);
    case SDLK_LEFT: return InputField::Press(EEditKey::Left);
    case SDLK_RIGHT: return InputField::Press(EEditKey::Right);
    case SDLK_HOME: return InputField::Press(EEditKey::Home);
    case SDLK_END: return InputField::Press(EEditKey::End);
    case SDLK_RETURN:
    case SDLK_KP_ENTER: return InputField::Press(EEditKey::Enter);
    case SDLK_ESCAPE:
    case SDLK_AC_BACK:
      if (!event.repeat) InputField::Focused() ? InputField::Press(EEditKey::Enter) : tell(Input::EWindow::Back);
      return;
    case SDLK_F1: return tell(Input::EWindow::Help);
    case SDLK_v:
      if (!isCommand) return;
      if (char* text = SDL_GetClipboardText()) {
        InputField::Type(text);
        SDL_free(text);
      }
  }
}

void HandleWindow(const SDL_WindowEvent& event, const std::function<void(Input::EWindow)>& tell) {
  using Input::EWindow;
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      Screen::SetWindow({static_cast<float>(event.data1), static_cast<float>(event.data2)});
      return Screen::SetUnsafe(Device::Unsafe());
    case SDL_WINDOWEVENT_EXPOSED: return tell(EWindow::Uncovered);
    case SDL_WINDOWEVENT_HIDDEN:
    case SDL_WINDOWEVENT_MINIMIZED: return tell(EWindow::Hidden);
    case SDL_WINDOWEVENT_SHOWN:
    case SDL_WINDOWEVENT_RESTORED: return tell(EWindow::Shown);
    case SDL_WINDOWEVENT_FOCUS_LOST:
      TellMoves();
      Pointer::CancelAll();
      fingers = {};
      return tell(EWindow::FocusLost);
    case SDL_WINDOWEVENT_FOCUS_GAINED: return tell(EWindow::FocusGained);
  }
}

void Handle(const SDL_Event& event, const std::function<void(Input::EWindow)>& tell) {
  switch (event.type) {
    case SDL_QUIT: return tell(Input::EWindow::Close);
    case SDL_WINDOWEVENT: return HandleWindow(event.window, tell);
    case SDL_RENDER_DEVICE_RESET: return tell(Input::EWindow::GraphicsLost);
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: return HandleFinger(event.tfinger);
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: return HandleButton(event.button);
    case SDL_MOUSEMOTION:
      if (event.motion.which != SDL_TOUCH_MOUSEID) moves[0] = Place(event.motion.x, event.motion.y);
      return;
    case SDL_MOUSEWHEEL: return Pointer::Wheel(event.wheel.preciseY);
    case SDL_TEXTINPUT: return InputField::Type(event.text.text);
    case SDL_TEXTEDITING: return InputField::Compose(event.edit.text);
    case SDL_KEYDOWN: return HandleKey(event.key, tell);
  }
}
}  // namespace

void Input::Poll(const std::function<void(EWindow)>& tell) {
  SDL_PumpEvents();
  SDL_Event event;  // SDL_PollEvent would ask for the time and add an event of its own, each time
  while (SDL_PeepEvents(&event, 1, SDL_GETEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) > 0) Handle(event, tell);
  TellMoves();
}
