#include "player/ShopModule.h"

#include "config/ConstValue.h"
#include "config/Props.h"
#include "config/Shop.h"
#include "config/Towers.h"
#include "framework/Chance.h"
#include "framework/TimeHelper.h"
#include "framework/Util.h"
#include "player/ADManager.h"
#include "player/BagModule.h"
#include "player/BaseCultivateModule.h"
#include "player/CollectModule.h"
#include "player/IAPManager.h"
#include "player/PurchaseModule.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"

namespace {
constexpr int DAY = TimeHelper::DAY;

PurchaseModule& Bought() { return PurchaseModule::Instance(); }

int At(const std::vector<int>& list, std::size_t index) { return index < list.size() ? list[index] : 0; }

bool HasUses(const Price& price) {
  switch (price.type) {
    case EBuyType::None:
    case EBuyType::Share: return false;  // only gifts are had for that
    case EBuyType::Free: return TimesModule::GetTimes(price.id) > 0;
    case EBuyType::Ad: return TimesModule::GetTimesByAd(price.id) > 0;
    default: return true;
  }
}
}  // namespace

void ShopModule::Init() {
  Log::Info("ShopModule.Init");
  GenerateSellDic();
  UpdateRed();
  AddListener<EGameEvent::DayChange>([this] { RefreshDiscountShop(); });
  AddListener<EGameEvent::NoAdChange>([this] { UpdateRed(); });
  AddListener<EGameEvent::StorePaid>([this](const IapOrder& order, auto& give) {
    if (order.For == EPaidFor::Goods && GoodsConfig::Get(order.ID))
      give = [this, order] { return BuyGoods(order.ID, order.Way); };
  });
}

std::vector<const GoodsCfg*> ShopModule::GetGoodsList(EShopType type) {
  std::vector<const GoodsCfg*> rows;
  for (const GoodsCfg& row : GoodsConfig::GetList())
    if (row.ShopType == type && IsOffered(row)) rows.push_back(&row);
  std::stable_sort(rows.begin(), rows.end(), [](auto* a, auto* b) { return a->Order < b->Order; });
  return rows;
}

bool ShopModule::IsOffered(const GoodsCfg& row) {
  return row.GoodsType.empty() || std::ranges::any_of(row.GoodsType, IsOfUse);
}

// ---- buying

Price ShopModule::GetPrice(int goodsId, int way) const {
  const GoodsCfg* row = GoodsConfig::Get(goodsId);
  const auto i = static_cast<std::size_t>(way);
  if (row && i < row->BuyType.size()) return {row->BuyType[i], At(row->BuyID, i), At(row->BuyNum, i)};
  const EveryDayShop* offer = row && row->BuyType.empty() ? _everyDayShopDic.Get().Find(goodsId) : nullptr;
  const PropPriceCfg* drawn = offer ? PropPriceConfig::Get(offer->PriceId) : nullptr;
  return drawn ? Price{EBuyType::Prop, drawn->BuyType, offer->Price} : Price{EBuyType::None};
}

int ShopModule::GetWay(int goodsId) const {
  const GoodsCfg* row = GoodsConfig::Get(goodsId);
  const int ways = row ? static_cast<int>(row->BuyType.size()) : 0;
  // A pass with its second price is for who paid for quiet before.
  if (row && row->ShopType == EShopType::MonthCard)
    return ways > 1 && Bought().InNoADForever() && std::ranges::count(row->GainType, EShopGainType::NoAdForever) ? 1
                                                                                                                 : 0;
  for (int way = 0; way < ways; ++way) {
    const Price price = GetPrice(goodsId, way);
    const bool isPayable = price.type != EBuyType::Prop || BagModule::Instance().IsEnough(price.id, price.count);
    if (price.type != EBuyType::Iap && isPayable && HasUses(price)) return way;
  }
  return std::max(ways - 1, 0);
}

bool ShopModule::IsLeft(int goodsId, int way) const { return CanBuy(goodsId) && HasUses(GetPrice(goodsId, way)); }

