#pragma once
#include <array>
#include <span>
#include <string_view>
#include <vector>

// The balance of the game: from which numbers the tables are made, and what they mean.
//
//   build/release/balance fill       writes the columns that come from here into content/tables
//   build/release/balance levels     lets simulated players play: wins in 100 games a level
//   build/release/balance rows 7     what the waves of a level are made of
//
// Change a number here, look at `levels`, then `fill` the tables; build/release/growth tells whether players can keep
// up. A wave's strength is that of its level times the growth within a level, so one number moves a level or a whole
// chapter.
namespace Balance {

constexpr int LEVELS = 60, CHAPTER = 10, KINDS = 18;
static_assert(LEVELS % CHAPTER == 0, "a new chapter comes with all its levels");
constexpr int POINT = 20;      // health of one point of enemy: a Nibble
constexpr double MERGE = 2.5;  // attack of a merged tower to that of its halves
constexpr int REROLL = 15;     // Pennies

int Waves(int level);
double Growth(int wave);     // within a level
double Power(int level);     // how strong a player should be by then
int Wins(int level);         // of 100 battles, that somebody who thinks should win by then
double Strength(int level);  // health of a level's enemies, against a Nibble's
int Pennies(int wave);
int Sparks(int wave);  // what a wave's enemies carry
int CardCost(int card);
double Points(int wave);                 // what a wave may spend on enemies, before its pattern
std::array<int, 3> Qualities(int wave);  // chance of an offered tower to have quality 1, 2 or 3, in percent

// What somebody who never paid has by then.
struct Means {
  int towers, skills, talents, base, heroes;  // levels, but for talents: their number
  double Power() const;                       // of his towers, against those of a new player
};
Means MeansAt(int level);

struct Reward {
  int prop, count;
};
std::vector<Reward> Settle(int level, int wave);  // for a run that ended after this wave
int CoinsAnHour(int level);                       // away from the game
int TalentCost(int n);
int TowerLevelCoins(int from);            // from one level to the next
std::span<const int> TowerLevelShards();  // [0] is from level 1 to 2
int HeroLevelCoins(int from);

// Enemies by size. A wave's pattern says on whom it spends how much.
enum Size { Tiny, Small, Fast, Fly, Sturdy, Elite, Boss, SIZES };
struct SizeInfo {
  std::string_view name;
  double points, speed;  // units a second
  int attack;
};
const SizeInfo& InfoOf(Size size);
struct Pattern {
  std::string_view name;
  double spend;
  struct {
    Size size;
    double part;
  } mix[2];
};
const Pattern& PatternOf(int level, int wave);
std::array<int, SIZES> Crowd(int level, int wave);  // how many of each size

// What the simulated battle knows of the kinds of towers that shoot.
struct Kind {
  int id;
  double attack, rate, range;
  double hits;  // enemies that one shot reaches
  bool ground, air;
};
std::span<const Kind> Kinds();

int OpensAfter(int kind);  // the level that opens a kind, 0 for those from the start
// What grows with a tower's level, as it stands in TowerInfo.
struct MainAttribute {
  const char* name;
  int value;
};
MainAttribute MainOf(int kind);
}  // namespace Balance
