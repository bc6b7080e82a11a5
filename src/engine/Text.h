#pragma once
#include "engine/Renderer.h"
#include "engine/TextLayout.h"

// A text of the interface, in its object's rectangle. TextLayout.h says what it may contain.
class Text : public Renderer {
 public:
  std::string text;
  Named<"TextStyle"> style;   // of content/text_styles.xml
  float fontSize = 0;         // instead of the style's
  Colour colour{0, 0, 0, 0};  // the style's if the template gives none
  glm::vec2 align{.5f, .5f};  // 0 left or bottom, 1 right or top
  bool markup = true;         // false shows the text as it is: for what players wrote
  FIELDS_OF(Component, text, style, fontSize, colour, align, markup)

  void SetText(std::string_view value) { text = value; }
  const TextLayout& Shown() const;       // its lines, as they lie in the rectangle now
  void SetStyle(std::string_view name);  // with its colour
  // The id of the link at a point of the world; empty if there is none.
  std::string_view LinkAt(glm::vec2 world) const;

  void OnCreated() override;
  void Draw(DrawContext& context) override;
  bool Catches(glm::vec2 point) const override;  // on links only
  float ContentSize(int axis) const override;

 protected:
  TextLayout::Request Ask(glm::vec2 room) const;
  const TextStyle* _style = nullptr;
  mutable TextLayout _shown;
  mutable std::array<TextLayout, 2> _measured;  // by axis: a row asks for the width and the height in every frame
};

// A text of the board: its middle lies on the object's place, and a hundred units of its size are one of the board.
class WorldText : public Text {
 public:
  void Draw(DrawContext& context) override;
};
