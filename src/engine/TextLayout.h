#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/Draw.h"
#include "engine/Fields.h"
#include "engine/Font.h"

class Pack;
struct PictureInfo;

// How a text looks. Templates name one of content/text_styles.xml.
struct TextStyle {
  ETypeface font = ETypeface::Bold;
  float size = 28;
  Colour colour;
  Colour outline{0, 0, 0, 0};  // and the lip below it; nothing if transparent
  bool sentences = false;      // wraps at its full size; others are labels, which rather shrink a little
  FIELDS(font, size, colour, outline, sentences)
};
// "title", "button", "body" and so on. An unknown name is logged once and looks like the default.
const TextStyle& FindTextStyle(std::string_view name);
bool HasTextStyle(std::string_view name);
// Empty on success, otherwise what is wrong and at which character.
std::string ReadTextStyles(std::string_view xml, std::size_t& place);

// A text from elsewhere, so that its brackets are seen and do nothing.
std::string WithoutMarkup(std::string_view text);

// Puts a text into a rectangle: lines, wrapping, size. It is computed again only if something changed.
//
// Markup: <color=#RRGGBB> <color=NAME> <#RRGGBB> <size=80%> <voffset=0.5em> <link=ID> with their ends, <space=0.3em>
// and <sprite name="NAME">, a picture of the folder "text" that is as high as a letter. What is not closed runs to the
// end; other tags are left out.
class TextLayout {
 public:
  struct Request {
    std::string_view text;
    const TextStyle* style = nullptr;
    float size = 0;             // instead of the style's
    glm::vec2 room{0, 0};       // 0: without limit
    glm::vec2 align{.5f, .5f};  // 0 left or bottom, 1 right or top
    bool markup = true;         // false shows the text as it is: for what players wrote
  };
  void Set(const Request& request);

  // What it takes, the room of its lines included. Places count from the lower left corner of its room.
  glm::vec2 Size() const { return _size; }
  int Lines() const { return static_cast<int>(_lines.size()); }
  float Scale() const { return _scale; }           // below 1 if it had to shrink
  std::string_view LinkAt(glm::vec2 place) const;  // empty outside all links

  // `corner` is the lower left corner of the room. `colour` is that of all letters without one of their own.
  void Draw(DrawContext& context, glm::vec2 corner, const Tint& tint) const;

 private:
  struct Piece {
    char32_t character = 0;
    int letter = -1;  // number of Fonts; -1 for a gap or a picture
    const PictureInfo* picture = nullptr;
    float size = 0, rise = 0;
    float advance = 0;  // kerning included, until the line is laid out
    glm::vec2 at{0, 0};
    Colour colour;
    bool hasColour = false;
    int link = -1;
  };
  struct Line {
    std::size_t first, end;
    float width;
  };

  void Read();
  void ReadTag(std::string_view tag);
  void Close(char kind);
  void AddLetter(char32_t character);
  void AddPicture(std::string_view name);
  bool Break(float width);  // false if a word had to be cut
  void Balance(float width);
  float Widest() const;
  float Fit();
  void Place();

  // What was asked last.
  std::string _text;
  const TextStyle* _style = nullptr;
  float _fontSize = 0;
  glm::vec2 _room{0, 0};
  glm::vec2 _align{0, 0};
  bool _markup = true;
  int _fonts = -1;

  std::vector<Piece> _pieces;
  std::vector<Line> _lines;
  bool _keepsPhrases = false;  // lines end only where a Japanese phrase does
  std::vector<std::string> _links;
  glm::vec2 _size{0, 0};
  float _scale = 1;

  // While the markup is read.
  struct Open {
    char kind;
    Piece before;
  };
  Piece _look;
  std::vector<Open> _open;
};
