#include "framework/TimeHelper.h"

#include <ctime>

#include "engine/Device.h"
#include "engine/Time.h"
#include "framework/Util.h"
#include "services/time/KVUTime.h"

using std::chrono::days;
using std::chrono::floor;
using std::chrono::seconds;

namespace {
double serverStartTimeStamp = 0;                     // UTC at the last setting
double localStartTime = 0;                           // the frames' clock at that moment
double pausedAt = -1;                                // the device's uptime; -1 while the game runs
double seenUptime = -1, seenFrames = 0, missed = 0;  // of KeepUp

double ExactTimeStamp() { return serverStartTimeStamp + (GameTime::UnscaledNow() - localStartTime); }

DateTime Midnight(DateTime day, days later) { return floor<days>(day) + later; }
double SecondsTo(DateTime time) { return static_cast<double>((time - TimeHelper::GetDateTimeNow()).count()); }

struct Parts {
  explicit Parts(float s)
      : day(std::floor(s / TimeHelper::DAY)),
        hour(std::floor(std::fmod(s, static_cast<float>(TimeHelper::DAY)) / 3600)),
        allHours(std::floor(s / 3600)),
        minute(std::floor(std::fmod(s, 3600.f) / 60)),
        allMinutes(std::floor(s / 60)),
        second(std::floor(std::fmod(s, 60.f))) {}
  float day, hour, allHours, minute, allMinutes, second;
};
}  // namespace

void TimeHelper::Init() { SyncTimeStamp(Device::Time()); }

void TimeHelper::SyncTimeStamp(double ts) {
  serverStartTimeStamp = ts;
  localStartTime = GameTime::UnscaledNow();
  missed = 0;
  seenUptime = -1;
}

void TimeHelper::OnPause() { pausedAt = Device::Uptime(); }

void TimeHelper::OnResume() {
  if (pausedAt >= 0) serverStartTimeStamp += Device::Uptime() - pausedAt;
  pausedAt = seenUptime = -1;
}

void TimeHelper::KeepUp(double uptime) {
  const double frames = GameTime::UnscaledNow();
  if (seenUptime >= 0) missed += uptime - seenUptime - (frames - seenFrames);
  seenUptime = uptime;
  seenFrames = frames;
  if (missed <= 1) return;
  Korvo::KVUTime::Instance().KeepUp(missed);
  serverStartTimeStamp += std::exchange(missed, 0);
}

double TimeHelper::GetTimeStamp() { return std::floor(ExactTimeStamp()); }
DateTime TimeHelper::GetDateTimeNow() { return GetDateTime(static_cast<std::int64_t>(GetTimeStamp())); }

DateTime TimeHelper::GetDateTime(std::int64_t time) {
  const std::time_t utc = time;
  std::tm local{};
  localtime_r(&utc, &local);
  return DateTime(seconds(time + local.tm_gmtoff));
}

int TimeHelper::DayNumberOfDateTime(DateTime dateTime) {
  const std::chrono::year_month_day day(floor<days>(dateTime));
  return int(day.year()) * 10000 + static_cast<int>(unsigned(day.month()) * 100 + unsigned(day.day()));
}

DateTime TimeHelper::GetZeroTime() { return Midnight(GetDateTimeNow(), days(1)); }

DateTime TimeHelper::GetWeekZeroTime() {
  const DateTime now = GetDateTimeNow();
  const std::chrono::weekday today(floor<days>(now));
  return Midnight(now, days(8 - today.iso_encoding()));
}

DateTime TimeHelper::GetMonthZeroTime() {
  const std::chrono::year_month_day today(floor<days>(GetDateTimeNow()));
  return std::chrono::local_days(today.year() / today.month() / 1 + std::chrono::months(1));
}

double TimeHelper::GetZeroLeftSecond() { return SecondsTo(GetZeroTime()); }
double TimeHelper::GetWeekZeroLeftSecond() { return SecondsTo(GetWeekZeroTime()); }
double TimeHelper::GetMonthZeroLeftSecond() { return SecondsTo(GetMonthZeroTime()); }
double TimeHelper::GetZeroTimeStamp() { return GetTimeStamp() + GetZeroLeftSecond(); }

std::string TimeHelper::SecondsToHMS(float seconds) {
  const Parts t(seconds);
  return Util::Format("{0:00}:{1:00}:{2:00}", t.allHours, t.minute, t.second);
}

std::string TimeHelper::SecondsToDHMS(float seconds) {
  const Parts t(seconds);
  if (t.day < 1) return Util::Format("{0:00}:{1:00}:{2:00}", t.hour, t.minute, t.second);
  return Util::Format("{0}{1}{2:00}:{3:00}:{4:00}", t.day, Util::GetLocalize("str_day"), t.hour, t.minute, t.second);
}

std::string TimeHelper::SecondsToDHM(float seconds) {
  const Parts t(seconds);
  const std::string hour = Util::GetLocalize("str_hour");
  if (t.day < 1) return Util::Format("{0:00}{1}{2:00}{3}", t.hour, hour, t.minute, Util::GetLocalize("str_minute"));
  return Util::Format("{0:00}{1}{2:00}{3}", t.day, Util::GetLocalize("str_day"), t.hour, hour);
}

std::string TimeHelper::SecondsToHM(float seconds) {
  const Parts t(seconds);
  return Util::Format("{0:00}:{1:00}", t.allHours, t.minute);
}

std::string TimeHelper::SecondsToMS(float seconds) {
  const Parts t(seconds);
  return Util::Format("{0:00}:{1:00}", t.allMinutes, t.second);
}

std::string TimeHelper::SecondsToString(float seconds) {
  const Parts t(seconds);
  for (const auto& [number, word] :
       {std::pair(t.allHours, "str_hour"), {t.minute, "str_minute"}, {t.second, "str_second"}})
    if (number != 0) return Util::Format("{0:00}{1}", number, Util::GetLocalize(word));
  return "0";
}
