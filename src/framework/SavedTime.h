#pragma once
#include "framework/SavedValues.h"
#include "framework/TimeHelper.h"

// A moment in whole seconds since 1970, of UTC or as the player's clock shows it. It is stored in steps of 100
// nanoseconds since the beginning of another year.
class SerializeTime {
 public:
  static constexpr double YEAR_1 = 62135596800, YEAR_1601 = 11644473600;  // seconds from there to 1970

  explicit SerializeTime(std::string name, double epoch = YEAR_1) : _steps(std::move(name), 0), _epoch(epoch) {}
  // False until it is set, and if what was stored cannot be a date.
  bool IsSet() const { return _steps.Get() >= 1 && _steps.Get() < 3e18; }
  double Get() const { return IsSet() ? std::round(_steps.Get() / 1e7) - _epoch : 0; }
  DateTime Date() const { return DateTime(std::chrono::seconds(static_cast<std::int64_t>(Get()))); }
  void Set(double seconds) { _steps.Set((seconds + _epoch) * 1e7); }
  void Set(DateTime date) { Set(static_cast<double>(date.time_since_epoch().count())); }

 private:
  SerializeDouble _steps;
  double _epoch;
};
