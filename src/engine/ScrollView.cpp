#include "engine/ScrollView.h"

#include <glm/common.hpp>

#include "engine/Image.h"
#include "engine/Layout.h"
#include "engine/Pointer.h"

float SmoothTowards(float value, float target, float& velocity, float smoothTime, float step) {
  float speed = 2 / smoothTime, way = value - target, by = (velocity + speed * way) * step,
        rest = std::exp(-speed * step);
  velocity = (velocity - speed * by) * rest;
  return target + (way + by) * rest;
}

void ScrollView::OnCreated() {
  if (!object->Get<Mask>()) object->Add<Mask>();
  if (!content && !object->Children().empty()) content.target = object->Children().front();
  if (!content) content.target = Scene::Make("Content", object);
  for (int axis : {0, 1}) {
    float start = axis == 0 ? 0 : 1;  // left, top
    content->anchorMin[axis] = Scrolls(axis) ? start : 0;
    content->anchorMax[axis] = Scrolls(axis) ? start : 1;
    content->pivot[axis] = Scrolls(axis) ? start : .5f;
    content->position[axis] = 0;
    if (!Scrolls(axis)) content->size[axis] = 0;
  }
  if (content->Get<FitSize>()) return;
  auto* fit = content->Add<FitSize>();
  fit->width = horizontal, fit->height = vertical;
}

// ---- where it stands
glm::vec2 ScrollView::Offset() const { return {-content->position.x, content->position.y}; }
glm::vec2 ScrollView::Range() const {
  glm::vec2 more = glm::max(content->Size() - object->Size(), glm::vec2{0, 0});
  return {horizontal ? more.x : 0, vertical ? more.y : 0};
}
glm::vec2 ScrollView::Normalized() const {
  glm::vec2 offset = Offset(), range = Range();
  return {range.x > 0 ? offset.x / range.x : 0, range.y > 0 ? 1 - offset.y / range.y : 1};
}

void ScrollView::Place(glm::vec2 offset) {
  for (int axis : {0, 1})
    if (!Scrolls(axis)) offset[axis] = 0;
  if (offset == Offset()) return;
  content->position = {-offset.x, offset.y};
  OnScrolled();
  glm::vec2 position = Normalized();
  change({.point = position});
  changed(position);
}
void ScrollView::SetOffset(glm::vec2 offset) {
  Layout::Rebuild(object);
  Place(glm::clamp(offset, glm::vec2{0, 0}, Range()));
}
void ScrollView::SetNormalized(glm::vec2 position) {
  Layout::Rebuild(object);
  Place(glm::clamp(glm::vec2{position.x, 1 - position.y}, 0.f, 1.f) * Range());
}

// ---- moving by itself
void ScrollView::Stop() {
  _velocity = {0, 0};
  _running.Stop();
}

Tween ScrollView::GlideTo(glm::vec2 offset, float seconds) {
  Stop();
  if (seconds <= 0) {
    SetOffset(offset);
    return {};
  }
  glm::vec2 from = Offset(), to = glm::clamp(offset, glm::vec2{0, 0}, Range());
  _running = Tween::Value(active, 0, 1, [this, from, to](float share) { Place(glm::mix(from, to, share)); });
  return _running.For(seconds).Unscaled();
}

Tween ScrollView::ScrollTo(const Object& item, float seconds) {
  Layout::Rebuild(object);
  auto middle = [](const Object& o) { return (glm::vec2{.5f, .5f} - o.pivot) * o.Size(); };
  glm::vec2 at = middle(item);  // its place in the view; the world has none for a window that grows out of nothing
  for (const Object* o = &item; o && o != object; o = o->Parent()) at = o->Local() * at;
  const glm::vec2 way = at - middle(*object);
  return GlideTo(Offset() + glm::vec2{way.x, -way.y}, seconds);
}

constexpr float SLOW = 10;  // units a second

