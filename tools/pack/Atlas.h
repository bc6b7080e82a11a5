#pragma once
#include <glm/vec2.hpp>
#include <span>
#include <vector>

#include "pack/Render.h"

// Cuts a drawing to what is seen of it, with one clear texel around where there is room.
void Trim(Rendered& rendered);

// Pictures side by side on pages. Each is surrounded by a border of its own outermost texels, so that nothing
// of a neighbour shows when it is drawn smaller, and that road tiles meet without a seam.
struct Atlas {
  struct Spot {
    int page = 0, left = 0, top = 0;
  };
  std::vector<Spot> spots;  // one for each picture, in their order
  std::vector<Pixels> pages;
};
constexpr int ATLAS_BORDER = 4;
// The first windows have the top of the first page, what comes next lies below them, the first board has the top of the
// second page, and all others lie where there is room.
struct ToPlace {
  const Pixels* pixels;
  ETurn turn = ETurn::Any;
};
Atlas PlaceOnPages(const std::vector<ToPlace>& pictures, glm::ivec2 pageSize);
