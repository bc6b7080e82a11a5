/*
 * Turns a text with markup into letters and pictures at their places and draws them. Set does the
 * work and keeps it until the request or the fonts change: Read makes the pieces, Fit finds lines
 * and scale, Place gives each piece its position. Lines are ranges of indices into the pieces.
 * Widths are counted at full size throughout, and the scale is applied in Place, LinkAt and Draw.
 * The text styles lie in one table beside the layouts, filled by ReadTextStyles.
 */
#include "engine/TextLayout.h"

#include <glm/common.hpp>
#include <pugixml.hpp>

#include "engine/Pictures.h"
#include "engine/Utf8.h"

namespace {
// In shares of the letters' size.
constexpr float LINE = 1.2f, CAPITAL = .7f, OUTLINE = .17f, LIP = .07f;
constexpr float LEAST_OUTLINE = 4;  // in units of the interface
// How far a text may shrink: to the first without further ado, to the second if it still does not
// fit when broken into lines.
constexpr int LEAST_PERCENT = 80, LAST_RESORT_PERCENT = 60;

// Layouts keep pointers to the styles; a map leaves its entries where they are when others are
// added.
std::map<std::string, TextStyle, std::less<>>& Styles() {
  static auto& styles = *new std::map<std::string, TextStyle, std::less<>>;
  return styles;
}

bool IsOneOf(char32_t c, std::u32string_view list) { return list.find(c) != list.npos; }

// Written without gaps between words, so that a line may end after almost each of them. Korean has gaps.
bool IsIdeograph(char32_t c) {
  // The first range includes kana and the punctuation between them; the syllables of Korean lie
  // outside all three.
  return (c >= 0x2E80 && c <= 0x9FFF) || (c >= 0xF900 && c <= 0xFAFF) || (c >= 0xFF00 && c <= 0xFFEF);
}
constexpr std::u32string_view NEVER_FIRST =
    U"、。，．・：；！？）」』】〕〉》…‥ー々ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ％℃!?,.:;)]}%”’»";
constexpr std::u32string_view NEVER_LAST = U"（「『【〔〈《￥＄＃([{“‘«$#";

// The rules go from strong to weak, and the first that applies decides. A hyphen lets the line end
// behind it, but not before a digit, so "-5" and "3-4" stay whole.
bool CanBreakBetween(char32_t before, char32_t after) {
  if (after == ' ') return false;                         // it goes with the line before
  if (before == ' ') return !IsOneOf(after, U"!?:;»%€");  // French sets a gap before them
  if (IsIdeograph(before) || IsIdeograph(after)) return !IsOneOf(after, NEVER_FIRST) && !IsOneOf(before, NEVER_LAST);
  return before == U'—' || (before == '-' && !(after >= '0' && after <= '9'));
}

bool IsHiragana(char32_t c) { return c >= 0x3041 && c <= 0x309F; }

// Japanese reads best if each line ends with a phrase: after a comma, or where a word begins behind the small words of
// the one before. Only who knows the words could do better.
bool IsPhraseEnd(char32_t before, char32_t after) {
  if (!IsIdeograph(before) || IsOneOf(before, U"、。！？」』）…・")) return true;
  // A change from hiragana to something else mostly starts a new word. お and ご are left out since
  // they belong to the word that follows.
  return IsHiragana(before) && !IsHiragana(after) && !IsOneOf(before, U"おご");
}

// "0.5em", "80%" or a plain number of interface units.
bool ReadLength(std::string_view text, float em, float& length) {
  float unit = 1;
  if (text.ends_with("em"))
    text.remove_suffix(2), unit = em;
  else if (text.ends_with("%"))
    text.remove_suffix(1), unit = em / 100;
  if (!ParseFloat(text, length)) return false;
  length *= unit;
  return true;
}

// Takes what is between the quotes or, without them, everything up to the first space. A quote
// that is not closed takes the rest.
std::string_view Unquoted(std::string_view text) {
  if (text.starts_with('"')) return text.substr(1, text.find('"', 1) - 1);
  return text.substr(0, text.find(' '));
}

// What stands between the brackets if the text begins with a tag.
std::string_view FindTag(std::string_view text) {
  if (text.size() < 3 || text[0] != '<') return {};
  char first = text[1];
  if (!std::isalpha(static_cast<unsigned char>(first)) && first != '/' && first != '#') return {};
  std::size_t end = text.find_first_of("<>\n", 1);
  return end == text.npos || text[end] != '>' ? std::string_view{} : text.substr(1, end - 1);
}

Colour Faded(Colour colour, std::uint8_t alpha) {
  // Adding 127, half of 255, rounds to the nearest: 200 at an alpha of 128 gives 25727 / 255,
  // which is 100.
  colour.a = static_cast<std::uint8_t>((colour.a * alpha + 127) / 255);
  return colour;
}
}  // namespace

