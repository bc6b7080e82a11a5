// What analytics hears of the strategy, of ads and of the store.
#include "services/base/KVUtil.h"
#include "services/events/KVDEvent.h"
#include "services/profile/KVDUserData.h"
#include "services/time/KVUTime.h"

namespace Korvo {
void KVDEvent::PostOps(const char* name, const OpsEvent& item, const Table& extras) {
  PostEvent(name,
            {{"ops_id", item.id}, {"ops_style", item.style}, {"ops_node", item.node}, {"ops_params", item.nodeParams}},
            extras);
}

void KVDEvent::onAdEvent(const std::string& what, const std::string& type, const std::string& platform) {
  for (const char* name : {"ad_show", "ad_close", "ad_reward"})
    if (what == name) PostEvent(name, {{"ad_type", type}, {"ad_platform", platform}}, {});
}

void KVDEvent::onEventLTV(const Revenue& revenue) {
  if (revenue.type == "test") return;
  Table event{{"ltv_source", revenue.type}, {"ltv", revenue.amount}, {"ltv_type", revenue.ltvType}};
  for (const auto& [key, value] :
       {std::pair("ad_unit_id", &revenue.unit), {"ad_country", &revenue.country}, {"ad_version", &revenue.version}})
    if (!value->empty()) event[key] = *value;
  PostEvent("ad_revenue", std::move(event), {});
}

void KVDEvent::onStoreShow(const std::string& node) {
  PostEvent("store_show", {{"store_node", node}}, {});
  _storeNode = node;
}
void KVDEvent::onStoreClick(const std::string& product, const std::string& node) {
  if (!node.empty()) _storeNode = node;
  _product = product;
  PostEvent("store_click", {{"store_id", product}, {"store_node", _storeNode}}, {});
}
void KVDEvent::onStoreSuccess() {
  PostEvent("store_success", {{"store_id", _product}, {"store_node", _storeNode}}, {});
}

void KVDEvent::onEventOn(const Table& extras) { PostEvent("event_on", {}, extras); }

void KVDEvent::on100Race(const std::string& id, const std::string& what, std::int64_t startTime) {
  constexpr const char* RACE = "race_100";
  const KVUTime& clock = KVUTime::Instance();
  if (id == RACE)
    onEventOn({{"event_on", RACE},
               {"event_value",
                KVUtil::ConcatKey({what, std::to_string(startTime), std::to_string(KVUTime::Instance().GetUTCTime()),
                                   std::to_string(clock.GetSystemTime())})}});
}

// ---- resources: "res_coin" and so on

int KVDEvent::GetResLastCount(std::string_view resource) const {
  return ValueOf(KVDUserData::GetInstance().m_ResLastCount, resource);
}
void KVDEvent::resResport() { Start(_life, ReportResources()); }

Task<> KVDEvent::ReportResources() {
  for (const char* name : {"coin", "gem", "energy"}) {
    co_await NextFrame();
    const int count = GetResLastCount(std::string("res_") + name);
    if (count > 0) PostEvent("res_report", {{"res_name", name}, {"res_count", count}}, {});
  }
}

void KVDEvent::ReportPrediction(int highPurchase) {
  if (std::exchange(_prediction, highPurchase) != highPurchase)
    onEventOn({{"event_on", "kv_firebase_iap_prediction"}, {"event_value", highPurchase}});
}
}  // namespace Korvo
