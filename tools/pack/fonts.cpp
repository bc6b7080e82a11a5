// Typefaces -> font/bold and font/medium (Fredoka, for Latin letters) with their kerning, and font/cjk (Noto Sans CJK
// Bold, for all others), cut to what texts and names of players need.
#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ft.h>
#include <hb-subset.h>
#include <hb.h>
#include <iconv.h>

#include <cstring>
#include <fstream>

#include "engine/Font.h"
#include "pack/Packer.h"

namespace {
// What the cut keeps: letters of Europe, signs, kana, hangul, all common ideographs and full-width forms.
constexpr std::pair<hb_codepoint_t, hb_codepoint_t> KEPT[] = {
    {0x20, 0x24F},    {0x370, 0x4FF},   {0x1E00, 0x1EFF}, {0x2000, 0x206F}, {0x20A0, 0x218F}, {0x2190, 0x22FF},
    {0x2460, 0x266F}, {0x3000, 0x33FF}, {0x4E00, 0x9FFF}, {0xAC00, 0xD7A3}, {0xFF00, 0xFFEF},
};
// Parts of a typeface that the game does not use.
constexpr hb_tag_t DROPPED[] = {HB_TAG('G', 'P', 'O', 'S'), HB_TAG('G', 'S', 'U', 'B'), HB_TAG('B', 'A', 'S', 'E'),
                                HB_TAG('v', 'h', 'e', 'a'), HB_TAG('v', 'm', 't', 'x'), HB_TAG('V', 'O', 'R', 'G')};
constexpr const char* NOTO = "/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc";
// Positions within the collection NOTO. OtherForms compares glyph numbers across these faces, and
// CutToNames keeps glyphs found in one through another, so the faces must number their glyphs
// alike.
constexpr unsigned JAPANESE_FACE = 0, CHINESE_FACE = 2, TRADITIONAL_FACE = 3;

template <class T>
Packer::Bytes BytesOfList(const std::vector<T>& list) {
  // Copies the entries as they lie in memory, so T must be a plain struct without pointers.
  // CutLetters reads LetterForm back with the same layout; a changed member changes the format of
  // the pack.
  auto* start = reinterpret_cast<const std::byte*>(list.data());
  return {start, start + list.size() * sizeof(T)};
}

// Whether a letter belongs to an older standard set, which holds all that its language needs.
class StandardSet {
 public:
  // The object owns the converter and closes it at its end, so it must not be copied: both copies
  // would close the same one.
  explicit StandardSet(const char* name) : _converter(iconv_open(name, "UTF-32LE")) {}
  ~StandardSet() { iconv_close(_converter); }
  bool Contains(hb_codepoint_t letter) const {
    char in[4], out[8], *from = in, *to = out;
    // The bytes are declared as UTF-32LE, so this counts on a little-endian machine.
    std::memcpy(in, &letter, 4);
    std::size_t left = 4, room = 8;
    // iconv fails for a letter that the set cannot express, and that failure is the answer here;
    // the converted bytes are not used.
    return iconv(_converter, &from, &left, &to, &room) != static_cast<std::size_t>(-1);
  }

