#pragma once
#include "engine/Object.h"
#include "engine/Task.h"

namespace Korvo {
// A button that does something else when it is held for a second of game time.
class KVLongPressButton final : public Component {
 public:
  static constexpr float LONG = 1;
  ActionLink click, hold;
  FIELDS_OF(Component, click, hold)

  void OnCreated() override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent&) override { _held.End(); }
  void OnPointerClick(const PointerEvent&) override;
  void OnDisabled() override { _held.End(); }
  bool Catches(glm::vec2 point) const override { return object->Covers(point); }

 private:
  Task<> Hold();
  Life _held;
  bool _isClick = false;
};
}  // namespace Korvo
