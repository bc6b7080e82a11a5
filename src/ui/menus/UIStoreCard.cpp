#include "engine/Text.h"
#include "framework/IAPManager.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"

// Where no store sells anything, a card stands for it. Arguments: the IapCfg, and who waits to hear whether it was
// bought. Closed in any other way it was not.
class UIStoreCard final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _isBought = false;
    price->SetText(IAPManager::GetPrice(Arg<int>(0)));
  }
  void OnClose() override {
    const auto answer = Arg<std::function<void(bool)>>(1);
    WindowBase::OnClose();
    if (answer) answer(_isBought);
  }
  void OnClickBuy() {
    _isBought = true;
    OnClickClose();
  }

  FIELDS_OF(WindowBase, price)
  ACTIONS(&UIStoreCard::OnClickBuy)

 private:
  Bound<Text> price;
  bool _isBought = false;
};
EXPORT_CLASS(UIStoreCard)
