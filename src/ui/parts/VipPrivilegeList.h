#pragma once
#include "engine/Image.h"
#include "engine/Text.h"

// One thing that a VIP level brings.
class VipPrivilegeItem final : public Component {
 public:
  void Setup(int id, bool isNew, bool isIncrease);
  FIELDS_OF(Component, icon, desc, newTag)

 private:
  Bound<Image> icon;
  Bound<Text> desc;
  Bound<Object> newTag;
};

// All that it brings. What the level before it did not is green, and marked if that had nothing of the kind.
class VipPrivilegeList final : public Component {
 public:
  void Refresh(int level);
  FIELDS_OF(Component, itemTemp)

 private:
  Bound<VipPrivilegeItem> itemTemp;
};