// Puts a space behind each bracket that would open a tag, so that the text is shown and not
// obeyed: <b> comes out as < b>.
std::string WithoutMarkup(std::string_view text) {
  std::string plain;
  for (; !text.empty(); text.remove_prefix(1)) {
    plain += text[0];
    if (!FindTag(text).empty()) plain += ' ';  // no tag begins with one
  }
  return plain;
}

bool HasTextStyle(std::string_view name) { return Styles().contains(name); }

// The reference stays valid for good, so it may be kept. As long as no styles are read, every name
// gets the usual one without a warning.
const TextStyle& FindTextStyle(std::string_view name) {
  static const TextStyle& usual = *new TextStyle;
  auto found = Styles().find(name);
  if (found != Styles().end()) return found->second;
  if (name.empty() || Styles().empty()) return usual;
  Log::Warn("there is no text style \"{0}\"", name);
  // Storing a copy under the unknown name keeps the warning to one per name.
  return Styles()[std::string(name)] = usual;
}

// An empty answer means success; otherwise it says what is wrong and `place` is the offset in the
// text. Styles read before the error stay.
std::string ReadTextStyles(std::string_view xml, std::size_t& place) {
  pugi::xml_document document;
  auto result = document.load_buffer(xml.data(), xml.size());
  place = static_cast<std::size_t>(result.offset);
  if (!result) return result.description();
  for (pugi::xml_node node : document.first_child().children()) {
    // Reset first, so that reading again leaves no attribute of the old file. The entry keeps its
    // address.
    TextStyle& style = Styles()[node.name()] = {};
    for (pugi::xml_attribute attribute : node.attributes()) {
      FieldRef field = FindField(TypeOf<TextStyle>::type, &style, attribute.name());
      place = static_cast<std::size_t>(node.offset_debug());
      if (!field.type) return fmt::format("a text style has no \"{}\"", attribute.name());
      if (!FromText(field, attribute.value()))
        return fmt::format("{}=\"{}\" does not fit", attribute.name(), attribute.value());
    }
  }
  return {};
}

void TextLayout::Set(const Request& request) {
  const TextStyle* style = request.style ? request.style : &FindTextStyle("");
  float size = request.size > 0 ? request.size : style->size;
  // Everything that the result depends on is compared, the version of the fonts too, since the
  // pieces hold numbers of letters given out by Fonts.
  if (request.text == _text && style == _style && size == _fontSize && request.room == _room &&
      request.align == _align && request.markup == _markup && _fonts == Fonts::Version())
    return;
  _text = request.text;
  _style = style;
  _fontSize = size;
  _room = request.room;
  _align = request.align;
  _markup = request.markup;
  _fonts = Fonts::Version();
  // Each step needs the one before: lines are made of pieces, and places need lines and scale.
  Read();
  _scale = Fit();
  Place();
}

// ---- markup
void TextLayout::Read() {
  _pieces.clear();
  _links.clear();
  _open.clear();
  _look = {};
  _look.size = _fontSize;
  for (std::string_view rest = _text; !rest.empty();) {
    if (std::string_view tag = _markup ? FindTag(rest) : std::string_view{}; !tag.empty()) {
      ReadTag(tag);
      // The two brackets are not part of the tag.
      rest.remove_prefix(tag.size() + 2);
    } else {
      AddLetter(NextCharacter(rest));
    }
  }
}