Reply<ShopModule::Rewards> ShopModule::Buy(int goodsId, int way) {
  Reply<Rewards> answer;
  auto give = [this, answer, goodsId, way] { answer.Set(BuyGoods(goodsId, way)); };
  auto refuse = [answer](const char* why = nullptr) {
    if (why) Util::FloatTips(why);
    answer.Set({});
  };
  if (!GoodsConfig::Get(goodsId)) Log::Error("Goods表数据有误,goodsId: {0}", goodsId);
  const Price price = CanBuy(goodsId) ? GetPrice(goodsId, way) : Price{EBuyType::None};
  switch (price.type) {
    case EBuyType::None:
    case EBuyType::Share: refuse(); break;
    case EBuyType::Free: TimesModule::UseTimes(price.id) ? give() : refuse("no_times_tips"); break;
    case EBuyType::Ad: ADManager::ShowRewardAd(price.id, give, refuse); break;
    case EBuyType::Prop:
      if (!BagModule::Instance().IsEnough(price.id, price.count)) {
        refuse("Common_PropLack");
        break;
      }
      BagModule::Instance().UseProp(price.id, price.count);
      give();
      break;
    case EBuyType::Iap:
      IAPManager::Buy({price.id, EPaidFor::Goods, goodsId, way},
                      [answer](EIAPResultType, const Rewards& rewards) { answer.Set(rewards); });
      break;
  }
  return answer;
}

bool ShopModule::CanBuy(int goodsId) const {
  const GoodsCfg* row = GoodsConfig::Get(goodsId);
  if (row && row->ShopType == EShopType::Discount) return _everyDayShopDic.GetValue(goodsId, {.Limit = 0}).Limit > 0;
  if (row && row->ShopType == EShopType::Box) return RewardBoxConfig::Get(NextBoxId());
  return row && (row->ShopType != EShopType::MonthCard || Bought().SecondsLeft(goodsId) < DAY);
}

ShopModule::Rewards ShopModule::BuyGoods(int goodsId, int way) {
  const GoodsCfg* row = GoodsConfig::Get(goodsId);
  Rewards rewards;
  const bool isBox = row && row->ShopType == EShopType::Box;
  const bool isBought =
      isBox ? OpenBoxes(*row, static_cast<std::size_t>(way), rewards) : row && TakeGoods(*row, rewards);
  if (isBought) {
    ++Bought().Record(goodsId).Count;
    rewards = RewardManager::GetReward(rewards, !isBox);
    UpdateRed();
  }
  GlobalEvent::DispatchEvent<EGameEvent::BuyShopGoods>(goodsId, isBought);
  if (isBought && row->ShopType == EShopType::MonthCard) GlobalEvent::DispatchEvent<EGameEvent::BuyMonthCard>(goodsId);
  return rewards;
}

bool ShopModule::TakeGoods(const GoodsCfg& row, Rewards& rewards) {
  if (row.ShopType == EShopType::Discount) return TakeBargain(row, rewards);
  rewards = ToRewardShow(row.GoodsType, row.GoodsNum);
  if (row.ShopType == EShopType::MonthCard) {
    Bought().ExtendCard(row);
  } else if (row.ShopType != EShopType::Resource && Bought().GetGoodsData(row.ID).Count < 1) {
    const Rewards extra = ToRewardShow(row.ExtraType, row.ExtraNum);
    rewards.insert(rewards.end(), extra.begin(), extra.end());
  }
  return true;
}

// ---- passes

// The next one is due at midnight. One that is further away than a day was noted when the clock was ahead.
bool ShopModule::CanReceive(int goodsId) const {
  const std::int64_t due = Bought().GetGoodsData(goodsId).RewardTime, now = TimeHelper::Now();
  return Bought().SecondsLeft(goodsId) > 0 && (now >= due || due > now + DAY);
}

