#include "ui/parts/GoodsCard.h"

#include "config/Props.h"
#include "config/Shop.h"
#include "engine/Tween.h"
#include "framework/UIExtension.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/BagModule.h"
#include "player/PurchaseModule.h"
#include "ui/Faces.h"
#include "ui/parts/CostItem.h"

class PropPop;

void GoodsCard::Show(const GoodsCfg* row) {
  const ShopModule& shop = ShopModule::Instance();
  const EveryDayShop* offer = shop.EveryDayShopDic().Find(row->ID);
  offer ? ShowBargain(*offer) : ShowPack(*row);
  _goods = row->ID;
  _way = shop.GetWay(row->ID);
  const Price price = shop.GetPrice(row->ID, _way);
  const bool isLeft = shop.IsLeft(row->ID, _way), isFree = price.type == EBuyType::Free;
  if (!shop.CanBuy(row->ID))
    btnBuy->ShowText(Util::GetLocalize("sold_out"), false);
  else if (isFree && !isLeft)
    btnBuy->ShowText(Util::GetLocalize("Claimed"), false);
  else
    btnBuy->Show(price, isLeft);
  goRed->SetActive(isFree && isLeft);
  if (isFree) goDiscount->SetActive(false);
}

// The more there is in it, the finer the card.
void GoodsCard::ShowPack(const GoodsCfg& row) {
  constexpr int FINEST = 5;
  const auto count = [](const std::vector<int>& counts, std::size_t i) { return i < counts.size() ? counts[i] : 0; };
  ShowWhat(row.GoodsType.empty() ? 0 : row.GoodsType.front(), count(row.GoodsNum, 0), row.Name,
           std::min(row.Order + 1, FINEST), FullName(row.Icon));
  icon->SetNativeSize();
  const int exp = count(row.GoodsNum, 1), extra = count(row.ExtraNum, 0);
  goExp->SetActive(exp > 0);
  textExp->SetText(fmt::format("+{}", exp));
  goExtra->SetActive(extra > 0 && PurchaseModule::Instance().GetGoodsData(row.ID).Count < 1);
  textExtra->SetText(fmt::format("{}+{}", Util::GetLocalize("shop_extra"), extra));
  goDiscount->SetActive(false);
}

void GoodsCard::ShowBargain(const EveryDayShop& offer) {
  if (const int before = std::exchange(_bargain, offer.PriceId); before && before != offer.PriceId) DealAnew();
  constexpr int WHOLE = 10;  // tenths
  const PropCfg* prop = PropConfig::Get(offer.PropId);
  ShowWhat(offer.PropId, offer.PropNum, prop ? std::string_view(prop->Name) : "", prop ? int{prop->Quality} : 0,
           prop ? PictureOf(*prop) : "");
  goExp->SetActive(false);
  goExtra->SetActive(false);
  const bool isCheaper = offer.Discount > 0 && offer.Discount < WHOLE;
  goDiscount->SetActive(isCheaper);
  if (isCheaper) textDiscount->SetText(fmt::format("{:.0f}%", 100. * WHOLE / (WHOLE - offer.Discount)));
}

// At midnight, and after an ad. A finger may still mean the one before, so the button rests as it did at first.
void GoodsCard::DealAnew() {
  btnBuy->object->SetActive(false);
  btnBuy->object->SetActive(true);
  UIExtension::Deal({object}, 0);
}

void GoodsCard::ShowWhat(int prop, int count, std::string_view name, int rank, std::string_view picture) {
  _prop = prop;
  ShowFace(*quality, *icon, rank, picture);
  art->SetSprite(fmt::format("quality/art_{}", rank));
  textName->SetText(Util::GetLocalize(name));
  textNum->SetText("x" + Extend::ToShort(count));
  const PropCfg* row = PropConfig::Get(prop);
  goPiece->SetActive(row && (row->RewardType == ERewardType::Tower || row->RewardType == ERewardType::HeroChip));
}

void GoodsCard::OnClickBuy() {
  UIExtension::Swell(object, {.06f, .06f}, .25f, 2);
  BuyGoods(_goods, _way);
}
void GoodsCard::OnClickArt() { UIManager::OpenPop<PropPop>(_prop); }
void GoodsCard::OnClickExp() { UIManager::OpenPop<PropPop>(BagModule::VIP_EXP); }
EXPORT_CLASS(GoodsCard)

Reply<ShopModule::Rewards> BuyGoods(int goods, int way) {
  ShopModule& shop = ShopModule::Instance();
  const Price price = shop.GetPrice(goods, way);
  BagModule::Costs costs;
  if (price.type == EBuyType::Prop && GoodsConfig::Get(goods)->ShopType == EShopType::Resource)
    costs[price.id] = price.count;
  const bool isThere = shop.CanBuy(goods);
  if (!isThere) Util::FloatTips("sold_out");
  if (isThere && CanPay(costs)) return shop.Buy(goods, way);
  const Reply<ShopModule::Rewards> nothing;
  nothing.Set({});
  return nothing;
}
