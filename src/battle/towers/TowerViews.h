#pragma once
#include "engine/Image.h"
#include "engine/Line.h"
#include "engine/Tween.h"

// How far a tower has charged: a picture that fills.
class ChargeView final : public Component {
 public:
  Bound<Sprite> sprBar;
  FIELDS_OF(Component, sprBar)

  void Progress(float share) { sprBar->fill = share; }
};

// The mark on an enemy, with a line back to who aims at him.
class EffectAimingLine final : public Component {
 public:
  Bound<Line> line;
  FIELDS_OF(Component, line)
  glm::vec2 Origin{0, 0};  // without one the line stays as it is drawn

  void OnCreated() override { _width = line->width; }
  void OnFrame() override;
  void StartShrink(float duration, EEase ease = EEase::OutQuad);  // the line comes from half its width

 private:
  float _width = 0;  // as drawn
};
