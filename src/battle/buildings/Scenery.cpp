#include "battle/buildings/Scenery.h"

#include "battle/board/Grid.h"
#include "engine/Random.h"

namespace {
// Cells of the ground beyond the edges of the board.
constexpr int BESIDE = 2, ABOVE = 3;

// How often a cell has something, in hundredths.
constexpr int ON_BOARD = 16, AROUND = 34;

const GroundLook GROUNDS[] = {
    {.ground = "ground/meadow",
     .fade = Colour::Hex(0x16382C),
     .tall = {"battle/deciduous-tree", "battle/evergreen-tree"},
     .low = {"battle/rock", "battle/mushroom", "battle/sunflower", "battle/tulip", "battle/herb"}},
    {.ground = "ground/tidepool",
     .rim = Colour::Hex(0xE9F8FB),
     .fade = Colour::Hex(0x123A4C),
     .tall = {"battle/palm-tree", "battle/palm-tree", "battle/coral"},
     .low = {"battle/rock", "battle/spiral-shell", "battle/spiral-shell", "battle/paper-boat"}},
    {.ground = "ground/wood",
     .rim = Colour::Hex(0x6FB795),
     .fade = Colour::Hex(0x10302B),
     .trees = Colour::Hex(0x8CC4C0),
     .tall = {"battle/evergreen-tree", "battle/evergreen-tree", "battle/deciduous-tree"},
     .low = {"battle/brown-mushroom", "battle/wood", "battle/thicket", "battle/lit-lantern"}},
    {.ground = "ground/frostlight",
     .rim = Colour::Hex(0x8FB0D6),
     .fade = Colour::Hex(0x2F4E7A),
     .cell = Colour::Hex(0x6E96CF),
     .tall = {"battle/snowy-tree"},
     .low = {"battle/ice", "battle/rock"}},
    {.ground = "ground/cinderfields",
     .rim = Colour::Hex(0xF79A4E),
     .fade = Colour::Hex(0x33203C),
     .tall = {"battle/burnt-matches"},
     .low = {"battle/warm-coal", "battle/warm-coal", "battle/rock"}},
    {.ground = "ground/moonwall",
     .rim = Colour::Hex(0xB9C0F6),
     .fade = Colour::Hex(0x181C4C),
     .tall = {"battle/lamp-post", "battle/moon-stone", "battle/moon-stone"},
     .low = {"battle/jack-o-lantern", "battle/candle", "battle/candle"}},
};
}  // namespace

const GroundLook& LookOf(std::string_view ground) {
  const auto* look =
      std::find_if(std::begin(GROUNDS), std::end(GROUNDS), [&](const GroundLook& one) { return one.ground == ground; });
  return look == std::end(GROUNDS) ? GROUNDS[0] : *look;
}

std::vector<Plant> PlantScenery(std::string_view ground, int level) {
  std::vector<Plant> all;
  const GroundLook& look = LookOf(ground);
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
      all.push_back({isTall ? pick(look.tall) : pick(look.low), isTall ? look.trees : Colour(), middle + aside,
                     isOnBoard ? row * GRID_COL + column : -1});
    }
  return all;
}
