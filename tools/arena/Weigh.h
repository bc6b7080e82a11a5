#pragma once
#include "arena/Battles.h"

namespace Arena {

// How often he wins, by how strong the enemies are: few battles at each of several strengths, and a curve through all.
struct Weight {
  double strength = 1;  // against that in the tables, at which he wins as often as he should
  double error = 0;     // of it, as a share
  double now = 0;       // wins in 100 as the tables are
  int failures = 0;
};
Weight Weigh(Stage stage, const Style& style, int battles, double wins);
}  // namespace Arena
