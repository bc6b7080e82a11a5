/*
 * Sets the strategy's notifications at the device and takes them back. ActionAuto, run by Init, on
 * each return, after a late permission or a change of language, and send, for a single node, both
 * ask for permission and weigh the CONDITION before Schedule hands one over. Schedule finds the
 * texts, clears the group, then tells the device and the profile's list, so that the two change
 * together. Two static functions read REPEATING: one gives the seconds until the first time, the
 * other the rhythm. Init has to run before SetLanguage can set anything anew.
 */
#include "services/actions/KVOPushMgr.h"

#include "services/base/KVLog.h"
#include "services/device/Device.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUNetworkTime.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR, WEEK = 7 * DAY;

// The numbers behind "week:6-10"; nothing if that is not how it begins, 0 for those left out.
std::optional<std::array<int, 3>> After(std::string_view prefix, std::string_view text) {
  // The colon belongs to the prefix, so "days:3-18-0" is not taken for "day:" and it does not
  // matter which of them a caller tries first.
  if (!text.starts_with(prefix)) return {};
  std::array<int, 3> numbers{};
  const auto parts = KVUtil::GetStringBySplit(text.substr(prefix.size()), '-', 3);
  // "day:20" gives {20, 0, 0}, but one part that is no number spoils the whole, and the callers
  // then end at 0.
  for (std::size_t i = 0; i < parts.size(); ++i)
    if (!ParseInt(parts[i], numbers[i])) return {};
  return numbers;
}
}  // namespace

void KVOPushMgr::Init() {
  KVDUserData& my = KVDUserData::GetInstance();
  // The flag is cleared as it is read, so a second Init would not take everything back again.
  if (std::exchange(my.m_IsNewPushVer, false)) cancelAll();
  KVUCallback& device = KVUCallback::Instance();
  device.AddListener(CODE_PUSH_OPENED, [this](const std::string& id) {
    // An empty id must not wipe out the one that PushClickNode answers with.
    if (id.empty()) return;
    _openId = id;
    const KVOPSPushModel* push = KVOPStrategy::Instance().GetPushModelByID(id);
    if (push && clicked) clicked(push->NODE);
  });
  device.AddListener(CODE_PUSH_TAPPED, [](const std::string& id) {
    const KVOPSPushModel* push = KVOPStrategy::Instance().GetPushModelByID(id);
    if (!push) return;
    KVDEvent::Instance().onOpsClick({id, "localPush", push->NODE, ""});
    KVDEvent::Instance().onOpsSuccess({id, "localPush", push->NODE, ""});
  });
  device.AddListener(CODE_RESUME, [this](const std::string&) { ActionAuto(); });
  const KVLog::Context context(Enum_Log::Push);
  // Abandoned ones are taken back while they are dropped, because cancelGroup walks the strategy's
  // list and would not reach them later.
  KVOPStrategy::Instance().DropPushes([this](const KVOPSPushModel& push) {
    if (push.ABANDON == ON) cancelID(push.ID);
    return push.ABANDON == ON;
  });
  ActionAuto();
  // Set last: a language given before Init is just kept, and the ActionAuto above already uses it.
  _isInit = true;
}

void KVOPushMgr::CheckPermission(std::function<void(bool)> answer) {
  if (KVUtil::IsEditor()) return answer(true);
  KVUCallback::Instance().Request(CODE_PUSH_ALLOWED, {}, IsTrue(std::move(answer)));
}
void KVOPushMgr::RequestPermission(std::function<void(const std::string&)> answer) {
  if (KVUtil::IsEditor()) return answer(TRUE_TEXT);
  KVUCallback::Instance().Request(CODE_PUSH_ASK, {}, [this, answer = std::move(answer)](const std::string& payload) {
    KVLog::Log_Push("may he be told anything? ", payload);
    // After a refusal ActionAuto has set nothing, so a yes has to run it again. Its own check then
    // clears _isRefused.
    if (payload == TRUE_TEXT && _isRefused) ActionAuto();
    if (answer) answer(payload);
  });
}

void KVOPushMgr::ActionAuto() {
  CheckPermission([this](bool isAllowed) {
    _isRefused = !isAllowed;
    if (!isAllowed) return KVLog::Log_Push("nobody may tell the player anything");
    // If two of one group may both come, the later in the list stays, because Schedule takes the
    // earlier back.
    for (const KVOPSPushModel& push : KVOPStrategy::Instance().GetPushList())
      if (push.AUTO == ON && !push.isSend && KVOPSCondition::AnalyzingCondition(push.CONDITION))
        Schedule(push, GetStartSeconds(push), GetIntervalSeconds(push));
  });
}

