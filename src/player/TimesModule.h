#pragma once
#include "config/Enums.h"
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedTime.h"

// What may be done a limited number of times, and the calendar of the whole game: a second after the date moved on
// everybody hears DayChange, and just before it WeekChange if a Monday has come. A kill in that second delays both to
// the next start.
class TimesModule final : public DataBase<TimesModule> {
 public:
  void Init() override;

  static int GetTimes(int id);     // what is left
  static bool UseTimes(int id);    // false if nothing is left
  static void ResetTimes(int id);  // as many as there may be
  static int GetMaxTimes(int id);  // with what the player bought on top
  // The same for the counter that limits a rewarded ad.
  static int GetTimesByAd(int ad);
  static int GetMaxTimesByAd(int ad);
  static int GetTimesByAd(EAd ad) { return GetTimesByAd(static_cast<int>(ad)); }
  static int GetMaxTimesByAd(EAd ad) { return GetMaxTimesByAd(static_cast<int>(ad)); }

 private:
  void ResetAll(int type);
  void CheckDayChange();
  Task<> WatchCalendar();

  SerializeDictionary<int, int> _dicTimes{"TimesModule.Times"};
  SerializeTime _lastLogin{"TimesModule.LastLoginTimeStamp"};  // the day that everybody has heard of
  std::chrono::local_days _today;                              // the day for which the counters are full
};
