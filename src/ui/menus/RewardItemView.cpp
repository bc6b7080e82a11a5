#include "ui/menus/RewardItemView.h"

#include "config/Props.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "ui/menus/FlyHome.h"

class PropPop;

void RewardItemView::Show(const RewardShow& reward) {
  const PropCfg* prop = PropConfig::Get(reward.ID);
  if (!prop) return;
  _propId = reward.ID;
  const QualityCfg* quality = QualityConfig::Get(prop->Quality);
  if (quality) imgQuality->SetSprite(quality->FrameQuality);
  imgIcon->SetSprite(prop->Atlas + "/" + prop->Icon);
  imgPiece->object->SetActive(prop->RewardType == ERewardType::Tower || prop->RewardType == ERewardType::HeroChip);
  textNum->SetText(reward.Num > 0 ? "x" + Extend::ToShort(reward.Num, true) : std::string());
}

void RewardItemView::FlyHome() const { ::FlyHome(*imgIcon, HomeOfProp(_propId)); }
void RewardItemView::OnClick() { UIManager::OpenPop<PropPop>(_propId); }
EXPORT_CLASS(RewardItemView)
