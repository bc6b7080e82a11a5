/*
 * Shows a string by handing its fields to TextLayouts, which work anew only when something in the
 * request has changed. Drawing, measuring and the search for links all go through Ask, so a
 * changed field takes effect at the next of these calls.
 */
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
  const Rect bounds = context.Bounds();
  _shown.Set(Ask(bounds.Size()));
  _shown.Draw(context, bounds.min, {.colour = colour});
}

const TextLayout& Text::Shown() const {
  _shown.Set(Ask(object->Size()));
  return _shown;
}

std::string_view Text::LinkAt(glm::vec2 world) const {
  // The layout counts from the lower left corner, ToLocal from the pivot: at size 200 40 and pivot
  // .5 .5, local 0 0 becomes 100 20.
  return Shown().LinkAt(object->ToLocal(world) + object->pivot * object->Size());
}

bool Text::Catches(glm::vec2 point) const {
  return text.find("<link") != text.npos && !Shown().LinkAt(point + object->pivot * object->Size()).empty();
}

float Text::ContentSize(int axis) const {
  TextLayout& measured = _measured[static_cast<std::size_t>(axis)];
  // The width is asked without a limit, the height for the present width.
  measured.Set(Ask({axis == 0 ? 0 : object->Size().x, 0}));
  return measured.Size()[axis];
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
