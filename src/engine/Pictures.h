#pragma once
#include <array>
#include <cstddef>
#include <cstdint>
#include <glm/vec2.hpp>
#include <span>
#include <string_view>
#include <vector>

#include "engine/Rect.h"

class Pack;

// Distances from the four sides of a picture.
struct Insets {
  float left = 0, top = 0, right = 0, bottom = 0;
  bool operator==(const Insets&) const = default;
};

constexpr float BOARD_UNIT = .01f;  // a pixel of a picture

// Where a picture lies in the pages of pixels, and how it is laid out. Its own units are canvas units, of which the
// board has 100 to a world unit; they start at its lower left corner.
struct PictureInfo {
  std::string_view name;
  int page = 0;  // "page/0" and so on of the pack: premultiplied RGBA
  float left = 0, top = 0, right = 0,
        bottom = 0;                          // what is drawn of it, in texels of its page; the first row is the top
  glm::vec2 drawnMin{0, 0}, drawnMax{0, 0};  // where that lies in the picture; around it there is nothing to see
  glm::vec2 size{0, 0};
  glm::vec2 pivot{.5f, .5f};  // share of the size
  Insets insets;              // corners that keep their size when it is stretched; such a picture is drawn as a whole
  bool isSolid = false;       // nothing shines through

  // What follows from that, for hundreds of them in every frame.
  bool hasCorners = false;
  Rect onBoard;  // where it is drawn there, with the pivot at (0, 0)
};

// Reads the names and places of all pictures, which takes microseconds. False, with one log line, if the pack has no
// sound index; there are no pictures then.
bool LoadPictures(const Pack& pack);
// Valid until pictures are loaded anew. nullptr if there is none of that name.
const PictureInfo* FindPicture(std::string_view name);
std::span<const PictureInfo> AllPictures();  // sorted by name
int PicturePages();

constexpr glm::ivec2 PICTURE_PAGE{1024, 2048};  // texels
constexpr int MOST_PICTURE_PAGES = 62;
using PageSet = std::uint64_t;                                   // a bit for each
using PageRows = std::array<std::uint16_t, MOST_PICTURE_PAGES>;  // how many of each, from the top

// What is seen at these places (docs/pictures.md) is needed soon: its pages come into the graphics' memory before
// anybody sees them, and stay there until others are expected. What is seen everywhere always is.
void ExpectPictures(std::initializer_list<std::string_view> places);
PageSet ExpectedPages();
// Those that lie in a part of the pack that is still on its way. What lies on them cannot be seen yet.
PageSet ComingPages();
void LookForPages(const Pack& pack);  // whenever a part has come

// What the packer stores as "picture/index".
std::vector<std::byte> WritePictures(std::vector<PictureInfo> pictures, int pages);
