#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "player/BagModule.h"

// One prop of a price: how much the player has, and how much it costs.
class CostItem final : public Component {
 public:
  void Show(const BagModule::Costs::Entry& cost);
  void ShowHeld(int prop);  // without a price
  FIELDS_OF(Component, icon, text)

 private:
  Bound<Image> icon;
  Bound<Text> text;
};

// Whether the player has it all. If not, he is helped with the first prop that he lacks: an exchange opens that he can
// pay, or the way to where it is found, or else he is told.
bool CanPay(const BagModule::Costs& price);
