#pragma once
#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

struct GoodsCfg;

// What was bought of one row. Times are seconds of UTC.
struct ShopGoodsData {
  int ID = 0, Count = 0;
  std::int64_t EndTime = 0, RewardTime = 0;  // of a pass: runs until, next daily claim from
  FIELDS(ID, Count, EndTime, RewardTime)
};

// What the player has bought, and what that adds to his other limits, called gains. It also knows whether he has to
// watch ads.
class PurchaseModule final : public DataBase<PurchaseModule> {
 public:
  void Init() override;

  ShopGoodsData GetGoodsData(int id) const { return _dicGoodsData.GetValue(id, {.ID = id}); }
  ShopGoodsData& Record(int id);           // to change it
  void ExtendCard(const GoodsCfg& row);    // a pass
  std::int64_t SecondsLeft(int id) const;  // of a pass; one for good never ends

  int GetGainValue(EShopGainType type) const;
  void AddGain(std::span<const int> types, std::span<const int> values);
  bool InNoAD() const;
  bool InNoADForever() const { return _noADEndTimeStamp.Get() < 0; }
  bool InNoInterstitialADForever() const { return _noInterstitialADEndTimeStamp.Get() < 0; }

 private:
  void AddNoAdDays(int days);

  SerializeDictionary<int, ShopGoodsData> _dicGoodsData{"ShopModule.DicGoodsData"};
  SerializeDictionary<int, int> _dicGain{"ShopModule.DicGain"};
  SerializeDouble _noADEndTimeStamp{"ShopModule._noADEndTimeStamp", 1};  // -1 for good
  SerializeDouble _noInterstitialADEndTimeStamp{"ShopModule._noInterstitialADEndTimeStamp", 1};
};
