/*
 * Shows the pushes that are set and lets one be moved or all be sent again in another language.
 * Each stored push has an id as its key and "start&interval" as its value, where the start is a
 * point in time; PushSend gets the seconds from now instead. Building the page also tidies the
 * stored list, before its lines are made.
 */
#include "services/actions/KVOFirebaseMgr.h"
#include "services/actions/KorvoSDK.h"
#include "services/panel/KVUIGm.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
// "1d 1h 1m", "59s"
std::string GetSimpleTime(std::int64_t seconds) {
  std::string text;
  // Once a unit is written, the smaller ones follow even at zero, but for the seconds: 86,460
  // gives "1d 0h 1m" and 90 gives "1m 30s". Zero and negative times match no unit and end as "0s".
  for (const auto& [unit, length] : {std::pair("d ", 86'400), {"h ", 3'600}, {"m ", 60}, {"s ", 1}}) {
    if (seconds >= length || (!text.empty() && length > 1)) text += std::to_string(seconds / length) + unit;
    seconds %= length;
  }
  // Each unit brings a space behind it, and the last one is cut off.
  return text.empty() ? "0s" : text.substr(0, text.size() - 1);
}

void SendAnew(int id, std::int64_t start, std::int64_t interval) {
  // An id the strategy doesn't know sends nothing.
  if (const KVOPSPushModel* push = KVOPStrategy::Instance().GetPushModelByID(std::to_string(id)))
    KorvoSDK::PushSend(push->NODE, start, interval);
}

// All that is set, in the language he has chosen.
void SendAllAnew() {
  // A copy, so that the loop holds even if sending changes the stored list.
  const auto all = KVDUserData::GetInstance().m_List_Push;
  for (const KVSKeySValueModel& push : all) {
    const auto times = KVUtil::GetStringBySplit(push.value, '&', 2);
    // With the clock at 400, "1000&60" is sent in 600 seconds and then every 60; a start that has
    // passed becomes 0.
    SendAnew(KVUtil::ParseInt(push.key),
             std::max<std::int64_t>(0, KVUtil::ParseInt(times[0]) - KVUTime::Instance().GetLocalTimestamp()),
             KVUtil::ParseInt(times.back()));
  }
}
}  // namespace

std::vector<GmLine> PushPage() {
  KVDUserData& my = KVDUserData::GetInstance();
  const std::int64_t now = KVUTime::Instance().GetLocalTimestamp();
  std::vector<GmLine> lines = {
      {.label = "May he be told?",
       .value = "ask",
       .tap =
           [] {
             KVOPushMgr::Instance().CheckPermission([](bool isAllowed) { KVUIGm::Hint(isAllowed ? "yes" : "no"); });
           }},
      {.label = "Ask him",
       .tap = [] { KVOPushMgr::Instance().RequestPermission([](const std::string& said) { KVUIGm::Hint(said); }); }},
      {.label = "Opened the game", .value = KorvoSDK::PushClickNode()},
      {.label = "Language: cn tc jp pt fr it es de ru, or the device's",
       .value = my.m_Push_Language,
       .edit =
           [](const std::string& language) {
             // The language is stored first, since the pushes are sent again for its sake.
             KVDUserData::GetInstance().m_Push_Language = language;
             SendAllAnew();
             KVUIGm::Refresh();
           }},
      {.label = "Address for messages", .value = KVOFirebaseMgr::Instance().GetFCM()},
      {.label = "Settings of the system", .tap = [] { KorvoSDK::PushGotoNotification(); }},
      GmHeading("What is set, and in how many seconds")};
  // Drops from the stored list what is past and doesn't repeat: at 1000, "900&0" goes, while
  // "900&60" stays.
  std::erase_if(my.m_List_Push, [&](const KVSKeySValueModel& push) {
    const auto times = KVUtil::GetStringBySplit(push.value, '&', 2);
    return KVUtil::ParseInt(times[0]) < now && KVUtil::ParseInt(times.back()) < 1;
  });
  for (const KVSKeySValueModel& push : my.m_List_Push) {
    const auto times = KVUtil::GetStringBySplit(push.value, '&', 2);
    const int id = KVUtil::ParseInt(push.key);
    // A repeating push may have a start in the past. The label then says "in 0s", while the value
    // shows the negative number.
    const std::int64_t start = KVUtil::ParseInt(times[0]) - now, interval = KVUtil::ParseInt(times.back());
    const KVOPSPushModel* row = KVOPStrategy::Instance().GetPushModelByID(push.key);
    lines.push_back({.label = fmt::format("{} {}, in {}{}", push.key, row ? row->NODE : "", GetSimpleTime(start),
                                          interval ? ", then every " + GetSimpleTime(interval) : ""),
                     .value = std::to_string(start),
                     .edit = [id, interval](const std::string& seconds) {
                       // The number counts from now, not as a point in time, and must be at least
                       // 1. The interval stays as it was when the page was built.
                       if (const int start = KVUtil::ParseInt(seconds); start >= 1)
                         SendAnew(id, start, interval);
                       else
                         KVUIGm::Hint("needs a number of seconds");
                       KVUIGm::Refresh();
                     }});
  }
  return lines;
}
}  // namespace Korvo
