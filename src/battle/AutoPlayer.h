#pragma once
#include <vector>

#include "engine/Task.h"

// A simple player who needs no screen: for pictures of a battle, for tests, and to weigh levels. He does what a player
// does and by the same calls: places, merges, lengthens the road, draws anew, chooses cards, casts, begins waves.
struct AutoStyle {
  bool merges = true, rerolls = true, casts = true;
  bool taps = false;  // towers stand where a tap sends them
  // Thinks but does not calculate: puts a tower where it seems to see most road, lays roads as they come, thinks of
  // skills and heroes late or not at all, and draws anew half as often as he could. Flags stay where they are.
  bool byEye = false;
  enum Cards { None, Middle, Any, Taste, Best } cards = Best;  // Taste: any for what he has built
  // What he builds on: kinds of towers that he wants in the run, and whose cards he likes.
  std::vector<int> kinds;
  bool isOneStar = false;  // all cards for the kind that does most
  bool isHost = false;     // cards for the home and the heroes before all others
  // As long as levels of towers and home do not do it: their attack and the home's health times this.
  float power = 1;
};

// How somebody plays who has not read our tables.
inline const AutoStyle BY_EYE{.byEye = true, .cards = AutoStyle::Taste};

// Ends when the battle does, or when the given wave is to be built; 0 is none.
Task<> AutoPlay(int untilWave, AutoStyle style = {});
