#include "engine/Device.h"

#include <SDL_clipboard.h>
#include <SDL_cpuinfo.h>
#include <SDL_locale.h>
#include <SDL_misc.h>
#include <SDL_platform.h>
#include <SDL_stdinc.h>

#include <chrono>

static double SystemTime() {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}
static double ahead = 0;  // of the system

std::string Device::Language() {
  std::string language;
  if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
    if (locales->language) language = locales->language;
    if (locales->country) language += std::string("-") + locales->country;
    SDL_free(locales);
  }
  return language;
}

double Device::Time() { return SystemTime() + ahead; }
void Device::SetTime(double time) { ahead = time - SystemTime(); }

void Device::Copy(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

std::string Device::Copied() {
  char* text = SDL_GetClipboardText();
  std::string copied = text ? text : "";
  SDL_free(text);
  return copied;
}
std::string Device::System() { return SDL_GetPlatform(); }
int Device::Memory() { return SDL_GetSystemRAM(); }

bool Device::OpenPage(const std::string& address) {
  return (address.starts_with("https://") || address.starts_with("http://")) && SDL_OpenURL(address.c_str()) == 0;
}
