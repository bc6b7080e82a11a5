/*
 * Turns text into SVG path data with FreeType. The constructor opens the font, and Path walks the
 * text twice, once to measure and once to draw; while drawing, FreeType calls the functions of
 * DRAW, which write to a Pen. A font that cannot be opened shows only as a null face, which Path
 * checks.
 */
#include "pack/Letters.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

// The face goes first: closing the library also frees its faces, and the face would then be freed
// twice.
struct Letters::Font {
  FT_Library library = nullptr;
  FT_Face face = nullptr;

  ~Font() {
    if (face) FT_Done_Face(face);
    if (library) FT_Done_FreeType(library);
  }
};

namespace {
struct Pen {
  std::string path;
  double x = 0, scale = 1;

  // y changes its sign because it goes up in a font and down in SVG.
  void Write(char command, std::initializer_list<const FT_Vector*> points) {
    path += command;
    for (const FT_Vector* p : points)
      path += fmt::format("{:.2f} {:.2f} ", x + static_cast<double>(p->x) * scale, -static_cast<double>(p->y) * scale);
  }
};

// Each function answers 0, as any other value would make FreeType stop.
constexpr FT_Outline_Funcs DRAW{
    .move_to = [](const FT_Vector* to, void* pen) { return static_cast<Pen*>(pen)->Write('M', {to}), 0; },
    .line_to = [](const FT_Vector* to, void* pen) { return static_cast<Pen*>(pen)->Write('L', {to}), 0; },
    .conic_to =
        [](const FT_Vector* a, const FT_Vector* to, void* pen) {
          return static_cast<Pen*>(pen)->Write('Q', {a, to}), 0;
        },
    .cubic_to =
        [](const FT_Vector* a, const FT_Vector* b, const FT_Vector* to, void* pen) {
          return static_cast<Pen*>(pen)->Write('C', {a, b, to}), 0;
        },
};
}  // namespace

Letters::Letters(const std::filesystem::path& font) : _font(std::make_unique<Font>()) {
  if (FT_Init_FreeType(&_font->library) == 0) FT_New_Face(_font->library, font.c_str(), 0, &_font->face);
}
// Defined here because the unique_ptr needs the complete Font to delete it.
Letters::~Letters() = default;

std::string Letters::Path(std::string_view text, double size) const {
  FT_Face face = _font->face;
  if (!face) return {};
  // From font units to the wanted size: with 1000 units to the em and size 32, an advance of 500
  // becomes 16.
  Pen pen{.scale = size / face->units_per_EM};
  for (bool drawing : {false, true}) {  // the first time only measures
    double width = pen.x;
    // A measured width of 60 makes the second pass start at -30. Both passes must move the pen
    // alike, or the text is off centre.
    pen.x = drawing ? -width / 2 : 0;
    FT_UInt before = 0;
    for (char c : text) {
      FT_UInt glyph = FT_Get_Char_Index(face, static_cast<unsigned char>(c));
      if (!glyph || FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE)) return {};
      FT_Vector kerning{};
      if (before) FT_Get_Kerning(face, before, glyph, FT_KERNING_UNSCALED, &kerning);
      pen.x += static_cast<double>(kerning.x) * pen.scale;
      if (drawing) FT_Outline_Decompose(&face->glyph->outline, &DRAW, &pen);
      pen.x += static_cast<double>(face->glyph->advance.x) * pen.scale;
      before = glyph;
    }
  }
  return pen.path;
}
