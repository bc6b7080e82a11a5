#pragma once
#include "battle/core/ActorBase.h"

// A wall that the player raises on the road for a while.
class ActorWall final : public ActorBase {
 public:
  void OnInit() override { _isCanAtk = true; }
  void Show(int cfgID, int insID, glm::vec2 pos, float rot = 0) override;
  void InitDataWall(double hp, float duration, const DamageData& hit);  // hit: what it dies of in the end
  void OnUpdate() override;
  void Hide() override;

 private:
  float _seconds = 0, _duration = 0;  // lived, and to live; 0: for ever
  DamageData _damage;
};
