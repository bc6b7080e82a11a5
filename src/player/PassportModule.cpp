#include "player/PassportModule.h"

#include "config/Activities.h"
#include "framework/TimeHelper.h"
#include "player/BagModule.h"
#include "player/IAPManager.h"
#include "player/LevelModule.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"

namespace {
constexpr int DAILY = 1, WEEKLY = 2;
constexpr int BY_LEVEL = 1, BY_CHIPS = 2;

PassportData NewSeason(int type, double delay = 0) {
  const PassportCfg* row = PassportConfig::Get(type);
  PassportData data{.Type = type, .StartTimeStamp = TimeHelper::GetTimeStamp() + delay};
  if (row && row->Duration > 0) data.EndTimeStamp = data.StartTimeStamp + row->Duration;
  return data;
}

bool HasBegun(const PassportData& season) { return season.StartTimeStamp <= TimeHelper::GetTimeStamp(); }

bool BeganInThisOne(const PassportData& season, int refreshType) {
  using std::chrono::days;
  const DateTime since =
      refreshType == DAILY ? TimeHelper::GetZeroTime() - days(1) : TimeHelper::GetWeekZeroTime() - days(7);
  return HasBegun(season) && TimeHelper::GetDateTime(static_cast<std::int64_t>(season.StartTimeStamp)) >= since;
}
}  // namespace

void PassportModule::Init() {
  Log::Info("PassportModule.Init");
  UpdateRed();
  AddListener<EGameEvent::DayChange>([this] { Refresh(DAILY); });
  AddListener<EGameEvent::WeekChange>([this] { Refresh(WEEKLY); });
  AddListener<EGameEvent::PassLevel>([this] { UpdateRed(); });
  AddListener<EGameEvent::PassportUseChip>([this] { UpdateRed(); });
  AddListener<EGameEvent::StorePaid>([this](const IapOrder& order, auto& give) {
    if (order.For == EPaidFor::Passport && PassportConfig::Get(order.ID))
      give = [this, order] { return ActivePassport(order.ID); };
  });
}

PassportData& PassportModule::Record(int type) {
  const auto index = static_cast<std::size_t>(&Season(type) - _data.Get().data());
  return _data.Edit()[index];
}

// The last that has begun. There are others only if the clock was wrong.
const PassportData& PassportModule::Season(int type) {
  const PassportData* last = nullptr;
  for (const PassportData& data : _data.Get())
    if (data.Type == type &&
        (!last || (HasBegun(data) && (!HasBegun(*last) || data.StartTimeStamp > last->StartTimeStamp))))
      last = &data;
  if (last) return *last;
  _data.Add(NewSeason(type));
  return _data.Get().back();
}

void PassportModule::Refresh(int refreshType) {
  for (const PassportCfg& row : PassportConfig::GetList()) {
    if (row.RefreshType != refreshType || BeganInThisOne(Season(row.ID), refreshType)) continue;
    // This may be the wrong week. The one before stays, and the last that was paid for, or any in a later week.
    const double last = Season(row.ID).StartTimeStamp, left = Season(row.ID).PaidUntil - TimeHelper::GetTimeStamp();
    std::vector<PassportData>& all = _data.Edit();
    double paid = 0;
    for (const PassportData& data : all)
      if (data.Type == row.ID && data.IsBuySenior && HasBegun(data)) paid = std::max(paid, data.StartTimeStamp);
    std::erase_if(all, [&](const PassportData& data) {
      const bool isLast = HasBegun(data) && data.StartTimeStamp == last;
      return data.Type == row.ID && !isLast && !(data.IsBuySenior && data.StartTimeStamp >= paid);
    });
    // Over the date line a week is up to a day shorter, but not what was paid for.
    all.push_back(NewSeason(row.ID, left > 0 && left < TimeHelper::DAY ? left : 0));
  }
  UpdateRed();
  GlobalEvent::DispatchEvent<EGameEvent::PassportChange>();
}

std::vector<int> PassportModule::GetOpenPassportList() {
  std::vector<int> open;
  for (const PassportCfg& row : PassportConfig::GetList())
    if (IsOpen(row.ID)) open.push_back(row.ID);
  return open;
}

bool PassportModule::IsOpen(int type) {
  const double end = Season(type).EndTimeStamp;
  return end < 0 || TimeHelper::GetTimeStamp() < end;
}

std::vector<int> PassportModule::GetPassportItemList(int type) {
  std::vector<int> items;
  for (const PassportItemCfg& row : PassportItemConfig::GetList())
    if (row.Type == type) items.push_back(row.ID);
  std::sort(items.begin(), items.end());
  return items;
}

