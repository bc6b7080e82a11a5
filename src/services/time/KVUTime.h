#pragma once
#include "engine/Event.h"
#include "engine/Singleton.h"

namespace Korvo {
// The clock of the services. A player can set his device's clock, so the network is asked once; from then on frames are
// counted. Times are whole seconds since 1970. A local time is what the wall clock shows, counted in the same way.
//
// Until it is known every question answers 0. If nobody answers, the device's clock has to do, and the network is asked
// again now and then.
class KVUTime final : public Singleton<KVUTime> {
 public:
  KVUTime();
  void Init();

  Signal<> ready;  // the time is known, or known better than before. CODE_TIME_READY follows.
  std::int64_t GetUTCTime();
  std::int64_t GetLocalTime();
  std::int64_t GetStrategyTime(bool isLocalZone) { return isLocalZone ? GetLocalTime() : GetUTCTime(); }
  bool IsTrusted() const { return _isTrusted; }
  void KeepUp(double seconds);  // went by without frames: the device slept, or was too slow
  void AskAgain();              // a time went by that nobody may have counted

  // Testers may set the device's clock instead, while the device allows them.
  void SetDebug(bool isDebug);
  bool IsDebug() const { return _isDebug; }
  bool IsTest() const;

  // ---- the device's clock, trusted by nobody
  std::function<std::int64_t()> deviceClock;  // tests set another
  std::int64_t GetTimestampToUTC() const { return deviceClock(); }
  std::int64_t GetTimestampToLocal() const { return GetUtc2Local(deviceClock()); }
  std::int64_t GetUtc2Local(std::int64_t utc) const;
  std::int64_t GetLocalTimestamp(std::int64_t addSeconds = 0) const { return deviceClock() + addSeconds; }
  int GetCurrentDate() const;                    // 20240315
  int GetTotalDays() const;                      // since 1970
  int GetDistanceDay(int startDate) const;       // from that date until today, never below 0
  int GetDayByCohort(std::int64_t since) const;  // whole days

  // ---- durations
  std::int64_t GetSystemTime() const;  // milliseconds; goes on while the device sleeps
  std::int64_t GetRealtimeSinceStartup() const { return GetSystemTime() / 1000; }

  // ---- texts
  static std::string ToText(std::int64_t time);                                // "2024-03-13 15:20:00"
  static std::optional<std::int64_t> GetUTCTimeByDate(std::string_view text);  // the same, read
  static int GetGapDay(int startDate, int endDate);                            // never below 0

 private:
  void Ask();
  void Outdate(double seconds);
  void OnTimeResult(const std::string& text);
  void Set(std::int64_t utc, bool isTrusted);

  Life _life;
  std::int64_t _utc = 0, _offset = 0, _knownSince = 0;
  bool _isTrusted = false, _isDebug = false;
  std::optional<double> _behind;  // when the game went to the background
  double _slept = 0, _missed = 0;
  static constexpr std::int64_t PAUSE = 30'000;
  std::int64_t _askAgain = 0, _pause = PAUSE;
  int _question = 0;
};
}  // namespace Korvo
