#pragma once
#include "battle/core/ActorBase.h"
#include "battle/core/DamageData.h"

// An attack that is being played: it lands at its skill's moment, and at once if it is cut short.
class Blow {
 public:
  // In seconds.
  void Begin(const DamageData& hit, float length, float lands) {
    _hit = hit;
    _owes = true;
    _length = length;
    _lands = lands;
  }

  // False once it is over.
  bool Step(ActorBase& who);
  void CutShort(ActorBase& who);

 private:
  void Land(ActorBase& who);
  DamageData _hit;
  bool _owes = false;
  float _length = 0, _lands = 0;  // seconds left
};
