#pragma once

// A fresh game without a window: new modules, nothing saved, seed 1, noon of Wednesday, 6 January 2027 in UTC,
// on an English phone.
class Game {
 public:
  Game();
  ~Game();
  void Run(float seconds);  // plays that many frames
  void Restart();           // as after a kill: what was saved stays

  // Seconds after which an ad that was asked for is seen, and what covered the game until then has gone.
  static constexpr float AD_COMES = 1.1f;
};
