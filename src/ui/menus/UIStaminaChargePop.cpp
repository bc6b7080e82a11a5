#include "config/ConstValue.h"
#include "engine/Button.h"
#include "engine/Text.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/StaminaModule.h"
#include "player/TimesModule.h"
#include "ui/Texts.h"

// More Energy at once: for an ad or for Gems, each a few times a day.
class UIStaminaChargePop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::StaminaChanged>([this] { Refresh(); });
    AddListener<EGameEvent::TimesChange>([this] { Refresh(); });
    numAd->SetText(fmt::format("+{}", ConstValue::StaminaBuyNumAd));
    numDiamond->SetText(fmt::format("+{}", ConstValue::StaminaBuyNumDiamond));
    cost->SetText(fmt::format("x{}", ConstValue::StaminaDiamondCost));
    Refresh();
  }
  void OnClickAd() { StaminaModule::Instance().RecoverByAd(); }
  void OnClickDiamond() { StaminaModule::Instance().RecoverByDiamond(); }

  FIELDS_OF(WindowBase, numAd, numDiamond, cost, textWait, timesAd, timesDiamond, btnAd, btnDiamond)
  ACTIONS(&UIStaminaChargePop::OnClickAd, &UIStaminaChargePop::OnClickDiamond)

 private:
  void Refresh() {
    const int ad = ConstValue::RecoverAdId, counter = ConstValue::DiamondRecoverTimesID;
    ShowTimes(*btnAd, *timesAd, TimesModule::GetTimesByAd(ad), TimesModule::GetMaxTimesByAd(ad));
    ShowTimes(*btnDiamond, *timesDiamond, TimesModule::GetTimes(counter), TimesModule::GetMaxTimes(counter));
    const int missing = ConstValue::StaminaCostLevel - StaminaModule::CurrentStamina();
    textWait->object->SetActive(missing > 0);
    textWait->SetText(Util::GetLocalize("stamina_wait", (missing * ConstValue::StaminaRecoverTime + 59) / 60));
  }
  static void ShowTimes(Button& button, Text& text, int left, int max) {
    button.SetInteractable(left > 0);
    text.SetText(fmt::format("{}/{}", Enough(left > 0, left), max));
  }

  Bound<Text> numAd, numDiamond, cost, textWait, timesAd, timesDiamond;
  Bound<Button> btnAd, btnDiamond;
};
EXPORT_CLASS(UIStaminaChargePop)
