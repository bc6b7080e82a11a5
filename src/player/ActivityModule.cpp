#include "player/ActivityModule.h"

#include "config/Activities.h"
#include "config/ConstValue.h"
#include "framework/TimeHelper.h"
#include "framework/Util.h"
#include "player/ADManager.h"
#include "player/BagModule.h"
#include "player/IAPManager.h"
#include "player/LevelModule.h"
#include "player/PurchaseModule.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"

namespace {
enum { BY_LOGIN_DAY = 1, AFTER_GIFT, BY_PROGRESS };

BagModule::Costs CostsOf(const ActivityGiftCfg& row) {
  BagModule::Costs price;
  for (const IntPair& cost : row.CostValue.Pairs()) price[cost.first] += cost.second;
  return price;
}
int NumberOf(const ActivityGiftCfg& row) {  // the ad, the paid product or how many shares it costs
  const std::vector<int> numbers = row.CostValue.Numbers();
  return numbers.empty() ? 0 : numbers.front();
}
}  // namespace

void ActivityModule::Init() {
  Log::Info("ActivityModule.Init");
  if (GetActivityData(FIRST_RECHARGE).Progress == 0) Record(FIRST_RECHARGE).Progress = 1;
  UpdateRed();
  AddListener<EGameEvent::DayChange>([this] { OnDayChange(); });
  AddListener<EGameEvent::WeekChange>([this] { RefreshActivity(EActivityRefreshType::Weekly); });
  AddListener<EGameEvent::PassLevel>([this] { UpdateRed(); });
  AddListener<EGameEvent::StorePaid>([this](const IapOrder& order, auto& give) {
    if (order.For == EPaidFor::Gift && ActivityGiftConfig::Get(order.ID))
      give = [this, order] { return GetActivityGiftReward(order.ID); };
  });
}

// ---- what there is now

// "1|1;1" with "9|3;5": level 9 is won, or both 3 and 5 are. There is no other condition than 1.
bool ActivityModule::ActivityIsOpen(int activity) {
  const ActivityCfg* row = ActivityConfig::Get(activity);
  if (!row || !Instance().IfActivityOpen(activity)) return false;
  const auto types = SplitText(row->OpenType, '|'), values = SplitText(row->OpenValue, '|');
  if (types.size() != values.size()) return false;
  for (std::size_t i = 0; i < types.size(); ++i) {
    const std::vector<int> kinds = ReadNumbers(types[i]), levels = ReadNumbers(values[i]);
    if (!kinds.empty() && kinds.size() == levels.size() &&
        std::all_of(kinds.begin(), kinds.end(), [](int kind) { return kind == 1; }) &&
        std::all_of(levels.begin(), levels.end(), [](int level) { return LevelModule::Instance().IsWon(level); }))
      return true;
  }
  return false;
}

std::vector<int> ActivityModule::GetOpenActivity() {
  std::vector<int> open;
  for (const ActivityCfg& row : ActivityConfig::GetList())
    if (ActivityIsOpen(row.ID)) open.push_back(row.ID);
  return open;
}

std::vector<int> ActivityModule::GetActivityGift(int activity, bool ignoreOpen, int page) {
  std::vector<int> gifts;
  if (!ignoreOpen && !ActivityIsOpen(activity)) return gifts;
  for (const ActivityGiftCfg& row : ActivityGiftConfig::GetList())
    if (row.Type == activity && (page < 1 || row.Page == page)) gifts.push_back(row.ID);
  return gifts;
}

// ---- records

ActivityData& ActivityModule::Record(int activity) {
  ActivityData& data = _dicActivityData.Edit()[activity];
  data.ID = activity;
  return data;
}

ActivityGiftData& ActivityModule::GiftRecord(const ActivityGiftCfg& row) {
  ActivityGiftData& data = Record(row.Type).DicGiftData[row.ID];
  data.ID = row.ID;
  return data;
}

