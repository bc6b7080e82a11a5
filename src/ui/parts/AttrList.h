#pragma once
#include "config/Enums.h"
#include "ui/parts/AttrItem.h"

// Attributes below each other, and what the next level adds to them.
class AttrList final : public Component {
 public:
  using Attributes = OrderedMap<EAttr, float>;
  void Refresh(const Attributes& now, const Attributes& next = {}, int max = 0);  // 0: all of them
  FIELDS_OF(Component, attrItem)

 private:
  Bound<AttrItem> attrItem;
};
