/*
 * Turns the written times of the strategy into timestamps and moves a group's window through
 * opening, end, rest and reopening. Init opens the window when an item is chosen, Complete counts
 * what the player did and ends a wait, and Reset compares the window with the clock, so it has to
 * run before the window is judged. They all work on the group's record in KVDUserData, so the
 * items of a group share its times and counters. An end of 0 or less stands for no end.
 */
#include "services/strategy/KVOPSLoopType.h"

#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUNetworkTime.h"
#include "services/time/KVUTime.h"

namespace Korvo {
using Time = KVUNetworkTime;

// ---- times as texts

namespace {
constexpr std::string_view NOW = "now", DAYS = "days_from:", DAY = "day:", WEEK = "week:", MONTH = "month:",
                           DATE = "date:", END = "end";

// The numbers behind a prefix, "2-8"; the second is 0 if it is left out.
struct Numbers {
  int first = 0, second = 0;
};
// Nothing comes back if the prefix is missing or no number follows, so callers go on to the next
// form. "day:9" gives 9 and 0, "day:9-30" gives 9 and 30.
std::optional<Numbers> After(std::string_view prefix, std::string_view text) {
  if (!text.starts_with(prefix)) return {};
  const auto parts = KVUtil::GetStringBySplit(text.substr(prefix.size()), '-', 2);
  Numbers numbers;
  if (!ParseInt(parts[0], numbers.first) || (parts.size() > 1 && !ParseInt(parts[1], numbers.second))) return {};
  return numbers;
}
}  // namespace

// An empty text passes: a time that is left out is read as 0 later, which means no limit.
bool KVOPSLoopType::IsTimeExpression(const std::string& time) {
  if (time.empty() || time == NOW || time == std::string(MONTH).append(END)) return true;
  return After(DAYS, time) || After(DAY, time) || After(WEEK, time) || After(MONTH, time) || After(DATE, time);
}

// Forms without a branch here, such as days_from:, date: and seconds, fall through to
// GetOPSNextTime. The 0 handed over as lastTime has no effect there, because day: and week:, which
// need it, were answered above.
std::int64_t KVOPSLoopType::GetOPSInitTime(bool isLocalZone, const std::string& time) {
  if (time == NOW) return KVUTime::Instance().GetStrategyTime(isLocalZone);
  if (const auto at = After(DAY, time)) return Time::GetTimeStampByHour(isLocalZone, at->first, at->second);
  if (const auto at = After(WEEK, time)) return Time::GetTimeStampByWeekAndHour(isLocalZone, at->first, at->second);
  if (time == std::string(MONTH).append(END)) return Time::GetTimeStampByEndMonth(isLocalZone);
  if (const auto at = After(MONTH, time)) return Time::GetTimeStampByMonth(isLocalZone, at->first, at->second);
  return GetOPSNextTime(isLocalZone, 0, time);
}

// Only day: and week: pass lastTime on; the other forms are worked out without it. A text that is
// neither a known form nor a number ends as 0.
std::int64_t KVOPSLoopType::GetOPSNextTime(bool isLocalZone, std::int64_t lastTime, const std::string& time) {
  if (const auto at = After(DAYS, time)) return Time::GetTimeStampByDay(isLocalZone, at->first, at->second);
  if (const auto at = After(DAY, time))
    return Time::GetTimeStampByTomorrow(isLocalZone, lastTime, at->first, at->second);
  if (const auto at = After(WEEK, time))
    return Time::GetTimeStampByNextWeek(isLocalZone, lastTime, at->first, at->second);
  if (time == std::string(MONTH).append(END)) return Time::GetTimeStampByNextEndMonth(isLocalZone);
  if (const auto at = After(MONTH, time)) return Time::GetTimeStampByNextMonth(isLocalZone, at->first, at->second);
  if (const auto at = After(DATE, time)) return Time::GetTimeStampByDate(at->first, at->second);
  std::int64_t seconds = 0;
  return ParseInt64(time, seconds) ? seconds : 0;
}

// ---- windows

namespace {
KVOPSLoopModel* WindowOf(const std::string& group) { return KVDUserData::GetInstance().GetEffectiveTime(group); }
std::int64_t NowOf(const KVOPSLoopModel& window) { return KVUTime::Instance().GetStrategyTime(window.isLocalZone); }
bool IsTimed(const KVOPSItemModel& item) { return item.Ops_Duration() > 0 || item.Loop_Cd() > 0; }

// When the whole of it is over: at its closing time, or after its own length and whatever is added.
std::int64_t OuterEnd(const KVOPSItemModel& item, std::int64_t end) {
  // A closing time wins over the length. Without one, an item with length 600 and rest 300 that is
  // chosen at 1000 is wholly over at 1900, and an item with neither gets -1.
  const std::int64_t close = KVOPSLoopType::GetOPSInitTime(item.IsLocalZone(), item.OPS_CLOSE_TIME);
  return close > 0 ? close : IsTimed(item) ? end : -1;
}

void Tell(const char* what, const KVOPSItemModel& item, const KVOPSLoopModel& window) {
  const std::string end = window.endTime > 0 ? " to " + KVUTime::ToText(window.endTime) : ", without an end";
  KVLog::Log_Strategy_1(window.group, " ", what, ": ", KVUTime::ToText(window.startTime), end,
                        window.isLocalZone ? "" : " UTC");
  KVDEvent::Instance().on100Race(item.ID, what, window.startTime);
}

void ClearState(const std::string& group, const std::string& id) {
  KVDUserData::GetInstance().RemoveParams("ops_" + group);
  KVDUserData::GetInstance().RemoveParams("ops_" + id);
  KVOPersona::Instance().RemoveOPSTag(id, KVOPSLoopType::STARTED);
}
// With an offer go those that are shown beside it.
void ClearGroup(const std::string& group, const std::string& id) {
  ClearState(group, id);
  const KVOPStrategy& strategy = KVOPStrategy::Instance();
  const KVOPSItemModel* item = strategy.GetOPSItemByName_2(id);
  if (!item || item->ACTION != EnumName(KVCOPSStyle::proContrastive)) return;
  // The companions get ClearState and not ClearGroup, so items that name each other cannot loop.
  for (const auto& [other, weight] : ParseDic(item->ITEM))
    if (const KVOPSItemModel* beside = strategy.GetOPSItemByName_2(other)) ClearState(beside->GROUP, beside->ID);
}

// The window is over: when the next one is.
void Advance(std::int64_t now, const KVOPSItemModel& item, KVOPSLoopModel& window) {
  const std::int64_t length = item.Ops_Duration(), rest = item.Loop_Cd();
  const bool byCalendar = KVOPSLoopType::GetOPSInitTime(item.IsLocalZone(), item.OPS_CLOSE_TIME) > 0;
  const bool isOuterOver = window.outsideEndTime > 0 && window.outsideEndTime < now;
  if (byCalendar && (isOuterOver || item.TimesShow() <= 0)) {
    // Kept aside because endTime is overwritten before the outer end may be reckoned from it: old
    // end 1000, length 600 and rest 300 give 1900.
    const std::int64_t end = window.endTime;
    window.startTime = KVOPSLoopType::GetOPSNextTime(window.isLocalZone, window.startTime, item.OPS_OPEN_TIME);
    window.endTime = KVOPSLoopType::GetOPSNextTime(window.isLocalZone, end, item.OPS_CLOSE_TIME);
    window.outsideEndTime = window.endTime > 0 ? window.endTime : IsTimed(item) ? end + length + rest : -1;
    window.times = window.showCount = 0;
    // Reset looks at this flag and opens the window once the new start has passed.
    window.isResetActivate = true;
    return Tell("next", item, window);
  }
  if (isOuterOver) {
    window.startTime = now + rest;
    window.endTime = window.outsideEndTime = now + rest + length;
    window.times = window.showCount = 0;
    window.isResetActivate = true;
    return Tell("rest", item, window);
  }
  // With length 600 and rest 300, a window found over at 1000 comes again from 1300 to 1900. An
  // item with a rest but no length gets an empty window at now, unless isExecuteOnce is set. The
  // counters and the outer end are left alone, so shows add up over these repetitions.
  const bool isUsed = length != 0 || rest < 1 || window.isExecuteOnce;
  window.startTime = isUsed ? now + rest : now;
  window.endTime = isUsed ? now + rest + length : now;
  Tell(isUsed ? "again" : "empty", item, window);
}
}  // namespace

void KVOPSLoopType::Init(const KVOPSItemModel& item) {
  const std::int64_t now = KVUTime::Instance().GetStrategyTime(item.IsLocalZone());
  KVOPersona::Instance().SetOPSTAG(item.ID, STARTED);
  const std::int64_t end = IsTimed(item) ? now + item.Ops_Duration() : OuterEnd(item, -1);
  const std::int64_t outer = OuterEnd(item, now + item.Ops_Duration() + item.Loop_Cd());
  if (KVOPSLoopModel* window = WindowOf(item.GROUP)) {
    // Choosing an item again does not lengthen a window that has an end. One without an end gets
    // its ends filled in, while its start and counters stay.
    if (window->endTime > 0) return;
    window->endTime = end;
    window->outsideEndTime = outer;
    return;
  }
  KVOPSLoopModel window;
  window.id = item.ID;
  window.group = item.GROUP;
  window.isPauseStartTime = item.IsPauseDuration();
  window.isPauseCDTime = item.IsPauseLoopCD();
  window.startTime = now;
  window.endTime = end;
  // A closing time may fall before the item's own length is up. Length 600 from 1000 with closing
  // time 1300 ends at 1600, so the outer end is raised from 1300 to 1600.
  window.outsideEndTime = std::max(outer, end);
  window.isLocalZone = item.IsLocalZone();
  KVDUserData::GetInstance().m_List_EffectiveTime.push_back(window);
  Tell("opens", item, window);
}

void KVOPSLoopType::Complete(const KVOPSItemModel& item) {
  KVOPSLoopModel* window = WindowOf(item.GROUP);
  if (!window || NowOf(*window) <= 0) return;
  ++window->times;
  if (!window->isPauseStartTime && !window->isPauseCDTime) return;
  // It waited for this: the rest begins.
  window->isPauseStartTime = window->isPauseCDTime = false;
  // With equal start and end the window is closed at once. A rest of 300 begun at 1000 sets all
  // three to 1300, unless there is a closing time, which is taken instead. Once that has passed,
  // Reset drops the record of a looping item.
  window->startTime = window->endTime = window->outsideEndTime = OuterEnd(item, NowOf(*window) + item.Loop_Cd());
  Tell("rests", item, *window);
}

bool KVOPSLoopType::Reset(const KVOPSItemModel& item) {
  KVOPSLoopModel* window = WindowOf(item.GROUP);
  // A waiting window is ended by Complete, not by the clock.
  if (!window || window->isPauseStartTime || window->isPauseCDTime) return false;
  const std::int64_t now = NowOf(*window);
  if (now <= 0) return false;
  // Asked before the inner end, since it takes the whole record away and the next choice starts
  // from nothing. The comparison is strict: at the very second of the end the window is not over
  // yet.
  if (item.IsLoop() && window->outsideEndTime > 0 && window->outsideEndTime < now) {
    // Copied before the removal, since `window` must not be used once its record is gone.
    const std::string id = window->id;
    KVDUserData::GetInstance().RemoveEffectiveTime(item.GROUP);
    ClearGroup(item.GROUP, id);
    return true;
  }
  if (window->endTime > 0 && window->endTime < now) {
    if (!item.IsLoop()) return false;
    Advance(now, item, *window);
    // Cleared only now, because Advance reads it.
    window->isExecuteOnce = false;
    return true;
  }
  // The length counts from the moment somebody looks: a start of 1000 seen at 1500 with length 600
  // ends at 2100, not at 1600. An untimed item keeps the end it had.
  if (window->startTime > 0 && window->startTime < now && window->isResetActivate) {
    window->isResetActivate = false;
    window->startTime = now;
    if (IsTimed(item)) window->endTime = now + item.Ops_Duration();
    window->times = window->showCount = 0;
    Tell("opens again", item, *window);
    return true;
  }
  return false;
}

std::string KVOPSLoopType::GetState(const std::string& group) {
  const KVOPSLoopModel* window = WindowOf(group);
  if (!window) return {};
  if (window->isPauseStartTime) return "wait";
  const std::int64_t now = NowOf(*window);
  // The start belongs to the window and the end does not: from 1000 to 1600 it is "conduct" at
  // 1000 but no longer at 1600.
  if (window->startTime <= now && now < window->endTime) return "conduct";
  return window->isPauseCDTime ? "end" : "CD";
}
}  // namespace Korvo
