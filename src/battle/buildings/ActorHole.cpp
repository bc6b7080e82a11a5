#include "battle/buildings/ActorHole.h"

void ActorHole::Show(int cfgID, int insID, glm::vec2 pos, float rot) {
  _actorType = EActorType::Building;
  ActorBase::Show(cfgID, insID, pos, rot);
}

void ActorHole::Open() {
  PlayAnim("kai", false);
  AddAnim("daiji", true, 0);
}

EXPORT_CLASS(ActorHole)
