#include "engine/Text.h"
#include "framework/WindowBase.h"
#include "player/ADManager.h"
#include "player/ShopModule.h"

// Whether to spend a card or to watch the ad. Cards that the running battle gave are spent first.
class UIUseNoAdCardPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const int battle = ADManager::BattleCards(), bag = ADManager::BagCards();
    goBattle->SetActive(battle > 0);
    goGeneral->SetActive(bag > 0);
    textNumBattle->SetText(std::to_string(battle));
    textNumGeneral->SetText(std::to_string(bag));
    AddListener<EGameEvent::NoAdChange>([this] {
      if (ShopModule::Instance().InNoAD()) OnClickAd();
    });
  }
  void OnClickAd() {
    ADManager::DoShowAd();
    OnClickClose();
  }
  void OnClickCard() {
    ADManager::UseNoAdCard();
    OnClickClose();
  }

  FIELDS_OF(WindowBase, goGeneral, goBattle, textNumGeneral, textNumBattle)
  ACTIONS(&UIUseNoAdCardPop::OnClickAd, &UIUseNoAdCardPop::OnClickCard)

 private:
  Bound<Object> goGeneral, goBattle;
  Bound<Text> textNumGeneral, textNumBattle;
};
EXPORT_CLASS(UIUseNoAdCardPop)
