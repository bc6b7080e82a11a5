#include "services/actions/AdUnits.h"

#include "engine/Json.h"
#include "services/base/KVLog.h"
#include "services/device/Device.h"
#include "services/native/Channel.h"
#include "services/strategy/MiniLanguage.h"

namespace Korvo {
namespace {
struct KVMAdBidding {
  std::string ID, TYPE, PRICE, STATE;
  FIELDS(ID, TYPE, PRICE, STATE)
};
struct KVMAdPackNation {
  std::string TAG, COUNTRY;
  FIELDS(TAG, COUNTRY)
};
struct KVMAdVersion {
  std::string info;
  FIELDS(info)
};
struct KVMAdUnitsModel {
  std::optional<std::vector<KVMAdBidding>> bidding;
  std::vector<KVMAdPackNation> Pack_nation;
  std::optional<std::vector<KVMAdVersion>> version;
  FIELDS(bidding, Pack_nation, version)
};

struct Applied final : Singleton<Applied> {
  std::string version;
};

bool IsSame(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}
}  // namespace

std::string AdUnits::UTGetMultiAdUnitsVersion() { return Applied::Instance().version; }
void AdUnits::AdMaxMultiAdUnits(const std::string& units) { Channel::Invoke(CODE_AD_UNITS, units); }

void AdUnits::InitMultiAdUnits() {
  const std::string sent = DeviceQueries::UTGetTestedConfig("ad_units");
  const auto model = FromJson<KVMAdUnitsModel>(sent.empty() ? "{}" : sent);
  const std::string country = DeviceQueries::UTGetOnlineCountryCode();
  if (!model || !model->bidding || !model->version || country.empty()) return KVLog::Log_Ads("no list of ad units");

  std::map<std::string, std::vector<std::string>> packs;
  for (const KVMAdPackNation& pack : model->Pack_nation)
    if (const auto parts = ParseDic(pack.COUNTRY); const std::string* countries = parts.Find("countries"))
      packs.emplace(pack.TAG, KVUtil::GetStringBySplit(*countries, '|', countries->size() + 1));
  const auto matches = [&](const KVOMathModel& price) {
    if (IsSame(price.KEY, country)) return true;
    const auto pack = packs.find(price.KEY);
    return pack != packs.end() && std::find(pack->second.begin(), pack->second.end(), country) != pack->second.end();
  };

  std::string& version = Applied::Instance().version;
  version = model->version->empty() ? "default" : model->version->front().info;
  std::vector<Table> units;
  for (const KVMAdBidding& unit : *model->bidding) {
    if (unit.ID.empty() || unit.TYPE.empty() || unit.STATE == "closed") continue;
    const Clauses& prices = ParseMathDic(unit.PRICE);
    const auto price = std::find_if(prices.begin(), prices.end(), matches);
    if (price != prices.end()) units.push_back({{"id", unit.ID}, {"type", unit.TYPE}, {"value", price->VALUE}});
  }
  KVLog::Log_Ads(units.size(), " ad units of list ", version, " for ", country);
  AdMaxMultiAdUnits(
      units.empty() ? std::string()
                    : KVUtil::GetJsonByHashtable(Table{
                          {"units", KVUtil::GetJsonByHashtable(units)}, {"country", country}, {"version", version}}));
}
}  // namespace Korvo
