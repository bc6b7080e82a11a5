#include "tests/support/TooSmall.h"

#include "engine/Pointer.h"
#include "engine/Renderer.h"
#include "engine/ScrollView.h"

namespace {
constexpr float ROOM = 72;  // 36 pixels of a phone, with others close by; alone it is a whole thumb

bool TakesClicks(const Object& object) {
  return std::ranges::any_of(object.Components(), [](const auto& component) {
    return component->IsRunning() && component->Class().pointerCalls & BitOf(PointerCall::Click);
  });
}
const Object* ClickedAt(glm::vec2 place) {
  const Object* object = Pointer::Under(place);
  while (object && !TakesClicks(*object)) object = object->Parent();
  return object;
}

// How far a finger may move from there to both sides and still means the same control.
float RoomAlong(glm::vec2 way, glm::vec2 middle, const Object& control) {
  float room = 0;
  for (const glm::vec2 side : {way, -way})
    for (float i = 1; i < Camera::THUMB && ClickedAt(middle + side * i) == &control; ++i) ++room;
  return room;
}

// Lists are moved until it can be seen, and what fills the screen may be covered.
bool IsWhole(const Object& control) {
  const ScrollView* list = control.GetAbove<ScrollView>();
  const glm::vec2 half = control.Size() * .5f, middle = control.Middle();
  return std::min(half.x, half.y) < Camera::THUMB &&
         (!list || (list->object->Contains(middle - half) && list->object->Contains(middle + half)));
}
}  // namespace

std::vector<std::string> FindTooSmall(const Object& window) {
  std::vector<Component*> all;
  window.CollectBelow(all);
  std::vector<std::string> faults;
  const Object* last = nullptr;
  for (const Component* component : all) {
    const Object& control = *component->object;
    if (&control == std::exchange(last, &control) || !TakesClicks(control) || !IsWhole(control)) continue;
    const std::optional<glm::vec2> middle = Pointer::PlaceOf(control);
    if (!middle || ClickedAt(*middle) != &control) continue;
    const float width = RoomAlong({1, 0}, *middle, control), height = RoomAlong({0, 1}, *middle, control);
    if (width < ROOM || height < ROOM)
      faults.push_back(fmt::format("{} can be touched on {}x{}", control.Path(), width, height));
  }
  return faults;
}
