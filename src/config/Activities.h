#pragma once
#include "config/Config.h"

// Activities with their gifts, sign-in, passes and ranking rewards.

struct ActivityCfg {
  int ID = 0;
  ListText<"|; "> OpenType, OpenValue;  // open if all conditions of one group are met: 1 level above the value
  bool ShowInCollect = false;
  TextKey Name;
  std::string Desc;
  IconName Icon;
  std::string Effect;
  bool IfEnterShowName = false;
  TemplateName Window;
  int RedType = 0;
  std::vector<EActivityRefreshType> RefreshType;
  FIELDS(ID, OpenType, OpenValue, ShowInCollect, Name, Desc, Icon, Effect, IfEnterShowName, Window, RedType,
         RefreshType)
};
using ActivityConfig = ConfigTable<ActivityCfg>;

struct ActivityGiftCfg {
  int ID = 0;
  TextKey Name, Desc;
  Id<struct ActivityCfg> Type;
  int Page = 0, SortType = 0;
  std::vector<int> UnlockType, UnlockValue;  // 1 days logged in, 2 another gift bought, 3 progress of the activity
  EActivityCost CostType{};
  ListText<" |;"> CostValue;  // props and counts, or the ad or paid goods
  ListText<" |;"> Reward;     // props and counts; with RewardType 2 gifts, joined by `:`
  int RewardType = 1;
  std::vector<int> GainType, GainValue;
  int Discount = 0;
  int Limit = 1;
  int UnlockID = 0;
  int Order = 0;
  Id<struct GoodsCfg> GoodsID;
  EActivityGiftTriggerType TriggerType{};
  std::vector<int> TriggerValue;  // levels after which it pops up
  bool IsPop = false;
  FIELDS(ID, Name, Desc, Type, Page, SortType, UnlockType, UnlockValue, CostType, CostValue, Reward, RewardType,
         GainType, GainValue, Discount, Limit, UnlockID, Order, GoodsID, TriggerType, TriggerValue, IsPop)
};
using ActivityGiftConfig = ConfigTable<ActivityGiftCfg>;

struct SevenDaySignCfg {
  int ID = 0;
  TextKey Name;
  Ids<struct PropCfg> PropType;
  std::vector<int> PropNum;
  FIELDS(ID, Name, PropType, PropNum)
};
using SevenDaySignConfig = ConfigTable<SevenDaySignCfg>;

struct PassportCfg {
  int ID = 0;
  TextKey Name, Desc;
  Named<"Picture", "passport/"> Icon, Banner;
  int ConditionType = 0;  // its rows count 1 the level, 2 the chips used
  ListText<" |;", struct PropCfg> Reward;
  int Discount = 0;
  Id<struct IapCfg> IAP;
  int Duration = 0;     // seconds
  int RefreshType = 0;  // starts anew 1 each day, 2 each week
  FIELDS(ID, Name, Desc, Icon, Banner, ConditionType, Reward, Discount, IAP, Duration, RefreshType)
};
using PassportConfig = ConfigTable<PassportCfg>;

struct PassportItemCfg {
  int ID = 0;
  Id<struct PassportCfg> Type;
  int Condition = 0;
  ListText<" |;", struct PropCfg> RewardFree, RewardSenior;
  std::vector<int> GainType, GainValue;
  int Order = 0;
  FIELDS(ID, Type, Condition, RewardFree, RewardSenior, GainType, GainValue, Order)
};
using PassportItemConfig = ConfigTable<PassportItemCfg>;

struct RankingRewardCfg {
  int ID = 0;
  ELevelMode Mode{};
  int Min = 0, Max = 0;  // ranks
  Ids<struct PropCfg> RewardId;
  std::vector<int> RewardNum;
  FIELDS(ID, Mode, Min, Max, RewardId, RewardNum)
};
using RankingRewardConfig = ConfigTable<RankingRewardCfg>;