void ShopModule::ReceiveGoods(int goodsId) {
  const GoodsCfg* row = GoodsConfig::Get(goodsId);
  if (!row || !CanReceive(goodsId)) return;
  Bought().Record(goodsId).RewardTime = TimeHelper::NextMidnight();
  RewardManager::GetReward(ToRewardShow(row->ExtraType, row->ExtraNum));
  UpdateRed();
  GlobalEvent::DispatchEvent<EGameEvent::BuyShopGoods>(goodsId, true);
}

// ---- bargains

bool ShopModule::IsOfUse(int propId) {
  const PropCfg* prop = PropConfig::Get(propId);
  if (!prop) return false;
  switch (prop->RewardType) {
    case ERewardType::Tower: {
      const TowerData* tower = TowerModule::Instance().GetTowerDataByConfigID(prop->ItemID);
      return tower && TowerModule::GetTowerUpLevelCfg(*tower);
    }
    case ERewardType::HeroChip: {
      const auto hero = CollectModule::Instance().GetHeroData(prop->ItemID);
      return hero && !CollectModule::Instance().GetRoleUpLevelCost(*hero).empty();
    }
    case ERewardType::SkillPoint: return BaseCultivateModule::Instance().GetNextLevel() > 0;
    case ERewardType::NoAdCard: return !Bought().InNoADForever();
    case ERewardType::Box: {
      const RewardBoxCfg* box = RewardBoxConfig::Get(prop->ItemID);
      return box &&
             std::ranges::any_of(box->Ids, [](int id) { return RewardManager::GetPropIsUnlock(id) && IsOfUse(id); });
    }
    default: return true;
  }
}

void ShopModule::GenerateSellDic() {
  std::vector<const PropPriceCfg*> prices;
  for (const PropPriceCfg& row : PropPriceConfig::GetList())
    if (RewardManager::GetPropIsUnlock(row.ItemID) && IsOfUse(row.ItemID)) prices.push_back(&row);
  OrderedMap<int, EveryDayShop> offers;
  for (const GoodsCfg* goods : GetGoodsList(EShopType::Discount)) {
    if (prices.empty()) break;
    const PropPriceCfg& row = *Util::RandomInList(prices);
    const auto drawn = static_cast<std::size_t>(Util::RandByWeight(row.DiscountWeight));
    const int discount = drawn < row.Discount.size() ? row.Discount[drawn] / 100 : 0;
    offers[goods->ID] = {.PriceId = row.key,
                         .PropId = row.ItemID,
                         .PropNum = row.GoodsNum,
                         .Discount = discount,
                         .Price = row.Price * (10 - discount) / 10};
  }
  _everyDayShopDic.Set(std::move(offers));
}

void ShopModule::RefreshDiscountShop() {
  GenerateSellDic();
  GlobalEvent::DispatchEvent<EGameEvent::RefreshDiscount>();
  UpdateRed();
}

void ShopModule::RefreshByAd() {
  ADManager::ShowRewardAd(static_cast<int>(EAd::Bargains), [] { Instance().RefreshDiscountShop(); });
}

bool ShopModule::TakeBargain(const GoodsCfg& row, Rewards& rewards) {
  EveryDayShop* offer = _everyDayShopDic.Edit().Find(row.ID);
  if (!offer || offer->Limit < 1) return false;
  --offer->Limit;
  rewards = ToRewardShow({offer->PropId}, {offer->PropNum});
  return true;
}

// ---- the toy chest

int ShopModule::GetNormalBoxId(int level) {
  for (const RewardBoxCfg& row : RewardBoxConfig::GetList())
    if (row.Type == 1 && row.Level == level) return row.id;
  Log::Error("根据等级获取普通宝箱id失败,等级:{0}", level);
  return 0;
}

int ShopModule::GetRandomShopMaxLevel() {
  int most = 0;
  for (const RewardBoxCfg& row : RewardBoxConfig::GetList())
    if (row.Type == 1) most = std::max(most, row.Level);
  return most;
}

