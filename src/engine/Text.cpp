#include "engine/Text.h"

void Text::OnCreated() {
  _style = &FindTextStyle(style);
  if (colour == Colour{0, 0, 0, 0}) colour = _style->colour;
}

void Text::SetStyle(std::string_view name) {
  style = std::string(name);
  _style = &FindTextStyle(name);
  colour = _style->colour;
}

TextLayout::Request Text::Ask(glm::vec2 room) const {
  return {.text = text, .style = _style, .size = fontSize, .room = room, .align = align, .markup = markup};
}

void Text::Draw(DrawContext& context) {
  _shown.Set(Ask(context.rect.Size()));
  _shown.Draw(context, context.rect.min, {.colour = colour});
}

std::string_view Text::LinkAt(glm::vec2 world) {
  glm::vec2 size = object->Size();
  _shown.Set(Ask(size));
  return _shown.LinkAt(object->ToLocal(world) + object->pivot * size);
}

bool Text::Catches(glm::vec2 point) const {
  if (text.find("<link") == text.npos) return false;
  glm::vec2 size = object->Size();
  _shown.Set(Ask(size));
  return !_shown.LinkAt(point + object->pivot * size).empty();
}

float Text::ContentSize(int axis) const {
  _measured.Set(Ask({axis == 0 ? 0 : object->Size().x, 0}));
  return _measured.Size()[axis];
}

void WorldText::Draw(DrawContext& context) {
  _shown.Set(Ask({0, 0}));
  Affine own = context.toScreen;
  context.toScreen = own * Affine{.01f, 0, 0, .01f, {0, 0}};
  _shown.Draw(context, {0, 0}, {.colour = colour});
  context.toScreen = own;
}

EXPORT_CLASS(Text)
EXPORT_CLASS(WorldText)
