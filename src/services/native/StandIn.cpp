#include "services/native/StandIn.h"

#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Store.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"

namespace Korvo {
namespace {
// What was paid and not yet fetched. The store of a phone keeps this on its side.
struct Sale {
  int product = 0;
  std::string receipt;
  FIELDS(product, receipt)
};
constexpr const char *SALES = "StandIn.Sales", *RECEIPTS = "StandIn.Receipts";

std::vector<Sale> ReadSales() {
  return FromJson<std::vector<Sale>>(GameStore().GetString(SALES, "[]")).value_or(std::vector<Sale>());
}
void WriteSales(const std::vector<Sale>& sales) { GameStore().SetString(SALES, ToJson(sales)); }

std::string Flag(bool isTrue) { return isTrue ? TRUE_TEXT : FALSE_TEXT; }
}  // namespace

NativeSide& TheNativeSide() { return StandIn::Instance(); }

std::string StandIn::Invoke(int code, const std::string& msg, const std::string&) {
  if (heard) heard(code, msg);
  switch (code) {
    case CODE_DEBUG: return Flag(isDebug);
    case CODE_VERSION: return HEARTHWALL_VERSION;
    case CODE_ONLINE_CONFIG: {
      const auto found = onlineConfig.find(msg);
      return found == onlineConfig.end() ? "" : found->second;
    }
    case CODE_VERSION_CODE: return "10000";
    case CODE_PLATFORM: return "android_max";
    case CODE_LANGUAGE: return language;
    case CODE_LANGUAGE_CODE: return language.substr(0, language.find('-'));
    case CODE_COUNTRY:
    case CODE_ONLINE_COUNTRY:
      if (const std::size_t dash = language.find('-'); dash != language.npos) return language.substr(dash + 1);
      break;
    case CODE_USER_ID: return userId;
    case CODE_FROM_STORE: return Flag(openPage != nullptr);

    case CODE_HAS_VIDEO: return Flag(showVideo != nullptr);
    case CODE_HAS_INTERSTITIAL: return Flag(showInterstitial != nullptr);
    case CODE_VIDEO: Show(code, showVideo, msg); break;
    case CODE_INTERSTITIAL: Show(code, showInterstitial, msg); break;

    case CODE_IS_SIGNED_IN: return TRUE_TEXT;
    case CODE_SIGN_IN: Tell(code, TRUE_TEXT); break;
    case CODE_PRIVACY:
    case CODE_TERMS:
    case CODE_SUPPORT:
    case CODE_ACHIEVEMENTS:
      if (openPage) openPage(code);
      break;

    case CODE_BUY: {
      int product = 0;
      if (!sell || !ParseInt(msg, product)) return FALSE_TEXT;
      Sell(product);
      return TRUE_TEXT;
    }
    case CODE_UNFINISHED: TellOfPaid(); break;
    case CODE_FINISH: {
      std::vector<Sale> sales = ReadSales();
      std::erase_if(sales, [&](const Sale& sale) { return sale.receipt == msg; });
      WriteSales(sales);
      break;
    }
  }
  return {};
}

void StandIn::Show(int code, const Ad& ad, const std::string& node) {
  if (!ad) return Tell(code, "failed");
  Tell(code, "shown");
  ad(node, [code](bool isWatched) { Instance().Tell(code, isWatched ? "success" : "failed"); });
}

void StandIn::Sell(int product) {
  sell(product, [product](EPaid paid) {
    std::string receipt;
    if (paid == EPaid::Yes) {
      const int number = GameStore().GetInt(RECEIPTS, 0) + 1;
      GameStore().SetInt(RECEIPTS, number);
      receipt = fmt::format("desktop-{}", number);
      std::vector<Sale> sales = ReadSales();
      sales.push_back({product, receipt});
      WriteSales(sales);
    }
    const char* how = paid == EPaid::Yes ? "success" : paid == EPaid::Cancelled ? "cancelled" : "failed";
    Instance().Tell(CODE_BUY, fmt::format("{}&{}&{}", product, how, receipt));
  });
}

void StandIn::TellOfPaid() {
  for (const Sale& sale : ReadSales()) Tell(CODE_BUY, fmt::format("{}&success&{}", sale.product, sale.receipt));
}

void StandIn::Tell(int code, std::string payload) { _answers.emplace_back(code, std::move(payload)); }

void StandIn::OnFrame() {
  for (const auto& [code, payload] : std::exchange(_answers, {}))
    Channel::PlatformCallBack(fmt::format("{},{}", code, payload));
}
}  // namespace Korvo
