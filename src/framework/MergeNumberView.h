#pragma once
#include "engine/Text.h"

// A word of praise, and below it in figures of its own how many towers were merged in a row.
class MergeNumberView final : public Component {
 public:
  void Show(int num);  // where it is now, or as near as the whole word can be read; no number below 1

  Bound<Text> word, textNum;
  FIELDS_OF(Component, word, textNum)
};
