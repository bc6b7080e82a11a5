#pragma once
#include <glm/vec2.hpp>

struct Edges {
  float left = 0, top = 0, right = 0, bottom = 0;
};

// The screen in its own units: 720 wide on every phone and at least 1280 high; (0, 0) is the lower left corner and y
// goes up. A window that is wider than 720 to 1280 shows the picture in its middle.
class Screen {
 public:
  static constexpr glm::vec2 SMALLEST{720, 1280};

  static glm::vec2 Size();
  static Edges Unsafe();  // what notch, round corners and system bars may cover

  // ---- the window, in pixels; y goes down
  static void SetWindow(glm::vec2 size);
  static void SetUnsafe(Edges unsafe);
  static glm::vec2 Window();
  static glm::vec2 FromWindow(glm::vec2 pixel);
  static glm::vec2 ToWindow(glm::vec2 at);
  static float PixelsPerUnit();
};
