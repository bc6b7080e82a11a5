#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "player/BagModule.h"

// One prop of a price: how much the player has, and how much it costs. A touch tells what it is and where it is found.
class CostItem final : public Component {
 public:
  void Show(const BagModule::Costs::Entry& cost);
  void ShowHeld(int prop);  // without a price
  void OnClick();
  FIELDS_OF(Component, icon, text)
  ACTIONS(&CostItem::OnClick)

 private:
  Bound<Image> icon;
  Bound<Text> text;
  int _prop = 0;
};

// Whether the player has it all. If not, he is shown the way to the first prop that he lacks, or told if there is none.
// `skip` is the CallbackSkip of CostBoxData.
bool CanPay(const BagModule::Costs& price, std::function<void(bool)> skip = {});
