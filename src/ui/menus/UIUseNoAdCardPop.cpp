#include "battle/core/BattleManager.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "framework/WindowBase.h"
#include "player/ADManager.h"
#include "player/ActivityManager.h"
#include "player/PurchaseModule.h"

class UIDownGiftPop;

// Whether to spend a card or to watch the ad. Cards that the running battle gave are spent first.
class UIUseNoAdCardPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    if (BattleManager::TimePresses()) GameTime::Pause(shown, "question about a Ticket");
    ShowCards();
    AddListener<EGameEvent::PropChange>([this] { ShowCards(); });
    AddListener<EGameEvent::NoAdChange>([this] {
      if (PurchaseModule::Instance().InNoAD()) OnClickAd();
    });
    // A small gift may lie below, unless it does so already below the window behind.
    _hasGift = !UIManager::IsOpen<UIDownGiftPop>() && ActivityManager::CheckDownGift(BELOW);
    AddListener<EGameEvent::ActivityChange>([this] {
      if (_hasGift) _hasGift = ActivityManager::CheckDownGift(BELOW);
    });
  }
  void OnClose() override {
    WindowBase::OnClose();
    if (std::exchange(_hasGift, false)) ActivityManager::CloseDownGift();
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
  static constexpr float BELOW = -390;

  void ShowCards() {
    const int battle = ADManager::BattleCards(), bag = ADManager::BagCards();
    goBattle->SetActive(battle > 0);
    goGeneral->SetActive(bag > 0);
    textNumBattle->SetText(std::to_string(battle));
    textNumGeneral->SetText(std::to_string(bag));
  }

  bool _hasGift = false;
  Bound<Object> goGeneral, goBattle;
  Bound<Text> textNumGeneral, textNumBattle;
};
EXPORT_CLASS(UIUseNoAdCardPop)
