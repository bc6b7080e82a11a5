#pragma once
#include <functional>
#include <string>

#include "framework/Singleton.h"

// What the services around the game answer. Until they are built nobody stands behind it: the player has no id there,
// no ad is ever there to be shown, and no purchase succeeds.
class SdkManager final : public Singleton<SdkManager> {
 public:
  std::string UserId;
  // Shows a video and answers, at once or later, whether it was watched to the end.
  std::function<void(const std::string& node, std::function<void(bool)> answer)> ShowVideo =
      [](const std::string&, const std::function<void(bool)>& answer) { answer(false); };
  // Asks the phone's store for a product. It answers through IAPManager::OnPurchase. False if there is no store.
  std::function<bool(int iapID)> Purchase = [](int) { return false; };
  // The store may forget a purchase: it was granted, and that is saved.
  std::function<void(const std::string& receipt)> FinishPurchase = [](const std::string&) {};
};
