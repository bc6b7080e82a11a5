/*
 * Passes events, revenue and questions to the analytics service by one of two ways, chosen by
 * usesModule at each call: a named entry in KVUDllInvoke, or a command through Channel. So
 * usesModule has to be set before Init and stay as it is. On the device's way, Init waits for an
 * answer, and remote values stay empty until it is TRUE_TEXT.
 */
#include "services/actions/KVOFirebaseMgr.h"

#include "services/base/KVLog.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"

namespace Korvo {
void KVOFirebaseMgr::Init() {
  KVLog::Log_Firebase("begins, reached by ", usesModule ? "a module" : "the device");
  if (usesModule) return void(KVUDllInvoke::Instance().InvokeMethod("Init"));
  KVUCallback::Instance().Request(CODE_FIREBASE, {}, [this](const std::string& answer) {
    _isReady = answer == TRUE_TEXT;
    // _isReady has to be set first: GetHighPurchase asks GetRemoteConfig, which returns an empty
    // text until then.
    if (_isReady) KVDUserData::GetInstance().kv_firebase_iap_prediction = GetHighPurchase();
  });
}

void KVOFirebaseMgr::LogEvent(const std::string& event) {
  if (usesModule)
    KVUDllInvoke::Instance().InvokeMethod("LogEvent", {event});
  else
    Channel::Invoke(CODE_FIREBASE_EVENT, event);
}

void KVOFirebaseMgr::PostEventSubRenewal(const std::string& name, double value, const std::string& currency) {
  KVLog::Log_Firebase(name, " ", value, " ", currency);
  // A module's entries take texts, so the value is formatted for it; the device gets it as a
  // number within the JSON.
  if (usesModule)
    KVUDllInvoke::Instance().InvokeMethod("PostEvent", {name, fmt::to_string(value), currency});
  else
    Channel::Invoke(CODE_FIREBASE_VALUE,
                    KVUtil::GetJsonByHashtable(Table{{"name", name}, {"value", value}, {"currency", currency}}));
}

void KVOFirebaseMgr::PostEvnetByRevenuePard(const AdRevenue& revenue) {
  if (usesModule)
    KVUDllInvoke::Instance().InvokeMethod(
        "PostRevenue", {revenue.platform, revenue.source, revenue.format, revenue.unit, fmt::to_string(revenue.value),
                        revenue.currency});
}

std::string KVOFirebaseMgr::GetRemoteConfig(const std::string& key) {
  // The module is asked without a look at _isReady, which is set by the device's answer alone.
  if (usesModule) return KVUDllInvoke::Instance().InvokeMethod("GetRemoteConfig", {key, ""});
  return _isReady ? Channel::Invoke(CODE_FIREBASE_CONFIG, key) : std::string();
}
int KVOFirebaseMgr::GetHighPurchase() { return KVUtil::ParseInt(GetRemoteConfig("high_purchase")); }
std::string KVOFirebaseMgr::GetFCM() {
  return usesModule ? KVUDllInvoke::Instance().InvokeMethod("GetToken") : Channel::Invoke(CODE_FIREBASE_TOKEN);
}
}  // namespace Korvo
