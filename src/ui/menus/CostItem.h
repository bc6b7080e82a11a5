#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "player/BagModule.h"

// One prop of a price: how much the player has, and how much it costs.
class CostItem final : public Component {
 public:
  void Refresh(int costType, int costValue);
  void ShowHeld(int prop);  // without a price
  FIELDS_OF(Component, icon, text)

 private:
  Bound<Image> icon;
  Bound<Text> text;
};

// Helps with the first prop of a price that the player lacks: opens an exchange that he can pay, or shows the way to
// where it is found. False if nothing is missing or nothing helps.
bool OfferMissing(const BagModule::Costs& price);