void KVOPushMgr::send(const std::string& node, std::int64_t startSeconds, std::int64_t intervalSeconds) {
  const KVOPSPushModel* push = KVOPStrategy::Instance().GetPushModelByNode(node);
  if (!push) return KVLog::Log_Push("there is no notification for ", node);
  // The notification is copied, since the answer may come later and must not depend on a pointer
  // into the strategy's list.
  CheckPermission([this, push = *push, startSeconds, intervalSeconds](bool isAllowed) {
    if (!isAllowed || !KVOPSCondition::AnalyzingCondition(push.CONDITION))
      return KVLog::Log_Push(push.NODE, isAllowed ? " is not for this player" : " may not be told");
    // Anything below 1 means the notification's own time. A start of 60 alone comes in a minute
    // and then in the rhythm of REPEATING, if it has LOOP; an interval of 0 does not switch that
    // rhythm off.
    Schedule(push, startSeconds >= 1 ? startSeconds : GetStartSeconds(push),
             intervalSeconds >= 1 ? intervalSeconds : GetIntervalSeconds(push));
  });
}
void KVOPushMgr::_sendID(const std::string& ID, std::int64_t startSeconds, std::int64_t intervalSeconds) {
  const KVLog::Context context(Enum_Log::Push);
  if (const KVOPSPushModel* push = KVOPStrategy::Instance().GetPushModelByID(ID))
    send(push->NODE, startSeconds, intervalSeconds);
}

void KVOPushMgr::Schedule(const KVOPSPushModel& push, std::int64_t start, std::int64_t interval) {
  const auto texts = GetPushListInfo(push);
  const std::string *title = texts.Find("title"), *content = texts.Find("content");
  // Checked before cancelGroup, so one without a text or a time to come does not push out what its
  // group has waiting.
  if (!title || !content || title->empty() || content->empty() || push.ID < 0 || start <= 0)
    return KVLog::Log_Push(push.NODE, " says nothing, or its time has passed");
  // The group holds the notification itself too, so setting it twice leaves one. After the send,
  // this would take back the new one as well.
  cancelGroup(push.GROUP);
  Channel::Invoke(
      CODE_PUSH_SEND,
      KVUtil::GetJsonByHashtable(
          Table{{"id", push.ID}, {"title", *title}, {"content", *content}, {"start", start}, {"interval", interval}}));
  KVDUserData::GetInstance().AddPush(push.ID, KVUTime::Instance().GetLocalTimestamp(start), interval);
  KVLog::Log_Push(push.NODE, " comes in ", start, " seconds, then every ", interval);
}

void KVOPushMgr::cancelNodeByGroup(const std::string& node) {
  if (const KVOPSPushModel* push = KVOPStrategy::Instance().GetPushModelByNode(node)) cancelGroup(push->GROUP);
}
void KVOPushMgr::cancelGroup(const std::string& group) {
  // Schedule hands over no ID below 0, so there is nothing to take back for those.
  for (const KVOPSPushModel& push : KVOPStrategy::Instance().GetPushList())
    if (push.GROUP == group && push.ID >= 0) cancelID(push.ID);
}
void KVOPushMgr::cancelID(int ID) {
  KVLog::Log_Push(ID, " is taken back");
  Channel::Invoke(CODE_PUSH_CANCEL, std::to_string(ID));
  KVDUserData::GetInstance().RemovePush(ID);
}
void KVOPushMgr::cancelAll() {
  KVDUserData::GetInstance().m_List_Push.clear();
  Channel::Invoke(CODE_PUSH_CANCEL_ALL);
}

std::string KVOPushMgr::PushClickNode() {
  // The device is asked only while no id is known. The id is kept, so later calls give the same
  // node until another notification is opened.
  if (_openId.empty()) _openId = Channel::Invoke(CODE_PUSH_OPENED);
  if (_openId.empty()) return {};
  KVLog::Log_Push("the game was opened by ", _openId);
  const KVOPSPushModel* push = KVOPStrategy::Instance().GetPushModelByID(_openId);
  return push ? push->NODE : std::string();
}

// ---- languages

