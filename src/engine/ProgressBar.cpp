#include "engine/ProgressBar.h"

#include <algorithm>
#include <cmath>

#include "engine/Pointer.h"

void ProgressBar::OnCreated() {
  if (margins == OF_FILL) {
    margins = {0, 0};
    if (fill) {
      const int axis = vertical ? 1 : 0;
      const float length = object->Size()[axis];
      margins.x = fill->anchorMin[axis] * length + fill->position[axis] - fill->pivot[axis] * fill->size[axis];
      margins.y = length - margins.x - fill->Size()[axis];
    }
  }
  value = std::clamp(value, min, std::max(min, max));
  Show();
}

void ProgressBar::SetValue(float to) {
  value = std::clamp(to, min, std::max(min, max));
  Show();
}

// Anchored at its share of the track, the filling stays right when the bar changes its size.
void ProgressBar::Show() {
  int axis = vertical ? 1 : 0;
  float share = Share(), free = (margins.x + margins.y) * share;
  if (fill) {
    fill->SetActive(share > 0);
    fill->anchorMin[axis] = 0, fill->anchorMax[axis] = share;
    fill->size[axis] = -free;
    fill->position[axis] = margins.x - fill->pivot[axis] * free;
  }
  if (handle) {
    handle->anchorMin[axis] = handle->anchorMax[axis] = share;
    handle->position[axis] = margins.x - free;
  }
}

void Slider::SetValue(float to) {
  float before = value;
  ProgressBar::SetValue(whole ? std::round(to) : to);
  if (value == before) return;
  change({.value = value});
  changed(value);
}

void Slider::Follow(const PointerEvent& event) {
  if (!interactable) return;
  int axis = vertical ? 1 : 0;
  float length = object->Size()[axis], room = length - margins.x - margins.y;
  float at = object->ToLocal(event.world)[axis] + object->pivot[axis] * length - margins.x;
  if (room > 0) SetValue(min + at / room * (max - min));
}
void Slider::OnPointerDown(const PointerEvent& event) {
  _before = value;
  Follow(event);
}
void Slider::OnDrag(const PointerEvent& event) { Follow(event); }
// A list around it scrolls when the finger moves across the slider, which he did not mean to touch.
void Slider::OnBeginDrag(const PointerEvent& event) {
  glm::vec2 way = event.screen - event.start;
  if (std::abs(way[vertical ? 0 : 1]) <= std::abs(way[vertical ? 1 : 0])) return;
  SetValue(_before);
  event.PassOn();
}

EXPORT_CLASS(ProgressBar)
EXPORT_CLASS(Slider)
