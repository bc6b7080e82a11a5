#include "player/IAPManager.h"

#include "config/Activities.h"
#include "config/Shop.h"
#include "engine/Store.h"
#include "framework/SdkManager.h"
#include "framework/Util.h"
#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"

using Korvo::KorvoSDK;
using Korvo::KVUCallback;

namespace {
constexpr std::size_t KEPT_RECEIPTS = 100;

// An order goes with the saved game that noted it. Whose game was lost while he paid gets what the product is sold for.
std::optional<IapOrder> FindOffer(int iapID) {
  for (const GoodsCfg& row : GoodsConfig::GetList())
    for (std::size_t way = 0; way < std::min(row.BuyType.size(), row.BuyID.size()); ++way)
      if (row.BuyType[way] == EBuyType::Iap && row.BuyID[way] == iapID)
        return IapOrder{iapID, EPaidFor::Goods, row.ID, static_cast<int>(way)};
  for (const ActivityGiftCfg& row : ActivityGiftConfig::GetList())
    if (row.CostType == EActivityCost::IAP && row.CostValue.Numbers() == std::vector{iapID})
      return IapOrder{iapID, EPaidFor::Gift, row.ID};
  for (const PassportCfg& row : PassportConfig::GetList())
    if (row.IAP == iapID) return IapOrder{iapID, EPaidFor::Passport, row.ID};
  return {};
}

// Analysts hear of a purchase that nobody clicked since the start by an event more.
void Report(int iapID, bool isClicked) {
  const IapCfg* row = IapConfig::Get(iapID);
  if (!row) return;
  Korvo::KVDUserData::GetInstance().SetPaySuccess(row->usdPrice);
  Korvo::KVDEvent& events = Korvo::KVDEvent::Instance();
  if (!isClicked) events.onEventOn({{"event_on", "dis_store_id"}, {"event_value", row->androidPackageId}});
  events.onStoreSuccess(row->androidPackageId);
}
}  // namespace

// Who hears the store is told first of all what was paid before.
void IAPManager::Init() {
  SdkManager::Instance();  // the services have begun
  KVUCallback::Instance().AddOneListener(Korvo::CODE_BUY, OnAnswer);
  KorvoSDK::RestorePurchases();
}

std::string IAPManager::GetPrice(int iapID) {
  const IapCfg* row = IapConfig::Get(iapID);
  return row ? Util::Format("${0}", row->usdPrice) : "";
}

void IAPManager::Buy(const IapOrder& order, Callback callback) {
  constexpr double PATIENCE = 5;
  IAPManager& self = Instance();
  if (const IapCfg* row = IapConfig::Get(order.IapID); row && !row->androidPackageId.empty())
    Korvo::KVDEvent::Instance().onStoreClick(row->androidPackageId);
  if (self._running && GameTime::UnscaledNow() < self._askedAt + PATIENCE) {
    if (callback) callback(EIAPResultType::Invalid, {});
    return;
  }
  const Callback before = std::exchange(self._callback, std::move(callback));
  self._orders.Add(order);
  self._running = order.IapID;
  self._askedAt = GameTime::UnscaledNow();
  if (before) before(EIAPResultType::Failed, {});
  if (!KorvoSDK::BuyProduct(order.IapID)) OnPurchase(order.IapID, EIAPResultType::Failed);
}

// "12&success&receipt": the product, how it went, and what to finish it with.
void IAPManager::OnAnswer(const std::string& answer) {
  const std::size_t how = answer.find('&'), receipt = answer.find('&', how + 1);
  int product = 0;
  if (receipt == answer.npos || !ParseInt(std::string_view(answer).substr(0, how), product))
    return Log::Error("the store answered something else than a purchase");
  const std::string_view result = std::string_view(answer).substr(how + 1, receipt - how - 1);
  OnPurchase(product,
             result == "success"     ? EIAPResultType::Success
             : result == "cancelled" ? EIAPResultType::Cancel
                                     : EIAPResultType::Failed,
             answer.substr(receipt + 1));
}

void IAPManager::OnPurchase(int iapID, EIAPResultType result, const std::string& receipt) {
  IAPManager& self = Instance();
  std::vector<RewardShow> rewards;
  if (result == EIAPResultType::Success)
    rewards = self.Grant(iapID, receipt);
  else
    self.TakeOrder(iapID);
  if (self._running != iapID) return;
  self._running = 0;
  if (const Callback callback = std::exchange(self._callback, {})) callback(result, rewards);
}

// The newest order of a product: others before it wait for an answer that a kill delayed.
std::optional<IapOrder> IAPManager::TakeOrder(int iapID) {
  const auto& orders = _orders.Get();
  for (std::size_t i = orders.size(); i-- > 0;) {
    if (orders[i].IapID != iapID) continue;
    const IapOrder order = orders[i];
    _orders.Edit().erase(orders.begin() + static_cast<std::ptrdiff_t>(i));
    return order;
  }
  return {};
}

std::vector<RewardShow> IAPManager::Grant(int iapID, const std::string& receipt) {
  std::function<std::vector<RewardShow>()> give;
  if (!_receipts.Contains(receipt)) {
    std::optional<IapOrder> order = TakeOrder(iapID);
    if (!order) order = FindOffer(iapID);
    if (order) GlobalEvent::DispatchEvent<EGameEvent::StorePaid>(*order, give);
    if (!order) Log::Error("product {0} was paid, receipt {1}, but nothing is sold for it", iapID, receipt);
    if (order && !give) {  // an update may have taken it away
      Log::Error("product {0} was paid, but its row {1} is gone; the store will ask again", iapID, order->ID);
      _orders.Add(*order);
      return {};
    }
    _receipts.Add(receipt);
    Report(iapID, _running == iapID);
    if (_receipts.Get().size() > KEPT_RECEIPTS) _receipts.Remove(_receipts.Get().front());
  }
  Start(life, Finish(receipt));
  return give ? give() : std::vector<RewardShow>();
}

// The store forgets what is finished. By then neither a full disk nor a dead battery may take it back.
Task<> IAPManager::Finish(std::string receipt) {
  co_await EndOfFrame();
  co_await NextFrame();  // the last one is stored, if that is possible right now
  const std::int64_t commit = GameStore().LastChange();
  while (!GameStore().IsSafe(commit)) co_await UnscaledSeconds(.1);
  KorvoSDK::FinishPurchase(receipt);
}

EXPORT_MODULE(IAPManager)
