#include "battle/core/Scenery.h"

#include "battle/board/Grid.h"
#include "engine/Random.h"

namespace {
// Cells of the ground beyond the edges of the board.
constexpr int BESIDE = 2, ABOVE = 3;

// How often a cell has something, in hundredths.
constexpr int ON_BOARD = 16, AROUND = 34;

// By ground: what is as high as a cell, and what lies at its foot. Named twice comes twice as often.
struct Kinds {
  std::string_view ground;
  std::vector<std::string_view> tall, low;
};
const Kinds KINDS[] = {
    {"ground/meadow",
     {"battle/deciduous-tree", "battle/evergreen-tree"},
     {"battle/rock", "battle/mushroom", "battle/sunflower", "battle/tulip", "battle/herb"}},
    {"ground/tidepool", {"battle/palm-tree", "battle/coral"}, {"battle/rock", "battle/spiral-shell"}},
    {"ground/wood",
     {"battle/evergreen-tree", "battle/evergreen-tree", "battle/deciduous-tree"},
     {"battle/brown-mushroom", "battle/wood", "battle/herb", "battle/red-paper-lantern"}},
    {"ground/snow",
     {"battle/evergreen-tree", "battle/evergreen-tree", "battle/snow-capped-mountain"},
     {"battle/ice", "battle/rock"}},
    {"ground/ash", {"battle/cactus"}, {"battle/rock", "battle/rock", "battle/wood", "battle/hibiscus"}},
    {"ground/tiles", {"battle/headstone"}, {"battle/jack-o-lantern", "battle/candle", "battle/candle"}},
};
}  // namespace

std::vector<Plant> PlantScenery(std::string_view ground, int level) {
  std::vector<Plant> all;
  const Kinds* kinds =
      std::find_if(std::begin(KINDS), std::end(KINDS), [&](const Kinds& k) { return k.ground == ground; });
  if (kinds == std::end(KINDS)) return all;
  Random dice(static_cast<std::uint64_t>(level));
  const auto pick = [&](const auto& from) {
    return from[static_cast<std::size_t>(dice.Int(0, static_cast<int>(from.size())))];
  };
  std::array<bool, GRID_COL + 2 * BESIDE + 1> hasTree{};  // in the row above, and in this one as far as it is planted
  for (int row = -ABOVE; row < GRID_ROW + ABOVE; ++row)
    for (int column = -BESIDE; column < GRID_COL + BESIDE; ++column) {
      const bool isOnBoard = row >= 0 && row < GRID_ROW && column >= 0 && column < GRID_COL;
      const auto place = static_cast<std::size_t>(column + BESIDE + 1);
      const bool hasNeighbour = hasTree[place] || hasTree[place - 1];
      hasTree[place] = false;
      if (dice.Int(0, 100) >= (isOnBoard ? ON_BOARD : AROUND)) continue;
      const bool isTall = !hasNeighbour && dice.Int(0, 100) < 60;
      hasTree[place] = isTall;
      const glm::vec2 middle =
          GetGridPos(0) + glm::vec2{static_cast<float>(column), static_cast<float>(-row)} * GRID_SIZE;
      const glm::vec2 aside = glm::vec2{dice.Float(-.14f, .14f), dice.Float(-.1f, .1f)};
      all.push_back(
          {isTall ? pick(kinds->tall) : pick(kinds->low), middle + aside, isOnBoard ? row * GRID_COL + column : -1});
    }
  return all;
}
