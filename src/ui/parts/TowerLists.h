#pragma once
#include "engine/Object.h"

struct HeroData;
struct TowerData;

// What a tower or a hero learns at some levels; those still ahead are dark. Hidden if there is nothing to learn.
class TowerUplevelList final : public Component {
 public:
  void Refresh(const TowerData& tower);
  void Refresh(const HeroData& hero);
  FIELDS_OF(Component, itemPrefab)

 private:
  using Lesson = std::pair<int, std::string>;  // from that level on
  void Show(int level, const std::vector<Lesson>& lessons);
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
