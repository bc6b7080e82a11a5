/*
 * Shows the passes on sale as cards, and sells them or hands out their daily share. MonthCardShop
 * gives its sample card to ShowCards of the base. PassCard::Show asks ShopModule how things stand
 * with one goods row and keeps the row and _canReceive, on which ShowButton and the tap handlers
 * rely, so it has to run before them. Each gain of the pass becomes a PassGain line.
 */
#include "config/Shop.h"
#include "engine/ShowRows.h"
#include "framework/TimeHelper.h"
#include "framework/TimerView.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/IAPManager.h"
#include "player/PurchaseModule.h"
#include "ui/Faces.h"
#include "ui/menus/ShopPanels.h"
#include "ui/parts/RewardItemView.h"

class UIHelpPop;

// One thing that a pass changes as long as it runs.
class PassGain final : public Component {
 public:
  void Show(EShopGainType type, int value, bool isInWork) {
    icon->SetSprite(SignOf(type));
    // The text key holds the number of the enum value, so renumbering EShopGainType would lead to
    // other texts.
    textDesc->SetText(Util::GetLocalize(fmt::format("shop_card_gain_{}", static_cast<int>(type)), value));
    goInWork->SetActive(isInWork);
  }
  FIELDS_OF(Component, icon, textDesc, goInWork)

 private:
  static std::string_view SignOf(EShopGainType type) {
    switch (type) {
      case EShopGainType::CleanTimes: return "icon/dashing-away";
      case EShopGainType::ChallengeTimes: return "icon/dragon-face";
      case EShopGainType::StaminaMax: return "icon/high-voltage";
      case EShopGainType::OfflineMaxHours: return "icon/fire";
      // A type without a case of its own ends up here as well.
      default: return "icon/popcorn";  // no ads
    }
  }

  Bound<Image> icon;
  Bound<Text> textDesc;
  Bound<Object> goInWork;
};
EXPORT_CLASS(PassGain)

// A pass: what it brings at once and every day, what else it does, and its price or today's share of it.
class PassCard final : public Component {
 public:
  void Show(const GoodsCfg* row) {
    const ShopModule& shop = ShopModule::Instance();
    const PurchaseModule& bought = PurchaseModule::Instance();
    // A Day below 1 stands for a pass without end. A pass counts as running as soon as the shop
    // would not sell it again.
    const bool isForGood = row->Day < 1, isRunning = !shop.CanBuy(row->ID);
    _row = row;
    ShowFace(*quality, *icon, isForGood ? 5 : 3, FullName(row->Icon));
    art->SetSprite(isForGood ? "quality/art_5" : "quality/art_3");
    ribbon->SetSprite(isForGood ? "common/ribbon_orange" : "common/ribbon_blue");
    textTitle->SetText(Util::GetLocalize(row->Name));
    // Whole days only, the rest is cut off: 2 days and 23 hours give 2, and the last hours give 0.
    // The number is used just for a running pass that has an end.
    const int left = static_cast<int>((bought.GetGoodsData(row->ID).EndTime - TimeHelper::Now()) / TimeHelper::DAY);
    textTips->SetText(isForGood   ? Util::GetLocalize("Shop_Month_Day_Forever_Tips")
                      : isRunning ? Util::GetLocalize("Shop_Month_Left_day_Tips", left)
                                  : Util::GetLocalize("Shop_Month_Day_Tips", row->Day));

    // Set before the rewards and the button, which both read it. Before buying, neither row of
    // rewards is marked as taken; with today's share waiting, only the first is; once that is
    // claimed, both are.
    _canReceive = isRunning && shop.CanReceive(row->ID);
    ShowRewards(buyRewardTemp, row->GoodsType, row->GoodsNum, isRunning);
    ShowRewards(dailyRewardTemp, row->ExtraType, row->ExtraNum, isRunning && !_canReceive);
    std::vector<std::pair<EShopGainType, int>> gains;
    // Types and values are paired by their place, and the shorter list sets the end: three types
    // with two values give two lines.
    for (std::size_t i = 0; i < std::min(row->GainType.size(), row->GainValue.size()); ++i)
      gains.emplace_back(row->GainType[i], row->GainValue[i]);
    ShowRows(gainTemp, gains, [&](PassGain& line, const std::pair<EShopGainType, int>& gain) {
      // Freedom from ads can also hold while this pass is not running, so it is asked for
      // separately.
      line.Show(gain.first, gain.second,
                isRunning || (gain.first == EShopGainType::NoAdForever && bought.InNoADForever()));
    });
    ShowButton(isRunning);
  }

