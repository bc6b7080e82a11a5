#pragma once
#include "engine/Object.h"

struct TowerData;

// What a tower learns at some of its levels; those still ahead are dark. Hidden if it learns nothing.
class TowerUplevelList final : public Component {
 public:
  void Refresh(const TowerData& tower);
  FIELDS_OF(Component, itemPrefab)

 private:
  Bound<Object> itemPrefab;
};

// What the stars of a kind of towers bring in a battle. Hidden if they bring nothing.
class TowerStarList final : public Component {
 public:
  void Refresh(int towerID);
  FIELDS_OF(Component, starItem)

 private:
  Bound<Object> starItem;
};
