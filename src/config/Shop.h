#pragma once
#include "config/Config.h"

// Shop, ads, VIP, counters and boosts.

struct ShopTabCfg {
  int ID = 0;
  std::vector<EShopType> ShopType;
  std::string TabName;
  TextKey TabTitle;
  FIELDS(ID, ShopType, TabName, TabTitle)
};
using ShopTabConfig = ConfigTable<ShopTabCfg>;

// One to four ways to buy: BuyType, BuyID, BuyNum, BuyTimes and AddExp have an entry for each.
struct GoodsCfg {
  int ID = 0;
  EShopType ShopType{};
  Ids<struct PropCfg> GoodsType;
  std::vector<int> GoodsNum;
  Ids<struct PropCfg> ExtraType;
  std::vector<int> ExtraNum;
  TextKey Name;
  Named<"Picture", "shop/"> Icon;
  int Order = 0;
  std::vector<EBuyType> BuyType;
  std::vector<int> BuyID;  // the counter, ad, prop or paid goods, by BuyType
  std::vector<int> BuyNum, BuyTimes, AddExp;
  int Day = 0;  // how long a month card runs, -1 for good
  std::vector<EShopGainType> GainType;
  std::vector<int> GainValue;
  int Discount = 0;  // percent shown on the card
  FIELDS(ID, ShopType, GoodsType, GoodsNum, ExtraType, ExtraNum, Name, Icon, Order, BuyType, BuyID, BuyNum, BuyTimes,
         AddExp, Day, GainType, GainValue, Discount)
};
using GoodsConfig = ConfigTable<GoodsCfg>;

struct IapCfg {
  int id = 0, type = 0;
  double RMBPrice = 0;
  int RMBCentPrice = 0;
  double usdPrice = 0;
  int usdCentPrice = 0;
  std::string goodsname, iosPackageId, androidPackageId;
  FIELDS(id, type, RMBPrice, RMBCentPrice, usdPrice, usdCentPrice, goodsname, iosPackageId, androidPackageId)
};
using IapConfig = ConfigTable<IapCfg, &IapCfg::id>;

struct VIPCfg {
  int Level = 0;
  int Exp = 0;  // from the level before
  ListText<" ;|", struct PropCfg> Rewards;
  int RewardsAd = 0;  // the ad that must be watched for them, or 0
  ListText<" ;|", struct PropCfg> DailyRewards;
  Ids<struct VipPrivilegeCfg> Privilege;
  FIELDS(Level, Exp, Rewards, RewardsAd, DailyRewards, Privilege)
};
using VIPConfig = ConfigTable<VIPCfg, &VIPCfg::Level>;

struct VipPrivilegeCfg {
  int ID = 0;
  TextKey Desc;
  int Type = 0;      // 1 raises an attribute of TargetType, 2 the rewards of a prop
  int EffectID = 0;  // that attribute or prop
  std::vector<ETalentTarget> TargetType;
  int Value = 0, Divide = 1;
  FIELDS(ID, Desc, Type, EffectID, TargetType, Value, Divide)
};
using VipPrivilegeConfig = ConfigTable<VipPrivilegeCfg>;

struct RewardedVideoCfg {
  int id = 0, type = 0;
  int isOpen = 1;
  std::string node = "video";  // the place under which the strategy of the services knows it
  Id<struct TimesCfg> limit;
  int time = 0;
  int rewardType = 0, number = 0;
  Id<struct BuffCfg> BattleExtraBuff;  // given in the running battle
  std::string name;
  FIELDS(id, type, isOpen, node, limit, time, rewardType, number, BattleExtraBuff, name)
};
using RewardedVideoConfig = ConfigTable<RewardedVideoCfg, &RewardedVideoCfg::id>;

struct InterstitialTriggerCfg {
  int Id = 0, Condition = 0, TriggerType = 0, AdId = 0;
  FIELDS(Id, Condition, TriggerType, AdId)
};
using InterstitialTriggerConfig = ConfigTable<InterstitialTriggerCfg, &InterstitialTriggerCfg::Id>;

// What may be done a limited number of times.
struct TimesCfg {
  int ID = 0;
  int Times = 0;
  int Type = 0;  // fills up: 1 each day, 2 each week, 4 each battle, 5 each wave, 6 each start, else never
  EShopGainType GainType{};
  FIELDS(ID, Times, Type, GainType)
};
using TimesConfig = ConfigTable<TimesCfg>;

struct LimitGainCfg {
  int ID = 0, Type = 0, Level = 0;
  Id<struct BuffCfg> Buff;
  int Duration = 0;  // seconds
  int UpExp = 0;     // uses until the next level
  Id<struct RewardedVideoCfg> AdID;
  FIELDS(ID, Type, Level, Buff, Duration, UpExp, AdID)
};
using LimitGainConfig = ConfigTable<LimitGainCfg>;

// What an hour away from the game brings, by the player's level.
struct OfflineRewardCfg {
  int ID = 0, CoinNum = 0;
  Id<struct RewardBoxCfg> RewardBoxId;
  int RewardNum = 0;
  FIELDS(ID, CoinNum, RewardBoxId, RewardNum)
};
using OfflineRewardConfig = ConfigTable<OfflineRewardCfg>;
