#pragma once
#include "engine/Line.h"

class ActorEnemyBase;

// The line that warns of a raid: from its hole to the home, and from the last raider on, until he is beaten.
class BattleLineArrow final : public Component {
 public:
  Bound<Line> line;
  FIELDS_OF(Component, line)

  void Show(glm::vec2 from, glm::vec2 to);
  void Follow(int enemy);
  void OnLateFrame() override;

 private:
  void Draw(glm::vec2 from, float gap);
  glm::vec2 _end{0, 0};
  Ref<ActorEnemyBase> _actor;
  bool _follows = false;
};
