#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "player/Price.h"

// What something costs, on its button. Green takes what the player has, yellow means an ad or money. What is not to be
// had now is grey and can still be touched, so that it may say why.
class PriceButton final : public Component {
 public:
  void Show(const Price& price, bool isThere = true);
  void ShowText(std::string_view text, bool isThere = true);  // in place of a price: "Claim", "Claimed"

  void OnEnabled() override;
  FIELDS_OF(Component, icon, price, times, timesText)

 private:
  void Paint(std::string_view sprite, std::string_view text, bool isThere);
  void ShowShares(int needed, bool isThere);
  void ShowEnough();

  Bound<Image> icon;
  Bound<Text> price, timesText;
  Bound<Object> times;
  Price _price;
};
