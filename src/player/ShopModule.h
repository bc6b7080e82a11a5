#pragma once
#include "config/Enums.h"
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"
#include "player/Price.h"
#include "player/RewardShow.h"

struct GoodsCfg;
struct PropPriceCfg;

// What was bought of one row. Times are seconds of UTC.
struct ShopGoodsData {
  int ID = 0, Count = 0;
  std::int64_t EndTime = 0, RewardTime = 0;  // of a pass: runs until, next daily claim from
  FIELDS(ID, Count, EndTime, RewardTime)
};

// A bargain of the day.
struct EveryDayShop {
  int PriceId = 0, PropId = 0, PropNum = 0;
  int Discount = 0;  // tenths of the price
  int Price = 0;     // what is left of it
  int Limit = 1;     // how often it can be bought today
  FIELDS(PriceId, PropId, PropNum, Discount, Price, Limit)
};

// The shop: what is sold, what was bought, and what that adds to other limits of the player, called gains. It also
// knows whether he has to watch ads.
class ShopModule final : public DataBase<ShopModule> {
 public:
  using Rewards = std::vector<RewardShow>;

  void Init() override;

  static std::vector<const GoodsCfg*> GetGoodsList(EShopType type);
  ShopGoodsData GetGoodsData(int id) const;

  // ---- buying. A row may offer several ways to pay, the indices of its BuyType.
  Price GetPrice(int goodsId, int way = 0) const;  // of a bargain what was drawn; nothing to pay with without a row
  int GetWay(int goodsId) const;                   // the first that the player could use now, or else the last
  // Pays in one of these ways and gives what was bought, even if whoever
  // asked is gone when the ad or the store answers. The answer is what the player got, nothing if he did not buy. All
  // of it is shown but what comes out of boxes.
  Reply<Rewards> Buy(int goodsId, int way = 0);
  bool CanBuy(int goodsId) const;           // apart from the price: a pass only on its last day, a bargain only once
  bool IsLeft(int goodsId, int way) const;  // and today's free ones and ads are not used up
  // Gives what was paid for.
  Rewards BuyGoods(int goodsId, int way = 0);
  bool CanReceive(int goodsId) const;  // what a running pass brings each day
  void ReceiveGoods(int goodsId);

  // ---- gains
  int GetGainValue(EShopGainType type) const;
  void AddGain(std::span<const int> types, std::span<const int> values);
  bool InNoAD() const;
  bool InNoADForever() const { return _noADEndTimeStamp.Get() < 0; }
  bool InNoInterstitialADForever() const { return _noInterstitialADEndTimeStamp.Get() < 0; }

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
  ShopGoodsData& Record(int id);
  bool TakeGoods(const GoodsCfg& row, Rewards& rewards);
  void ExtendCard(const GoodsCfg& row);
  void AddNoAdDays(int days);

  void GenerateSellDic();
  bool TakeBargain(const GoodsCfg& row, Rewards& rewards);

  int NextBoxId() const;
  bool OpenBoxes(const GoodsCfg& row, std::size_t way, Rewards& rewards);
  void AddBoxExp(int exp);
  std::pair<int, int> CalcWeightAdjustment() const;

  SerializeDictionary<int, EveryDayShop> _everyDayShopDic{"ShopModule.EveryDayShopDic"};
  SerializeDictionary<int, ShopGoodsData> _dicGoodsData{"ShopModule.DicGoodsData"};
  SerializeDictionary<int, int> _dicGain{"ShopModule.DicGain"};
  SerializeInt _curLevel{"ShopModule.CurLevel", 1};
  SerializeInt _curExp{"ShopModule.CurExp", 0};
  SerializeInt _gachaCount{"ShopModule.GachaCount", 0};                  // purchases since a hero's chips came
  SerializeDouble _noADEndTimeStamp{"ShopModule._noADEndTimeStamp", 1};  // -1 for good
  SerializeDouble _noInterstitialADEndTimeStamp{"ShopModule._noInterstitialADEndTimeStamp", 1};
};
