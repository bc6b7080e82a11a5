#include "ui/menus/AdButtonProtection.h"

#include "config/ConstValue.h"
#include "engine/Button.h"
#include "framework/GameEvents.h"
#include "player/ShopModule.h"

void AdButtonProtection::OnEnabled() {
  Refresh();
  GlobalEvent::AddEvent<EGameEvent::NoAdChange>(active, [this] { Refresh(); });
}

void AdButtonProtection::Refresh() {
  const bool isFree = ShopModule::Instance().InNoAD();
  SetRest(isFree ? 0 : ConstValue::AdButtonDisableTime);
  if (goAd) goAd->SetActive(!isFree);
}

void AdButtonProtection::SetRest(float seconds) {
  if (Button* button = object->Get<Button>()) button->rest = seconds;
}
EXPORT_CLASS(AdButtonProtection)
