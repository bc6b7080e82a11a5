#include "battle/towers/TowerViews.h"

#include "engine/Tween.h"

void EffectAimingLine::OnFrame() { line->SetPoints(std::array{Origin, object->WorldPosition()}); }

void EffectAimingLine::StartShrink(float duration) {
  const float full = line->width;
  Tween::Value(life, full / 2, full, [this](float width) { line->width = width; }).For(duration).Unscaled();
}

EXPORT_CLASS(ChargeView)
EXPORT_CLASS(EffectAimingLine)
