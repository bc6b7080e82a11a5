#pragma once
#include "engine/Text.h"
#include "player/ShopModule.h"
#include "ui/parts/PriceButton.h"

// Something that the shop sells, a GoodsCfg: Coins, Gems, Tickets, or a bargain of the day.
class GoodsCard final : public Component {
 public:
  void Show(const GoodsCfg* row);
  void OnClickBuy();
  void OnClickArt();
  void OnClickExp();

  FIELDS_OF(Component, quality, art, icon, textName, textNum, goPiece, goExp, textExp, goExtra, textExtra, goDiscount,
            textDiscount, btnBuy, goRed)
  ACTIONS(&GoodsCard::OnClickBuy, &GoodsCard::OnClickArt, &GoodsCard::OnClickExp)

 private:
  void ShowPack(const GoodsCfg& row);
  void ShowBargain(const EveryDayShop& offer);
  void DealAnew();
  void ShowWhat(int prop, int count, std::string_view name, int rank, std::string_view picture);

  Bound<Image> quality, art, icon;
  Bound<Text> textName, textNum, textExp, textExtra, textDiscount;
  Bound<Object> goPiece, goExp, goExtra, goDiscount, goRed;
  Bound<PriceButton> btnBuy;
  int _goods = 0, _way = 0, _prop = 0;
  int _bargain = 0;  // its PropPriceCfg
};

// Buys what the shop sells. Who cannot is told why; who lacks Gems for Coins is led to them.
Reply<ShopModule::Rewards> BuyGoods(int goods, int way);
