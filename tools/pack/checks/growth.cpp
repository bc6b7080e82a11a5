#include <set>

#include "config/Activities.h"
#include "config/Heroes.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Shop.h"
#include "config/Towers.h"
#include "framework/EventByName.h"
#include "pack/checks/checks.h"

namespace {
// A picture named by a row together with its atlas.
template <class T>
void ReferPicture(const TableRows& rows, const T& row, std::string_view field, std::string atlas,
                  std::string_view name) {
  for (char& c : atlas) c = static_cast<char>(std::tolower(c));
  if (!name.empty()) rows.Refer(row, field, "Picture", fmt::format("{}/{}", atlas, name));
}

template <class T>
void ReferId(const TableRows& rows, const T& row, std::string_view field, std::string_view kind, int id) {
  if (!kind.empty()) rows.Refer(row, field, kind, fmt::to_string(id));
}

// ---- props
std::string_view KindOf(ERewardType type) {
  switch (type) {
    case ERewardType::HeroChip:
    case ERewardType::Hero: return "RoleCfg";
    case ERewardType::Tower: return "TowerInfoCfg";
    case ERewardType::Box: return "RewardBoxCfg";
    default: return "";
  }
}

void CheckProps(const TableRows& rows) {
  for (const PropCfg& prop : PropConfig::GetList()) {
    ReferPicture(rows, prop, "Icon", prop.Atlas, prop.Icon);
    ReferId(rows, prop, "ItemID", KindOf(prop.RewardType), prop.ItemID);
    const bool isCoin = prop.RewardType == ERewardType::Coin, isDiamond = prop.RewardType == ERewardType::Diamond;
    if (isCoin != (prop.ID == 1) || isDiamond != (prop.ID == 2))
      rows.Report(prop, "RewardType", "the prop 1 and no other is Coin, the prop 2 and no other Diamond");
    if (prop.RewardType == ERewardType::Hero && (!prop.ExchangeID || prop.ExchangeNum < 1))
      rows.Report(prop, "ExchangeID", "a hero needs what a player gets who has him");
    if (const PropCfg* paid = PropConfig::Get(prop.ExchangeID); paid && paid->RewardType == ERewardType::Hero)
      rows.Report(prop, "ExchangeID", "nobody is exchanged for a hero");
  }
  for (const RewardBoxCfg& box : RewardBoxConfig::GetList()) {
    int weight = 0;
    for (int part : box.probability) weight += std::max(part, 0);
    if (weight < 1) rows.Report(box, "probability", "the weights sum up to nothing");
    for (const auto* list : {&box.Ids, &box.ExtraType})
      for (int id : *list)
        if (const PropCfg* prop = PropConfig::Get(id); prop && prop->RewardType == ERewardType::Box)
          rows.Report(box, "Ids", fmt::format("the prop {} is a box, and nobody opens a box out of a box", id));
  }
  for (const GetWayCfg& way : GetWayConfig::GetList()) {
    if (way.Window.empty() == way.EventType.empty())
      rows.Report(way, "Window", "needs either a Window or an EventType");
    if (!way.EventType.empty() && !EventByName::Find(way.EventType, way.Args.size()))
      rows.Report(way, "EventType", "is no event that carries so many numbers as there are Args");
  }
}

// What levels of towers and heroes cost comes out of some box, and the player is told where he gets it.
void CheckCosts(const TableRows& rows) {
  std::set<int> drawn, told;
  for (const RewardBoxCfg& box : RewardBoxConfig::GetList()) drawn.insert(box.Ids.begin(), box.Ids.end());
  for (const GetWayCfg& way : GetWayConfig::GetList()) told.insert(way.PropID.begin(), way.PropID.end());
  const auto check = [&](const auto& row, std::string_view field, const std::vector<int>& props) {
    for (int prop : props) {
      if (drawn.insert(prop).second) rows.Report(row, field, fmt::format("no box of RewardBox.csv holds {}", prop));
      if (told.insert(prop).second) rows.Report(row, field, fmt::format("no way of GetWay.csv leads to {}", prop));
    }
  };
  for (const TowerUpLevelCfg& level : TowerUpLevelConfig::GetList()) check(level, "NeedItemType", level.NeedItemType);
  for (const RoleUpLevelCfg& level : RoleUpLevelConfig::GetList()) check(level, "CostType", level.CostType);
}

// ---- shop
std::string_view KindOf(EBuyType type) {
  switch (type) {
    case EBuyType::Free: return "TimesCfg";
    case EBuyType::Ad: return "RewardedVideoCfg";
    case EBuyType::Prop: return "PropCfg";
    case EBuyType::Iap: return "IapCfg";
    default: return "";
  }
}

void CheckShop(const TableRows& rows) {
  for (const GoodsCfg& goods : GoodsConfig::GetList()) {
    for (std::size_t i = 0; i < std::min(goods.BuyType.size(), goods.BuyID.size()); ++i) {
      ReferId(rows, goods, "BuyID", KindOf(goods.BuyType[i]), goods.BuyID[i]);
      if (goods.ShopType == EShopType::Discount && goods.BuyType[i] == EBuyType::Prop)
        rows.Report(goods, "BuyType", "discounts paid in props leave BuyType empty");
    }
    const bool isDrawn = goods.ShopType == EShopType::Box || goods.ShopType == EShopType::Discount;
    if (!isDrawn && (goods.GoodsNum.empty() || goods.Name.empty() || goods.Icon.empty()))
      rows.Report(goods, "Name", "needs GoodsNum, Name and Icon");
    if (goods.ShopType == EShopType::MonthCard && !goods.Day) rows.Report(goods, "Day", "30, or -1 for good");
  }
  for (const VipPrivilegeCfg& privilege : VipPrivilegeConfig::GetList()) {
    if (privilege.Type != 1 && privilege.Type != 2) rows.Report(privilege, "Type", "1 for an attribute, 2 for a prop");
    if (privilege.Divide < 1) rows.Report(privilege, "Divide", "at least 1");
    ReferId(rows, privilege, "EffectID", privilege.Type == 1 ? "AttributeCfg" : "PropCfg", privilege.EffectID);
  }
}

// ---- what is given level by level
void CheckGifts(const TableRows& rows) {
  const auto check = [&rows](const auto& row, std::string_view field, const auto& gift) {
    if (!gift.empty() && !ArePairs(gift)) rows.Report(row, field, PAIRS);
  };
  for (const VIPCfg& level : VIPConfig::GetList()) {
    check(level, "Rewards", level.Rewards);
    check(level, "DailyRewards", level.DailyRewards);
  }
  for (const PassportCfg& pass : PassportConfig::GetList()) check(pass, "Reward", pass.Reward);
  for (const PassportItemCfg& step : PassportItemConfig::GetList()) {
    check(step, "RewardFree", step.RewardFree);
    check(step, "RewardSenior", step.RewardSenior);
  }
}

// ---- unlocks and heads
void CheckUnlocks(const TableRows& rows) {
  for (const UnLockCfg& unlock : UnLockConfig::GetList()) {
    ReferPicture(rows, unlock, "Icon", unlock.Atlas, unlock.Icon);
    switch (unlock.UnlockType) {
      case EUnlockType::None: break;
      case EUnlockType::PassLevel:
      case EUnlockType::EnterLevel:
        if (unlock.Condition < 1) rows.Report(unlock, "Condition", "a level from 1 on");
        break;
      case EUnlockType::Ad: ReferId(rows, unlock, "Condition", "RewardedVideoCfg", unlock.Condition); break;
      case EUnlockType::Hero: ReferId(rows, unlock, "Condition", "RoleCfg", unlock.Condition); break;
      case EUnlockType::UseProp:
        ReferId(rows, unlock, "Condition", "PropCfg", unlock.Condition);
        if (unlock.FunctionType != EFunctionType::Role) rows.Report(unlock, "UnlockType", "only heroes are rewards");
        break;
      case EUnlockType::ChooseBuff:
      case EUnlockType::StarBuff: ReferId(rows, unlock, "Condition", "BuffCfg", unlock.Condition); break;
      default: rows.Report(unlock, "UnlockType", fmt::format("{} never opens", EnumName(unlock.UnlockType)));
    }
    if (unlock.UnlockType != EUnlockType::None && unlock.Title.empty())
      rows.Report(unlock, "Title", "players need to know what opens it");
    if (unlock.FunctionType == EFunctionType::Tower || unlock.FunctionType == EFunctionType::Skill)
      ReferId(rows, unlock, "FunctionID", "TowerInfoCfg", unlock.FunctionID);
    if (unlock.FunctionType == EFunctionType::Role) ReferId(rows, unlock, "FunctionID", "RoleCfg", unlock.FunctionID);
  }
}

template <class T>
void CheckHeads(const TableRows& rows, const std::vector<T>& heads) {
  for (const T& head : heads) {
    ReferPicture(rows, head, "Sprite", head.Atlas, head.Sprite);
    if (head.ID > 98) rows.Report(head, "ID", "from 0 to 98, or its red dot is another one's");
  }
}

// ---- activities
void CheckActivities(const TableRows& rows) {
  for (const ActivityCfg& activity : ActivityConfig::GetList()) {
    const auto types = activity.OpenType.Groups(), values = activity.OpenValue.Groups();
    bool isSound = types.size() == values.size();
    for (std::size_t i = 0; isSound && i < types.size(); ++i)
      isSound = types[i].Numbers().size() == values[i].Numbers().size();
    if (!isSound) rows.Report(activity, "OpenValue", "every condition of OpenType needs a value");
  }
  for (const ActivityGiftCfg& gift : ActivityGiftConfig::GetList()) {
    const auto cost = gift.CostValue.Numbers();
    if (gift.CostType == EActivityCost::Prop && (cost.empty() || !ArePairs(gift.CostValue)))
      rows.Report(gift, "CostValue", "props and counts, like 1:100 2:5");
    if (gift.CostType == EActivityCost::AD || gift.CostType == EActivityCost::IAP) {
      if (cost.size() != 1) rows.Report(gift, "CostValue", "the id of the ad or the paid goods");
      for (int id : cost)
        ReferId(rows, gift, "CostValue", gift.CostType == EActivityCost::AD ? "RewardedVideoCfg" : "IapCfg", id);
    }
    if (gift.RewardType == 2)
      for (int id : gift.Reward.Numbers()) ReferId(rows, gift, "Reward", "ActivityGiftCfg", id);
    else if (!ArePairs(gift.Reward))
      rows.Report(gift, "Reward", "props and counts, like 1:100 2:5");
    else
      for (const IntPair& reward : gift.Reward.Pairs()) ReferId(rows, gift, "Reward", "PropCfg", reward.first);
    for (std::size_t i = 0; i < std::min(gift.UnlockType.size(), gift.UnlockValue.size()); ++i)
      if (gift.UnlockType[i] == 2) ReferId(rows, gift, "UnlockValue", "ActivityGiftCfg", gift.UnlockValue[i]);
  }
  for (const RankingRewardCfg& band : RankingRewardConfig::GetList())
    if (band.Min > band.Max) rows.Report(band, "Max", "the worst rank of the band comes second");
}

// ---- rows that the code counts on: 1, 2, 3 ... in the order of the file
template <class T>
void CheckCounted(const TableRows& rows, const std::vector<T>& list, int first, int T::*key) {
  for (const T& row : list)
    if (row.*key != first++) return rows.Report(row, T::FieldNames()[0], fmt::format("{} comes next", first - 1));
}
}  // namespace