namespace {
// Shards of one tower: those that the player holds, and those that went into its levels.
struct Collected {
  int prop = 0, held = 0, spent = 0;
  int Count() const { return held + spent; }
};
std::vector<Collected> CollectedOf(const RewardBoxCfg& box) {
  std::vector<Collected> all;
  for (const PropCfg& prop : PropConfig::GetList())
    if (prop.RewardType == ERewardType::Tower && std::ranges::count(box.Ids, prop.ID) &&
        TowerModule::Instance().IsTowerUnlock(prop.ItemID))
      all.push_back({prop.ID, static_cast<int>(BagModule::Instance().GetPropNum(prop.ID))});
  for (const TowerUpLevelCfg& row : TowerUpLevelConfig::GetList()) {
    const auto tower = TowerModule::Instance().GetTowerDataByConfigID(row.TowerInfoId);
    if (!tower || !tower->Unlock || row.Level > tower->Level) continue;
    for (const auto& [id, count] : BagModule::ToCosts(row.NeedItemType, row.NeedItemNum))
      for (Collected& collected : all)
        if (collected.prop == id) collected.spent += count;
  }
  return all;
}

// Those of which he has fewest come more often, the more so the further they are behind.
struct Favour {
  Collected least, most;
  int bonus = 0;  // to their weight
  int Gap() const { return most.Count() - least.Count(); }
};
Favour FavourAmong(const std::vector<Collected>& all) {
  if (all.empty()) return {};
  const auto [least, most] = std::minmax_element(
      all.begin(), all.end(), [](const Collected& a, const Collected& b) { return a.Count() < b.Count(); });
  Favour favour{*least, *most};
  const auto& rules = ConstValue::SweepWeightRules;
  const auto rule = std::find_if(rules.begin(), rules.end(), [gap = favour.Gap()](const WeightRule& one) {
    return gap >= one.lower && (one.upper == -1 || gap <= one.upper);
  });
  if (rule != rules.end()) favour.bonus = rule->bonus;
  return favour;
}
}  // namespace

OrderedMap<int, double> ShopModule::GetChances(int level) {
  OrderedMap<int, double> chances;
  for (const RewardBoxCfg& row : RewardBoxConfig::GetList()) {
    if (row.Type != 1 || row.Level != level) continue;
    const Favour favour = FavourAmong(CollectedOf(row));
    double all = 0;
    for (std::size_t i = 0; i < std::min(row.Ids.size(), row.probability.size()); ++i) {
      const PropCfg* prop = PropConfig::Get(row.Ids[i]);
      if (!prop || !RewardManager::GetPropIsUnlock(prop->ID)) continue;
      const int weight = row.probability[i] + (prop->ID == favour.least.prop ? favour.bonus : 0);
      chances[prop->Quality] += weight;
      all += weight;
    }
    for (auto& [quality, share] : chances) share /= std::max(all, 1.);
  }
  return chances;
}

static bool HasHero() { return !CollectModule::Instance().GetUnlockHero().empty(); }

// A player with a hero gets chips of heroes at the latest by a certain purchase.
int ShopModule::NextBoxId() const {
  return HasHero() && _gachaCount.Get() + 1 >= ConstValue::GuaranteeTriggerCount ? ConstValue::GuaranteeBoxId
                                                                                 : GetNormalBoxId(CurLevel());
}

