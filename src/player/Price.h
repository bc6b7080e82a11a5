#pragma once
#include "config/Enums.h"

// One way to pay for something.
struct Price {
  EBuyType type = EBuyType::Free;
  int id = 0;     // of the prop, the ad or the paid goods
  int count = 0;  // of the prop, or how often the player has to tell others of the game
};