  void OnClickBuy() {
    // Claiming goes first and relies on what the last Show found, while CanBuy is asked afresh. A
    // running pass with nothing to claim passes both lines, and the tap does nothing.
    if (_canReceive) return ShopModule::Instance().ReceiveGoods(_row->ID);
    if (ShopModule::Instance().CanBuy(_row->ID)) BuyGoods(_row->ID, ShopModule::Instance().GetWay(_row->ID));
  }
  void OnClickHelp() {
    UIManager::OpenPop<UIHelpPop>(Util::GetLocalize("month_card_title"),
                                  Util::GetLocalize(fmt::format("month_card_desc_{}", _row->Order)));
  }

  FIELDS_OF(Component, quality, art, icon, ribbon, textTitle, textTips, buyRewardTemp, dailyRewardTemp, gainTemp,
            btnBuy, leftTimeView, goPrePrice, textPricePre, goFreeRed, goLight, goDiscount, textDiscount)
  ACTIONS(&PassCard::OnClickBuy, &PassCard::OnClickHelp)

 private:
  static void ShowRewards(const Bound<RewardItemView>& sample, const std::vector<int>& ids,
                          const std::vector<int>& counts, bool isTaken) {
    // ShowRows returns the views it filled, so the mark is set on each of them, also when a view
    // is used again.
    for (RewardItemView* view : ShowRows(sample, ToRewardShow(ids, counts))) view->SetTaken(isTaken);
  }

  // For sale, with something for today, or until when there is nothing.
  void ShowButton(bool isRunning) {
    const ShopModule& shop = ShopModule::Instance();
    const int way = shop.GetWay(_row->ID);
    // One of three states holds. Not running: the button has a price. Running with a share to
    // claim: it says so, with red dot and light. Running and claimed: the button has no text, and
    // the timer counts down to the next day.
    const bool isWaiting = isRunning && !_canReceive;
    if (!isRunning)
      btnBuy->Show(shop.GetPrice(_row->ID, way));
    else
      btnBuy->ShowText(isWaiting ? "" : Util::GetLocalize("btn_claim"), !isWaiting);
    leftTimeView->Show(isWaiting ? TimeHelper::GetZeroLeftSecond() : 0);
    // The second price is there for comparison, and only when GetWay picks a way other than the
    // first, 0. Its text is set in any case, as is the discount's, because hidden objects do no
    // harm.
    goPrePrice->SetActive(!isRunning && way > 0);
    textPricePre->SetText(IAPManager::GetPrice(shop.GetPrice(_row->ID).id));
    goFreeRed->SetActive(_canReceive);
    goLight->SetActive(_canReceive);
    goDiscount->SetActive(!isRunning && _row->Discount > 0);
    textDiscount->SetText(fmt::format("{}%", _row->Discount));
  }

  Bound<Image> quality, art, icon, ribbon;
  Bound<Text> textTitle, textTips, textPricePre, textDiscount;
  Bound<RewardItemView> buyRewardTemp, dailyRewardTemp;
  Bound<PassGain> gainTemp;
  Bound<PriceButton> btnBuy;
  Bound<TimerView> leftTimeView;
  Bound<Object> goPrePrice, goFreeRed, goLight, goDiscount;
  // Points at the row that was given to Show and does not own it. Null until then, and the tap
  // handlers do not check.
  const GoodsCfg* _row = nullptr;
  bool _canReceive = false;
};
EXPORT_CLASS(PassCard)

class MonthCardShop final : public ShopPanelBase {
 public:
  void Refresh() override { ShowCards(card); }
  FIELDS_OF(ShopPanelBase, card)

 private:
  Bound<PassCard> card;
};
EXPORT_CLASS(MonthCardShop)