 private:
  iconv_t _converter;
};

// Letters that Japanese or traditional texts write otherwise than the Chinese face, which is the one that is kept.
std::vector<LetterForm> OtherForms(hb_blob_t* noto, unsigned index, const char* set) {
  StandardSet standard(set);
  std::vector<LetterForm> forms;
  hb_face_t *usual = hb_face_create(noto, CHINESE_FACE), *other = hb_face_create(noto, index);
  hb_font_t *usualFont = hb_font_create(usual), *otherFont = hb_font_create(other);
  for (hb_codepoint_t letter = 0x3000; letter < 0xFFFF; ++letter) {
    // A letter that the Chinese face lacks leaves a at 0, so the glyph of the other face differs
    // from it and is listed too.
    hb_codepoint_t a = 0, b = 0;
    hb_font_get_nominal_glyph(usualFont, letter, &a);
    if (hb_font_get_nominal_glyph(otherFont, letter, &b) && a != b && standard.Contains(letter))
      forms.push_back({letter, b});
  }
  hb_font_destroy(usualFont), hb_font_destroy(otherFont);
  hb_face_destroy(usual), hb_face_destroy(other);
  return forms;
}

// Takes the input. Glyphs keep their numbers.
Packer::Bytes Cut(hb_face_t* face, hb_subset_input_t* input) {
  for (hb_tag_t tag : DROPPED) hb_set_add(hb_subset_input_set(input, HB_SUBSET_SETS_DROP_TABLE_TAG), tag);
  // The lists of LetterForm hold glyph numbers of the uncut typeface. If the cut numbered its
  // glyphs anew, they would point at other letters, both in the pack and when CutLetters cuts a
  // second time.
  hb_subset_input_set_flags(input, HB_SUBSET_FLAGS_NO_HINTING | HB_SUBSET_FLAGS_RETAIN_GIDS);
  hb_face_t* cut = hb_subset_or_fail(face, input);
  Packer::Bytes bytes;
  if (cut) {
    hb_blob_t* blob = hb_face_reference_blob(cut);
    unsigned length = 0;
    auto* data = reinterpret_cast<const std::byte*>(hb_blob_get_data(blob, &length));
    // Copied because the data belongs to the blob, which is released next. If the cut failed,
    // bytes stays empty, and that is how a caller can tell.
    bytes.assign(data, data + length);
    hb_blob_destroy(blob);
    hb_face_destroy(cut);
  }
  // The face is used up as well as the input, so callers can pass a fresh one and must not touch
  // either afterwards.
  hb_face_destroy(face);
  hb_subset_input_destroy(input);
  return bytes;
}

// Letters are kept by code and the other forms by glyph number, as the character map of the
// Chinese face leads only to its own form of a letter.
Packer::Bytes CutToNames(hb_blob_t* noto, std::initializer_list<const std::vector<LetterForm>*> forms) {
  hb_subset_input_t* input = hb_subset_input_create_or_fail();
  for (auto [first, last] : KEPT) hb_set_add_range(hb_subset_input_unicode_set(input), first, last);
  for (const auto* list : forms)
    for (const LetterForm& form : *list) hb_set_add(hb_subset_input_glyph_set(input), form.glyph);
  return Cut(hb_face_create(noto, CHINESE_FACE), input);
}

// The room between two letters that is not the usual one, for all pairs. Gaps between words keep their width, and marks
// stand on their letter.
std::vector<Kerning> FindKerning(FT_Face face) {
  // As many points as the em has units, at 72 dpi, makes one unit one pixel, which FreeType counts
  // as 64. This must come before the HarfBuzz font is made, which takes its scale from the face.
  FT_Set_Char_Size(face, face->units_per_EM * 64, 0, 72, 72);
  std::vector<hb_codepoint_t> letters;
  FT_UInt glyph = 0;
  for (FT_ULong c = FT_Get_First_Char(face, &glyph); glyph; c = FT_Get_Next_Char(face, c, &glyph))
    if (c != ' ' && c != 0xA0 && (c < 0x300 || c > 0x36F)) letters.push_back(static_cast<hb_codepoint_t>(c));

  hb_font_t* font = hb_ft_font_create_referenced(face);
  hb_buffer_t* buffer = hb_buffer_create();
  // Gives the advance of the first glyph only, since that is where kerning between two letters
  // shows. Ligatures are off because a pair melted into one glyph would pass its whole width off
  // as kerning.
  auto advance = [&](std::initializer_list<hb_codepoint_t> text) {
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, text.begin(), static_cast<int>(text.size()), 0, static_cast<int>(text.size()));
    hb_buffer_guess_segment_properties(buffer);
    const hb_feature_t noLigatures{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u};
    hb_shape(font, buffer, &noLigatures, 1);
    return hb_buffer_get_glyph_positions(buffer, nullptr)[0].x_advance;
  };
  std::vector<Kerning> pairs;
  for (hb_codepoint_t first : letters) {
    // With 1000 units to the em, an A of 600 units that takes 560 before a V gives -40 * 64 =
    // -2560, stored as -2560 / 64 / 1000 = -0.04 em. The key of that pair is 0x00410056: each
    // letter has 16 bits, so codes above 0xFFFF would not fit.
    int alone = advance({first});
    for (hb_codepoint_t second : letters)
      if (int more = advance({first, second}) - alone)
        pairs.push_back({first << 16 | second, static_cast<float>(more) / 64 / face->units_per_EM});
  }
  hb_buffer_destroy(buffer);
  hb_font_destroy(font);
  return pairs;
}

