#include "services/time/KVUTime.h"

#include <chrono>
#include <ctime>

#include "engine/Device.h"
#include "services/base/KVLog.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/time/KVUNetworkTime.h"
#include "services/time/KVUTimeClient.h"

namespace Korvo {
constexpr std::int64_t DAY = 86'400;

KVUTime::KVUTime() : deviceClock([] { return static_cast<std::int64_t>(std::time(nullptr)); }) {
  Channel::CallBack().Add(_life, [this](int code, const std::string&) {
    const double behind = Device::Uptime() - GameTime::UnscaledNow();  // grows while no frames are played
    if (code == CODE_PAUSE && !_behind) _behind = behind;
    if (code != CODE_RESUME || !_behind) return;
    const double slept = std::max(0., behind - *std::exchange(_behind, {}));
    _slept += slept;
    Outdate(slept);
  });
}

void KVUTime::Init() { Ask(); }

bool KVUTime::IsTest() const { return _isDebug && KVLog::IsDebug(); }
void KVUTime::SetDebug(bool isDebug) { _isDebug = isDebug; }

// Only when nobody knows better, and after each failure a little later.
void KVUTime::Ask() {
  if (IsTest()) return Set(GetTimestampToUTC(), false);
  if (_isTrusted || GetSystemTime() < _askAgain) return;
  _askAgain = GetSystemTime() + _pause;
  _pause *= 2;
  KVUTimeClient::Instance().GetTime([this, question = _question](const std::string& text) {
    if (question == _question) return OnTimeResult(text);
    _askAgain = 0;
    OnTimeResult({});
  });
}

// An answer that is on its way tells the time from before.
void KVUTime::Outdate(double seconds) {
  constexpr double LONG = 10;
  if (seconds > LONG) ++_question;
}

void KVUTime::AskAgain() {
  ++_question;
  _isTrusted = false;
  _askAgain = 0;
  _pause = PAUSE;
  Ask();
}

void KVUTime::OnTimeResult(const std::string& text) {
  const std::optional<std::int64_t> utc = GetUTCTimeByDate(text);
  KVLog::Log_Time(utc ? "it is " : "the network does not tell the time", text);
  if (utc)
    Set(*utc, true);
  else if (!_utc)
    Set(GetTimestampToUTC(), false);
}

void KVUTime::Set(std::int64_t utc, bool isTrusted) {
  _utc = utc;
  _offset = GetUtc2Local(utc) - utc;  // stays until the game ends
  _knownSince = GetRealtimeSinceStartup();
  _missed = 0;
  _isTrusted = isTrusted;
  ready();
  Channel::Raise(CODE_TIME_READY);
}

void KVUTime::KeepUp(double seconds) {
  if (_behind) return;  // it is counted when he comes back
  _missed += seconds;
  Outdate(seconds);
}

std::int64_t KVUTime::GetUTCTime() {
  if (IsTest()) return GetTimestampToUTC();
  if (!_isTrusted) Ask();
  if (_utc && !_isTrusted) return GetTimestampToUTC();  // the device's, as it goes
  return _utc ? _utc + GetRealtimeSinceStartup() - _knownSince + static_cast<std::int64_t>(_missed) : 0;
}
std::int64_t KVUTime::GetLocalTime() {
  if (IsTest()) return GetTimestampToLocal();
  const std::int64_t utc = GetUTCTime();
  return utc ? utc + _offset : 0;
}

std::int64_t KVUTime::GetUtc2Local(std::int64_t utc) const {
  const std::time_t now = static_cast<std::time_t>(deviceClock());
  std::tm local{};
  localtime_r(&now, &local);
  return utc + local.tm_gmtoff;
}
int KVUTime::GetCurrentDate() const { return KVUNetworkTime::GetCurrentDate(GetTimestampToLocal()); }
int KVUTime::GetTotalDays() const { return static_cast<int>(GetTimestampToLocal() / DAY); }
int KVUTime::GetDistanceDay(int startDate) const { return GetGapDay(startDate, GetCurrentDate()); }
int KVUTime::GetDayByCohort(std::int64_t since) const {
  return since > 0 ? static_cast<int>((GetTimestampToUTC() - since) / DAY) : 0;
}

std::int64_t KVUTime::GetSystemTime() const {
  return static_cast<std::int64_t>((GameTime::UnscaledNow() + _slept) * 1000);
}

std::string KVUTime::ToText(std::int64_t time) {
  const std::time_t seconds = static_cast<std::time_t>(time);
  std::tm parts{};
  gmtime_r(&seconds, &parts);
  return fmt::format("{:04}-{:02}-{:02} {:02}:{:02}:{:02}", parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday,
                     parts.tm_hour, parts.tm_min, parts.tm_sec);
}

std::optional<std::int64_t> KVUTime::GetUTCTimeByDate(std::string_view text) {
  while (!text.empty() && static_cast<unsigned char>(text.back()) <= ' ') text.remove_suffix(1);
  constexpr std::string_view FORM = "0000-00-00 00:00:00";
  if (text.size() != FORM.size()) return {};
  for (std::size_t i = 0; i < FORM.size(); ++i)
    if (FORM[i] == '0' ? text[i] < '0' || text[i] > '9' : text[i] != FORM[i]) return {};
  const auto part = [&](std::size_t from, std::size_t count) { return KVUtil::ParseInt(text.substr(from, count)); };
  const std::chrono::year_month_day date{std::chrono::year(part(0, 4)),
                                         std::chrono::month(static_cast<unsigned>(part(5, 2))),
                                         std::chrono::day(static_cast<unsigned>(part(8, 2)))};
  if (!date.ok() || part(11, 2) > 23 || part(14, 2) > 59 || part(17, 2) > 59) return {};
  return std::chrono::sys_days(date).time_since_epoch().count() * DAY + part(11, 2) * 3600 + part(14, 2) * 60 +
         part(17, 2);
}

int KVUTime::GetGapDay(int startDate, int endDate) {
  const auto start = KVUNetworkTime::DayOf(startDate), end = KVUNetworkTime::DayOf(endDate);
  return start && end ? std::max(0, static_cast<int>(*end - *start)) : 0;
}
}  // namespace Korvo
