#include "engine/Device.h"

#include <SDL_clipboard.h>
#include <SDL_cpuinfo.h>
#include <SDL_locale.h>
#include <SDL_misc.h>
#include <SDL_platform.h>
#include <SDL_stdinc.h>

#include <ctime>
#include <thread>

std::string Device::Language() {
  std::string language;
  if (SDL_Locale* locales = SDL_GetPreferredLocales()) {
    if (locales->language) language = locales->language;
    if (locales->country) language += std::string("-") + locales->country;
    SDL_free(locales);
  }
  return language;
}

double Device::Uptime() {
#ifdef CLOCK_BOOTTIME
  constexpr clockid_t CLOCK = CLOCK_BOOTTIME;
#else
  constexpr clockid_t CLOCK = CLOCK_MONOTONIC;
#endif
  timespec now;
  clock_gettime(CLOCK, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

void Device::Copy(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

std::string Device::Copied() {
  char* text = SDL_GetClipboardText();
  std::string copied = text ? text : "";
  SDL_free(text);
  return copied;
}
std::string Device::System() { return SDL_GetPlatform(); }
int Device::Memory() { return SDL_GetSystemRAM(); }
Edges Device::Unsafe() { return {}; }
bool Device::HasThreads() {
  try {
    std::thread([] {}).join();
    return true;
  } catch (const std::system_error&) {
    return false;
  }
}

bool Device::OpenPage(const std::string& address) {
  return (address.starts_with("https://") || address.starts_with("http://")) && SDL_OpenURL(address.c_str()) == 0;
}