// Changes the look that the following pieces copy. A tag that is unknown or has an unreadable
// value changes nothing, yet it is not shown either.
void TextLayout::ReadTag(std::string_view tag) {
  // "size=80%" splits at 4 into "size" and "80%". A short colour tag, which begins with #, is its
  // own value.
  std::size_t end = tag.find_first_of("= ");
  std::string_view name = tag.substr(0, end), value = end == tag.npos ? std::string_view{} : tag.substr(end + 1);
  float length = 0;
  Piece before = _look;
  if (name == "/color") return Close('c');
  if (name == "/size") return Close('s');
  if (name == "/voffset") return Close('v');
  if (name == "/link") return Close('l');
  if (name == "color" || name.starts_with('#')) {
    Colour colour;
    if (!ParseColour(name == "color" ? Unquoted(value) : name, colour)) return;
    _look.colour = colour;
    _look.hasColour = true;
    _open.push_back({'c', before});
  } else if (name == "size") {
    // Measured by the size of the whole text, so nested tags do not multiply: at 40, 50% inside
    // 50% is still 20.
    if (!ReadLength(Unquoted(value), _fontSize, length) || !(length > 0 && length < 1000)) return;
    _look.size = length;
    _open.push_back({'s', before});
  } else if (name == "voffset") {
    if (!ReadLength(Unquoted(value), _look.size, length)) return;
    _look.rise = length;
    _open.push_back({'v', before});
  } else if (name == "link") {
    _look.link = static_cast<int>(_links.size());
    _links.emplace_back(Unquoted(value));
    _open.push_back({'l', before});
  } else if (name == "space") {
    if (!ReadLength(Unquoted(value), _look.size, length)) return;
    // A gap is a piece with a width but without a character, so no line is broken right behind it.
    _pieces.push_back(_look);
    _pieces.back().advance = length;
  } else if (name == "sprite") {
    if (std::size_t at = value.find("name="); at != value.npos) AddPicture(Unquoted(value.substr(at + 5)));
  } else if (name == "br") {
    AddLetter('\n');
  }
}

// Ends the innermost open tag of that kind and restores just what it had changed. Tags may
// therefore overlap: closing a colour leaves a size opened after it in force. Without an open tag
// nothing happens.
void TextLayout::Close(char kind) {
  for (std::size_t i = _open.size(); i-- > 0;) {
    if (_open[i].kind != kind) continue;
    const Piece& before = _open[i].before;
    if (kind == 'c') _look.colour = before.colour, _look.hasColour = before.hasColour;
    if (kind == 's') _look.size = before.size;
    if (kind == 'v') _look.rise = before.rise;
    if (kind == 'l') _look.link = before.link;
    _open.erase(_open.begin() + static_cast<std::ptrdiff_t>(i));
    return;
  }
}

void TextLayout::AddLetter(char32_t character) {
  Piece piece = _look;
  piece.character = character;
  // A line break gets neither letter nor width, but it stays a piece because Break looks for it.
  if (character != '\n') {
    piece.letter = Fonts::Find(_style->font, character);
    piece.advance = Fonts::Get(piece.letter).advance * piece.size;
    // Kerning changes the width of the letter before. A picture, a gap or a line break in between
    // has no letter and ends the pair.
    if (!_pieces.empty() && _pieces.back().letter >= 0)
      _pieces.back().advance += Fonts::Kern(_style->font, _pieces.back().character, character) * piece.size;
  }
  _pieces.push_back(piece);
}

void TextLayout::AddPicture(std::string_view name) {
  Piece piece = _look;
  piece.picture = FindPicture(fmt::format("text/{}", name));
  if (!piece.picture) piece.picture = FindPicture(name);
  if (!piece.picture || piece.picture->size.y <= 0) return;
  // As high as the letters' size, with the width in proportion: a picture of 60 by 40 at size 30
  // is 45 wide.
  piece.advance = piece.picture->size.x / piece.picture->size.y * piece.size;
  // The outlines of figures side by side overlap, as those of letters do.
  constexpr float OUTLINE = .12f;
  // This OUTLINE hides the one at the top of the file.
  if (!_pieces.empty() && _pieces.back().picture) _pieces.back().advance -= OUTLINE * piece.size;
  _pieces.push_back(piece);
}

