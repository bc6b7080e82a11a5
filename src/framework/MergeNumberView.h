#pragma once
#include "engine/Text.h"

// How many towers were merged in a row, in figures of its own, below a word of praise.
class MergeNumberView final : public Component {
 public:
  void Show(int num);  // nothing to read below 1

  Bound<Text> textNum;
  FIELDS_OF(Component, textNum)
};
