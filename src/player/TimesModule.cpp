#include "player/TimesModule.h"

#include "config/Shop.h"
#include "framework/DelayTimer.h"
#include "player/PurchaseModule.h"

using std::chrono::days;
using std::chrono::floor;
using std::chrono::local_days;

namespace {
enum Refill { DAILY = 1, WEEKLY = 2, EACH_BATTLE = 4, EACH_WAVE = 5, EACH_START = 6 };

// Weeks begin on Monday; the first of January 1970 was a Thursday.
auto WeekOf(local_days day) { return floor<std::chrono::weeks>(day + days(3)); }

int LimitOf(int ad) {
  const RewardedVideoCfg* row = RewardedVideoConfig::Get(ad);
  return row ? int(row->limit) : 0;
}
}  // namespace

void TimesModule::Init() {
  Log::Info("TimesModule.Init");
  for (const TimesCfg& row : TimesConfig::GetList())
    if (!_dicTimes.ContainsKey(row.ID) || row.Type == EACH_START) ResetTimes(row.ID);
  for (const TimesCfg& row : TimesConfig::GetList()) _most[row.ID] = GetMaxTimes(row.ID);
  _today = floor<days>(_lastLogin.Date());
  if (const std::chrono::year_month_day date(_today); _lastLogin.IsSet())
    Log::Info("更新缓存时间，当前缓存时间为{0}/{1}/{2}", int(date.year()), unsigned(date.month()),
              unsigned(date.day()));
  CheckDayChange();
  Start(life, WatchCalendar());
  AddListener<EGameEvent::BuyMonthCard>([this] { TakeGains(); });
  AddListener<EGameEvent::ActivityChange>([this] { TakeGains(); });
  AddListener<EGameEvent::BattleNew>([this] { ResetAll(EACH_BATTLE); });
  AddListener<EGameEvent::BattleWave>([this](bool isRevive, bool isResumed) {
    if (!isRevive && !isResumed) ResetAll(EACH_WAVE);
  });
}

int TimesModule::GetTimes(int id) { return Instance()._dicTimes.GetValue(id); }

bool TimesModule::UseTimes(int id) {
  const int left = GetTimes(id);
  if (left <= 0) return false;
  Instance()._dicTimes.SetValue(id, left - 1);
  GlobalEvent::DispatchEvent<EGameEvent::TimesChange>(id);
  return true;
}

void TimesModule::ResetTimes(int id) { Instance()._dicTimes.SetValue(id, GetMaxTimes(id)); }

int TimesModule::GetMaxTimes(int id) {
  const TimesCfg* row = TimesConfig::Get(id);
  if (!row) return 0;
  const bool hasGain = row->GainType > EShopGainType::None && row->GainType < EShopGainType::Max;
  return row->Times + (hasGain ? PurchaseModule::Instance().GetGainValue(row->GainType) : 0);
}

int TimesModule::GetTimesByAd(int ad) { return GetTimes(LimitOf(ad)); }
int TimesModule::GetMaxTimesByAd(int ad) { return GetMaxTimes(LimitOf(ad)); }

void TimesModule::ResetAll(int type) {
  for (const TimesCfg& row : TimesConfig::GetList()) {
    _most[row.ID] = GetMaxTimes(row.ID);
    if (row.Type != type || GetTimes(row.ID) == GetMaxTimes(row.ID)) continue;
    ResetTimes(row.ID);
    GlobalEvent::DispatchEvent<EGameEvent::TimesChange>(row.ID);
  }
}

// What a pass or a gift adds is there at once. Otherwise one use less would seem to be left, and a quick visit to the
// dragon pays by how many there were today.
void TimesModule::TakeGains() {
  for (const TimesCfg& row : TimesConfig::GetList()) {
    const int most = GetMaxTimes(row.ID), more = most - std::exchange(_most[row.ID], most);
    if (more <= 0) continue;
    _dicTimes.SetValue(row.ID, GetTimes(row.ID) + more);
    GlobalEvent::DispatchEvent<EGameEvent::TimesChange>(row.ID);
  }
}

Task<> TimesModule::WatchCalendar() {
  while (true) {
    co_await Seconds(1);
    CheckDayChange();
  }
}

void TimesModule::CheckDayChange() {
  const DateTime now = TimeHelper::GetDateTimeNow();
  const local_days today = floor<days>(now);
  // On the first start nothing has changed. And who travels west has his day twice, but if the date falls back by more
  // than that, the clock was wrong before and its date must not hold up those to come.
  if (!_lastLogin.IsSet() || today < _today - days(1)) {
    _today = today;
    _lastLogin.Set(now);
  }
  if (today <= _today) return;
  Log::Info("当前天数跟缓存天数不一致，发送跨天事件");
  const bool isNewWeek = WeekOf(today) > WeekOf(_today);
  _today = today;
  // All of it in one frame: who was killed in between would have his free chests twice.
  DelayTimer::Add(life, 1, false, [this, now] {
    _lastLogin.Set(now);
    ResetAll(DAILY);
    GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  });
  if (!isNewWeek) return;
  DelayTimer::Add(life, 1, false, [this] {
    ResetAll(WEEKLY);
    GlobalEvent::DispatchEvent<EGameEvent::WeekChange>();
  });
}

EXPORT_MODULE(TimesModule)
