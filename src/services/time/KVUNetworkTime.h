#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

namespace Korvo {
// Points in time as the strategy names them: today at nine, Monday of this week, the end of the month. All count on the
// clock of the services, local or UTC. An hour above 23 is the midnight that ends the day. Weekdays: Monday 1 to
// Sunday 7.
class KVUNetworkTime {
 public:
  static std::int64_t GetTimeStampByHour(bool isLocalZone, int hour, int minute);
  static std::int64_t GetTimeStampByDay(bool isLocalZone, int day, int hour);  // so many days from today
  // Today, or tomorrow if lastTime was today.
  static std::int64_t GetTimeStampByTomorrow(bool isLocalZone, std::int64_t lastTime, int hour, int minute);
  static std::int64_t GetTimeStampByWeekAndHour(bool isLocalZone, int week, int hour);
  // The same, or a week later if lastTime was in this week.
  static std::int64_t GetTimeStampByNextWeek(bool isLocalZone, std::int64_t lastTime, int week, int hour);
  static std::int64_t GetTimeStampByMonth(bool isLocalZone, int day, int hour);  // day 100 is the last one
  static std::int64_t GetTimeStampByEndMonth(bool isLocalZone) { return GetTimeStampByMonth(isLocalZone, 100, 100); }
  static std::int64_t GetTimeStampByNextMonth(bool isLocalZone, int day, int hour);
  static std::int64_t GetTimeStampByNextEndMonth(bool isLocalZone) {
    return GetTimeStampByNextMonth(isLocalZone, 100, 100);
  }
  static std::int64_t GetTimeStampByDate(int date, int hour);                 // 20240331; 0 if there is no such day
  static std::int64_t GetTimeStampByLocalDate(std::string_view dateAndHour);  // "20240331 8"

  static int GetWeek(std::int64_t time);
  static int GetHour(std::int64_t time);
  static int GetOnWeekOfYear(std::int64_t time);  // the week of 1 January is the first
  static int GetCurrentDate(std::int64_t time);   // 20240313
  static int GetLastDays(std::int64_t time);      // whole days from then until now
  static bool InSameWeek(std::int64_t a, std::int64_t b);

  static std::optional<std::int64_t> DayOf(int date);  // days from 1970 to 20240313
};
}  // namespace Korvo
