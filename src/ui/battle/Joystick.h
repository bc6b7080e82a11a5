#pragma once
#include <bitset>

#include "engine/Event.h"
#include "engine/Pointer.h"

// The stick that leads the heroes. It comes where a finger begins to move on free ground, and belongs to that finger
// until it is lifted, whatever other fingers do.
class Joystick final : public Component {
 public:
  Signal<glm::vec2> moveDir;  // of length 1, each frame; zero near the start, and once when the stick is let go
  float deadZone = 20, maxDistance = 100;
  FIELDS_OF(Component, deadZone, maxDistance, root, pedestal, handle)

  void OnEnabled() override { _known.set(); }  // who holds something already goes on with that
  void OnFrame() override;
  void OnDisabled() override { Reset(); }

 private:
  void Show(glm::vec2 from, glm::vec2 at);
  void Reset();

  Bound<Object> root, pedestal, handle;  // the whole stick; shows the direction; under the thumb
  std::bitset<Pointer::FINGERS> _known;  // fingers that were down before
  int _finger = -1;                      // that began on free ground
  bool _isHeld = false;                  // and has moved
};
