#pragma once
#include "battle/core/BuffBase.h"

// Lasts for its Duration from its trigger on; every further trigger begins the time anew.
class BuffDuration : public BuffBase {
 public:
  using BuffBase::BuffBase;
  float Lasts() const override { return GetAttr(EAttr::Duration); }
};

// Faster or slower, for as long as the same one keeps hitting him and his Duration after that: or a tower that hits
// more often would slow him less of the time.
class BuffSpeed final : public BuffDuration {
 public:
  using BuffDuration::BuffDuration;
  void Work(DamageData* hit) override {
    _by = hit ? hit->AttackID : 0;
    GetActor()->AddAnimSpeed(life, GetAttr(EAttr::SpeedBonus));
  }
  void AddAgain(const DamageData* hit) override {
    if (hit && hit->AttackID == _by) LastFor(Lasts());
  }
  bool IsSpeedUp() const { return GetAttr(EAttr::SpeedBonus) > 0; }

 private:
  int _by = 0;
};

// Keeps slows, stops and the like away, with some luck, from the moment it is added.
class BuffIgnoreControl final : public BuffDuration {
 public:
  using BuffDuration::BuffDuration;
  bool CheckIgnoreBuff(const BuffCfg& buff) override;
};
