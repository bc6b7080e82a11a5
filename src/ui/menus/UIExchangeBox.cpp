#include "config/Props.h"
#include "engine/Button.h"
#include "engine/InputField.h"
#include "framework/WindowBase.h"
#include "player/RewardManager.h"
#include "ui/parts/CostItem.h"
#include "ui/parts/RewardItemView.h"

// Swaps one prop for another, as often as the player likes. Arguments: the ExchangeCfg and how often to begin with.
class UIExchangeBox final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _exchangeID = Arg<int>(0);
    SetTimes(Arg<int>(1));
  }

  void OnClickPlus() { SetTimes(_exchangeTimes + 1); }
  void OnClickMinus() { SetTimes(_exchangeTimes - 1); }
  void OnInputNumChange(std::string_view text) {
    int times = _exchangeTimes;
    ParseInt(text, times);
    SetTimes(times);
  }
  void OnClickExchange() {
    Answer([this] { RewardManager::Exchange(_exchangeID, _exchangeTimes); });
  }

  FIELDS_OF(WindowBase, propFrom, propTo, exchangeFrom, exchangeTo, inputNum, btnExchange, btnPlus, btnMinus)
  ACTIONS(&UIExchangeBox::OnClickPlus, &UIExchangeBox::OnClickMinus, &UIExchangeBox::OnInputNumChange,
          &UIExchangeBox::OnClickExchange)

 private:
  // At least once, at most as often as he can pay; 0 if he cannot at all.
  void SetTimes(int times) {
    const ExchangeCfg* row = ExchangeConfig::Get(_exchangeID);
    if (!row) return;
    const int payable = static_cast<int>(BagModule::Instance().GetPropNum(row->FromType) / std::max(row->FromValue, 1));
    _exchangeTimes = std::min(std::max(times, 1), payable);
    propFrom->ShowHeld(row->FromType);
    propTo->ShowHeld(row->ToType);
    exchangeFrom->Show({row->FromType, _exchangeTimes * row->FromValue});
    exchangeTo->Show({row->ToType, _exchangeTimes * row->ToValue});
    inputNum->SetText(fmt::format("{}", _exchangeTimes), false);
    btnPlus->SetInteractable(_exchangeTimes < payable);
    btnMinus->SetInteractable(_exchangeTimes > 1);
    btnExchange->SetInteractable(_exchangeTimes > 0);
  }

  Bound<CostItem> propFrom, propTo;
  Bound<RewardItemView> exchangeFrom, exchangeTo;
  Bound<InputField> inputNum;
  Bound<Button> btnExchange, btnPlus, btnMinus;
  int _exchangeID = 0, _exchangeTimes = 0;
};
EXPORT_CLASS(UIExchangeBox)