ActivityGiftData ActivityModule::GetActivityGiftData(int gift) const {
  const ActivityGiftCfg* row = ActivityGiftConfig::Get(gift);
  const ActivityData* activity = row ? _dicActivityData.Get().Find(row->Type) : nullptr;
  const ActivityGiftData* data = activity ? activity->DicGiftData.Find(gift) : nullptr;
  return data ? *data : ActivityGiftData{.ID = gift};
}

bool ActivityModule::IfActivityOpen(int activity) const {
  const std::int64_t end = GetActivityData(activity).EndTime;
  return end == 0 || TimeHelper::Now() < end;
}

void ActivityModule::UpdateActivityProgress(int activity, int progress) {
  Record(activity).Progress = progress;
  UpdateRed();
  GlobalEvent::DispatchEvent<EGameEvent::ActivityChange>(activity);
}

ERewardStatus ActivityModule::GetGiftStatus(int gift, bool conditionEnd) const {
  const ActivityGiftCfg* row = ActivityGiftConfig::Get(gift);
  if (!row) return ERewardStatus::Invalid;
  auto holds = [&](int type, int value) {
    const ActivityGiftData before = GetActivityGiftData(value);
    switch (type) {
      case BY_LOGIN_DAY: return LoginDay() >= value;
      case AFTER_GIFT: return before.BuyAcc > 0 && (!conditionEnd || TimeHelper::Now() >= before.EndTime);
      case BY_PROGRESS: return GetActivityData(row->Type).Progress >= value;
      default: return true;
    }
  };
  if (row->UnlockType.size() == row->UnlockValue.size())
    for (std::size_t i = 0; i < row->UnlockType.size(); ++i)
      if (!holds(row->UnlockType[i], row->UnlockValue[i])) return ERewardStatus::Invalid;
  return GetActivityGiftData(gift).BuyCount < std::max(row->Limit, 1) ? ERewardStatus::CanGet : ERewardStatus::HasGet;
}

Price ActivityModule::PriceOf(int gift) {
  const ActivityGiftCfg* row = ActivityGiftConfig::Get(gift);
  if (!row) return {};
  if (row->CostType == EActivityCost::AD) return {EBuyType::Ad, NumberOf(*row)};
  if (row->CostType == EActivityCost::IAP) return {EBuyType::Iap, NumberOf(*row)};
  if (row->CostType == EActivityCost::Share) return {EBuyType::Share, 0, NumberOf(*row)};
  const BagModule::Costs costs = row->CostType == EActivityCost::Prop ? CostsOf(*row) : BagModule::Costs();
  return costs.begin() == costs.end() ? Price() : Price{EBuyType::Prop, costs.begin()->first, costs.begin()->second};
}

bool ActivityModule::IsPartTaken(int gift) const {
  const ActivityGiftCfg* row = ActivityGiftConfig::Get(gift);
  if (!row || row->RewardType != BUNDLE) return false;
  const std::vector<int> parts = row->Reward.Numbers();
  return std::any_of(parts.begin(), parts.end(), [this](int part) { return GetActivityGiftData(part).BuyCount > 0; });
}

bool ActivityModule::HasFreeGift(int activity, int page) const {
  const std::vector<int> gifts = GetActivityGift(activity, false, page);
  return std::any_of(gifts.begin(), gifts.end(), [this](int gift) {
    const ActivityGiftCfg& row = *ActivityGiftConfig::Get(gift);
    return row.CostType == EActivityCost::Free && GetActivityGiftData(gift).BuyCount < row.Limit;
  });
}

std::vector<int> ActivityModule::RunningOffers() const {
  std::vector<int> gifts = GetActivityGift(LIMIT_GIFT);
  std::erase_if(gifts, [this](int gift) { return GetActivityGiftData(gift).EndTime <= TimeHelper::Now(); });
  return gifts;
}

// ---- taking

