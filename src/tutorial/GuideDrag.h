#pragma once
#include <span>

#include "engine/Object.h"

class ActorBuilding;
class Trail;

// Shows how a building is dragged to where it belongs, again and again: its ghost goes along with the hand, and the
// cells there are marked. It ends with this object.
class GuideDrag {
 public:
  // From a place of the tray to the last of the cells. The marks lie below `marks`.
  GuideDrag(ActorBuilding& building, Object* slot, std::span<Object* const> cells, Object* marks);
  ~GuideDrag();
  GuideDrag(const GuideDrag&) = delete;
  GuideDrag& operator=(const GuideDrag&) = delete;

  bool IsThere() const { return bool(_building); }
  glm::vec2 From() const;  // on the board
  void Repeat();           // from the start
  void Show(Object& hand, Trail& line) const;

 private:
  struct Mark {
    Ref<Object> effect;
    glm::vec2 cell;  // on the board
  };

  Ref<ActorBuilding> _building;
  Ref<Object> _slot, _ghost;
  glm::vec2 _to;
  double _start;
  std::vector<Mark> _marks;
};
