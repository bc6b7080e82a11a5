#pragma once
#include <chrono>
#include <cstdint>
#include <string>

// The calendar. Stamps are whole seconds of UTC since 1970; a DateTime is what a clock on the player's wall shows.
// It starts from the device's clock or the network's time and then counts frames, so a battle goes the same way
// however fast it is played, and setting the device's clock moves nothing.
using DateTime = std::chrono::local_seconds;

class TimeHelper {
 public:
  static void Init();  // by the device's clock
  static void SyncTimeStamp(double ts);
  // While the game is in the background no frames are counted: time is taken up again by the device.
  static void OnPause();
  static void OnResume();

  // The same for frames that a slow machine left out, or one that slept. Who shows the game to somebody calls it all
  // the time, with the seconds since the device was switched on.
  static void KeepUp(double uptime);

  static constexpr int DAY = 86400;  // seconds
  static double GetTimeStamp();
  static std::int64_t Now() { return static_cast<std::int64_t>(GetTimeStamp()); }
  static std::int64_t NextMidnight() { return static_cast<std::int64_t>(GetZeroTimeStamp()); }
  static DateTime GetDateTimeNow();
  static DateTime GetDateTime(std::int64_t time);
  static int DayNumberOfDateTime(DateTime dateTime);  // 20260305

  // The next midnight, the one that begins a Monday, the one that begins a month; a day has 24 hours.
  static DateTime GetZeroTime();
  static DateTime GetWeekZeroTime();
  static DateTime GetMonthZeroTime();
  static double GetZeroLeftSecond();
  static double GetWeekZeroLeftSecond();
  static double GetMonthZeroLeftSecond();
  static double GetZeroTimeStamp();

  // Durations.
  static std::string SecondsToHMS(float seconds);  // 25:01:01
  static std::string SecondsToString2(float seconds) { return SecondsToHMS(seconds); }
  static std::string SecondsToDHMS(float seconds);  // 1d 01:01:01, with the day's own word; 23:59:59 below a day
  static std::string SecondsToDHM(float seconds);   // 01d 01h or 23h 59m
  static std::string SecondsToHM(float seconds);
  static std::string SecondsToMS(float seconds);
  static std::string SecondsToString(float seconds);  // the largest unit alone: 01h
};
