#include "engine/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cstring>

#include "engine/DistanceField.h"
#include "engine/Pack.h"
#include "engine/Time.h"

namespace {
constexpr int EM = 48;  // texels
constexpr int SPREAD = Fonts::SPREAD;
static_assert(SPREAD == DistanceField::BORDER);
constexpr int ROW = 70;  // texels a row of letters is high; the few taller ones lose some of their border
constexpr int ROWS = PAGE_SIZE / ROW;
static_assert(Fonts::MOST_GROWN * EM < SPREAD - .7f);

enum EFile { Bold, Medium, Cjk, FILES };
constexpr const char* FILE_NAMES[] = {"font/bold", "font/medium", "font/cjk"};

struct Stored {
  Letter letter;
  EFile file;
  FT_UInt glyph;
  int width = 0, height = 0;  // texels
  int row = -1, x = 0;        // its place on the page, if it has one
};
struct Row {
  int used = 0;
  long lastFrame = -1;
};

constexpr std::size_t RowEnd(int row) { return static_cast<std::size_t>(row + 1) * ROW * PAGE_SIZE; }

struct State {
  FT_Library library = nullptr;
  FT_Face faces[FILES] = {};
  std::vector<Kerning> kerning[2];
  std::vector<LetterForm> forms[3];
  ELetterForms currentForms = ELetterForms::Chinese;
  int version = 0;

