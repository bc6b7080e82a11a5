#pragma once
#include <glm/vec2.hpp>
#include <string_view>
#include <vector>

// Something that grows or lies about on the meadow.
struct Plant {
  std::string_view picture;
  glm::vec2 at;
  int cell;  // -1 beside the board
};

// What stands around the board of a level: always the same there, thin on the board and thicker around it, no two
// trees side by side. Whoever shows it leaves out the cells where the player may build.
std::vector<Plant> PlantScenery(std::string_view ground, int level);
