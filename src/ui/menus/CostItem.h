#pragma once
#include "engine/Image.h"
#include "engine/Text.h"

// One prop of a price: how much the player has, and how much it costs.
class CostItem final : public Component {
 public:
  void Refresh(int costType, int costValue);
  void ShowHeld(int prop);

  FIELDS_OF(Component, icon, text)

 private:
  Bound<Image> icon;
  Bound<Text> text;
};