void KVOPushMgr::SetLanguage(const std::string& language) {
  // The resulting names are compared, not the codes: from "zh-TW" to "zh-HK" both are "tc", and
  // nothing is set anew.
  const std::string before = GetLanguage();
  _language = language;
  if (_isInit && GetLanguage() != before) ActionAuto();
}

std::string KVOPushMgr::GetLanguage() const {
  const std::string& forced = KVDUserData::GetInstance().m_Push_Language;
  if (KVLog::IsDebug() && !forced.empty()) return forced;
  const std::string language = _language.empty() ? DeviceQueries::UTGetLanguage() : _language;
  const std::size_t dash = language.find('-');
  if (dash == language.npos) return {};
  // Whole codes go first, or "zh-TW" would end as "cn" and "ja-JP" as "ja". Of the rest, "zh-CN"
  // becomes "cn" and "de-DE" becomes "de".
  for (const auto& [locale, name] : {std::pair("zh-TW", "tc"), {"zh-HK", "tc"}, {"zh-MO", "tc"}, {"ja-JP", "jp"}})
    if (language == locale) return name;
  return language.starts_with("zh") ? "cn" : language.substr(0, dash);
}

OrderedMap<std::string, std::string> KVOPushMgr::GetPushListInfo(const KVOPSPushModel& push) const {
  const std::string language = GetLanguage();
  // A language without a text of its own falls back to INFO.
  for (const auto& [name, texts] : KVOPSPushModel::LANGUAGES)
    if (name == language && !(push.*texts).empty()) return ParseDic(push.*texts);
  return ParseDic(push.INFO);
}

// ---- times

std::int64_t KVOPushMgr::GetStartSeconds(const KVOPSPushModel& push) {
  const KVUTime& clock = KVUTime::Instance();
  const bool isLocal = push.TIME_ZONE != KVOPSItemModel::UTC;
  // As now comes from the chosen clock, rounding down to a whole day gives midnight in that zone,
  // and the times below are reckoned from it.
  const std::int64_t now = isLocal ? clock.GetTimestampToLocal() : clock.GetTimestampToUTC(), today = now / DAY * DAY;
  // 0 stands for a time that has passed, which Schedule refuses. Otherwise it is one second after
  // the moment.
  const auto until = [&](std::int64_t time) { return time > now ? time - now + 1 : 0; };
  int seconds = 0;
  if (ParseInt(push.REPEATING, seconds)) return std::max(0, seconds);
  if (const auto at = After("day:", push.REPEATING)) {
    // At 18:00, day:20-0 gives 7200 + 1 = 7201 seconds. At 21:00 today's time is over, so a day is
    // added: 82800 + 1 = 82801.
    const std::int64_t time = today + (*at)[0] * HOUR + (*at)[1] * MINUTE;
    return until(time > now ? time : time + DAY);
  }
  // Counted from today's midnight, not from now: at 20:00, days:3-18-0 is 70 hours away, 252001
  // seconds. days:0-18-0 has passed by then and gives 0.
  if (const auto at = After("days:", push.REPEATING))
    return until(today + (*at)[0] * DAY + (*at)[1] * HOUR + (*at)[2] * MINUTE);
  if (const auto at = After("week:", push.REPEATING)) {
    // The % 7 makes Sunday 0, whether it is written as 0 or 7. On Friday at 12:00, week:6-10 goes
    // back 5 days to Sunday and 6 ahead to Saturday at 10:00: 22 hours, 79201 seconds.
    const std::int64_t sunday = today - KVUNetworkTime::GetWeek(now) % 7 * DAY;
    const std::int64_t time = sunday + (*at)[0] % 7 * DAY + (*at)[1] * HOUR;
    return until(time > now ? time : time + WEEK);
  }
  if (push.REPEATING.starts_with("date:"))
    if (const auto time = KVUTime::GetUTCTimeByDate(std::string_view(push.REPEATING).substr(5))) return until(*time);
  return 0;
}

std::int64_t KVOPushMgr::GetIntervalSeconds(const KVOPSPushModel& push) {
  if (push.LOOP != ON) return 0;
  int seconds = 0;
  if (ParseInt(push.REPEATING, seconds)) return std::max(0, seconds);
  if (After("day:", push.REPEATING)) return DAY;
  // days:3-18-0 comes again after 3 days, 259200 seconds; the hour matters just for the first
  // time. A date has no rhythm and ends at 0 below.
  if (const auto at = After("days:", push.REPEATING)) return (*at)[0] * DAY;
  return After("week:", push.REPEATING) ? WEEK : 0;
}
}  // namespace Korvo
