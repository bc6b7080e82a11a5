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

bool IsOver(const PassportData& season) {
  return season.EndTimeStamp >= 0 && season.EndTimeStamp <= TimeHelper::GetTimeStamp();
}

int NextDayOf(const PassportCfg* row) {
  const int refresh = row ? row->RefreshType : 0;
  return refresh == DAILY    ? TimeHelper::DayNumberOfDateTime(TimeHelper::GetZeroTime())
         : refresh == WEEKLY ? TimeHelper::DayNumberOfDateTime(TimeHelper::GetWeekZeroTime())
                             : 0;
}

double SecondsToNext(const PassportCfg* row) {
  const int refresh = row ? row->RefreshType : 0;
  return refresh == DAILY    ? TimeHelper::GetZeroLeftSecond()
         : refresh == WEEKLY ? TimeHelper::GetWeekZeroLeftSecond()
                             : 0;
}

PassportData NewSeason(int type) {
  const PassportCfg* row = PassportConfig::Get(type);
  const bool ends = row && row->Duration > 0;
  return {
      .Type = type, .EndTimeStamp = ends ? TimeHelper::GetTimeStamp() + row->Duration : -1, .NextDay = NextDayOf(row)};
}
}  // namespace

void PassportModule::Init() {
  Log::Info("PassportModule.Init");
  // An older version did not note it. What began this week has its full time and ends after the next one begins.
  for (PassportData& season : _data.Edit()) {
    const PassportCfg* row = PassportConfig::Get(season.Type);
    const bool isNow = season.EndTimeStamp >= TimeHelper::GetTimeStamp() + SecondsToNext(row);
    if (!season.NextDay && isNow) season.NextDay = NextDayOf(row);
  }
  Refresh();
  AddListener<EGameEvent::DayChange>([this] { Refresh(); });
  AddListener<EGameEvent::WeekChange>([this] { Refresh(); });
  AddListener<EGameEvent::PassLevel>([this] { UpdateRed(); });
  AddListener<EGameEvent::PassportUseChip>([this] { UpdateRed(); });
  AddListener<EGameEvent::StorePaid>([this](const IapOrder& order, auto& give) {
    if (order.For == EPaidFor::Passport && PassportConfig::Get(order.ID))
      give = [this, order] { return ActivePassport(order.ID); };
  });
}

PassportData& PassportModule::Record(int type) {
  const PassportData* season = &Season(type);  // first, since the list may grow
  return _data.Edit()[static_cast<std::size_t>(season - _data.Get().data())];
}

// What was paid for lasts as long as the player was told, also if he flies over the date line, where it is next week.
const PassportData& PassportModule::Season(int type) {
  constexpr int LONGEST = 7 * TimeHelper::DAY;  // else the clock was ahead when he bought it
  const int nextDay = NextDayOf(PassportConfig::Get(type));
  const double now = TimeHelper::GetTimeStamp();
  const PassportData* found = nullptr;
  for (const PassportData& season : _data.Get()) {
    if (season.Type != type) continue;
    if (now < season.PaidUntil && season.PaidUntil <= now + LONGEST) return season;
    if (season.NextDay == nextDay) found = &season;
  }
  return found ? *found : Begin(type);
}

const PassportData& PassportModule::Begin(int type) {
  constexpr int KEPT = 10;  // of each: the clock may be wrong now
  std::vector<PassportData>& all = _data.Edit();
  const auto isOne = [type](const PassportData& season) { return season.Type == type; };
  if (std::ranges::count_if(all, isOne) >= KEPT) all.erase(std::find_if(all.rbegin(), all.rend(), isOne).base() - 1);
  return *all.insert(all.begin(), NewSeason(type));  // older versions take the first
}

void PassportModule::Refresh() {
  for (const PassportCfg& row : PassportConfig::GetList()) Season(row.ID);  // its time begins now
  UpdateRed();
  GlobalEvent::DispatchEvent<EGameEvent::PassportChange>();
}

std::vector<int> PassportModule::GetOpenPassportList() {
  std::vector<int> open;
  for (const PassportCfg& row : PassportConfig::GetList())
    if (IsOpen(row.ID)) open.push_back(row.ID);
  return open;
}

bool PassportModule::IsOpen(int type) { return !IsOver(Season(type)); }

std::vector<int> PassportModule::GetPassportItemList(int type) {
  std::vector<int> items;
  for (const PassportItemCfg& row : PassportItemConfig::GetList())
    if (row.Type == type) items.push_back(row.ID);
  std::sort(items.begin(), items.end());
  return items;
}

double PassportModule::SecondsLeft(int type) {
  const PassportCfg* row = PassportConfig::Get(type);
  const PassportData& season = Season(type);
  const double now = TimeHelper::GetTimeStamp(), end = season.EndTimeStamp, untilEnd = end - now;
  if (season.NextDay != NextDayOf(row)) return season.PaidUntil - now;  // it only goes on because he has paid
  const double untilRefresh = SecondsToNext(row);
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