double PassportModule::SecondsLeft(int type) {
  const PassportCfg* row = PassportConfig::Get(type);
  const double end = Season(type).EndTimeStamp, untilEnd = end - TimeHelper::GetTimeStamp();
  const double untilRefresh = !row                         ? 0
                              : row->RefreshType == DAILY  ? TimeHelper::GetZeroLeftSecond()
                              : row->RefreshType == WEEKLY ? TimeHelper::GetWeekZeroLeftSecond()
                                                           : 0;
  if (end < 0) return untilRefresh;
  return std::max(0., untilRefresh > 0 ? std::min(untilEnd, untilRefresh) : untilEnd);
}

std::int64_t PassportModule::ProgressOf(const PassportCfg& row) {
  return row.ConditionType == BY_LEVEL   ? LevelModule::Instance().CurrLevel()
         : row.ConditionType == BY_CHIPS ? BagModule::Instance().UseChipNum()
                                         : -1;
}

bool PassportModule::CheckItemIsUnlock(int itemID) {
  const PassportItemCfg* item = PassportItemConfig::Get(itemID);
  const PassportCfg* row = item ? PassportConfig::Get(item->Type) : nullptr;
  return row && item->Condition <= ProgressOf(*row);
}

ERewardStatus PassportModule::GetItemRewardStatus(int itemID, bool isFree) {
  if (!CheckItemIsUnlock(itemID)) return ERewardStatus::Invalid;
  const PassportData& data = Season(PassportItemConfig::Get(itemID)->Type);
  if (!isFree && !data.IsBuySenior) return ERewardStatus::Invalid;
  const std::vector<int>& taken = isFree ? data.ListGetFree : data.ListGetSenor;
  return std::count(taken.begin(), taken.end(), itemID) ? ERewardStatus::HasGet : ERewardStatus::CanGet;
}

bool PassportModule::CheckPassportRed(int type) {
  const std::vector<int> items = GetPassportItemList(type);
  return std::any_of(items.begin(), items.end(), [this](int item) {
    return GetItemRewardStatus(item, true) == ERewardStatus::CanGet ||
           GetItemRewardStatus(item, false) == ERewardStatus::CanGet;
  });
}

void PassportModule::UpdateRed() {
  const auto& rows = PassportConfig::GetList();
  RedManager::Instance().SetRed(
      ERedType::PASSPORT,
      std::any_of(rows.begin(), rows.end(), [this](const PassportCfg& row) { return CheckPassportRed(row.ID); }));
}

// ---- rewards

void PassportModule::GetItemReward(int itemID) { Take(std::span(&itemID, 1)); }
void PassportModule::GetAllReward(int type) { Take(GetPassportItemList(type)); }

void PassportModule::Take(std::span<const int> items) {
  std::vector<RewardShow> rewards;
  bool isAny = false;
  for (int id : items)
    for (const bool isFree : {true, false}) {
      if (GetItemRewardStatus(id, isFree) != ERewardStatus::CanGet) continue;
      const PassportItemCfg& row = *PassportItemConfig::Get(id);
      PassportData& data = Record(row.Type);
      (isFree ? data.ListGetFree : data.ListGetSenor).push_back(id);
      for (const RewardShow& reward : ToRewardShow((isFree ? row.RewardFree : row.RewardSenior).Pairs()))
        rewards.push_back(reward);
      isAny = true;
    }
  if (!isAny) return;
  if (!rewards.empty()) RewardManager::GetReward(rewards);
  GlobalEvent::DispatchEvent<EGameEvent::PassportChange>();
  UpdateRed();
}

// ---- the second row

void PassportModule::BuyPassport(int type) {
  const PassportCfg* row = PassportConfig::Get(type);
  if (!row || Season(type).IsBuySenior) return;
  if (!IsOpen(type)) return GlobalEvent::DispatchEvent<EGameEvent::PassportChange>();  // it ended before his eyes
  IAPManager::Buy({row->IAP, EPaidFor::Passport, type});
}

std::vector<RewardShow> PassportModule::ActivePassport(int type) {
  const PassportCfg* row = PassportConfig::Get(type);
  if (!row) return {};
  Record(type).PaidUntil = TimeHelper::GetTimeStamp() + SecondsLeft(type);
  Record(type).IsBuySenior = true;  // who has paid twice, since the store answered late, gets the gift twice
  const std::vector<RewardShow> rewards = RewardManager::GetReward(ToRewardShow(row->Reward.Pairs()));
  UpdateRed();
  GlobalEvent::DispatchEvent<EGameEvent::PassportChange>();
  return rewards;
}

EXPORT_MODULE(PassportModule)
