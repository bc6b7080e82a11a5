#include "engine/Input.h"

#include <SDL.h>

#include "engine/Rect.h"
#include "engine/Screen.h"

void Input::StartText(const Rect& place) {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
  const glm::ivec2 from = Screen::ToWindow({place.min.x, place.max.y}),
                   to = Screen::ToWindow({place.max.x, place.min.y});
  const SDL_Rect rect{from.x, from.y, to.x - from.x, to.y - from.y};
  SDL_SetTextInputRect(&rect);
  SDL_StartTextInput();
}
void Input::StopText() {
  if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StopTextInput();
}
void Input::ShowText(const std::string&, std::size_t) {}
