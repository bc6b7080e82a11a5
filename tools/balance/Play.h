#pragma once
#include <optional>
#include <vector>

// A coarse battle that tests the numbers of Model.h: one road, towers that cover a stretch of it, enemies in single
// file. Towers always stand well; heroes, summons and the tricks of enemies are left out.
namespace Balance {

enum class Cards { Best, First, None };
struct Style {
  bool merges = true, rerolls = true;
  Cards cards = Cards::Best;
  std::optional<double> power;  // as planned for the level if absent
};
struct Result {
  bool won = false;
  int wave = 0;  // the last one
  int stars = 0;
  double minutes = 0;
};
Result Play(int level, unsigned seed, const Style& style = {});
// How strong levels were planned to be, for a battle as coarse as this one. Real ones also know boards, heroes, units
// and tricks, so theirs differ.
double PlannedStrength(int level);

// What share of so many players wins, 0 to 1.
double WinRate(int level, const Style& style, int players);
}  // namespace Balance
