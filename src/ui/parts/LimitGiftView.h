#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "ui/parts/PriceButton.h"
#include "ui/parts/RewardItemView.h"

// A gift of an activity: what is in it, how often it can still be had, and its price.
class LimitGiftView final : public Component {
 public:
  void Show(int gift);
  void OnClickBuy();
  FIELDS_OF(Component, textName, textTimes, textDiscount, rewards, rewardTemp, btnBuy, goFreeRed, goDiscount)
  ACTIONS(&LimitGiftView::OnClickBuy)

 private:
  Bound<Text> textName, textTimes, textDiscount;
  Bound<Object> rewards, goFreeRed, goDiscount;
  Bound<RewardItemView> rewardTemp;
  Bound<PriceButton> btnBuy;
  int _gift = 0;
};

// The price of a gift on its button, or why it cannot be had.
void ShowGiftPrice(PriceButton& button, int gift);
// Settles the price, and the gift comes in its time. Who lacks something is shown where to find it.
void BuyGift(int gift);
