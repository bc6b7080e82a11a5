#include "ui/menus/RewardItemView.h"

#include "config/Props.h"
#include "framework/Util.h"

void RewardItemView::Show(const RewardShow& reward) {
  const PropCfg* prop = PropConfig::Get(reward.ID);
  if (!prop) return;
  const QualityCfg* quality = QualityConfig::Get(prop->Quality);
  if (quality) imgQuality->SetSprite(quality->FrameQuality);
  imgIcon->SetSprite(prop->Atlas + "/" + prop->Icon);
  imgPiece->object->SetActive(prop->RewardType == ERewardType::Tower || prop->RewardType == ERewardType::HeroChip);
  textNum->SetText("x" + Extend::ToShort(reward.Num, true));
}
EXPORT_CLASS(RewardItemView)
