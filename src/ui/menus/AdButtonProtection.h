#pragma once
#include "engine/Object.h"

// On a button that shows an ad: a second ad cannot begin at once, and the sign of the ad goes while the player is free
// of them.
class AdButtonProtection final : public Component {
 public:
  Maybe<Object> goAd;
  FIELDS_OF(Component, goAd)

  void OnEnabled() override;
  void OnDisabled() override { SetRest(0); }

 private:
  void Refresh();
  void SetRest(float seconds);
};
