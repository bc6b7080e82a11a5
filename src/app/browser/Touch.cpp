#include "app/Touch.h"

#include "engine/Screen.h"

extern "C" bool TouchPage(int finger, const char* how, float x, float y);
extern "C" bool IsPageTouched();

Task<> Touch(void (*how)(int finger, glm::vec2 at), int finger, glm::vec2 at) {
  const char* const name = how == Pointer::Press ? "touchStart" : how == Pointer::Move ? "touchMove" : "touchEnd";
  const glm::vec2 place = Screen::ToWindow(at) / Screen::Window();
  if (!TouchPage(finger, name, place.x, place.y))
    how(finger, at);
  else
    co_await Until(IsPageTouched);
}
