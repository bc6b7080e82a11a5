#pragma once
#include "battle/core/BuffBase.h"

// Lasts for its Duration from its trigger on; every further trigger begins the time anew, and so does every further hit
// that would leave it: or a tower that hits more often would slow or burn somebody less of the time.
class BuffDuration : public BuffBase {
 public:
  using BuffBase::BuffBase;
  float Lasts() const override { return GetAttr(EAttr::Duration); }
  void AddAgain(const DamageData* hit) override {
    if (hit) LastFor(Lasts());
  }
};

// Faster or slower.
class BuffSpeed final : public BuffDuration {
 public:
  using BuffDuration::BuffDuration;
  void Work(DamageData*) override { GetActor()->AddAnimSpeed(life, GetAttr(EAttr::SpeedBonus)); }
  bool IsSpeedUp() const { return GetAttr(EAttr::SpeedBonus) > 0; }
};

// Keeps slows, stops and the like away, with some luck, from the moment it is added.
class BuffIgnoreControl final : public BuffDuration {
 public:
  using BuffDuration::BuffDuration;
  bool CheckIgnoreBuff(const BuffCfg& buff) override;
};
