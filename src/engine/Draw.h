#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <glm/vec2.hpp>
#include <span>
#include <vector>

#include "engine/Affine.h"
#include "engine/Colour.h"
#include "engine/Pictures.h"
#include "engine/Rect.h"

// All that is seen is a list of quads. It is built anew every frame, sorted, and drawn in one call; once it has grown
// it allocates nothing. Nobody but Gpu.h knows OpenGL, so a frame is the same whether somebody looks or not.
//
// Screen units: the screen is 720 wide, (0, 0) is its lower left corner and y goes up, on every phone.

// What lies in front of what: the first difference decides. Equal ones keep the order in which they were added.
struct DrawOrder {
  int pass = 0;    // 0 to 3: one for each camera, the board before the interface
  int layer = 0;   // 0 to 15: sorting layer
  int order = 0;   // 16 bits, signed
  int height = 0;  // 0 to 65535: of the actors of a board the lower one stands in front
  int unit = 0;    // 0 to 65535: what has the same number is drawn as one
  int inner = 0;   // 8 bits, signed: order inside the unit

  std::uint64_t Key() const;  // what lies beyond a range counts as its end
  // The same for what lies that much further in front inside the unit.
  static std::uint64_t Inside(std::uint64_t key, int inner) {
    const int now = static_cast<int>(key & 255);
    return key + static_cast<std::uint64_t>(std::clamp(now + inner, 0, 255) - now);
  }
};

// A part of a page of pictures or glyphs, in texels; the first row is the top.
struct PageArea {
  std::uint8_t page = 0;
  float left = 0, top = 0, right = 0, bottom = 0;

  static PageArea Of(const PictureInfo& p) {
    return {static_cast<std::uint8_t>(p.page), p.left, p.top, p.right, p.bottom};
  }
};
constexpr int PAGE_SIZE = 2048;
constexpr std::uint8_t GLYPH_PAGE = 255;  // what lies below these two is a page of pictures
constexpr std::uint8_t PLAIN_PAGE = 254;  // no picture but the colour alone, with smooth edges

// The whole of the plain page: a rectangle of one colour.
constexpr PageArea PLAIN{PLAIN_PAGE, 1024, 1024, 2048, 2048};

struct Tint {
  Colour colour;
  float flash = 0;  // 0 to 1, towards white; of a letter it leaves out the inside, for outlines
  bool additive = false;
};

// Screen units in eighths, so that a quad can carry it.
struct ClipBox {
  std::int16_t left = -32768, bottom = -32768, right = 32767, top = 32767;

  static ClipBox Of(glm::vec2 min, glm::vec2 max);
  ClipBox Within(const ClipBox& outer) const;
  bool operator==(const ClipBox&) const = default;
  bool IsEmpty() const { return left >= right || bottom >= top; }
};

// The graphics read it as it stands. Its corners are the lower left one, then round by the right.
struct Quad {
  struct Texel {
    std::uint16_t u, v;  // sixteenths
  };
  std::array<glm::vec2, 4> at;
  std::array<Texel, 4> texels;
  std::array<Colour, 2> colours;  // left and right; premultiplied, additive ones have no alpha
  std::uint8_t page, grey, flash;
  std::uint8_t edge;  // glyphs: the distance at which the letter ends
  ClipBox clip;
};

class DrawList {
 public:
  DrawList() { Grow(); }
  void Begin(glm::vec2 screen, int frames = 1);  // since the last one began
  // The next quad is written there, and comes into the list with Add, which may move all of them.
  Quad& Next() { return _added[_count]; }
  Quad& Last() { return _added[_count - 1]; }
  void Add(std::uint64_t key) {
    if (_runCount == 0 || _lastKey != key) _runs[_runCount++] = {_lastKey = key, _count};
    if (++_count == _room) Grow();
  }
  void HideBelow(std::uint64_t key) { _lowest = std::max(_lowest, key); }  // something fills the screen there
  void Sort();

  glm::vec2 Screen() const { return _screen; }
  void Use(std::uint8_t page) { _pages |= std::uint64_t{1} << (page & 63); }
  // After Sort: the pages of pictures that are seen, and how far down.
  PageSet Pictures() const { return _pages & ((PageSet{1} << MOST_PICTURE_PAGES) - 1); }
  PageRows Rows() const;
  // After Sort, from back to front. They stay as they are as long as nothing has moved by more than UNSEEN, or changed.
  // Nobody needs to draw them again then: clouds and breathing figures are so slow that a third of the frames is enough
  // for them.
  static constexpr float UNSEEN = .2f;
  std::span<const Quad> Quads() const { return {_quads.data(), _shown}; }
  // With some more behind them, so that it seldom changes its size: the graphics would need new memory each time.
  std::span<const Quad> Room() const { return _quads; }
  int Version() const { return _version; }  // of them
  // How many lists in a row nothing came, went or moved by more than that in a frame: idle towers, clouds, a fire. That
  // looks the same at half as many frames a second.
  static constexpr float GENTLE = 1.1f;
  int GentleFor() const { return _gentleFor; }

 private:
  struct Run {  // quads that were added one after the other with the same key
    std::uint64_t key;
    std::uint32_t first, end = 0;
  };
  void Grow();
  std::span<const Run> SortRuns();
  std::span<const Run> LeaveOutHidden(std::span<const Run> runs);
  glm::vec2 _screen{0, 0}, _screenBefore{0, 0};
  // These three only grow, to the same `_room`: the first so many are those of this frame.
  std::vector<Quad> _added;
  std::vector<Run> _runs, _spare;
  std::uint32_t _count = 0, _runCount = 0, _room = 0;
  std::uint64_t _lastKey = 0;
  std::vector<Quad> _quads;
  std::uint32_t _shown = 0;  // the first so many
  int _version = 0, _frames = 1, _gentleFor = 0;
  std::uint64_t _lowest = 0;  // key of what is not hidden
  std::uint64_t _pages = 0;   // the last two bits stand for plain colour and letters
};

// Where a renderer draws: the walk over the tree fills one in for each object, and its children begin with it.
struct DrawContext {
  DrawList& list;
  Affine toScreen;  // from the renderer's own space
  std::uint64_t key = 0;
  ClipBox clip;
  float alpha = 1;                    // with everything above
  float grey = 0;                     // the most of everything above
  glm::vec2 size{0, 0}, pivot{0, 0};  // of the renderer's object

  Rect Bounds() const { return {-pivot * size, (glm::vec2{1, 1} - pivot) * size}; }  // in its own space

  // A rectangle in the renderer's own space. What lies outside the clip box is left out.
  void Box(glm::vec2 min, glm::vec2 max, const PageArea& area, const Tint& tint = {}, std::uint8_t edge = 0);

  struct Corner {
    glm::vec2 at, texel;
  };
  // Nothing shines through such a rectangle. If it fills the screen, what lies behind it is not drawn.
  void Cover(glm::vec2 min, glm::vec2 max, const Tint& tint) const;

  // Any four corners in turn. Answers the quad, to give its sides colours of their own, or nullptr if it was left out.
  Quad* Shape(const std::array<Corner, 4>& corners, std::uint8_t page, const Tint& tint = {}, std::uint8_t edge = 0);

  // What a quad carries for that colour here.
  Colour Mix(Colour colour, bool additive = false) const;

 private:
  // The list's next quad, of which corners and texels are written. Answers whether it is seen.
  [[gnu::always_inline]] bool Add(Quad& quad, std::uint8_t page, const Tint& tint, std::uint8_t edge);
};
