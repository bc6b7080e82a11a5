#include "battle/towers/TowerViews.h"

void EffectAimingLine::OnFrame() {
  if (Origin != glm::vec2{0, 0}) line->SetPoints(std::array{Origin, object->WorldPosition()});
}

void EffectAimingLine::StartShrink(float duration, EEase ease) {
  Tween::Value(life, _width / 2, _width, [this](float width) { line->width = width; })
      .For(duration)
      .Ease(ease)
      .Unscaled();
}

EXPORT_CLASS(ChargeView)
EXPORT_CLASS(EffectAimingLine)
