#pragma once
#include "engine/Event.h"
#include "engine/Object.h"
#include "engine/Tween.h"

// A window onto something larger, its first child:
//
//   <ScrollView name="list" bind="scroll" size="640 800"> <Column spacing="12" childWidth="Stretch"> ...
//
// The content is as high as what it shows and as wide as the view (the other way round if it scrolls sideways, and free
// in both directions if it does both). Anchors, pivot and size of the content are set from here.
class ScrollView : public Component {
 public:
  bool horizontal = false, vertical = true;
  bool inertia = true;
  bool elastic = true;  // may be pulled beyond its ends
  Maybe<Object> content;
  ActionLink change;
  Signal<glm::vec2> changed;  // the new position; runs after `change`
  FIELDS_OF(Component, horizontal, vertical, inertia, elastic, content, change)

  // From 0 to 1. Left is 0, but the top is 1.
  glm::vec2 Normalized() const;
  void SetNormalized(glm::vec2 position);

  // How far it is scrolled to the right and down, in its own units, and how far it could be.
  glm::vec2 Offset() const;
  glm::vec2 Range() const;
  void SetOffset(glm::vec2 offset);  // what lies beyond an end counts as the end

  // Brings something inside to the middle, as far as the ends allow. 0 s: at once. A finger stops it.
  Tween ScrollTo(const Object& item, float seconds = 0);
  void Stop();

  void OnCreated() override;
  void OnDisabled() override;
  void OnFrame() override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  bool Catches(glm::vec2 point) const override { return object->Covers(point); }

 protected:
  Tween GlideTo(glm::vec2 offset, float seconds);
  virtual void OnScrolled() {}
  bool IsDragged() const { return _isDragged; }

 private:
  bool Scrolls(int axis) const { return axis == 0 ? horizontal : vertical; }
  void Place(glm::vec2 offset);
  void Grab(const PointerEvent& event);
  void HearFingers();               // while none of them drags it
  glm::vec2 Coast(glm::vec2 from);  // on from a push, and back from beyond an end

  glm::vec2 _velocity{0, 0};
  glm::vec2 _grabbed{0, 0}, _grabbedAt{0, 0};  // offset and place of the finger when the drag began
  glm::vec2 _last{0, 0};
  int _finger = 0;  // that drags it, or did last
  bool _isDragged = false;
  Tween _running;
};

// One step of a critically damped spring: goes to the target without swinging.
float SmoothTowards(float value, float target, float& velocity, float smoothTime, float step);