void CheckGrowth(const TableRows& rows) {
  CheckProps(rows);
  CheckCosts(rows);
  CheckShop(rows);
  CheckGifts(rows);
  CheckUnlocks(rows);
  CheckHeads(rows, HeadConfig::GetList());
  CheckHeads(rows, HeadFrameConfig::GetList());
  CheckActivities(rows);

  CheckCounted(rows, WaveExpConfig::GetList(), 1, &WaveExpCfg::ID);
  CheckCounted(rows, DragonLevelConfig::GetList(), 1, &DragonLevelCfg::Id);
  CheckCounted(rows, VIPConfig::GetList(), 0, &VIPCfg::Level);
  CheckCounted(rows, BaseUpgradeConfig::GetList(), 1, &BaseUpgradeCfg::ID);
  CheckCounted(rows, SevenDaySignConfig::GetList(), 1, &SevenDaySignCfg::ID);
  CheckCounted(rows, PassportConfig::GetList(), 1, &PassportCfg::ID);
  int last = 0;
  for (const TalentCfg& talent : TalentConfig::GetList()) {
    if (talent.ID <= last) rows.Report(talent, "ID", "talents rise in the order of the file");
    last = talent.ID;
  }
  for (const LevelCfg& level : LevelConfig::GetList())
    if (level.ID < 10000) rows.Refer(level, "ID", "OfflineRewardCfg", fmt::to_string(level.ID));
}
