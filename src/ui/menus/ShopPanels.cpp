#include "ui/menus/ShopPanels.h"

#include "framework/TimeHelper.h"
#include "framework/TimerView.h"
#include "player/TimesModule.h"
#include "ui/Texts.h"

void GoodsShop::Refresh() { ShowCards(card); }
EXPORT_CLASS(GoodsShop)

// The bargains: other ones at midnight, or for an ad.
class DiscountShop final : public GoodsShop {
 public:
  void Refresh() override {
    GoodsShop::Refresh();
    countTime->Show(TimeHelper::GetZeroLeftSecond());
    btnRefresh->grey = TimesModule::GetTimesByAd(EAd::Bargains) > 0 ? 0 : 1;
    txtRemainTimes->SetText(TimesLeft(EAd::Bargains));
  }
  void OnClickRefresh() { ShopModule::RefreshByAd(); }

  FIELDS_OF(GoodsShop, countTime, btnRefresh, txtRemainTimes)
  ACTIONS(&DiscountShop::OnClickRefresh)

 private:
  Bound<TimerView> countTime;
  Bound<Object> btnRefresh;
  Bound<Text> txtRemainTimes;
};
EXPORT_CLASS(DiscountShop)
