#pragma once
#include <glm/vec2.hpp>
#include <string>
#include <vector>

#include "engine/Pictures.h"
#include "pack/Packer.h"

constexpr std::string_view EVERYWHERE = "everywhere";

// When a picture is wanted: by the first windows, by what follows them, by a new player on his first board, or later.
enum class ETurn : std::uint8_t { First, Next, Board, Any };

// One picture of content/pictures/ with its recipes worked out. Lengths are units of the drawing.
struct Drawing {
  std::string name;               // with its folder: "common/panel"
  std::vector<std::string> also;  // further names of the same picture
  Place place;
  std::string svg;                  // plain SVG elements, with <emoji>NAME</emoji> where an emoji of 32 x 32 belongs
  glm::dvec2 min{0, 0}, max{0, 0};  // what is looked at; y goes down
  glm::dvec2 pivot{0, 0};
  Insets slice;
  bool sound = true;      // false: a mistake in it was reported
  bool standing = false;  // the pivot is the lowest point of what is drawn
  bool framed = false;    // the picture is min to max; otherwise only what is drawn there
  double scale = 1;       // canvas units to a unit of the drawing
  double density = 1;     // texels to a canvas unit
  std::string seen;       // where: those of one place lie together
  ETurn turn = ETurn::Any;
};

// Reads content/pictures/*.xml; docs/pictures.md says what they may hold. Mistakes are reported.
std::vector<Drawing> ReadDrawings(Packer& packer);