  std::vector<Stored> letters;
  std::unordered_map<std::uint64_t, int> numbers;  // by typeface and letter
  std::unordered_map<std::uint64_t, int> glyphs;   // by file and glyph: typefaces share the ideographs
  Row rows[ROWS];
  std::vector<int> missing;        // have a place but no field yet
  std::vector<std::uint8_t> page;  // as far as there are letters
  int changedFrom = PAGE_SIZE, changedTo = 0;
  DistanceField field;
};
State& Own() {
  static auto& state = *new State;
  return state;
}

template <class T>
std::vector<T> ReadList(const Pack& pack, std::string_view name) {
  auto bytes = pack.Find(name);
  std::vector<T> list(bytes.size() / sizeof(T));
  if (!list.empty()) std::memcpy(list.data(), bytes.data(), list.size() * sizeof(T));
  return list;
}

// Letters that only steer others and have no look of their own.
bool IsInvisible(char32_t c) {
  return c < 0x20 || c == 0xAD || (c >= 0x200B && c <= 0x200F) || (c >= 0x2028 && c <= 0x202E) ||
         (c >= 0x2060 && c <= 0x206F) || (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF;
}

FT_UInt FindGlyph(State& s, EFile file, char32_t letter) {
  if (file == Cjk) {
    const auto& forms = s.forms[static_cast<int>(s.currentForms)];
    auto form = std::lower_bound(forms.begin(), forms.end(), letter,
                                 [](const LetterForm& f, char32_t l) { return f.letter < l; });
    if (form != forms.end() && form->letter == letter) return form->glyph;
  }
  return s.faces[file] ? FT_Get_Char_Index(s.faces[file], letter) : 0;
}

Stored Measure(State& s, EFile file, FT_UInt glyph) {
  Stored stored{.letter = {}, .file = file, .glyph = glyph};
  FT_GlyphSlot slot = s.faces[file]->glyph;
  if (FT_Load_Glyph(s.faces[file], glyph, FT_LOAD_NO_HINTING)) return stored;
  stored.letter.advance = static_cast<float>(slot->linearHoriAdvance) / 65536 / EM;
  FT_BBox box;
  FT_Outline_Get_CBox(&slot->outline, &box);
  if (box.xMin >= box.xMax || box.yMin >= box.yMax) return stored;
  int left = static_cast<int>(box.xMin >> 6), right = static_cast<int>((box.xMax + 63) >> 6);
  int bottom = static_cast<int>(box.yMin >> 6), top = static_cast<int>((box.yMax + 63) >> 6);
  stored.width = right - left + 2 * SPREAD;
  stored.height = std::min(top - bottom + 2 * SPREAD, ROW - 1);
  int border = (stored.height - (top - bottom)) / 2;
  stored.letter.min = glm::vec2(left - SPREAD, top + border - stored.height) / static_cast<float>(EM);
  stored.letter.max = glm::vec2(right + SPREAD, top + border) / static_cast<float>(EM);
  return stored;
}

// Finds room for a letter: in a row that has some, else in the one that was not used for the longest time. What is on
// the screen in this frame stays.
bool Place(State& s, int number) {
  Stored& letter = s.letters[number];
  long now = GameTime::Frame();
  int best = -1;
  for (int i = 0; i < ROWS; ++i) {
    if (s.rows[i].used + letter.width < PAGE_SIZE) {
      best = i;
      break;
    }
    if (s.rows[i].lastFrame < now && (best < 0 || s.rows[i].lastFrame < s.rows[best].lastFrame)) best = i;
  }
  if (best < 0) return false;
  Row& row = s.rows[best];
  if (row.used + letter.width >= PAGE_SIZE) {
    for (Stored& other : s.letters)
      if (other.row == best) other.row = -1;
    row.used = 0;
    if (s.page.size() >= RowEnd(best)) std::fill_n(&s.page[RowEnd(best) - RowEnd(0)], RowEnd(0), 0);
  }
  letter.row = best;
  letter.x = row.used;
  row.used += letter.width + 1;
  s.missing.push_back(number);
  return true;
}

void Render(State& s, const Stored& letter) {
  FT_Face face = s.faces[letter.file];
  if (FT_Load_Glyph(face, letter.glyph, FT_LOAD_NO_HINTING) || FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL))
    return;
  const FT_Bitmap& bitmap = face->glyph->bitmap;
  int width = static_cast<int>(bitmap.width) + 2 * SPREAD, height = static_cast<int>(bitmap.rows) + 2 * SPREAD;
  auto distances = s.field.Measure({bitmap.buffer, width - 2 * SPREAD, height - 2 * SPREAD, bitmap.pitch});
  int cut = (height - letter.height) / 2;
  for (int y = 0; y < letter.height; ++y)
    for (int x = 0; x < letter.width; ++x) {
      int from = y + cut;
      float distance = from < height && x < width ? distances[static_cast<std::size_t>(from) * width + x] : SPREAD;
      s.page[static_cast<std::size_t>(letter.row * ROW + y) * PAGE_SIZE + letter.x + x] = Fonts::Edge(distance / EM);
    }
}

bool Open(State& s, const Pack& pack, EFile file) {
  const bool isShort = file == Cjk && !pack.Contains(FILE_NAMES[file]);  // with the letters of the first part
  const auto bytes = pack.Find(isShort ? "font/cjk_first" : FILE_NAMES[file]);
  if (s.faces[file]) FT_Done_Face(std::exchange(s.faces[file], nullptr));
  if (bytes.empty() || FT_New_Memory_Face(s.library, reinterpret_cast<const FT_Byte*>(bytes.data()),
                                          static_cast<FT_Long>(bytes.size()), 0, &s.faces[file])) {
    Log::Error("no typeface {0} in the pack", FILE_NAMES[file]);
    return false;
  }
  FT_Set_Pixel_Sizes(s.faces[file], 0, EM);
  return true;
}

// Nobody's letter has the number it had.
void Renumber(State& s) {
  s.numbers.clear();
  ++s.version;
}
}  // namespace

bool Fonts::Load(const Pack& pack) {
  State& s = Own();
  int version = s.version + 1;
  ELetterForms forms = s.currentForms;
  for (FT_Face face : s.faces)
    if (face) FT_Done_Face(face);
  if (s.library) FT_Done_FreeType(s.library);
  s = State{};
  s.version = version;
  s.currentForms = forms;
  FT_Init_FreeType(&s.library);
  bool complete = true;
  for (EFile file : {Bold, Medium, Cjk}) complete &= Open(s, pack, file);
  s.kerning[Bold] = ReadList<Kerning>(pack, "font/bold_kerning");
  s.kerning[Medium] = ReadList<Kerning>(pack, "font/medium_kerning");
  s.forms[static_cast<int>(ELetterForms::Traditional)] = ReadList<LetterForm>(pack, "font/cjk_traditional");
  s.forms[static_cast<int>(ELetterForms::Japanese)] = ReadList<LetterForm>(pack, "font/cjk_japanese");
  return complete;
}

