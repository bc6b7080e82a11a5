#pragma once
#include <span>
#include <string>

// The device that the game is heard from.
namespace Loudspeaker {
constexpr int SAMPLES = 2048;  // that it asks for at once: 46 ms. Each time wakes the processor

// It asks for what comes next, left and right in turn, `rate` pairs a second; on a desktop from a thread of its own.
// Empty on success.
std::string Open(int rate, void (*ask)(std::span<float> stereo));
void Close();
}  // namespace Loudspeaker
