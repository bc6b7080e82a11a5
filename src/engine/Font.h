#pragma once
#include <climits>
#include <cstdint>
#include <glm/vec2.hpp>
#include <span>

#include "engine/Draw.h"

class Pack;

// The letters of all languages. A letter is drawn from its distance field, which serves every size and outline. Fields
// lie on one page; they are made when a letter is first seen, and a full page gives up the row that nobody has used for
// the longest time. Without a pack every letter is a gap, so that texts can be measured in tests.
//
// All lengths are ems: the size of a text is 1.

enum class ETypeface { Bold, Medium };
enum class ELetterForms { Chinese, Traditional, Japanese };  // how ideographs are written

struct Letter {
  float advance = 0;
  glm::vec2 min{0, 0}, max{0, 0};  // its field, seen from the pen; nothing for a blank
};

class Fonts {
 public:
  static bool Load(const Pack& pack);      // false, with a log line, without typefaces
  static void LoadMore(const Pack& pack);  // "font/cjk" has come, and takes the place of "font/cjk_first"
  static void SetForms(ELetterForms forms);
  static int Version();  // changes whenever letters may have new numbers

  static bool Has(char32_t letter);  // otherwise it is a box
  static int Find(ETypeface face, char32_t letter);
  static const Letter& Get(int number);
  static float Kern(ETypeface face, char32_t first, char32_t second);  // what is added between two letters

  // Where the letter lies on the glyph page until the end of this frame.
  static PageArea Area(int number);
  // What a quad carries to draw letters that are grown by so much.
  static std::uint8_t Edge(float grown);
  static constexpr float MOST_GROWN = .15f;
  static constexpr int SPREAD = 8;  // texels around a letter in which distances are known

  // For the one who shows the page: makes the fields that are missing. `first` and `count` are the rows of texels that
  // changed since the last call. Whoever shows one frame after the other asks for A_FRAME at most, so that a window
  // full of new letters does not hold up the game: the others come with the next frames.
  static constexpr int A_FRAME = 12;
  // What lies below the last letter is not there.
  static std::span<const std::uint8_t> Page(int& first, int& count, int most = INT_MAX);
};

// What the packer stores: "font/bold_kerning" and "font/cjk_japanese" are lists of these.
struct Kerning {
  std::uint32_t letters;  // the first one in the upper half
  float ems;
};
struct LetterForm {
  std::uint32_t letter, glyph;
};