void Fonts::SetForms(ELetterForms forms) {
  State& s = Own();
  if (s.currentForms == forms) return;
  s.currentForms = forms;
  Renumber(s);
}

// Its letters keep their places in the file, so those that are known stay as they are.
void Fonts::LoadMore(const Pack& pack) {
  State& s = Own();
  Open(s, pack, Cjk);
  Renumber(s);
}

int Fonts::Version() { return Own().version; }

bool Fonts::Has(char32_t letter) {
  State& s = Own();
  return !s.faces[Bold] || FindGlyph(s, Bold, letter) || FindGlyph(s, Cjk, letter);
}

int Fonts::Find(ETypeface face, char32_t letter) {
  State& s = Own();
  auto [found, isNew] = s.numbers.try_emplace(static_cast<std::uint64_t>(face) << 32 | letter, 0);
  if (!isNew) return found->second;
  auto add = [&](const Stored& stored) {
    s.letters.push_back(stored);
    return static_cast<int>(s.letters.size()) - 1;
  };
  if (IsInvisible(letter)) return found->second = add({});
  EFile own = face == ETypeface::Bold ? Bold : Medium;
  for (char32_t shown : {letter, U'\u25A1'})  // a box for what no typeface has
    for (EFile file : {own, Cjk})
      if (FT_UInt glyph = FindGlyph(s, file, shown)) {
        auto [number, isNewGlyph] = s.glyphs.try_emplace(static_cast<std::uint64_t>(file) << 32 | glyph, 0);
        if (isNewGlyph) number->second = add(Measure(s, file, glyph));
        return found->second = number->second;
      }
  return found->second = add({.letter = {.advance = .6f}});
}

const Letter& Fonts::Get(int number) { return Own().letters[number].letter; }

float Fonts::Kern(ETypeface face, char32_t first, char32_t second) {
  if (first > 0xFFFF || second > 0xFFFF) return 0;
  std::uint32_t letters = static_cast<std::uint32_t>(first << 16 | second);
  const auto& pairs = Own().kerning[static_cast<int>(face)];
  auto pair = std::lower_bound(pairs.begin(), pairs.end(), letters,
                               [](const Kerning& k, std::uint32_t l) { return k.letters < l; });
  return pair != pairs.end() && pair->letters == letters ? pair->ems : 0;
}

PageArea Fonts::Area(int number) {
  State& s = Own();
  Stored& letter = s.letters[number];
  if (letter.width == 0 || (letter.row < 0 && !Place(s, number))) return {};
  s.rows[letter.row].lastFrame = GameTime::Frame();
  float left = static_cast<float>(letter.x), top = static_cast<float>(letter.row * ROW);
  return {GLYPH_PAGE, left, top, left + letter.width, top + letter.height};
}

std::uint8_t Fonts::Edge(float grown) {
  return static_cast<std::uint8_t>(std::clamp(.5f - grown * EM / (2 * SPREAD), 0.f, 1.f) * 255 + .5f);
}

std::span<const std::uint8_t> Fonts::Page(int& first, int& count, int most) {
  State& s = Own();
  auto next = s.missing.begin();
  for (int made = 0; next != s.missing.end() && made < most; ++next) {
    const Stored& letter = s.letters[*next];
    if (letter.row < 0) continue;  // had to make room again before anybody looked
    if (s.page.size() < RowEnd(letter.row)) s.page.resize(RowEnd(letter.row));
    Render(s, letter);
    ++made;
    s.changedFrom = std::min(s.changedFrom, letter.row * ROW);
    s.changedTo = std::max(s.changedTo, letter.row * ROW + ROW);
  }
  s.missing.erase(s.missing.begin(), next);
  first = s.changedFrom;
  count = std::max(0, s.changedTo - s.changedFrom);
  s.changedFrom = PAGE_SIZE, s.changedTo = 0;
  return s.page;
}
