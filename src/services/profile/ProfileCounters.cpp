// The counters of the profile: days, payments, minutes, levels.
#include <cmath>

#include "services/base/KVLog.h"
#include "services/profile/KVDUserData.h"
#include "services/time/KVUNetworkTime.h"
#include "services/time/KVUTime.h"

namespace Korvo {
// ---- a new day

void KVDUserData::InitCommonProperties() {
  // Any other day is a new one: the device's clock may have been years ahead.
  const int today = KVUTime::Instance().GetCurrentDate();
  // exchange notes today's date and hands back the last one noted; below 1 none was noted yet, so
  // there is nothing to reset.
  if (const int before = std::exchange(__lastRefreshTotayTime, today); before >= 1 && before != today) {
    // Before the zeros: the minutes so far belong to the old day, and counting them moves the
    // session's start on, so the new day does not get them again.
    CountMinutes();
    today_ltv = 0;
    today_lv_times_complete = today_lv_times_start = today_ad_ngs_times = today_ad_video_times = today_iap_times =
        today_online_times = 0;
    // The windows of 3 and 7 days move with the date, even if no level was played.
    GetDayLvStart();
    GetDayLvComplete();
  }

  double cents = 0;
  u_rfm_frequency = 0;
  // Payments are appended, so the last pass leaves the days since the newest one. One of 4.99 from
  // 40 days ago and one of 1.99 from 5 days ago give recency 5, frequency 1 and monetary 1.99. An
  // empty list leaves the old recency.
  for (const KVOPSPayModel& paid : m_List_PayModel) {
    u_rfm_recency = KVUNetworkTime::GetLastDays(paid.times);
    if (u_rfm_recency > 30) continue;
    ++u_rfm_frequency;
    // Whole cents, so the rounding errors of the float amounts do not add up.
    cents += std::round(static_cast<double>(paid.amounts) * 100);
  }
  u_rfm_monetary = cents / 100;

  const auto lately = [](std::vector<std::int64_t>& times) {
    // Drops what is older than 10 days; the count then takes the times less than 3 days back.
    std::erase_if(times, [](std::int64_t time) { return KVUNetworkTime::GetLastDays(time) > 10; });
    return static_cast<int>(std::count_if(times.begin(), times.end(),
                                          [](std::int64_t time) { return KVUNetworkTime::GetLastDays(time) < 3; }));
  };
  USER_I_THREE_NGS_TIMES = lately(m_List_NgsTimes);
  USER_I_THREE_VIDEO_TIMES = lately(m_List_VideoTimes);
}

void KVDUserData::SetPaySuccess(double amounts) {
  KVUTime& clock = KVUTime::Instance();
  const std::int64_t now = clock.GetLocalTime();  // the store may tell of a payment before anybody knows the time
  m_List_PayModel.push_back({static_cast<float>(amounts), now ? now : clock.GetTimestampToLocal()});
  // Runs after the payment is in the list, so that the sums include it, and before today_iap_times
  // goes up, since a new day sets that to 0.
  InitCommonProperties();
  ++u_iap_times;
  ++today_iap_times;
  u_iap_amount = std::round((u_iap_amount + amounts) * 100) / 100;
  u_iap_max = std::max(u_iap_max, amounts);
  c_iap_gap_lv = 0;
  for (KVSEventTaskModel& task : m_EventTaskLists) {
    ++task.task_period_iap_times;
    task.task_period_iap_amount += static_cast<float>(amounts);
  }
  SaveSoon();
}

// 4, 3 and 5 give 435. The digits stay apart only while kv_rfm_f and kv_rfm_m lie between 0 and 9.
int KVDUserData::GetRFM() { return u_rfm = kv_rfm_r * 100 + kv_rfm_f * 10 + kv_rfm_m; }

// ---- days

int KVDUserData::GetDay() { return u_day = KVUTime::Instance().GetDistanceDay(kv_install_data); }
int KVDUserData::GetCohort() { return u_day_cohort = KVUTime::Instance().GetDayByCohort(USER_I_INSTALL_TIME); }

int KVDUserData::GetDayN() {
  const int today = KVUTime::Instance().GetCurrentDate();
  if (TEMP_I_DAY_LASTOPEN == 0) TEMP_I_DAY_LASTOPEN = USER_I_DAY_LASTOPEN;
  // One day back is a journey, more is a clock that was wrong.
  if (KVUTime::GetGapDay(today, TEMP_I_DAY_LASTOPEN) > 1) TEMP_I_DAY_LASTOPEN = today;
  // A noted date one day ahead was left as it is, and the count waits until today passes it; one
  // further ahead was just set to today, so counting goes on with the next day.
  if (today > TEMP_I_DAY_LASTOPEN) {
    m_Int_DayGapOpen = KVUTime::GetGapDay(TEMP_I_DAY_LASTOPEN, today);
    TEMP_I_DAY_LASTOPEN = today;
    ++m_Int_DayN;
  }
  return u_day_n = m_Int_DayN;
}

// Days since the start before this one, until the trusted clock has told them. It may do so again after days of play.
void KVDUserData::UpdateDayGap() {
  const int today = KVUNetworkTime::GetCurrentDate(KVUTime::Instance().GetLocalTime());
  // m_LastOpenData is overwritten below, and this may run again in the same session, so the
  // earlier date is put aside the first time.
  if (_startBefore < 0) _startBefore = m_LastOpenData;
  // The flag is raised after this line, so the first call with a trusted clock still sets the gap
  // and later ones leave it.
  if (!_isDayGapSure) u_day_gap = KVUTime::GetGapDay(_startBefore, today);
  _isDayGapSure |= KVUTime::Instance().IsTrusted();
  m_LastOpenData = today;
}

// ---- minutes

void KVDUserData::StartOnLineTime() {
  if (_onlineSince < 0) _onlineSince = KVUTime::Instance().GetSystemTime();  // the device may say twice that he is back
}
int KVDUserData::GetOnLineTime() const {
  return _onlineSince < 0 ? 0 : static_cast<int>((KVUTime::Instance().GetSystemTime() - _onlineSince) / 1000);
}
void KVDUserData::CountMinutes() {
  // Whole minutes are booked and the start moves on by as much: after 150 seconds 2 are booked and
  // 30 seconds stay open. Without a running session minutes is 0, so _onlineSince stays -1.
  const int minutes = GetOnLineTime() / 60;
  u_online_times += minutes;
  today_online_times += minutes;
  _onlineSince += minutes * 60'000;
}
void KVDUserData::StopOnLineTime() {
  Fresh().CountMinutes();
  // Less than a minute may still be open here and is dropped.
  _onlineSince = -1;
}

// ---- levels by day

namespace {
void AddToday(std::vector<KVSKeyIValueModel>& days, int today) {
  const std::string key = std::to_string(today);
  SetKey(days, key, ValueOf(days, key) + 1);
}
int SumOfDays(const std::vector<KVSKeyIValueModel>& days, int today, int count) {
  int sum = 0;
  // With today 100 and count 3 this adds days 100, 99 and 98; a day without an entry gives 0.
  for (int day = today; day > today - count; --day) sum += std::max(0, ValueOf(days, std::to_string(day)));
  return sum;
}
}  // namespace

void KVDUserData::AddLvMainStart() {
  AddToday(m_LvMainStartList, KVUTime::Instance().GetTotalDays());
  GetDayLvStart();
}
void KVDUserData::AddLvMainComplete() {
  AddToday(m_LvMainCompleteList, KVUTime::Instance().GetTotalDays());
  GetDayLvComplete();
}
void KVDUserData::GetDayLvStart() {
  m_Int_StartDays = KVUTime::Instance().GetTotalDays();
  u_lv_times_start_d3 = SumOfDays(m_LvMainStartList, m_Int_StartDays, 3);
  u_lv_times_start_d7 = SumOfDays(m_LvMainStartList, m_Int_StartDays, 7);
}
void KVDUserData::GetDayLvComplete() {
  m_Int_CompleteDays = KVUTime::Instance().GetTotalDays();
  u_lv_times_complete_d3 = SumOfDays(m_LvMainCompleteList, m_Int_CompleteDays, 3);
  u_lv_times_complete_d7 = SumOfDays(m_LvMainCompleteList, m_Int_CompleteDays, 7);
}

// ---- levels by number

void KVDUserData::AddLvTimesStartPre(int lv) {
  SetKey(m_List_LvTimesStartPre, lv, ValueOf(m_List_LvTimesStartPre, lv) + 1);
}

// Sums over the levels below the highest one he began.
template <std::size_t N>
static void SumBelow(int highest, const std::vector<KVIKeyIValueModel>& byLevel,
                     const std::pair<int, int*> (&sums)[N]) {
  // Zeroed first, as the loop below adds. With highest 10 and a count of 3, levels 7, 8 and 9 are
  // summed; level 9 goes into the wider sums too, level 10 into none.
  for (const auto& [count, sum] : sums) *sum = 0;
  for (const auto& [level, times] : byLevel)
    for (const auto& [count, sum] : sums)
      if (level < highest && level >= highest - count) *sum += times;
}
void KVDUserData::InitAllLvTimesStartPre() {
  SumBelow(u_lv_maxStart, m_List_LvTimesStartPre,
           {{3, &c_lv_times_start_pre3},
            {5, &c_lv_times_start_pre5},
            {7, &c_lv_times_start_pre7},
            {10, &c_lv_times_start_pre10},
            {20, &c_lv_times_start_pre20},
            {30, &c_lv_times_start_pre30}});
}
void KVDUserData::InitAllLvConsumePre() {
  SumBelow(u_lv_maxStart, {},  // nobody counts what a level consumed
           {{1, &c_lv_consume_pre1}, {3, &c_lv_consume_pre3}, {5, &c_lv_consume_pre5}, {10, &c_lv_consume_pre10}});
  c_lv_prop_consume = ValueOf(m_List_LvPropConsumePre, u_lv_maxComplte);
}

// ---- tries: "0_3" for three, "1_3" once one was won

int KVDUserData::AddLvTimesSuccess(int lv, std::string_view topic, std::string_view mode) {
  const std::string key = KVUtil::ConcatKey({std::to_string(lv), topic, mode});
  const auto tries = KVUtil::GetStringBySplit(ValueOf(USER_LIST_LV_SUCCESS, key), '_', 2);
  const int count = tries.size() < 2 ? 0 : KVUtil::ParseInt(tries[1]);
  // An entry marked as won is returned as it stands, so its count no longer grows. Otherwise "0_2"
  // becomes "0_3" and 3 is returned; without an entry it is "0_1" and 1.
  if (count && KVUtil::ParseInt(tries[0]) == 1) return count;
  SetKey(USER_LIST_LV_SUCCESS, key, fmt::format("0_{}", count + 1));
  return count + 1;
}
void KVDUserData::SetlvTimesSuccess(int lv, std::string_view topic) {
  const std::string key = KVUtil::ConcatKey({topic, std::to_string(lv)});
  const auto tries = KVUtil::GetStringBySplit(ValueOf(USER_LIST_LV_SUCCESS, key), '_', 2);
  SetKey(USER_LIST_LV_SUCCESS, key, "1_" + (tries.size() < 2 ? "1" : tries[1]));
}
}  // namespace Korvo