bool ShopModule::OpenBoxes(const GoodsCfg& row, std::size_t way, Rewards& rewards) {
  const int id = NextBoxId();
  const RewardBoxCfg* box = RewardBoxConfig::Get(id);
  if (!box) {
    Log::Error("装备宝箱配置信息有误,宝箱id: {0}", id);
    return false;
  }
  const bool hasHero = HasHero(), isSure = id == ConstValue::GuaranteeBoxId;
  Log::Info("ShopModule.BuyRandomGoods, start gacha with box ID {0}", isSure ? GetNormalBoxId(CurLevel()) : id);
  Log::Info("ShopModule.BuyRandomGoods, has unlocked hero: {0}", hasHero);
  if (hasHero) {
    _gachaCount.Add(1);
    Log::Info("ShopModule.BuyRandomGoods: gacha count updated to {0}", _gachaCount.Get());
  }
  if (isSure) Log::Info("ShopModule, guarantee triggered, using box ID {0}", id);
  const auto favoured = isSure ? std::pair<int, int>() : CalcWeightAdjustment(*box);
  const int draws = At(row.BuyTimes, way);
  Log::Info("ShopModule.GetBoxReward, Box ID: {0}, draw count {1}", id, draws);
  for (int i = 0; i < draws; ++i) {
    for (const RewardShow& drawn : RewardManager::GetBoxReward(id, favoured.first, favoured.second)) {
      rewards.push_back(drawn);
      const PropCfg* prop = PropConfig::Get(drawn.ID);
      if (!prop || (prop->RewardType != ERewardType::HeroChip && prop->RewardType != ERewardType::Hero)) continue;
      _gachaCount.Set(0);
      Log::Info("ShopModule.GetBoxReward: Reset gacha count after getting hero shard: {0}", drawn.ID);
    }
    const Rewards extra = ToRewardShow(box->ExtraType, box->ExtraNum);
    rewards.insert(rewards.end(), extra.begin(), extra.end());
  }
  AddBoxExp(At(row.AddExp, way));
  return true;
}

void ShopModule::AddBoxExp(int add) {
  auto cost = [this] {
    const RewardBoxCfg* box = RewardBoxConfig::Get(GetNormalBoxId(CurLevel()));
    return box ? box->UpCost : 0;
  };
  int exp = CurExp() + add;
  if (exp >= cost() && CurLevel() < GetRandomShopMaxLevel()) {
    exp -= cost();
    _curLevel.Add(1);
  }
  _curExp.Set(std::min(exp, cost()));
}

// Which prop a chest favours, and by how much. Support reads in the log why.
std::pair<int, int> ShopModule::CalcWeightAdjustment(const RewardBoxCfg& box) {
  const std::vector<Collected> all = CollectedOf(box);
  if (all.empty()) {
    Log::Error("ShopModule.CalcWeightAdjustment, No tower shards found, return empty adjustment");
    return {};
  }
  for (const Collected& one : all)
    Log::Info("ShopModule.CalcTowerShards: PropID: {0}, {1} + {2} = {3}", one.prop, one.held, one.spent, one.Count());
  const Favour favour = FavourAmong(all);
  const auto& [least, most, bonus] = favour;
  Log::Info("ShopModule.CalcWeightAdjustment, Min: ({0}, {1}), Max: ({2}, {3}), Diff: {4}", least.prop, least.Count(),
            most.prop, most.Count(), favour.Gap());
  if (bonus)
    Log::Info("ShopModule.CalcWeightAdjustment, Prop: {0} Bonus weight: {1} diff: {2}", least.prop, bonus,
              favour.Gap());
  return {least.prop, bonus};
}

// ---- red dots

void ShopModule::UpdateRed() {
  auto isWaiting = [this](const GoodsCfg* row) {
    // On its last day a pass is for sale again and gives nothing.
    if (row->ShopType == EShopType::MonthCard) return CanReceive(row->ID) && !CanBuy(row->ID);
    for (std::size_t i = 0; i < std::min(row->BuyType.size(), row->BuyID.size()); ++i)
      if (row->BuyType[i] == EBuyType::Free && TimesModule::GetTimes(row->BuyID[i]) > 0) return true;
    return false;
  };
  for (const ShopTabCfg& tab : ShopTabConfig::GetList())
    for (EShopType type : tab.ShopType) {
      const auto rows = GetGoodsList(type);
      RedManager::Instance().SetRed(ERedType::SHOP + static_cast<int>(type),
                                    std::any_of(rows.begin(), rows.end(), isWaiting));
    }
}

EXPORT_MODULE(ShopModule)
