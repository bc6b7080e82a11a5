#pragma once
#include <string_view>

#include "engine/Life.h"

// The clocks. A frame is 1/60 s on every machine; what moves per frame needs no factor. Game time stands still
// while a living reason pauses it and runs faster at a higher speed.
class GameTime {
 public:
  static constexpr float FRAME = 1.f / 60;

  static float Delta() { return _delta; }  // game time of this frame, 0 in a pause
  static float UnscaledDelta() { return FRAME; }
  static double Now() { return _now; }  // game time since the start of the program
  static double UnscaledNow();
  static long Frame();

  static void SetSpeed(float speed);
  static float Speed();  // as set, also in a pause
  static float Scale() { return IsPaused() ? 0 : Speed(); }

  // The game goes on when no living reason is left; nobody writes or restores the time scale.
  static void Pause(const Life& reason, std::string_view why);
  static bool IsPaused();
  static std::string_view PauseReason();  // the newest one, for messages

  // What a slow machine could not do since the start: pictures that it left out, and seconds that it did not play.
  struct Missed {
    long pictures = 0;
    double seconds = 0;
  };
  static Missed& Behind();  // the frame loop changes it

  static void Step();   // the frame loop only
  static void Reset();  // for tests

 private:
  inline static float _delta = 0;
  inline static double _now = 0;
};
