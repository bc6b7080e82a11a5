/*
 * Turns a link that arrives as CODE_LINK into keys and values, then hands it to the profile and
 * CODE_LINK_VALUE or to analytics, as its type asks. Nothing listens until Init has run.
 */
#include "services/actions/KVDeepLinkNew.h"

#include "services/base/KVLog.h"
#include "services/events/KVDEvent.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"

namespace Korvo {
static void OnLink(const std::string& link) {
  KVLog::Log_DeepLink(link);
  const auto parts = KVDeepLinkNew::GetDeeplinkParameter(link);
  const std::string *type = parts.Find("type"), *value = parts.Find("value");
  if (!type || !value) return;
  KVLog::Log_DeepLink(*type, " brings ", *value);
  if (*type == "custom") {
    KVDUserData::GetInstance().m_DLCustomValue = *value;
    Channel::Raise(CODE_LINK_VALUE, *value);
  }
  if (*type == "event") KVDEvent::Instance().onEventOn({{"event_on", "deep_link"}, {"event_value", link}});
}

void KVDeepLinkNew::Init() { KVUCallback::Instance().AddListener(CODE_LINK, OnLink); }

// Cuts at '-' first, then each piece at '='. A piece without '=' is dropped and the first of two
// equal keys wins: "type=event-value=a-type=custom" keeps "event" and "a". So a value can hold
// neither sign.
OrderedMap<std::string, std::string> KVDeepLinkNew::GetDeeplinkParameter(std::string_view link) {
  OrderedMap<std::string, std::string> parts;
  for (const std::string& piece : KVUtil::GetStringBySplit(link, '-', link.size() + 1)) {
    const auto pair = KVUtil::GetStringBySplit(piece, '=', piece.size() + 1);
    if (pair.size() >= 2 && !parts.Contains(pair[0])) parts[pair[0]] = pair[1];
  }
  return parts;
}
}  // namespace Korvo