// ---- lines
// At full size; lines that are wider than `width` go on below. 0: only where the text says so.
bool TextLayout::Break(float width) {
  _lines.clear();
  bool isWhole = true;
  // `gap` is the last place where this line may end; equal to `first` it means that there is none
  // yet.
  std::size_t first = 0, gap = 0;
  float sum = 0;
  auto end = [&](std::size_t to, std::size_t next) {
    Line line{first, to, 0};
    while (line.end > first && _pieces[line.end - 1].character == ' ') --line.end;
    for (std::size_t i = first; i < line.end; ++i) line.width += _pieces[i].advance;
    _lines.push_back(line);
    first = gap = next;
    sum = 0;
  };
  for (std::size_t i = 0; i < _pieces.size(); ++i) {
    const Piece& piece = _pieces[i];
    if (piece.character == '\n') {
      end(i, i + 1);
      continue;
    }
    if (const char32_t before = i > first ? _pieces[i - 1].character : 0;
        before && CanBreakBetween(before, piece.character) && (!_keepsPhrases || IsPhraseEnd(before, piece.character)))
      gap = i;
    sum += piece.advance;
    // The hundredth forgives rounding. A first piece is accepted however wide it is, or the loop
    // would never get on, and a space may stick out because it is cut off.
    if (width <= 0 || sum <= width + .01f || i == first || piece.character == ' ') continue;
    if (gap == first) isWhole = false, gap = i;
    std::size_t next = gap;
    end(next, next);
    // The loop adds one, so it goes on with the first piece of the new line.
    i = next - 1;
  }
  // Runs for an empty text too, so there is at least one line.
  end(_pieces.size(), _pieces.size());
  return isWhole;
}

float TextLayout::Widest() const {
  float widest = 0;
  for (const Line& line : _lines) widest = std::max(widest, line.width);
  return widest;
}

// Centred lines share their text evenly: none is left with one short word.
void TextLayout::Balance(float width) {
  const std::size_t lines = _lines.size();
  if (lines < 2 || _align.x != .5f) return;
  float enough = width, tooNarrow = 0;
  for (int i = 0; i < 7; ++i) {
    const float middle = (enough + tooNarrow) / 2;
    (Break(middle) && _lines.size() == lines ? enough : tooNarrow) = middle;
  }
  // The last attempt may have been too narrow, so the lines are made once more.
  Break(enough);
}

// Finds the lines and answers the scale at which they fit.
float TextLayout::Fit() {
  Break(0);
  float widest = Widest();
  if (_room.x <= 0 || widest <= _room.x) return 1;
  const bool hasPhrases =
      std::any_of(_pieces.begin(), _pieces.end(), [](const Piece& piece) { return IsHiragana(piece.character); });
  // Shrinks in one go if that is enough: 500 wide in a room of 450 gives .9.
  if (!_style->sentences && widest * LEAST_PERCENT <= _room.x * 100) return _room.x / widest;
  for (int percent = _style->sentences ? 100 : LEAST_PERCENT; percent >= LAST_RESORT_PERCENT; percent -= 5) {
    float scale = static_cast<float>(percent) / 100;
    // At each scale first with whole phrases, then without; a text without hiragana needs one
    // round.
    for (_keepsPhrases = hasPhrases;; _keepsPhrases = false) {
      // Lines are measured at full size, so the room grows instead: 300 at .75 takes lines of 400.
      bool isWhole = Break(_room.x / scale);
      if (isWhole && (_room.y <= 0 || static_cast<float>(_lines.size()) * LINE * _fontSize * scale <= _room.y)) {
        Balance(_room.x / scale);
        return scale;
      }
      if (!_keepsPhrases) break;
    }
  }
  // Nothing fitted. The text may now be too high and words may be cut, but it stays readable.
  // Phrases are no longer kept, as the loop ends with that switched off.
  Break(_room.x * 100 / LEAST_PERCENT);
  return LEAST_PERCENT / 100.f;
}

