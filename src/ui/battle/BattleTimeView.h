#pragma once
#include "engine/Text.h"

// Counts down in large numbers before a fight that starts by itself.
class BattleTimeView final : public Component {
 public:
  void Show(int seconds);  // below 1: it starts
  void Hide() { object->SetActive(false); }
  FIELDS_OF(Component, textNum)

 private:
  Bound<Text> textNum;
};
