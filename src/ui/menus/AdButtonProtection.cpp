#include "config/ConstValue.h"
#include "engine/Button.h"
#include "framework/GameEvents.h"
#include "player/ShopModule.h"

// On a button that shows an ad: a second ad cannot begin at once, and the sign of the ad goes while the player is free
// of them.
class AdButtonProtection final : public Component {
 public:
  Maybe<Object> goAd;
  FIELDS_OF(Component, goAd)

  void OnEnabled() override {
    Refresh();
    GlobalEvent::AddEvent<EGameEvent::NoAdChange>(active, [this] { Refresh(); });
  }
  void OnDisabled() override { SetRest(0); }

 private:
  void Refresh() {
    const bool isFree = ShopModule::Instance().InNoAD();
    SetRest(isFree ? 0 : ConstValue::AdButtonDisableTime);
    if (goAd) goAd->SetActive(!isFree);
  }
  void SetRest(float seconds) {
    if (Button* button = object->Get<Button>()) button->rest = seconds;
  }
};
EXPORT_CLASS(AdButtonProtection)