void TextLayout::Place() {
  float height = LINE * _fontSize * _scale;
  _size = {Widest() * _scale, height * static_cast<float>(_lines.size())};
  // Capitals stand in the middle of their line.
  float y = _align.y * (_room.y - _size.y) + _size.y - (height + CAPITAL * _fontSize * _scale) / 2;
  for (const Line& line : _lines) {
    // With a room of 0 the text lies around the origin, as the alignment says.
    float x = _align.x * (_room.x - line.width * _scale);
    for (std::size_t i = line.first; i < line.end; ++i) {
      Piece& piece = _pieces[i];
      piece.at = {x, y + piece.rise * _scale};
      x += piece.advance * _scale;
    }
    y -= height;
  }
}

// `place` counts from the lower left corner of the room. A piece reaches from .35 of its size
// below the baseline to one size above it: at 40 from -14 to 40. The answer points into this
// layout and holds until Set reads another text.
std::string_view TextLayout::LinkAt(glm::vec2 place) const {
  for (const Line& line : _lines)
    for (std::size_t i = line.first; i < line.end; ++i) {
      const Piece& piece = _pieces[i];
      glm::vec2 from = place - piece.at;
      float size = piece.size * _scale;
      if (piece.link >= 0 && from.x >= 0 && from.x <= piece.advance * _scale && from.y >= -.35f * size &&
          from.y <= size)
        return _links[static_cast<std::size_t>(piece.link)];
    }
  return {};
}

// Lip, outline and letters are drawn one after the other over the whole text, so that no outline covers a letter.
void TextLayout::Draw(DrawContext& context, glm::vec2 corner, const Tint& tint) const {
  enum EPass { Lip, Outline, Letters };
  Tint outline = tint;
  outline.colour = Faded(_style->outline, tint.colour.a);
  // Through a letter that fades one would see its outline instead of what lies behind.
  outline.flash = tint.colour.a < 255 || context.alpha < 1 ? 1 : 0;
  // A style with an invisible outline needs the last pass only.
  for (int pass = _style->outline.a ? Lip : Letters; pass <= Letters; ++pass)
    for (const Line& line : _lines)
      for (std::size_t i = line.first; i < line.end; ++i) {
        const Piece& piece = _pieces[i];
        if (piece.picture && pass != Letters) continue;
        float size = piece.size * _scale;
        glm::vec2 at = corner + piece.at;
        Tint look = pass == Letters ? tint : outline;
        if (piece.picture) {
          const PictureInfo& p = *piece.picture;
          float scale = size / p.size.y;
          // White leaves the picture its own colours; it takes just the alpha of the text.
          look.colour = {255, 255, 255, tint.colour.a};
          // Moves the picture down by .15 of the size, so that its middle is that of the capitals,
          // .35 above the baseline.
          at.y += (CAPITAL - 1) / 2 * size;
          context.Box(at + p.drawnMin * scale, at + p.drawnMax * scale, PageArea::Of(p), look);
        } else if (piece.letter >= 0) {
          PageArea area = Fonts::Area(piece.letter);
          if (area.right <= area.left) continue;
          const Letter& letter = Fonts::Get(piece.letter);
          if (pass == Lip) at.y -= LIP * size;
          // Colours from tags are for the letters; lip and outline keep the colour of the style.
          if (pass == Letters && piece.hasColour) look.colour = Faded(piece.colour, tint.colour.a);
          // Small letters get a relatively thicker outline: at size 20, 4 / 20 = .2 beats .17,
          // while at 40 it would be .1 and .17 holds.
          float grown = pass == Letters ? 0 : std::max(OUTLINE, LEAST_OUTLINE / size) / 2;
          context.Box(at + letter.min * size, at + letter.max * size, area, look,
                      Fonts::Edge(std::min(grown, Fonts::MOST_GROWN)));
        }
      }
}
