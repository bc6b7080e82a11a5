#include "engine/Device.h"

#include <SDL_locale.h>
#include <SDL_stdinc.h>

std::string Device::Language() {
  std::string language;
  if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
    if (locales->language) language = locales->language;
    if (locales->country) language += std::string("-") + locales->country;
    SDL_free(locales);
  }
  return language;
}