// Rewards of a bundle are those of its gifts, which are then taken as well.
void ActivityModule::Take(const ActivityGiftCfg& row, std::vector<RewardShow>& rewards) {
  ActivityGiftData& data = GiftRecord(row);
  ++data.BuyCount;
  ++data.BuyAcc;
  data.EndTime = 0;
  if (row.Type == FIRST_RECHARGE) Record(row.Type).StartTime = TimeHelper::NextMidnight();
  if (row.RewardType == BUNDLE) {
    for (int id : row.Reward.Numbers())
      if (const ActivityGiftCfg* gift = ActivityGiftConfig::Get(id); gift && gift->RewardType != BUNDLE)
        Take(*gift, rewards);
  } else {
    for (const RewardShow& reward : ToRewardShow(row.Reward.Pairs())) rewards.push_back(reward);
  }
  PurchaseModule::Instance().AddGain(row.GainType, row.GainValue);
}

std::vector<RewardShow> ActivityModule::GetActivityGiftReward(int gift) {
  const ActivityGiftCfg* row = ActivityGiftConfig::Get(gift);
  if (!row) return {};
  std::vector<RewardShow> rewards;
  Take(*row, rewards);
  OnTaken(row->Type);
  return RewardManager::GetReward(rewards);
}

void ActivityModule::OnTaken(int activity) {
  CheckActivityEnd(activity);
  UpdateRed();
  GlobalEvent::DispatchEvent<EGameEvent::ActivityChange>(activity);
}

void ActivityModule::CheckActivityEnd(int activity) {
  const ActivityCfg* row = ActivityConfig::Get(activity);
  if (!row || std::any_of(row->RefreshType.begin(), row->RefreshType.end(),
                          [](EActivityRefreshType type) { return type != EActivityRefreshType::NoRefresh; }))
    return;
  const std::vector<int> gifts = GetActivityGift(activity, true);
  if (std::all_of(gifts.begin(), gifts.end(), [this](int gift) { return GetActivityGiftData(gift).BuyCount > 0; }))
    Record(activity).EndTime = TimeHelper::Now();
}

// ---- buying

void ActivityModule::BuyActivityGift(int gift) {
  const ActivityGiftCfg* row = ActivityGiftConfig::Get(gift);
  if (!row || GetGiftStatus(gift) == ERewardStatus::Invalid) return Util::FloatTips("No_Reward");
  const bool isOver = row->Type == LIMIT_GIFT && GetActivityGiftData(gift).EndTime <= TimeHelper::Now();
  if (isOver || GetGiftStatus(gift) == ERewardStatus::HasGet) return Util::FloatTips("no_times_tips");
  if (IsPartTaken(gift)) return Util::FloatTips("daily_gift_buy_error");
  const BagModule::Costs price = CostsOf(*row);
  auto give = [this, gift] { GetActivityGiftReward(gift); };
  switch (row->CostType) {
    case EActivityCost::Free: return give();
    case EActivityCost::Prop:
      if (BagModule::Instance().GetPropIsEnough(price)) {
        BagModule::Instance().UseProp(price);
        give();
      }
      return;
    case EActivityCost::AD: return ADManager::ShowRewardAd(NumberOf(*row), give);
    case EActivityCost::Share: return Start(life, ShareAndClaim(gift, NumberOf(*row)));
    case EActivityCost::IAP: return IAPManager::Buy({NumberOf(*row), EPaidFor::Gift, gift});
  }
}

// Each request adds a share at most, and each gift uses one.
Task<> ActivityModule::ShareAndClaim(int gift, int needed) {
  if (_shareTimes.Get() < needed) {
    co_await Seconds(ConstValue::ShareClaimDelay * 0.001);
    _shareTimes.Add(1);
    GlobalEvent::DispatchEvent<EGameEvent::ActivityChange>(ActivityGiftConfig::Get(gift)->Type);
  }
  if (_shareTimes.Get() < needed || GetGiftStatus(gift) != ERewardStatus::CanGet) co_return;
  _shareTimes.Minus(1);
  GetActivityGiftReward(gift);
}

