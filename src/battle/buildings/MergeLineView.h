#pragma once
#include "engine/Line.h"

class ActorBuilding;

// The line from the tower in the player's hand to one with which it can merge.
class MergeLineView final : public Component {
 public:
  Bound<Line> line;
  FIELDS_OF(Component, line)

  void Show(ActorBuilding& from, ActorBuilding& to);
  void Hide();
  void OnLateFrame() override;

 private:
  Ref<ActorBuilding> _actorFrom, _actorTo;
};
