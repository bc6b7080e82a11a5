#include <set>

#include "config/Activities.h"
#include "config/Shop.h"
#include "engine/Layout.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/TimeHelper.h"
#include "framework/TimerView.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ActivityModule.h"
#include "player/RedManager.h"
#include "player/ShopModule.h"
#include "player/UnlockManager.h"
#include "ui/parts/IconTab.h"
#include "ui/parts/LimitGiftView.h"

using Gifts = std::vector<const ActivityGiftCfg*>;

// Gifts of one kind, under its name; those of the day go without.
class DailyGiftSortView final : public Component {
 public:
  void Show(const Gifts& gifts, bool isNamed) {
    textLabel->object->SetActive(isNamed);
    textLabel->SetText(Util::GetLocalize(fmt::format("daily_gift_sort_{}", gifts.front()->SortType)));
    cards = ShowRows(giftTemp, gifts, [](LimitGiftView& card, const ActivityGiftCfg* gift) { card.Show(gift->ID); });
  }
  FIELDS_OF(Component, textLabel, giftTemp)

  std::vector<LimitGiftView*> cards;

 private:
  Bound<Text> textLabel;
  Bound<LimitGiftView> giftTemp;
};
EXPORT_CLASS(DailyGiftSortView)

// All gifts of a page for one price, as long as none of them was taken.
class DailyGiftWholeView final : public Component {
 public:
  void Show(const ActivityGiftCfg& row) {
    _gift = row.ID;
    const bool isPartTaken = ActivityModule::Instance().IsPartTaken(_gift);
    textDesc->SetText(Util::GetLocalize(isPartTaken ? "daily_gift_buy_error" : row.Desc));
    int cents = 0;
    for (int id : row.Reward.Numbers())
      if (const Price price = ActivityModule::PriceOf(id); price.type == EBuyType::Iap)
        if (const IapCfg* goods = IapConfig::Get(price.id)) cents += goods->usdCentPrice;
    textPricePre->SetText(fmt::format("${:.2f}", cents * .01));
    ShowGiftPrice(*btnBuy, _gift);
    goDiscount->SetActive(row.Discount > 0);
    textDiscount->SetText(fmt::format("{}%", row.Discount));
  }
  void OnClickBuy() { BuyGift(_gift); }
  FIELDS_OF(Component, textDesc, textPricePre, textDiscount, btnBuy, goDiscount)
  ACTIONS(&DailyGiftWholeView::OnClickBuy)

 private:
  Bound<Text> textDesc, textPricePre, textDiscount;
  Bound<PriceButton> btnBuy;
  Bound<Object> goDiscount;
  int _gift = 0;
};
EXPORT_CLASS(DailyGiftWholeView)

// Gifts of the day, of the week, and supplies, a page each. Arguments, both may be missing: the page to begin with, and
// which group of it should be in view, counted from 1.
class UIDailyGiftPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::ActivityChange>([this] { Refresh(); });
    const std::set<int> pages = Pages();
    _page = pages.count(Arg<int>(0)) ? Arg<int>(0) : pages.empty() ? 1 : *pages.begin();
    Refresh();
    if (HasArg<int>(1))
      GoTo(Arg<int>(1));
    else
      DealCards();
    RedManager::Instance().DailyCheck(ERedType::DAILY_GIFT);
  }
  FIELDS_OF(WindowBase, textTitle, imgBanner, timerView, togTemp, scrollGift, wholeView, sortTemp)

 private:
  static std::set<int> Pages() {
    std::set<int> pages;
    for (int gift : ActivityModule::GetActivityGift(ActivityModule::DAILY_GIFT))
      if (const int page = ActivityGiftConfig::Get(gift)->Page; page > 0) pages.insert(page);
    return pages;
  }

  static bool IsOffered(const ActivityGiftCfg& row) {
    if (row.UnlockID > 0 && !UnlockManager::GetIsUnlockById(row.UnlockID)) return false;
    if (row.RewardType == ActivityModule::BUNDLE) return true;
    return std::ranges::any_of(row.Reward.Pairs(), ShopModule::IsOfUse, &IntPair::first);
  }

  void Refresh() {
    ShowRows(togTemp, Pages(), [this](IconTab& tab, int page) {
      tab.Show(fmt::format("daily_gift/thhl_icon_{}", page), Util::GetLocalize(fmt::format("daily_gift_tab_{}", page)),
               ActivityModule::Instance().HasFreeGift(ActivityModule::DAILY_GIFT, page));
      tab.Offer(shown, page == _page, [this, page] {
        _page = page;
        ShowPage();
        DealCards();
      });
    });
    ShowPage();
  }

  void ShowPage() {
    textTitle->SetText(Util::GetLocalize(fmt::format("daily_title_{}", _page)));
    imgBanner->SetSprite(fmt::format("daily_gift/thhl_bg_{}", _page));
    timerView->Show(SecondsLeft(), ETimerText::DHMS);
    const ActivityGiftCfg* whole = nullptr;
    std::map<int, Gifts> groups;
    for (int gift : ActivityModule::GetActivityGift(ActivityModule::DAILY_GIFT, false, _page)) {
      const ActivityGiftCfg* row = ActivityGiftConfig::Get(gift);
      if (!IsOffered(*row)) continue;
      if (row->RewardType == ActivityModule::BUNDLE)
        whole = row;
      else
        groups[row->SortType].push_back(row);
    }
    wholeView->object->SetActive(whole);
    if (whole) wholeView->Show(*whole);
    _groups = ShowRows(sortTemp, groups, [&](DailyGiftSortView& view, auto& group) {
      std::ranges::stable_sort(group.second, {}, &ActivityGiftCfg::Order);
      view.Show(group.second, _page != 1);
    });
  }

  // Until its gifts can be had again.
  double SecondsLeft() const {
    const ActivityCfg* row = ActivityConfig::Get(ActivityModule::DAILY_GIFT);
    const auto page = static_cast<std::size_t>(_page) - 1;
    if (!row || page >= row->RefreshType.size()) return 0;
    switch (row->RefreshType[page]) {
      case EActivityRefreshType::Daily: return TimeHelper::GetZeroLeftSecond();
      case EActivityRefreshType::Weekly: return TimeHelper::GetWeekZeroLeftSecond();
      default: return 0;
    }
  }

  void DealCards() {
    scrollGift->SetNormalized({0, 1});
    std::vector<Object*> cards;
    for (const DailyGiftSortView* group : _groups)
      for (const LimitGiftView* card : group->cards) cards.push_back(card->object);
    UIExtension::Deal(cards, .06f, 0);
  }
  void GoTo(int group) {
    if (group < 1 || group > static_cast<int>(_groups.size())) return;
    Layout::Rebuild(scrollGift->object);
    scrollGift->ScrollTo(*_groups[static_cast<std::size_t>(group) - 1]->object);
  }

  Bound<Text> textTitle;
  Bound<Image> imgBanner;
  Bound<TimerView> timerView;
  Bound<IconTab> togTemp;
  Bound<ScrollView> scrollGift;
  Bound<DailyGiftWholeView> wholeView;
  Bound<DailyGiftSortView> sortTemp;
  std::vector<DailyGiftSortView*> _groups;
  int _page = 1;
};
EXPORT_CLASS(UIDailyGiftPop)
