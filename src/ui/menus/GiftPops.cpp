#include "config/Activities.h"
#include "config/Shop.h"
#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/TimeHelper.h"
#include "framework/TimerView.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ActivityModule.h"
#include "player/PurchaseModule.h"
#include "player/RedManager.h"
#include "player/ShopModule.h"
#include "ui/parts/BoxRewardView.h"
#include "ui/parts/GoodsCard.h"
#include "ui/parts/LimitGiftView.h"

// Offers in windows of their own.

// One that came with the last battle and goes at midnight. Argument: the gift.
class UILimitGiftPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const ActivityGiftCfg* row = ActivityGiftConfig::Get(Arg<int>(0));
    const std::int64_t end = ActivityModule::Instance().GetActivityGiftData(Arg<int>(0)).EndTime;
    if (row && end <= TimeHelper::Now()) return OnClickClose();  // it waited for its turn beyond midnight
    textName->SetText(Util::GetLocalize(row ? row->Name : "activity_name_6"));
    Start(shown, Reveal(row ? ToRewardShow(row->Reward.Pairs()) : std::vector<RewardShow>()));
    ShowGiftPrice(*btnBuy, Arg<int>(0));
    timerView->Show(static_cast<double>(end - TimeHelper::Now()), ETimerText::HMS,
                    {.format = Util::GetLocalize("limit_gift_time"), .done = [this] { OnClickClose(); }});
  }
  void OnClickBuy() {
    BuyGift(Arg<int>(0));
    OnClickClose();
  }
  FIELDS_OF(WindowBase, textName, chest, rewardTemp, btnBuy, timerView)
  ACTIONS(&UILimitGiftPop::OnClickBuy)

 private:
  // One after the other they rise out of the chest.
  Task<> Reveal(std::vector<RewardShow> rewards) {
    const std::vector<BoxRewardView*> views = ShowRows(rewardTemp, rewards);
    for (const BoxRewardView* view : views) view->Hide();
    co_await Until([this] { return !IsTweening(); });
    for (const BoxRewardView* view : views) {
      view->FlyFrom(*chest);
      co_await UnscaledSeconds(.12);
    }
  }

  Bound<Text> textName;
  Bound<Object> chest;
  Bound<BoxRewardView> rewardTemp;
  Bound<PriceButton> btnBuy;
  Bound<TimerView> timerView;
};
EXPORT_CLASS(UILimitGiftPop)

// All of those that still run. What was bought meanwhile stays until the list is opened again.
class UILimitGiftListPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::ActivityChange>([this] { Refresh(); });
    timerView->Show(TimeHelper::GetZeroLeftSecond(), ETimerText::HMS,
                    {.format = Util::GetLocalize("limit_gift_time"), .done = [this] { OnClickClose(); }});
    _gifts = ActivityModule::Instance().RunningOffers();
    std::ranges::stable_sort(_gifts, {}, [](int gift) { return ActivityGiftConfig::Get(gift)->Order; });
    Refresh();
  }
  FIELDS_OF(WindowBase, timerView, giftTemp)

 private:
  void Refresh() { ShowRows(giftTemp, _gifts); }

  Bound<TimerView> timerView;
  Bound<LimitGiftView> giftTemp;
  std::vector<int> _gifts;
};
EXPORT_CLASS(UILimitGiftListPop)

// No ads any more.
class UIAdFreeGiftPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    RedManager::Instance().SetRed(ERedType::AD_FREE_GIFT, false);
    const std::vector<int> gifts = ActivityModule::GetActivityGift(ActivityModule::AD_FREE_GIFT, true);
    if (gifts.empty()) return;
    _gift = gifts.front();
    ShowRows(rewardTemp, ToRewardShow(ActivityGiftConfig::Get(_gift)->Reward.Pairs()));
    ShowGiftPrice(*btnBuy, _gift);
  }
  void OnClickBuy() {
    BuyGift(_gift);
    OnClickClose();
  }
  FIELDS_OF(WindowBase, rewardTemp, btnBuy)
  ACTIONS(&UIAdFreeGiftPop::OnClickBuy)

 private:
  Bound<RewardItemView> rewardTemp;
  Bound<PriceButton> btnBuy;
  int _gift = 0;
};
EXPORT_CLASS(UIAdFreeGiftPop)

// Goods of the shop that look in below another window, which opens and closes it. Argument: how high they come.
class UIDownGiftPop final : public WindowBase {
 public:
  void OnOpen() override {
    constexpr float HIDDEN = -1200, HEIGHT = -450;
    WindowBase::OnOpen();
    ShowGoods();
    Tween::Stop(rectRoot);
    Tween::MoveY(rectRoot, HasArg<float>(0) ? Arg<float>(0) : HEIGHT)
        .From(HIDDEN)
        .For(.3f)
        .Ease(EEase::OutCubic)
        .Unscaled();
  }
  void OnClickBuy() { Start(shown, Buy()); }
  FIELDS_OF(WindowBase, rectRoot, rewardTemp, textTitle, btnBuy, goDiscount, textDiscount)
  ACTIONS(&UIDownGiftPop::OnClickBuy)

 private:
  void ShowGoods() {
    const std::vector<int> gifts = ActivityModule::GetActivityGift(ActivityModule::DOWN_GIFT);
    const ActivityGiftCfg* gift = gifts.empty() ? nullptr : ActivityGiftConfig::Get(gifts.front());
    const GoodsCfg* goods = gift ? GoodsConfig::Get(gift->GoodsID) : nullptr;
    _goods = goods ? goods->ID : 0;
    if (!goods) return;
    // The first time there is more in it than the shop says, and that is all the discount there is.
    std::vector<RewardShow> rewards = ToRewardShow(goods->GoodsType, goods->GoodsNum);
    const bool isFirst = PurchaseModule::Instance().GetGoodsData(_goods).Count < 1;
    if (isFirst)
      for (const RewardShow& extra : ToRewardShow(goods->ExtraType, goods->ExtraNum)) rewards.push_back(extra);
    ShowRows(rewardTemp, MergeRewardShow(rewards));
    textTitle->SetText(Util::GetLocalize(gift->Name));
    btnBuy->Show(ShopModule::Instance().GetPrice(_goods));
    goDiscount->SetActive(isFirst && gift->Discount > 0);
    textDiscount->SetText(fmt::format("{}%", gift->Discount));
  }
  Task<> Buy() {
    if (_goods && !(co_await BuyGoods(_goods, 0)).empty())
      GlobalEvent::DispatchEvent<EGameEvent::ActivityChange>(ActivityModule::DOWN_GIFT);
  }

  Bound<Object> rectRoot, goDiscount;
  Bound<RewardItemView> rewardTemp;
  Bound<Text> textTitle, textDiscount;
  Bound<PriceButton> btnBuy;
  int _goods = 0;
};
EXPORT_CLASS(UIDownGiftPop)
