#pragma once
#include "engine/Object.h"

// On a button that shows an ad: a second ad cannot begin at once, and the sign of the ad goes while the player is free
// of them.
class AdButtonProtection final : public Component {
 public:
  Maybe<Object> goAd;
  FIELDS_OF(Component, goAd)

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Refresh();

  float _ownRest = 0;     // of the button, without an ad
  float _besideSign = 0;  // how far its label makes room for the sign, if it does
};
