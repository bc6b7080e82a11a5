#include "engine/Loudspeaker.h"

extern "C" bool OpenLoudspeaker(int rate, int samples, const float* stereo, void (*fill)());
extern "C" void CloseLoudspeaker();

namespace {
constexpr int SAMPLES = 2048;  // 46 ms: a frame that takes longer is heard
std::array<float, std::size_t{2} * SAMPLES> stereo;
void (*next)(std::span<float>) = nullptr;
}  // namespace

std::string Loudspeaker::Open(int rate, void (*ask)(std::span<float> stereo)) {
  next = ask;
  return OpenLoudspeaker(rate, SAMPLES, stereo.data(), [] { next(stereo); }) ? "" : "this browser has no sound";
}
void Loudspeaker::Close() { CloseLoudspeaker(); }
