#include "balance/Dragon.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "balance/Model.h"
#include "balance/Sheet.h"

namespace Balance {
namespace {
constexpr int BALL = 8002, TAIL = 8003;
// Ever faster, but on the two roads of the tenth.
constexpr int HEADS[DRAGONS] = {8001, 8001, 8011, 8011, 8011, 8012, 8012, 8014, 8014, 8013, 8014, 8014};
constexpr int COINS = 1, GEMS = 2, PENNIES = 102;
constexpr int FIRST_PENNIES = 45, PENNIES_A_BALL = 5;  // the latter on average: a deal in three balls

// Weighed by real battles, see docs/balance.md.
constexpr double STRENGTH[DRAGONS] = {26.5, 47.5, 38, 76, 141, 41, 179, 97, 108, 89, 107, 122};
constexpr int FIRST_LOAD = 3;   // the head would hide those before it
constexpr double GROWTH = .08;  // each ball has that much more of the first one's health

int Round(double x) { return static_cast<int>(std::lround(x)); }
bool Every(int n, int i) { return i % n == 0; }

// What is special about a level: ball i of n, counted from 1.
Ball Special(int level, bool isLittle, int i, int n) {
  const double place = static_cast<double>(i) / n;
  const auto pennies = [](bool here) { return here ? Ball::Pennies : Ball::Nothing; };
  const auto boxOr = [](bool box, bool pennies) { return box ? Ball::Box : pennies ? Ball::Pennies : Ball::Nothing; };
  switch (level) {
    // Soft while the first towers go up.
    case 1: return {i <= 4 ? .5 : 1, pennies(Every(3, i))};
    // Five soft ones and five hard ones, in turns.
    case 2: return {(i - 1) / 5 % 2 ? 1.3 : .7, boxOr(Every(10, i), Every(3, i))};
    // Striped like a scarf.
    case 3: return {Every(4, i) ? 2 : .75, boxOr(Every(4, i), i % 4 == 2)};
    // The hardest cross the ridge of the roof together: Pennies before them, boxes after them.
    case 4:
      return {place > .35 && place < .65 ? 1.6 : .8, boxOr(place >= .65 && Every(3, i), place <= .35 && Every(2, i))};
    // Three strokes of a bell.
    case 5: return {1, boxOr(Every(9, i), (i >= 3 && i <= 5) || std::abs(i - n / 2) <= 1 || i > n - 3)};
    // Little Coil brings the Pennies.
    case 6: return {isLittle ? .5 : 1, isLittle ? pennies(Every(2, i)) : boxOr(Every(6, i), false)};
    // A finger is hard, and the thumb comes last.
    case 7: return {Every(n / 5, i) ? 2.2 : .85, boxOr(i == n || Every(n / 5, i), Every(3, i))};
    // Who spends his Pennies early waits.
    case 8: return {1, i <= 15 ? Ball::Nothing : boxOr(Every(8, i), Every(2, i))};
    // Soft as sleep, until he wakes up.
    case 9: return {i > n - 20 ? 1.5 : .7, boxOr(Every(10, i), Every(3, i))};
    case 10: return {isLittle ? .5 : 1, isLittle ? pennies(Every(2, i)) : boxOr(Every(7, i), Every(9, i))};
    // Up and down twice, as the road does.
    case 11: {
      const double wave = std::sin(place * 4 * 3.14159265);
      return {1 + .5 * wave, boxOr(wave > .9 && Every(2, i), Every(3, i))};
    }
    // Never two without a present, and the hardest come before the last.
    default: return {i > n - 11 && i < n ? 1.6 : .9, boxOr(i == n || Every(6, i), Every(2, i))};
  }
}

std::string Joined(const std::vector<std::string>& words, std::string_view between) {
  return fmt::format("{}", fmt::join(words, between));
}
}  // namespace

int LevelOfDragon(int level) { return level == 1 ? 9 : 9 + 4 * (level - 1); }
double StrengthOfDragon(int level) { return STRENGTH[level - 1]; }
int WinsOfDragon(int level) { return 95 - Round(25. * (level - 1) / (DRAGONS - 1)); }

std::vector<std::vector<Ball>> Dragon(int level) {
  const std::vector<int> counts = level == 6    ? std::vector{19, 19}
                                  : level == 10 ? std::vector{30, 18}
                                                : std::vector{15 + 4 * level};
  std::vector<std::vector<Ball>> lines;
  for (std::size_t line = 0; line < counts.size(); ++line) {
    std::vector<Ball>& balls = lines.emplace_back();
    for (int i = 1; i <= counts[line]; ++i) {
      Ball ball = Special(level, line == 1, i, counts[line]);
      if (i < FIRST_LOAD) ball.load = Ball::Nothing;
      ball.health *= STRENGTH[level - 1] * (1 + GROWTH * (i - 1));
      balls.push_back(ball);
    }
  }
  return lines;
}

void FillDragon(Sheet& levels) {
  for (int level = 1; level <= DRAGONS; ++level) {
    levels.Set(level, "Coin", fmt::to_string(FIRST_PENNIES));
    const auto lines = Dragon(level);
    int balls = 0, purses = 0;
    for (const auto& line : lines)
      for (const Ball& ball : line) ++balls, purses += ball.load == Ball::Pennies;
    const std::string purse =
        fmt::format("{}:{}", PENNIES, std::max(3, Round(PENNIES_A_BALL * balls / std::max(1., double(purses)))));
    for (std::size_t line = 0; line < lines.size(); ++line) {
      std::vector<std::string> group{fmt::to_string(HEADS[level - 1])}, add{"0"}, reward{""}, box{"-1"};
      int boxes = 0;
      for (const Ball& ball : lines[line]) {
        const bool isLast = &ball == &lines[line].back();
        group.push_back(fmt::to_string(isLast ? TAIL : BALL));
        add.push_back(fmt::to_string(Round(100 * (ball.health - 1))));
        reward.push_back(ball.load == Ball::Pennies   ? purse
                         : ball.load == Ball::Nothing ? ""
                         : ++boxes % 2                ? fmt::format("{}:{}", COINS, 20 + 10 * level)
                                                      : fmt::format("{}:2", GEMS));
        // Those with a number on their belly; one would hide the next.
        const bool isTold =
            ball.load == Ball::Box || (ball.load == Ball::Pennies && (purses < balls / 2 || group.size() % 3 == 0));
        box.push_back(!isTold ? "-1" : ball.load == Ball::Pennies ? "1" : "2");
      }
      const auto set = [&](std::string_view column, const std::vector<std::string>& words, std::string_view between) {
        levels.Set(level, fmt::format("{}_{}", column, line + 1), Joined(words, between));
      };
      set("SegmentGroup", group, " ");
      set("SegmentAdd", add, " ");
      set("SegmentReward", reward, "|");
      set("SegmentBox", box, " ");
    }
  }
}
}  // namespace Balance
