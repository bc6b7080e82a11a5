#include "engine/Loudspeaker.h"

#include <SDL.h>

static SDL_AudioDeviceID device = 0;

std::string Loudspeaker::Open(int rate, void (*ask)(std::span<float> stereo)) {
  static void (*next)(std::span<float>);
  next = ask;
  const auto fill = [](void*, Uint8* bytes, int size) {
    next({reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
  };
  const SDL_AudioSpec wanted{.freq = rate, .format = AUDIO_F32SYS, .channels = 2, .samples = SAMPLES, .callback = fill};
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
  if (!device) return SDL_GetError();
  SDL_PauseAudioDevice(device, false);
  return {};
}
void Loudspeaker::Close() { SDL_CloseAudioDevice(std::exchange(device, 0)); }
