#include "engine/Input.h"

#include <emscripten.h>

#include "engine/InputField.h"
#include "engine/Rect.h"
#include "engine/Screen.h"

extern "C" {
void OpenKeyboard(float left, float top, float right, float bottom);
void CloseKeyboard();
void ShowInKeyboard(const char* text, std::size_t caret);

EMSCRIPTEN_KEEPALIVE void OnKeyboardWrote(const char* line, std::size_t caret) { InputField::Rewrite(line, caret); }
EMSCRIPTEN_KEEPALIVE void OnKeyboardDone() { InputField::Press(EEditKey::Enter); }
}

void Input::StartText(const Rect& place) {
  const glm::vec2 from = Screen::ToWindow({place.min.x, place.max.y}),
                  to = Screen::ToWindow({place.max.x, place.min.y});
  OpenKeyboard(from.x, from.y, to.x, to.y);
}
void Input::StopText() { CloseKeyboard(); }
void Input::ShowText(const std::string& text, std::size_t caret) { ShowInKeyboard(text.c_str(), caret); }
