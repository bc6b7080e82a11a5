#pragma once
#include "engine/Event.h"
#include "engine/Object.h"

// Shows a value as the length of its `fill`, which lies over the whole track with whatever margins it has:
//
//   <ProgressBar bind="progress" size="300 28"> <Image anchor="fill" size="-6 -6" bind="fill" sprite="common/level"/>
//   ...
//
// A `handle` stands at the end of the filling.
class ProgressBar : public Component {
 public:
  float value = 0, min = 0, max = 1;  // change the value with SetValue
  bool vertical = false;
  Maybe<Object> fill, handle;
  glm::vec2 margins = OF_FILL;  // what the filling leaves free at the start and at the end of the track
  FIELDS_OF(Component, value, min, max, vertical, fill, handle, margins)

  virtual void SetValue(float to);  // what lies beyond the ends counts as the end
  float Share() const { return max > min ? (value - min) / (max - min) : 0; }

  void OnCreated() override;

 protected:
  static constexpr glm::vec2 OF_FILL{-1000, -1000};  // those it has in the template
  void Show();
};

// A bar whose value a finger can set.
class Slider final : public ProgressBar {
 public:
  bool whole = false;  // whole numbers only
  bool interactable = true;
  ActionLink change;
  Signal<float> changed;  // what code adds; runs after `change`
  FIELDS_OF(ProgressBar, whole, interactable, change)

  void SetValue(float to) override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  bool Catches(glm::vec2 point) const override { return object->Covers(point); }

 private:
  void Follow(const PointerEvent& event);
  float _before = 0;  // the finger came
};
