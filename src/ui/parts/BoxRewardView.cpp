#include "ui/parts/BoxRewardView.h"

#include "config/Props.h"
#include "engine/Tween.h"

void BoxRewardView::Show(const RewardShow& what) {
  constexpr int GRAND = 5;
  const PropCfg* prop = PropConfig::Get(what.ID);
  goHighQuality->SetActive(prop && prop->Quality >= GRAND);
  reward->Show(what);
}

// Its object has its place from a group, so what moves is inside it.
void BoxRewardView::Hide() const {
  Tween::Stop(object);
  Tween::Stop(reward->object);
  object->scale = {0, 0};
}
void BoxRewardView::FlyFrom(const Object& chest) const {
  constexpr float WAY = .28f;
  object->scale = {1, 1};
  const glm::vec2 from = object->ToLocal(chest.WorldPosition());
  object->scale = {0, 0};
  Tween::Scale(object, 1).For(WAY).Ease(EEase::OutBack).Unscaled();
  Tween::Move(reward->object, {0, 0}).From(from).For(WAY).Ease(EEase::OutCubic).Unscaled();
}
EXPORT_CLASS(BoxRewardView)
