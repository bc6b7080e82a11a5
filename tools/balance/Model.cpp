/*
 * Turns a level and a wave into the numbers of the game: strength, income, prizes, prices and the
 * enemies of a wave. Nothing here keeps state; each function reads a constant table or a formula,
 * and levels and waves count from 1. For a wave's enemies, Crowd asks PatternOf for the pattern,
 * then shares out Points by the cost that InfoOf gives each size. The tables hang together by
 * position, so an entry added or moved in one must fit the enum or index that reads it.
 */
#include "balance/Model.h"

#include <algorithm>
#include <cmath>

namespace Balance {
namespace {
int Round(double x) { return static_cast<int>(std::lround(x)); }

// The second number scales Points, and the parts of a mix add up to 1. STROLL names Small twice,
// the second time with part 0, which Crowd skips; otherwise it would overwrite the first count.
constexpr Pattern STROLL{"stroll", 1, {{Small, 1}, {Small, 0}}}, SWARM{"swarm", 1.3, {{Tiny, .6}, {Small, .4}}},
    SHIELDS{"shields", .85, {{Sturdy, .5}, {Small, .5}}}, RUSH{"rush", .9, {{Fast, .6}, {Small, .4}}},
    SKY{"sky", .85, {{Fly, .6}, {Small, .4}}}, GUARD{"guard", .75, {{Elite, .5}, {Small, .5}}},
    BOSS{"boss", .75, {{Boss, .6}, {Small, .4}}};
// Eleven entries are enough for twelve waves, since PatternOf settles the last wave before it
// looks here. The lists for levels 1 to 3 are likewise one shorter than their waves.
constexpr const Pattern* ORDER[] = {&STROLL, &SWARM, &SHIELDS, &RUSH, &SKY, &STROLL,
                                    &SWARM,  &GUARD, &SHIELDS, &SKY,  &RUSH};
constexpr const Pattern* LEVEL_1[] = {&STROLL, &STROLL, &SHIELDS, &STROLL};
constexpr const Pattern* LEVEL_2[] = {&STROLL, &STROLL, &SHIELDS, &SWARM, &STROLL, &SHIELDS};
constexpr const Pattern* LEVEL_3[] = {&STROLL, &SWARM, &SHIELDS, &SKY, &STROLL, &SWARM, &SHIELDS, &SKY, &STROLL};
}  // namespace

// A level takes no longer than a cup of tea.
int Waves(int level) {
  constexpr int FIRST[] = {5, 7, 10};
  // Level 4 has 10 waves, level 24 has 11 and level 44 has 12. A higher limit needs a longer
  // ORDER.
  return level < 4 ? FIRST[level - 1] : std::min(12, 10 + (level - 4) / 20);
}

// Wave 1 gives exactly 1, wave 10 about 51.
double Growth(int wave) { return .8 + .2 * std::pow(wave, 2.4); }
// Stays 1 up to level 4, climbs by .055 a level to 1.33 at level 10, then by .0225 a level to
// 2.455 at level 60.
double Power(int level) { return 1 + .055 * std::clamp(level - 4, 0, 6) + .0225 * std::max(0, level - 10); }

// Set one by one, by real battles: see docs/balance.md. Boards differ more than chapters do.
double Strength(int level) {
  // A row is a chapter, a column the place in it: level 23 reads row 2, column 2, which is 4.35,
  // and Power(23) = 1.6225 makes it about 7.06.
  constexpr double STRENGTHS[LEVELS / CHAPTER][CHAPTER] = {{1, 1.4, 3.58, 3.8, 4.3, 5.9, 4.9, 2.79, 3.95, 5.15},
                                                           {5.95, 3, 2.72, 4.31, 3.1, 6.4, 2.05, 7.5, 1.51, 5},
                                                           {7.81, 8.4, 4.35, 11.6, 8.74, 4.93, 3.95, 3.03, 9.5, 10.5},
                                                           {5.36, 4.43, 3.45, 6.6, 5.73, 4.73, 4.96, 5.08, 4.19, 6.65},
                                                           {7.2, 6.55, 15, 16, 14.4, 3.63, 6.3, 13.3, 5.4, 6.44},
                                                           {23, 15, 16.7, 13.8, 6.35, 5.65, 2.46, 4.75, 3.96, 44}};
  return STRENGTHS[(level - 1) / CHAPTER][(level - 1) % CHAPTER] * Power(level);
}

int Wins(int level) {
  constexpr int FIRST[CHAPTER] = {100, 97, 92, 90, 84, 80, 78, 77, 76, 74},
                LATER[CHAPTER] = {86, 84, 82, 81, 79, 78, 77, 76, 75, 72};
  // Chapters after the first share one row, so the rate jumps from 74 at level 10 back to 86 at
  // level 11.
  return (level <= CHAPTER ? FIRST : LATER)[(level - 1) % CHAPTER];
}

// With what MeansAt(10) gives, 4 tower levels and 18 talents, this is 1.3 * 1.036 * 1.009, about
// 1.36, close to the 1.33 of Power(10).
double Means::Power() const { return (1 + .1 * (towers - 1)) * (1 + .002 * talents) * (1 + .0005 * talents); }
// What tools/growth comes to.
Means MeansAt(int level) {
  // Levels of the first chapter count at one rate and those after it at a slower one.
  const int start = std::min(level, CHAPTER), rest = level - start;
  return {.towers = Round(1 + .27 * start + .13 * rest),
          .skills = level < 48 ? 1 : 2,
          .talents = Round(1.8 * start + 1.55 * rest),
          .base = Round(.35 * std::clamp(level - 5, 0, 15) + .17 * std::max(0, level - 20)),
          .heroes = level < 45 ? 1 : 2};
}

int Pennies(int wave) { return 5 + wave; }  // a reroll in two waves of three
int Sparks(int wave) { return 9 + 2 * wave; }
int CardCost(int card) { return 8 + 2 * card; }  // one card a wave
double Points(int wave) { return 5 + 2.3 * wave; }

// Each row must add up to 100: DrawQuality subtracts the weights one by one, and a smaller sum
// would let it run past quality 3.
std::array<int, 3> Qualities(int wave) {
  if (wave < 4) return {100, 0, 0};
  if (wave < 7) return {75, 25, 0};
  if (wave < 11) return {50, 38, 12};
  return {30, 45, 25};
}

std::vector<Reward> Settle(int level, int wave) {
  constexpr int COINS = 1, KINDLING = 13, FIRST_CHEST = 2001;
  // Level 12 ended after wave 9 gives 16 * 9 = 144 Coins, two chests 2002 and one KINDLING.
  std::vector<Reward> all{{COINS, (4 + level) * wave}};
  // The division drops the remainder, and the test on the wave keeps rewards with a count of 0 out
  // of the list.
  if (wave >= 4) all.push_back({FIRST_CHEST + (level - 1) / CHAPTER, wave / 4});
  if (level >= 6 && wave >= 5) all.push_back({KINDLING, wave / 5});
  return all;
}

int CoinsAnHour(int level) { return 10 + 2 * level; }
int TalentCost(int n) { return 30 + 10 * n; }
int TowerLevelCoins(int from) { return Round(30 * std::pow(from, 1.5)); }
int HeroLevelCoins(int from) { return Round(60 * std::pow(from, 1.5)); }
std::span<const int> TowerLevelShards() {
  // Static, because the span only points at the numbers and must outlive the call.
  static constexpr int SHARDS[] = {2, 5, 10, 15, 20, 30, 40, 50, 60, 80, 100, 120, 150, 180, 210, 250, 300, 350, 400};
  return SHARDS;
}

const SizeInfo& InfoOf(Size size) {
  // In the order of the enum Size, which is the index.
  static constexpr SizeInfo ALL[] = {{"tiny", .5, .75, 6},   {"small", 1, .6, 12},   {"fast", 1, 1, 12},
                                     {"flyer", 1.4, .6, 12}, {"sturdy", 3, .45, 18}, {"elite", 8, .45, 45},
                                     {"boss", 14, .35, 110}};
  return ALL[size];
}

const Pattern& PatternOf(int level, int wave) {
  // Must come first, as the lists below have no entry for the last wave.
  if (wave == Waves(level)) return level % 5 == 0 || level == 1 || level == 3 ? BOSS : GUARD;
  // The lists differ in length, so each becomes a span to give the choice one common type.
  std::span<const Pattern* const> order = level == 1   ? std::span<const Pattern* const>(LEVEL_1)
                                          : level == 2 ? std::span<const Pattern* const>(LEVEL_2)
                                          : level == 3 ? std::span<const Pattern* const>(LEVEL_3)
                                                       : std::span<const Pattern* const>(ORDER);
  return *order[static_cast<std::size_t>(wave - 1)];
}

std::array<int, SIZES> Crowd(int level, int wave) {
  std::array<int, SIZES> crowd{};
  const Pattern& pattern = PatternOf(level, wave);
  // Wave 2 of level 4 is a SWARM: 9.6 points * 1.3 = 12.48, of which .6 buys 15 Tiny at .5 each
  // and .4 buys 5 Small. Counts are set, not added, so a size may have only one part above 0 in a
  // mix.
  for (const auto& [size, part] : pattern.mix)
    if (part > 0) crowd[size] = std::max(1, Round(Points(wave) * pattern.spend * part / InfoOf(size).points));
  return crowd;
}

std::span<const Kind> Kinds() {
  // Play keeps pointers into this table and sorts by them, so it must stay static, and its order
  // decides ties.
  static constexpr Kind ALL[] = {
      {1, 20, 1, 2.3, 1, true, true},      {3, 24, .5, 2.6, 2.2, true, true},   {5, 9, 1, 2.2, 1, true, true},
      {7, 34, .6, 2.1, 1.4, true, false},  {2, 8, 2.6, 1.9, 1, true, true},     {10, 44, .3, 3.2, 2.4, true, false},
      {12, 15, .6, 2.4, 3.2, true, true},  {17, 26, .4, 2.6, 3, true, true},    {11, 13, 1, 1.8, 3, true, true},
      {16, 11, 1.5, 2.2, 1.4, true, true}, {18, 24, .5, 2.8, 2.4, true, false},
  };
  return ALL;
}

namespace {
// Indexed by the id of a kind; the empty entry at 0 lets ids start at 1.
constexpr struct {
  int opens;
  MainAttribute main;
} TOWERS[] = {{},
              {0, {"Atk", 20}},              // Archer
              {2, {"Atk", 8}},               // Soaker
              {0, {"Atk", 24}},              // Rocket
              {31, {"Atk", 45}},             // Camp
              {0, {"Atk", 9}},               // Frost
              {12, {"Atk", 20}},             // Whirl
              {1, {"Atk", 34}},              // Wand
              {16, {"Atk", 170}},            // Trap
              {4, {"Exp", 55}},              // Scholar
              {10, {"Atk", 44}},             // Mortar
              {20, {"Atk", 13}},             // Storm
              {14, {"Atk", 15}},             // Boomerang
              {35, {"Atk", 32}},             // Hangar
              {28, {"Atk", 50}},             // Hook
              {6, {"AtkSpeedBonus", 1500}},  // Beacon
              {22, {"Atk", 11}},             // Seer
              {18, {"Atk", 26}},             // Prism
              {25, {"Atk", 24}}};            // Ember
}  // namespace
int OpensAfter(int kind) { return TOWERS[kind].opens; }
MainAttribute MainOf(int kind) { return TOWERS[kind].main; }
}  // namespace Balance
