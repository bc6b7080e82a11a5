#pragma once
#include "config/Config.h"

// Everything a player can own, where it comes from and what it costs.

struct PropCfg {
  int ID = 0;
  std::string Icon, Atlas;
  TextKey Name, Desc;
  std::vector<TextKey> GetAccess;
  int ItemID = 0;  // the box, hero or tower kind it stands for
  Id<struct QualityCfg> Quality;
  ERewardType RewardType{};
  int ShowBoxType = 0;
  Id<struct PropCfg> ExchangeID;  // given instead of a hero whom the player has
  int ExchangeNum = 0;
  FIELDS(ID, Icon, Atlas, Name, Desc, GetAccess, ItemID, Quality, RewardType, ShowBoxType, ExchangeID, ExchangeNum)
};
using PropConfig = ConfigTable<PropCfg>;

struct PropPriceCfg {
  int key = 0;
  Id<struct PropCfg> ItemID;
  int GoodsNum = 0;
  Id<struct PropCfg> BuyType;  // the currency
  int Price = 0;
  std::vector<int> Discount, DiscountWeight;  // 200: a fifth off
  FIELDS(key, ItemID, GoodsNum, BuyType, Price, Discount, DiscountWeight)
};
using PropPriceConfig = ConfigTable<PropPriceCfg, &PropPriceCfg::key>;

struct RewardBoxCfg {
  int id = 0;
  int Type = 0;  // 1: a level of the shop's box
  int Level = 0, UpCost = 0;
  Ids<struct PropCfg> Ids;
  std::vector<int> probability, rewardnum;
  ::Ids<struct PropCfg> ExtraType;  // always given on top
  std::vector<int> ExtraNum;
  FIELDS(id, Type, Level, UpCost, Ids, probability, rewardnum, ExtraType, ExtraNum)
};
using RewardBoxConfig = ConfigTable<RewardBoxCfg, &RewardBoxCfg::id>;

// Where a player who lacks something is sent.
struct GetWayCfg {
  int ID = 0;
  Ids<struct PropCfg> PropID;
  std::string Atlas, Icon;
  TextKey Desc;
  std::vector<int> CloseLayer;  // -1: every window
  TemplateName Window;          // opened unless there is an event
  Named<"Event"> EventType;
  std::vector<int> Args;
  FIELDS(ID, PropID, Atlas, Icon, Desc, CloseLayer, Window, EventType, Args)
};
using GetWayConfig = ConfigTable<GetWayCfg>;

struct ExchangeCfg {
  int ID = 0;
  Id<struct PropCfg> FromType;
  int FromValue = 0;
  Id<struct PropCfg> ToType;
  int ToValue = 0;
  FIELDS(ID, FromType, FromValue, ToType, ToValue)
};
using ExchangeConfig = ConfigTable<ExchangeCfg>;

struct QualityCfg {
  int Quality = 0;
  Named<"Picture", "quality/"> FrameQuality, RhombusQuality, SquareQuality;
  std::string RectangleQuery, RhombusQuery;
  std::string QualityColor;  // inside of a colour tag
  TextKey QualityDesc;
  FIELDS(Quality, FrameQuality, RhombusQuality, SquareQuality, RectangleQuery, RhombusQuery, QualityColor, QualityDesc)
};
using QualityConfig = ConfigTable<QualityCfg, &QualityCfg::Quality>;
