#pragma once
#include "engine/Tween.h"

// The wall between menu and battle. It covers everything while one makes room for the other, then its halves part to
// the corners of the screen. UIManager::Cross() is the one there is.
class CrossWindow final : public Component {
 public:
  void Show();                 // covers the screen at once
  void Hide(float closeTime);  // seconds, also while the game stands still; fingers reach what can be seen
  void Close();                // at once
  // Something in the middle of the screen would begin unseen.
  bool HidesMiddle() const { return object->IsActive() && object->alpha > .55f; }

  bool Catches(glm::vec2) const override { return object->alpha > .8f; }
  FIELDS_OF(Component, topLeft, bottomRight)

 private:
  Bound<Object> topLeft, bottomRight;
  Tween _sequence;
};
