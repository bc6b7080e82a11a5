#pragma once
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"
#include "player/RewardShow.h"

enum class EIAPResultType { Success, Failed, Cancel, Invalid };

// What is bought for money. The module that sells it hears StorePaid and grants it.
enum class EPaidFor { Goods, Gift, Passport };
struct IapOrder {
  int IapID = 0;
  EPaidFor For{};
  int ID = 0, Way = 0;  // of the goods, gift or pass; the way to pay for goods
  FIELDS(IapID, For, ID, Way)
};

// Purchases in the phone's store. An order is noted before the store is asked, so what was paid is granted even if the
// game was killed meanwhile: the store reports it again at the next start. A receipt is granted once.
class IAPManager final : public DataBase<IAPManager> {
 public:
  using Callback = std::function<void(EIAPResultType, const std::vector<RewardShow>& rewards)>;

  void Init() override;  // from here on the store is heard: who buys something must be able to get it

  static std::string GetPrice(int iapID);  // "$4.99", nothing without a row
  // One at a time: a second one is Invalid until the first has its answer, or has waited for it so long that the player
  // came back to the shop.
  static void Buy(const IapOrder& order, Callback callback = {});
  // From the store, for a running purchase and for one of an earlier start.
  static void OnPurchase(int iapID, EIAPResultType result, const std::string& receipt = {});

 private:
  static void OnAnswer(const std::string& answer);
  std::vector<RewardShow> Grant(int iapID, const std::string& receipt);
  Task<> Finish(std::string receipt);
  std::optional<IapOrder> TakeOrder(int iapID);

  int _running = 0;
  double _askedAt = 0;
  Callback _callback;
  SerializeList<IapOrder> _orders{"IAPManager.Orders"};
  SerializeList<std::string> _receipts{"IAPManager.Receipts"};
};