void PackLatin(Packer& packer, const std::string& name, int weight) {
  std::filesystem::path path =
      packer.packages / fmt::format("@fontsource/fredoka/files/fredoka-latin-{}-normal.woff", weight);
  // A missing file leaves data empty, which FreeType refuses, so both cases end in the same
  // report. FreeType reads from data without copying it, so data must outlive the face.
  std::ifstream file(path, std::ios::binary);
  std::string data(std::istreambuf_iterator<char>(file), {});
  FT_Library library;
  FT_Init_FreeType(&library);
  FT_Face face;
  if (FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(data.data()), static_cast<FT_Long>(data.size()), 0,
                         &face)) {
    packer.Report({path.string()}, "is missing or no typeface; `npm ci` fetches it");
  } else {
    packer.Add({"font/" + name, BytesOf(data)});
    packer.Add({"font/" + name + "_kerning", BytesOfList(FindKerning(face))});
    FT_Done_Face(face);
  }
  FT_Done_FreeType(library);
}
}  // namespace

void PackFonts(Packer& packer) {
  PackLatin(packer, "bold", 700);
  PackLatin(packer, "medium", 500);

  hb_blob_t* noto = hb_blob_create_from_file_or_fail(NOTO);
  if (!noto) return packer.Report({NOTO}, "is missing; tools/setup installs it");
  std::vector<LetterForm> japanese = OtherForms(noto, JAPANESE_FACE, "SHIFT_JIS");
  std::vector<LetterForm> traditional = OtherForms(noto, TRADITIONAL_FACE, "BIG5");
  // Only the cutting is remembered; both lists of forms are made on every run. An empty result
  // becomes nullopt, so that a failed cut ends in the report below and not as an empty typeface in
  // the pack.
  auto cut = packer.Remember(fmt::format("font/cjk {} {}", MADE_BY, hb_blob_get_length(noto)), [&] {
    Packer::Bytes made = CutToNames(noto, {&japanese, &traditional});
    return made.empty() ? std::nullopt : std::optional(std::move(made));
  });
  // Not earlier, as the function given to Remember still reads it.
  hb_blob_destroy(noto);
  if (!cut) return packer.Report({NOTO}, "could not be cut");
  // Lets parts.txt name font/cjk, which PackParts refers to as a Typeface.
  packer.Define("Typeface", "cjk");
  packer.Add({"font/cjk", std::move(*cut)});
  packer.Add({"font/cjk_japanese", BytesOfList(japanese)});
  packer.Add({"font/cjk_traditional", BytesOfList(traditional)});
}

Packer::Bytes CutLetters(const Pack& pack, const std::set<char32_t>& letters) {
  const std::span<const std::byte> all = pack.Find("font/cjk");
  // The blob points into the pack without a copy, so the pack must stay open until the cut is
  // done.
  hb_blob_t* blob = hb_blob_create(reinterpret_cast<const char*>(all.data()), static_cast<unsigned>(all.size()),
                                   HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_subset_input_t* input = hb_subset_input_create_or_fail();
  for (char32_t letter : letters) hb_set_add(hb_subset_input_unicode_set(input), letter);
  for (const char* name : {"font/cjk_japanese", "font/cjk_traditional"}) {
    const std::span<const std::byte> bytes = pack.Find(name);
    // Copies each entry out because bytes in a pack need not be aligned for a LetterForm. An
    // incomplete entry at the end is passed over.
    for (std::size_t at = 0; at + sizeof(LetterForm) <= bytes.size(); at += sizeof(LetterForm)) {
      LetterForm form;
      std::memcpy(&form, bytes.data() + at, sizeof form);
      if (letters.contains(form.letter)) hb_set_add(hb_subset_input_glyph_set(input), form.glyph);
    }
  }
  Packer::Bytes cut = Cut(hb_face_create(blob, 0), input);
  hb_blob_destroy(blob);
  return cut;
}
