#include "services/time/KVUNetworkTime.h"

#include <chrono>

#include "services/base/KVUtil.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
constexpr std::int64_t DAY = 86'400, HOUR = 3'600, MINUTE = 60;

std::int64_t Now(bool isLocalZone) { return KVUTime::Instance().GetStrategyTime(isLocalZone); }
std::int64_t DaysOf(std::int64_t time) { return time >= 0 ? time / DAY : (time - DAY + 1) / DAY; }
std::int64_t At(std::int64_t day, int hour, int minute = 0) {
  return (hour > 23 ? (day + 1) * DAY : day * DAY + hour * HOUR) + minute * MINUTE;
}
std::chrono::year_month_day CalendarOf(std::int64_t time) {
  return std::chrono::sys_days(std::chrono::days(DaysOf(time)));
}
std::int64_t InMonth(std::chrono::year_month month, int day, int hour) {
  const auto last = std::chrono::year_month_day_last(month.year(), std::chrono::month_day_last(month.month())).day();
  const auto wanted = std::chrono::day(static_cast<unsigned>(std::clamp(day, 1, static_cast<int>(unsigned{last}))));
  return At(std::chrono::sys_days(month / wanted).time_since_epoch().count(), std::max(0, hour));
}
std::chrono::year_month MonthOf(std::int64_t time) {
  const auto date = CalendarOf(time);
  return date.year() / date.month();
}
std::int64_t MondayOf(std::int64_t time) { return DaysOf(time) - KVUNetworkTime::GetWeek(time) + 1; }
}  // namespace

std::int64_t KVUNetworkTime::GetTimeStampByHour(bool isLocalZone, int hour, int minute) {
  return At(DaysOf(Now(isLocalZone)), hour, minute);
}
std::int64_t KVUNetworkTime::GetTimeStampByDay(bool isLocalZone, int day, int hour) {
  return At(DaysOf(Now(isLocalZone)) + std::max(0, day), hour);
}
std::int64_t KVUNetworkTime::GetTimeStampByTomorrow(bool isLocalZone, std::int64_t lastTime, int hour, int minute) {
  const std::int64_t now = Now(isLocalZone);
  const bool wasToday = now - lastTime <= DAY && CalendarOf(now).day() == CalendarOf(lastTime).day();
  return At(DaysOf(now) + wasToday, hour, minute);
}
std::int64_t KVUNetworkTime::GetTimeStampByWeekAndHour(bool isLocalZone, int week, int hour) {
  return At(MondayOf(Now(isLocalZone)) + week - 1, hour);
}
std::int64_t KVUNetworkTime::GetTimeStampByNextWeek(bool isLocalZone, std::int64_t lastTime, int week, int hour) {
  return GetTimeStampByWeekAndHour(isLocalZone, week, hour) + (InSameWeek(Now(isLocalZone), lastTime) ? 7 * DAY : 0);
}
std::int64_t KVUNetworkTime::GetTimeStampByMonth(bool isLocalZone, int day, int hour) {
  return InMonth(MonthOf(Now(isLocalZone)), day, hour);
}
std::int64_t KVUNetworkTime::GetTimeStampByNextMonth(bool isLocalZone, int day, int hour) {
  return InMonth(MonthOf(Now(isLocalZone)) + std::chrono::months(1), day, hour);
}
std::int64_t KVUNetworkTime::GetTimeStampByDate(int date, int hour) {
  const std::optional<std::int64_t> day = DayOf(date);
  return day ? At(*day, hour) : 0;
}
std::int64_t KVUNetworkTime::GetTimeStampByLocalDate(std::string_view dateAndHour) {
  const auto parts = KVUtil::GetStringBySplit(dateAndHour, ' ', 2);
  return GetTimeStampByDate(KVUtil::ParseInt(parts[0]), parts.size() > 1 ? KVUtil::ParseInt(parts[1]) : 0);
}

int KVUNetworkTime::GetWeek(std::int64_t time) {
  return static_cast<int>(std::chrono::weekday(std::chrono::sys_days(std::chrono::days(DaysOf(time)))).iso_encoding());
}
int KVUNetworkTime::GetHour(std::int64_t time) { return static_cast<int>((time - DaysOf(time) * DAY) / HOUR); }
int KVUNetworkTime::GetOnWeekOfYear(std::int64_t time) {
  const std::int64_t newYear = *DayOf(GetCurrentDate(time) / 10'000 * 10'000 + 101) * DAY;
  return static_cast<int>((MondayOf(time) - MondayOf(newYear)) / 7) + 1;
}
int KVUNetworkTime::GetCurrentDate(std::int64_t time) {
  const auto date = CalendarOf(time);
  return int{date.year()} * 10'000 + static_cast<int>(unsigned{date.month()}) * 100 +
         static_cast<int>(unsigned{date.day()});
}
int KVUNetworkTime::GetLastDays(std::int64_t time) {
  const std::int64_t now = KVUTime::Instance().GetLocalTime();
  return time > 0 && now > 0 ? static_cast<int>((now - time) / DAY) : 0;
}
bool KVUNetworkTime::InSameWeek(std::int64_t a, std::int64_t b) { return MondayOf(a) == MondayOf(b); }

std::optional<std::int64_t> KVUNetworkTime::DayOf(int date) {
  const std::chrono::year_month_day day{std::chrono::year(date / 10'000),
                                        std::chrono::month(static_cast<unsigned>(date / 100 % 100)),
                                        std::chrono::day(static_cast<unsigned>(date % 100))};
  if (date < 10'000'000 || !day.ok()) return {};
  return std::chrono::sys_days(day).time_since_epoch().count();
}
}  // namespace Korvo
