#pragma once
#include "battle/core/ActorBase.h"

// A wall that the player raises on the road for a while.
class ActorWall final : public ActorBase {
 public:
  void OnInit() override { _isCanAtk = true; }
  void Show(int cfgID, int insID, glm::vec2 pos, float rot = 0) override;
  void InitDataWall(double hp, float seconds, const DamageData& hit);  // hit: what it dies of in the end
  float SecondsLeft() const { return _seconds; }
  void OnUpdate() override;
  void Hide() override;

 private:
  float _seconds = 0;  // to live; 0: for ever
  DamageData _damage;
};
