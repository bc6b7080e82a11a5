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

void KVDEvent::PostAd(const char* name, const std::string& type, const std::string& platform) {
  PostEvent(name, {{"ad_type", type}, {"ad_platform", platform}}, {});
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
  PostStore("store_click");
}
void KVDEvent::onStoreSuccess(const std::string& product) {
  if (!product.empty()) _product = product;
  PostStore("store_success");
}
void KVDEvent::PostStore(const char* name) {
  Table event{{"store_id", _product}};
  if (!_storeNode.empty()) event["store_node"] = _storeNode;
  PostEvent(name, std::move(event), {});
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

// ---- resources

int KVDEvent::GetResLastCount(std::string_view resource) const {
  return ValueOf(KVDUserData::GetInstance().m_ResLastCount, resource);
}
void KVDEvent::resResport() { Start(_life, ReportResources()); }

Task<> KVDEvent::ReportResources() {
  for (const std::string_view resource : KVDUserData::RESOURCES) {
    co_await NextFrame();
    const int count = GetResLastCount(resource);
    if (count > 0)
      PostEvent("res_report", {{"res_name", resource.substr(resource.find('_') + 1)}, {"res_count", count}}, {});
  }
}

// Once a start, and whenever it has changed.
Task<> KVDEvent::ReportPrediction() {
  co_await Seconds(.1);
  const int now = highPurchase ? highPurchase() : 0;
  if (std::exchange(_prediction, now) != now)
    onEventOn({{"event_on", "kv_firebase_iap_prediction"}, {"event_value", now}});
}
}  // namespace Korvo
