#pragma once
#include "config/Enums.h"
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"
#include "player/Price.h"
#include "player/RewardShow.h"

struct GoodsCfg;
struct PropPriceCfg;
struct RewardBoxCfg;

// A bargain of the day.
struct EveryDayShop {
  int PriceId = 0, PropId = 0, PropNum = 0;
  int Discount = 0;  // tenths of the price
  int Price = 0;     // what is left of it
  int Limit = 1;     // how often it can be bought today
  FIELDS(PriceId, PropId, PropNum, Discount, Price, Limit)
};

// The shop: what is sold, and what for. What was bought is noted in PurchaseModule.
class ShopModule final : public DataBase<ShopModule> {
 public:
  using Rewards = std::vector<RewardShow>;

  void Init() override;

  static std::vector<const GoodsCfg*> GetGoodsList(EShopType type);  // those that are offered
  static bool IsOffered(const GoodsCfg& row);                        // as long as something in it is of use
  // What helps to grow is not for who is at his highest level, and a Ticket not for who never sees an ad.
  static bool IsOfUse(int propId);

  // ---- buying. A row may offer several ways to pay, the indices of its BuyType.
  Price GetPrice(int goodsId, int way = 0) const;  // of a bargain what was drawn; nothing to pay with without a row
  int GetWay(int goodsId) const;                   // the first that the player could use now, or else the last
  // Pays in one of these ways and gives what was bought, even if whoever asked is gone when the ad or the store
  // answers. The answer is what the player got, nothing if he did not buy. All of it is shown but what comes out of
  // boxes.
  Reply<Rewards> Buy(int goodsId, int way = 0);
  bool CanBuy(int goodsId) const;           // apart from the price: a pass only on its last day, a bargain only once
  bool IsLeft(int goodsId, int way) const;  // and today's free ones and ads are not used up
  // Gives what was paid for.
  Rewards BuyGoods(int goodsId, int way = 0);
  bool CanReceive(int goodsId) const;  // what a running pass brings each day
  void ReceiveGoods(int goodsId);

  // ---- bargains, other ones each day
  const OrderedMap<int, EveryDayShop>& EveryDayShopDic() const { return _everyDayShopDic.Get(); }
  void RefreshDiscountShop();
  static void RefreshByAd();

  // ---- the toy chest: a better one at each level, and each purchase leads there
  int CurLevel() const { return _curLevel.Get(); }
  int CurExp() const { return _curExp.Get(); }
  static int GetNormalBoxId(int level);
  static int GetRandomShopMaxLevel();
  // How often this player draws each quality, together 1. Nothing if there is no such level.
  static OrderedMap<int, double> GetChances(int level);

  void UpdateRed();

 private:
  bool TakeGoods(const GoodsCfg& row, Rewards& rewards);

  void GenerateSellDic();
  bool TakeBargain(const GoodsCfg& row, Rewards& rewards);

  int NextBoxId() const;
  bool OpenBoxes(const GoodsCfg& row, std::size_t way, Rewards& rewards);
  void AddBoxExp(int exp);
  static std::pair<int, int> CalcWeightAdjustment(const RewardBoxCfg& box);

  SerializeDictionary<int, EveryDayShop> _everyDayShopDic{"ShopModule.EveryDayShopDic"};
  SerializeInt _curLevel{"ShopModule.CurLevel", 1};
  SerializeInt _curExp{"ShopModule.CurExp", 0};
  SerializeInt _gachaCount{"ShopModule.GachaCount", 0};  // purchases since a hero's chips came
};
