#pragma once
#include <glm/vec2.hpp>
#include <string_view>
#include <vector>

#include "engine/Colour.h"

// How a ground looks besides its picture. What grows there is named once or, to come twice as often, twice.
struct GroundLook {
  std::string_view ground;                  // the picture
  Colour rim{0, 0, 0, 0};                   // of its roads; transparent: they have none
  Colour fade;                              // under the controls
  Colour trees, cell;                       // tints of what is tall, and of where one may build
  std::vector<std::string_view> tall, low;  // as high as a cell, and what lies at its foot
};
const GroundLook& LookOf(std::string_view ground);  // the meadow's for one that nobody knows

// Something that grows or lies about on the meadow.
struct Plant {
  std::string_view picture;
  Colour tint;
  glm::vec2 at;
  int cell;  // -1 beside the board
};

// What stands around the board of a level: always the same there, thin on the board and thicker around it, no two
// trees side by side. Whoever shows it leaves out the cells where the player may build.
std::vector<Plant> PlantScenery(std::string_view ground, int level);
