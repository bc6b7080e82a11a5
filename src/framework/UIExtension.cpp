#include "framework/UIExtension.h"

#include <cmath>

#include "engine/Utf8.h"
#include "framework/Geometry.h"
#include "framework/Util.h"

namespace {
// A share of the way and not the number itself: a float has too few digits for large sums.
template <class F>
Tween Count(Text* label, double before, double target, float seconds, F write) {
  return Tween::Value(label->object, 0, 1,
                      [=](float share) {
                        label->SetText(write(std::floor(share < 1 ? before + (target - before) * share : target)));
                      })
      .For(seconds)
      .Ease(EEase::Linear);
}
}  // namespace

Tween UIExtension::DOSize(Object* image, glm::vec2 size, float seconds) {
  Tween::Stop(image);
  return Tween::Size(image, size).For(seconds);
}
Tween UIExtension::DOBezier(Object* object, glm::vec2 p0, glm::vec2 p1, glm::vec2 p2, float seconds) {
  return Tween::Value(object, 0, 1, [=](float t) { object->SetWorldPosition(Util::BezierPoint(t, p0, p1, p2)); })
      .For(seconds);
}

Tween UIExtension::Swell(Object* object, glm::vec2 by, float seconds, int times) {
  Tween::Stop(object, true);
  return Tween::PunchScale(object, by, times).For(seconds).Unscaled();
}

void UIExtension::Deal(const std::vector<Object*>& cards, float pause, float from) {
  float after = 0;
  for (Object* card : cards) {
    Tween::Stop(card);
    Tween::Scale(card, 1).From(from).For(.22f).After(after).Ease(EEase::OutBack).Unscaled();
    after += pause;
  }
}

Tween UIExtension::DOTextNumber(Text* label, double before, double target, float seconds) {
  return Count(label, before, target, seconds, [](double value) { return Extend::ToShort(value, true); });
}
Tween UIExtension::DOTextNumberFormat(Text* label, double before, double target, float seconds, std::string format) {
  return Count(label, before, target, seconds,
               [=](double value) { return Util::Format(format, Extend::ToShort(value, true)); });
}
Tween UIExtension::DOTextNumberFormat(Text* label, int before, int target, float seconds, std::string format) {
  return Count(label, before, target, seconds, [=](double value) { return Util::Format(format, value); });
}

Tween UIExtension::DOText(Text* label, std::string text, float seconds) {
  int letters = 0;
  for (std::string_view rest = text; !rest.empty(); ++letters) NextCharacter(rest);
  const auto show = [=](float share) {
    std::string_view rest = text;
    for (int i = static_cast<int>(share * static_cast<float>(letters)); i > 0 && !rest.empty(); --i)
      NextCharacter(rest);
    label->SetText(
        rest.empty() ? text : fmt::format("{}<color=#00000000>{}", text.substr(0, text.size() - rest.size()), rest));
  };
  show(0);
  return Tween::Value(label->object, 0, 1, show).For(seconds).Ease(EEase::Linear);
}
