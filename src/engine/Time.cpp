/*
 * Keeps the frame count and the game time. Step counts a frame first, then adds 1/60 s times the
 * speed to game time, or nothing while a pause reason lives.
 */
#include "engine/Time.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {
struct Reason {
  Life::Token life;
  std::string why;
};
struct Clock {
  float speed = 1;
  long frame = 0;
  std::vector<Reason> reasons;
  GameTime::Missed missed;
} clock_;
}  // namespace

double GameTime::UnscaledNow() { return static_cast<double>(clock_.frame) / 60; }
long GameTime::Frame() { return clock_.frame; }
void GameTime::SetSpeed(float speed) { clock_.speed = std::max(0.f, speed); }
float GameTime::Speed() { return clock_.speed; }

void GameTime::Pause(const Life& reason, std::string_view why) {
  clock_.reasons.push_back({reason.Now(), std::string(why)});
}
bool GameTime::IsPaused() {
  // Pauses have no call that ends them: dead reasons drop out whenever someone asks. PauseReason
  // therefore asks before it takes the last entry.
  std::erase_if(clock_.reasons, [](const Reason& r) { return !r.life.Alive(); });
  return !clock_.reasons.empty();
}
std::string_view GameTime::PauseReason() { return IsPaused() ? clock_.reasons.back().why : std::string_view{}; }

GameTime::Missed& GameTime::Behind() { return clock_.missed; }

void GameTime::Step() {
  ++clock_.frame;
  _delta = FRAME * Scale();
  _now += _delta;
}
void GameTime::Reset() {
  clock_ = {};
  _delta = 0;
  _now = 0;
}
