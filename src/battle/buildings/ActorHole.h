#pragma once
#include "battle/core/ActorBase.h"

// Where enemies climb out: the far end of a road, or a place beside the roads.
class ActorHole final : public ActorBase {
 public:
  Bound<Object> outPoint;
  FIELDS_OF(ActorBase, outPoint)

  void Show(int cfgID, int insID, glm::vec2 pos, float rot = 0) override;
  void Open();  // for one of a raid
  glm::vec2 OutPos() const { return outPoint->WorldPosition(); }
};
