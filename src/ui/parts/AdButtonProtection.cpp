#include "ui/parts/AdButtonProtection.h"

#include "config/ConstValue.h"
#include "engine/Button.h"
#include "framework/GameEvents.h"
#include "player/PurchaseModule.h"

void AdButtonProtection::OnCreated() {
  if (const Object* label = object->Find("label")) _besideSign = std::max(0.f, label->position.x);
}

void AdButtonProtection::OnEnabled() {
  if (const Button* button = object->Get<Button>()) _ownRest = button->rest;
  Refresh();
  GlobalEvent::AddEvent<EGameEvent::NoAdChange>(active, [this] { Refresh(); });
}

void AdButtonProtection::Refresh() {
  const bool isFree = PurchaseModule::Instance().InNoAD();
  if (Button* button = object->Get<Button>()) button->rest = isFree ? _ownRest : ConstValue::AdButtonDisableTime;
  if (goAd) goAd->SetActive(!isFree);
  if (Object* label = _besideSign > 0 ? object->Find("label") : nullptr) {
    const float beside = isFree ? 0 : _besideSign;
    label->size.x += 2 * (label->position.x - beside);  // without the sign it has the whole button
    label->position.x = beside;
  }
}

void AdButtonProtection::OnDisabled() {
  if (Button* button = object->Get<Button>()) button->rest = _ownRest;
}
EXPORT_CLASS(AdButtonProtection)
