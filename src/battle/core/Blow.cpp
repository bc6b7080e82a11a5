#include "battle/core/Blow.h"

#include "battle/core/BattleManager.h"
#include "battle/run/BattleData.h"
#include "engine/Time.h"

bool Blow::Step(ActorBase& who) {
  _length -= GameTime::Delta();
  _lands -= GameTime::Delta();
  if (_owes && _lands < 0) Land(who);
  return _length >= 0;
}

void Blow::CutShort(ActorBase& who) {
  if (_owes && BattleManager::State() == EBattleState::Battle) Land(who);
  _owes = false;
}

void Blow::Land(ActorBase& who) {
  _owes = false;
  who.DoAttack(_hit);
}
