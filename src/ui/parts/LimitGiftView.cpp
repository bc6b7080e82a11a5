/*
 * Draws a gift from its config row and the player's purchase count, and sends its purchase on.
 * ShowGiftPrice and BuyGift stand apart from the view and need only the id, so both read price and
 * status afresh.
 */
#include "ui/parts/LimitGiftView.h"

#include "config/Activities.h"
#include "engine/Clips.h"
#include "engine/ShowRows.h"
#include "framework/Util.h"
#include "player/ActivityModule.h"
#include "ui/parts/CostItem.h"

void LimitGiftView::Show(int gift) {
  constexpr std::size_t FULL = 3;  // more rewards are drawn smaller
  const ActivityGiftCfg* row = ActivityGiftConfig::Get(gift);
  if (!row) return Log::Error("there is no gift {0} to be shown", gift);
  _gift = gift;
  const int left = row->Limit - ActivityModule::Instance().GetActivityGiftData(gift).BuyCount;
  textName->SetText(Util::GetLocalize(row->Name));
  // With a Limit of 3 and one bought, this gets 2 and 3. A count above the Limit reads as 0 left,
  // and a Limit of 1 shows no text.
  textTimes->SetText(row->Limit > 1 ? Util::GetLocalize("buy_limit_times", std::max(left, 0), row->Limit) : "");
  const std::vector<RewardShow> shown = ToRewardShow(row->Reward.Pairs());
  rewards->scale = glm::vec2(shown.size() > FULL ? .76f : 1);
  ShowRows(rewardTemp, shown);
  ShowGiftPrice(*btnBuy, gift);
  const bool isFree = row->CostType == EActivityCost::Free && left > 0;
  goFreeRed->SetActive(isFree);
  btnBuy->object->Get<Clips>()->Keep(isFree ? "ask" : "");
  goDiscount->SetActive(row->Discount > 0 && left > 0);
  textDiscount->SetText(fmt::format("{}%", row->Discount));
}

void LimitGiftView::OnClickBuy() { BuyGift(_gift); }
EXPORT_CLASS(LimitGiftView)

void ShowGiftPrice(PriceButton& button, int gift) {
  const Price price = ActivityModule::PriceOf(gift);
  const bool isGiven = price.type == EBuyType::Free || price.type == EBuyType::Share;
  // The status picks text or price: what is used up loses its price, while Invalid keeps it but is
  // grey.
  switch (ActivityModule::Instance().GetGiftStatus(gift)) {
    case ERewardStatus::HasGet: return button.ShowText(Util::GetLocalize(isGiven ? "Claimed" : "sold_out"), false);
    case ERewardStatus::CanGet: return button.Show(price, !ActivityModule::Instance().IsPartTaken(gift));
    case ERewardStatus::Invalid: return button.Show(price, false);
  }
}

void BuyGift(int gift) {
  const Price price = ActivityModule::PriceOf(gift);
  BagModule::Costs costs;
  if (price.type == EBuyType::Prop) costs[price.id] = price.count;
  // CanPay is asked only while the gift can be had; with any other status the call goes straight
  // on. Only a Prop price fills `costs`, so for the other types CanPay gets an empty list.
  if (ActivityModule::Instance().GetGiftStatus(gift) != ERewardStatus::CanGet || CanPay(costs))
    ActivityModule::Instance().BuyActivityGift(gift);
}
