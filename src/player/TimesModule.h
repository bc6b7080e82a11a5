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

  // Counters that the code names.
  enum ECounter {
    FREE_KINDS = 21002,  // of towers, in place of those offered
    REVIVALS = 22004,
    PLAIN_CHOICES = 23001,  // of cards, without further buttons
    SURE_DEFENCE = 23002,   // among the cards of a free draw
    FREE_ALL_CARDS = 23003,
    FREE_CARDS = 23004,
    HINT_CONFIRM = 50004,  // a road piece
    HINT_PLACE = 50005,
    HINT_OFFERS = 50006,
    HINT_CHEST = 50007,
    HINT_FLAG = 50011,  // of a tower that sends out units
  };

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
  void TakeGains();
  void CheckDayChange();
  Task<> WatchCalendar();

  SerializeDictionary<int, int> _dicTimes{"TimesModule.Times"};
  OrderedMap<int, int> _most;                                  // GetMaxTimes when it was last looked at
  SerializeTime _lastLogin{"TimesModule.LastLoginTimeStamp"};  // the day that everybody has heard of
  std::chrono::local_days _today;                              // the day for which the counters are full
};
template <>
struct EnumRange<TimesModule::ECounter> {
  static constexpr int First = TimesModule::FREE_KINDS, Count = TimesModule::HINT_FLAG - First + 1;
};
