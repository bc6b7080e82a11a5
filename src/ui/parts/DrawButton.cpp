#include "ui/parts/DrawButton.h"

#include "config/Props.h"
#include "config/Shop.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/BagModule.h"
#include "player/PurchaseModule.h"
#include "player/RewardManager.h"
#include "ui/Faces.h"
#include "ui/Texts.h"
#include "ui/parts/GoodsCard.h"

class UIBoxResultPop;

static int Chests(const GoodsCfg* row, int way) {
  const auto i = static_cast<std::size_t>(way);
  return row && i < row->BuyTimes.size() ? row->BuyTimes[i] : 0;
}

void DrawButton::Show(const GoodsCfg& row, int way, bool isNext) {
  _goods = row.ID;
  _way = way;
  const ShopModule& shop = ShopModule::Instance();
  const Price price = shop.GetPrice(row.ID, way);
  label->SetText(Util::GetLocalize("shop_buy_times", Chests(&row, way)));
  object->Get<Image>()->SetSprite(price.type == EBuyType::Ad ? "common/button_yellow"
                                  : isNext                   ? "common/button_orange"
                                                             : "common/button_green");
  object->grey = shop.IsLeft(row.ID, way) ? 0 : 1;

  const PropCfg* prop = price.type == EBuyType::Prop ? PropConfig::Get(price.id) : nullptr;
  const bool isAd = price.type == EBuyType::Ad && !PurchaseModule::Instance().InNoAD();
  icon->object->SetActive(prop || isAd);
  if (prop || isAd) icon->SetSprite(prop ? PictureOf(*prop) : "common/ad");
  const std::string count = Extend::ToShort(price.count);
  num->SetText(price.type == EBuyType::Ad                              ? TimesLeft(static_cast<EAd>(price.id))
               : !prop                                                 ? Util::GetLocalize("Shop_BtnText_Free")
               : BagModule::Instance().IsEnough(price.id, price.count) ? count
                                                                       : Enough(false, count));
}

void DrawButton::OnClick() { Start(active, Open()); }

Task<> DrawButton::Open() const {
  const int goods = _goods;
  const bool isOne = Chests(GoodsConfig::Get(_goods), _way) < 2;
  const ShopModule::Rewards rewards = co_await BuyGoods(_goods, _way);
  if (rewards.empty()) co_return;
  isOne ? RewardManager::ShowReward(rewards) : UIManager::OpenPop<UIBoxResultPop>(goods, rewards);
}
EXPORT_CLASS(DrawButton)