void ScrollView::OnFrame() {
  const glm::vec2 offset = Offset();
  if (_isDragged) {
    _velocity = glm::mix(_velocity, (offset - _last) / GameTime::FRAME, .25f);
    _last = offset;
    return;
  }
  HearFingers();
  if (!_running.IsPlaying()) Place(Coast(offset));
}

void ScrollView::HearFingers() {
  constexpr float NOTCH = 120;
  if (_running.IsPlaying() || std::abs(_velocity.x) + std::abs(_velocity.y) > 5 * SLOW)
    for (int finger = 0; finger < Pointer::FINGERS; ++finger) {
      const Pointer::Finger& f = Pointer::Get(finger);
      if (!f.wentDown || !f.isDown) continue;
      Object* under = Pointer::Under(f.at);
      if (!under || !under->IsBelow(object)) continue;
      Stop();  // and whoever stops a list does not mean the button he happens to touch
      Pointer::CallOff(finger);
    }
  if (const float wheel = Pointer::WheelTurn(); wheel != 0 && vertical) {
    const Object* under = Pointer::Under(Pointer::Get().at);
    if (under && under->GetAbove<ScrollView>() == this) GlideTo(Offset() - glm::vec2{0, wheel * NOTCH}, .15f);
  }
}

glm::vec2 ScrollView::Coast(glm::vec2 from) {
  constexpr float STEP = GameTime::FRAME, SPRING = .1f;
  const float fading = inertia ? std::pow(.135f, STEP) : 0;  // of the speed, in a frame
  const glm::vec2 range = Range();
  for (int axis : {0, 1}) {
    float &at = from[axis], &speed = _velocity[axis];
    const float end = std::clamp(at, 0.f, range[axis]);
    if (at != end) {
      if (elastic) at = SmoothTowards(at, end, speed, SPRING, STEP);
      if (!elastic || (std::abs(at - end) < .5f && std::abs(speed) < SLOW)) at = end, speed = 0;
    } else if (speed != 0) {
      speed *= fading;
      if (std::abs(speed) < SLOW) speed = 0;
      at += speed * STEP;
      if (!elastic) at = std::clamp(at, 0.f, range[axis]);
    }
  }
  return from;
}

void ScrollView::OnDisabled() {
  _isDragged = false;
  _velocity = {0, 0};
}

// ---- fingers
void ScrollView::Grab(const PointerEvent& event) {
  Stop();
  _finger = event.finger;
  _last = _grabbed = Offset();
  _grabbedAt = object->ToLocal(event.world);
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
  if (!_isDragged) Grab(event);  // or this finger waits until the other one is gone
  // A row of cards in a list leaves it to the list to scroll down.
  glm::vec2 way = glm::abs(event.screen - event.start), range = Range();
  if (range[way.x > way.y ? 0 : 1] <= 0) event.PassOn();
}

void ScrollView::OnDrag(const PointerEvent& event) {
  if (event.finger != _finger) {
    if (_isDragged) return;
    Grab(event);
  }
  _isDragged = true;
  glm::vec2 way = object->ToLocal(event.world) - _grabbedAt, view = object->Size(), range = Range();
  glm::vec2 offset = _grabbed + glm::vec2{-way.x, way.y};
  for (int axis : {0, 1}) {
    float end = std::clamp(offset[axis], 0.f, range[axis]), beyond = std::abs(offset[axis] - end);
    // The further it is pulled, the harder it pulls back.
    float given = elastic && range[axis] > 0 ? view[axis] * (1 - 1 / (beyond * .55f / view[axis] + 1)) : 0;
    offset[axis] = end + (offset[axis] < end ? -given : given);
  }
  Place(offset);
}

void ScrollView::OnEndDrag(const PointerEvent& event) {
  if (event.finger != _finger) return;
  _isDragged = false;
  if (!inertia) _velocity = {0, 0};
}

EXPORT_CLASS(ScrollView)
