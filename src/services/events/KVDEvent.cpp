#include "services/events/KVDEvent.h"

#include "engine/Json.h"
#include "services/events/KVOITavrix.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"

namespace Korvo {
void KVDEvent::onLvStart(int lv, const std::string& topic, const std::string& mode, const Params& extras) {
  onRestart(lv, topic, mode);
  PostEvent("lv_start", extras);
}

void KVDEvent::onRestart(int lv, const std::string& topic, const std::string& mode) {
  _level = lv;
  _topic = topic;
  _mode = mode;
  _revives = 0;
}

void KVDEvent::onLvRevive(const Params& extras) {
  ++_revives;
  PostEvent("lv_revive", extras);
}
void KVDEvent::onLvFailed(const Params& extras) { PostEvent("lv_failed", extras); }
void KVDEvent::onLvComplete(const Params& extras) { PostEvent("lv_complete", extras); }
void KVDEvent::onLvQuit(const Params& extras) { PostEvent("lv_quit", extras); }

void KVDEvent::PostEvent(const char* name, const Params& extras) const {
  Params event;
  event["event_name"] = name;
  event["lv"] = std::to_string(_level);
  event["lv_topic"] = _topic;
  event["lv_mode"] = _mode;
  event["lv_revive_times"] = std::to_string(_revives);
  for (const auto& [key, value] : extras) event[key] = value;
  Channel::Invoke(CODE_EVENT, ToJson(event));
  event.Erase("event_name");
  if (KVOTavrixBridge::Instance) KVOTavrixBridge::Instance->TrackEvent(name, ToJson(event));
}
}  // namespace Korvo