void ActivityModule::BuyAllActivityGift(int activity) {
  std::vector<RewardShow> rewards;
  bool isAny = false;
  for (int id : GetActivityGift(activity)) {
    const ActivityGiftCfg& row = *ActivityGiftConfig::Get(id);
    if (GetGiftStatus(id) != ERewardStatus::CanGet) continue;
    if (row.CostType != EActivityCost::Free &&
        (row.CostType != EActivityCost::Prop || !BagModule::Instance().UseProp(CostsOf(row))))
      continue;
    Take(row, rewards);
    isAny = true;
  }
  if (!isAny) return;
  OnTaken(activity);
  if (!rewards.empty()) RewardManager::GetReward(rewards);
}

void ActivityModule::GotoGameClub() { Start(life, VisitGameClub()); }
Task<> ActivityModule::VisitGameClub() {
  co_await Seconds(ConstValue::GameClubClaimDelay * 0.001);
  UpdateActivityProgress(GAME_CLUB, 1);
}

void ActivityModule::OfferUntilMidnight(int gift) {
  GiftRecord(*ActivityGiftConfig::Get(gift)).EndTime = TimeHelper::NextMidnight();
  UpdateRed();
}

// ---- days and weeks

void ActivityModule::OnDayChange() {
  _loginDayNum.Add(1);
  if (ActivityData& first = Record(FIRST_RECHARGE); IfActivityOpen(FIRST_RECHARGE) && first.StartTime > 0) {
    first.StartTime = 0;
    ++first.Progress;
  }
  RefreshActivity(EActivityRefreshType::Daily);
}

void ActivityModule::RefreshActivity(EActivityRefreshType type) {
  std::vector<int> open;
  for (const ActivityCfg& row : ActivityConfig::GetList()) {
    if (!IfActivityOpen(row.ID)) continue;
    open.push_back(row.ID);
    for (std::size_t page = 0; page < row.RefreshType.size(); ++page)
      if (row.RefreshType[page] == type)
        for (int gift : GetActivityGift(row.ID, true, static_cast<int>(page) + 1))
          GiftRecord(*ActivityGiftConfig::Get(gift)).BuyCount = 0;
  }
  UpdateRed();
  for (int activity : open) GlobalEvent::DispatchEvent<EGameEvent::ActivityChange>(activity);
}

// ---- red dots

void ActivityModule::UpdateRed() {
  auto setRed = [](ERedType type, int activity, auto isWaiting) {
    const std::vector<int> gifts = GetActivityGift(activity);
    RedManager::Instance().SetRed(type, std::any_of(gifts.begin(), gifts.end(), isWaiting));
  };
  auto isNew = [this](int gift) { return GetActivityGiftData(gift).BuyCount == 0; };
  setRed(ERedType::FIRST_RECHARGE, FIRST_RECHARGE,
         [this](int gift) { return GetGiftStatus(gift) == ERewardStatus::CanGet; });
  setRed(ERedType::SAVE_SOLDIER, SAVE_SOLDIER, [&](int gift) {
    const ActivityGiftCfg& row = *ActivityGiftConfig::Get(gift);
    const bool isReached = row.UnlockValue.empty() || LevelModule::Instance().IsWon(row.UnlockValue[0]);
    return isNew(gift) && isReached && !row.Reward.empty();
  });
  setRed(ERedType::ADD_GAME_CLUB, GAME_CLUB, isNew);
  RedManager::Instance().SetRed(ERedType::DAILY_GIFT, HasFreeGift(DAILY_GIFT));
  setRed(ERedType::LIMIT_GIFT, LIMIT_GIFT,
         [&](int gift) { return isNew(gift) && TimeHelper::Now() < GetActivityGiftData(gift).EndTime; });
}

EXPORT_MODULE(ActivityModule)
