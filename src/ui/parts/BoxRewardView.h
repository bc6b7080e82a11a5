#pragma once
#include "ui/parts/RewardItemView.h"

// A reward that comes out of a chest; light behind it if it is something grand.
class BoxRewardView final : public Component {
 public:
  void Show(const RewardShow& what);
  void Hide() const;  // until it flies
  void FlyFrom(const Object& chest) const;
  FIELDS_OF(Component, goHighQuality, reward)

 private:
  Bound<Object> goHighQuality;
  Bound<RewardItemView> reward;
};
