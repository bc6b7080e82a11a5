#pragma once
#include <vector>

class Sheet;

// Coil's twelve levels: how sturdy each of his balls is and what it carries.
namespace Balance {
constexpr int DRAGONS = 12;
struct Ball {
  double health = 1;                           // against that of the row
  enum Load { Nothing, Pennies, Box } load{};  // a box holds Coins or Gems for the player
};
// By road, front to back, without the head; little Coil takes the second one.
std::vector<std::vector<Ball>> Dragon(int level);
int LevelOfDragon(int level);  // how far a player should have come elsewhere
double StrengthOfDragon(int level);
int WinsOfDragon(int level);  // in 100, by somebody careful

void FillDragon(Sheet& levels);
}  // namespace Balance
