#pragma once
#include "engine/Line.h"

class ActorBase;

// The line from the tower in the player's hand to one with which it can merge.
class MergeLineView final : public Component {
 public:
  Bound<Line> line;
  FIELDS_OF(Component, line)

  void Show(ActorBase& from, ActorBase& to);
  void Hide();
  void OnLateFrame() override;

 private:
  Ref<ActorBase> _actorFrom, _actorTo;
};
