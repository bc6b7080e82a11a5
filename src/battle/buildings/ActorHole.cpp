#include "battle/buildings/ActorHole.h"

void ActorHole::Show(int cfgID, int insID, glm::vec2 pos, float rot) {
  _actorType = EActorType::Building;
  EndDrag();
  ActorBase::Show(cfgID, insID, pos, rot);
}

void ActorHole::Open() {
  PlayAnim("kai", false);
  AddAnim("daiji", true, 0);
}

void ActorHole::Move(glm::vec2 offset) {
  if (!_prePos) _prePos = WorldPos();
  SetPos(*_prePos + offset);
}

EXPORT_CLASS(ActorHole)
