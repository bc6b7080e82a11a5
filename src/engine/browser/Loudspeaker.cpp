#include "engine/Loudspeaker.h"

extern "C" bool OpenLoudspeaker(int rate, int samples, const float* stereo, void (*fill)());
extern "C" void CloseLoudspeaker();

namespace {
std::array<float, std::size_t{2} * Loudspeaker::SAMPLES> stereo;  // a frame that takes longer than these is heard
void (*next)(std::span<float>) = nullptr;
}  // namespace

std::string Loudspeaker::Open(int rate, void (*ask)(std::span<float> stereo)) {
  next = ask;
  return OpenLoudspeaker(rate, SAMPLES, stereo.data(), [] { next(stereo); }) ? "" : "this browser has no sound";
}
void Loudspeaker::Close() { CloseLoudspeaker(); }
