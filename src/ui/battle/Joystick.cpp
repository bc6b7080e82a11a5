#include "ui/battle/Joystick.h"

#include <glm/geometric.hpp>

#include "battle/buildings/BattleStandby.h"
#include "battle/buildings/ClickAndDragHandler.h"
#include "battle/core/BattleRoot.h"
#include "engine/Pointer.h"
#include "framework/UIManager.h"

namespace {
constexpr float DRAG_THRESHOLD = 10;

// Neither a control nor the tray, nor anything that would be taken along.
bool IsFree(glm::vec2 at) {
  const Object* over = Pointer::Under(at);
  return over && over->GetAbove<BattleRoot>() && !over->GetAbove<BattleStandby>() &&
         !over->GetAbove<ClickAndDragHandler>();
}
}  // namespace

void Joystick::OnFrame() {
  for (int i = 0; i < Pointer::FINGERS; ++i) {
    const bool isDown = Pointer::Get(i).isDown, isNew = isDown && !_known.test(static_cast<std::size_t>(i));
    _known.set(static_cast<std::size_t>(i), isDown);
    if (isNew && _finger < 0 && IsFree(Pointer::Get(i).start)) _finger = i;
  }
  if (_finger < 0) return;
  const Pointer::Finger& finger = Pointer::Get(_finger);
  if (!finger.isDown) return Reset();
  _isHeld = _isHeld || glm::distance(finger.at, finger.start) > DRAG_THRESHOLD;
  if (_isHeld) Show(finger.start, finger.at);
}

void Joystick::Show(glm::vec2 from, glm::vec2 at) {
  const glm::vec2 start = object->ToLocal(UIManager::UICamera().ToWorld(from));
  const glm::vec2 way = object->ToLocal(UIManager::UICamera().ToWorld(at)) - start;
  const float length = glm::length(way), distance = std::min(length, maxDistance);
  glm::vec2 dir = length > 1e-5f ? way / length : glm::vec2{0, 0};
  handle->position = dir * distance;
  const bool isOut = distance > deadZone;
  pedestal->SetActive(isOut);
  if (isOut) {
    root->SetActive(true);
    root->position = start;
    pedestal->rotation = Degrees(dir);
  } else {
    dir = {0, 0};
  }
  moveDir(dir);
}

void Joystick::Reset() {
  _finger = -1;
  root->SetActive(false);
  if (std::exchange(_isHeld, false)) moveDir({0, 0});
}
EXPORT_CLASS(Joystick)
