#pragma once
#include "engine/Text.h"
#include "engine/Tween.h"

// Short motions of the interface.
namespace UIExtension {
inline void SetActiveOptimize(Object* object, bool active) {  // none is ignored
  if (object) object->SetActive(active);
}
Tween DOSize(Object* image, glm::vec2 size, float seconds);  // ends what else moves it
Tween DOBezier(Object* object, glm::vec2 p0, glm::vec2 p1, glm::vec2 p2, float seconds);

// Swells and falls back, to be noticed. It begins at its own size, whatever else moved it.
Tween Swell(Object* object, glm::vec2 by, float seconds, int times = 1);

// Cards pop in one after the other.
void Deal(const std::vector<Object*>& cards, float pause, float from = .7f);

// Counts up or down, rounded down at every step: "12.5K", or in a format "+{0}" a whole number if both are.
Tween DOTextNumber(Text* label, double before, double target, float seconds);
Tween DOTextNumberFormat(Text* label, double before, double target, float seconds, std::string format);
Tween DOTextNumberFormat(Text* label, int before, int target, float seconds, std::string format);

// Letter by letter. The others are there unseen, so that no line jumps.
Tween DOText(Text* label, std::string text, float seconds);
}  // namespace UIExtension
