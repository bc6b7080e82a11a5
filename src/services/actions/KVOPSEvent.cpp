/*
 * Holds each event against the strategy's rules and carries out those that match. TrackEvent
 * checks how often a rule may work, then its condition, notes in the profile that it has worked,
 * and calls Fire. Fire picks the receiver by the rule's PLATFORM: the event queue, the player's
 * portrait or the achievements. One event can set off several rules, in the order of the list.
 */
#include "services/actions/KVOPSEvent.h"

#include "engine/Utf8.h"
#include "services/actions/KVOPGSMgr.h"
#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPSUserPortrait.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
void SendWithParams(const KVOAdjustModel& rule, const Table& event) {
  Table params;
  for (const KVOMathModel& clause : ParseMathDic(rule.ACTION)) {
    const std::string value = KVOPSCondition::GetConditionValue(clause.VALUE, event);
    // All or nothing: one value that cannot be found stops the whole message, so no event goes out
    // with some of its parameters missing.
    if (value.empty()) return KVLog::Log_Strategy("nobody knows ", clause.VALUE);
    params[clause.KEY] = value;
  }
  if (!params.empty()) KVDEvent::Instance().Enqueue(KVDEvent::ADJUST_PARAMS, rule.TOKEN, params);
}

void Fire(const KVOAdjustModel& rule, const Table& event) {
  EEventPlatform platform{};
  if (!EnumFromName(rule.PLATFORM, platform)) return;
  KVLog::Log_Strategy("tells ", rule.PLATFORM, ": ", rule.TOKEN, " ", rule.ACTION);
  // A rule for the user's portrait needs no token, because its ACTION says what to note; the other
  // platforms have nothing to address without one.
  if (rule.TOKEN.empty() && platform != EEventPlatform::user) return;
  const auto action = ParseDic(rule.ACTION);
  switch (platform) {
    case EEventPlatform::adjust: return KVDEvent::Instance().Enqueue(KVDEvent::ADJUST, rule.TOKEN);
    case EEventPlatform::firebase: return KVDEvent::Instance().Enqueue(KVDEvent::FIREBASE, rule.TOKEN);
    case EEventPlatform::adjust_params: return SendWithParams(rule, event);
    case EEventPlatform::user: return KVOPSUserPortrait::Instance().SetUserPortraitByFormat(ParseMathDic(rule.ACTION));
    case EEventPlatform::unlock:
      // The rule's ID names the count and the goal, its TOKEN is what the device is asked to
      // unlock. With "complete" in the ACTION the goal must be reached; without it, the matching
      // event is enough.
      if (!action.Contains("complete") || KVOPGSMgr::IsUnlock(rule.ID)) KVOPGSMgr::Unlock(rule.TOKEN);
      return;
    case EEventPlatform::increment:
      if (const std::string* steps = action.Find("steps")) {
        const int count = KVUtil::ParseInt(*steps);
        // A fixed number is sent as it is: "steps=5" adds 5. Below 1, the steps come from the
        // count: at 120 with 100 told, 20. GetSetps marks them as told, so it must run in this
        // case alone. If it returns 0, Increment sends nothing.
        KVOPGSMgr::Increment(rule.TOKEN, count >= 1 ? count : KVOPGSMgr::GetSetps(rule.ID));
      }
  }
}
}  // namespace

void KVOPSEvent::TrackEvent(const Table& event) {
  KVDUserData& my = KVDUserData::GetInstance();
  const int today = KVUTime::Instance().GetCurrentDate();
  for (const KVOAdjustModel& rule : KVOPStrategy::Instance().GetEventList()) {
    if (rule.PLATFORM.empty()) continue;  // not complete yet
    const KVLog::Context context(Enum_Log::AutoEvent, rule.ID + ": ");
    const std::string_view once = Trim(rule.ONCE);
    const bool isOnce = once == KVOAdjustModel::EVER, isDaily = once == KVOAdjustModel::DAILY;
    if (!isOnce && !isDaily && once != KVOAdjustModel::ALWAYS) {
      KVLog::Log_Warning("nobody knows how often rule ", rule.ID, " may work: ", rule.ONCE);
      continue;
    }
    // For this kind the entry's presence decides; for the daily one its value does, so yesterday's
    // entry does not block today.
    if (isOnce && FindKey(my.m_EventUploadOnce, rule.ID) != my.m_EventUploadOnce.end()) continue;
    if (isDaily && ValueOf(my.m_EventUploadOnceDay, rule.ID) == today) continue;
    if (!CheckRuleType(rule.TYPE, rule.CONDITION, event)) continue;
    // Noted after the condition has held, so an event that does not match leaves the rule free for
    // a later one.
    if (isOnce) my.AddEventUploadOnce(rule.ID, 1);
    if (isDaily) my.AddEventUploadOnceDay(rule.ID, today);
    Fire(rule, event);
  }
}
}  // namespace Korvo
