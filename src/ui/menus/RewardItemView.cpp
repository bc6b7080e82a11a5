/*
 * Shows one reward with face and count, and can send it flying to the place where its prop
 * belongs. Show has to come first, since FlyHome and OnClick use the id and count it keeps.
 */
#include "ui/menus/RewardItemView.h"

#include "config/Props.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "ui/Faces.h"
#include "ui/menus/FlyHome.h"

class PropPop;

void RewardItemView::Show(const RewardShow& reward) {
  const PropCfg* prop = PropConfig::Get(reward.ID);
  object->SetActive(prop);
  // An unknown id hides the view and leaves the former id and count in place.
  if (!prop) return Log::Error("there is no prop {0} to be shown", reward.ID);
  _propId = reward.ID;
  ShowFace(*imgQuality, *imgIcon, *prop);
  imgPiece->object->SetActive(prop->RewardType == ERewardType::Tower || prop->RewardType == ERewardType::HeroChip);
  // Kept without a sign: the view puts an x before it, FlyHome a plus. A count of 0 or less shows
  // nothing.
  _num = reward.Num > 0 ? Extend::ToShort(reward.Num, true) : std::string();
  textNum->SetText(_num.empty() ? _num : "x" + _num);
}

void RewardItemView::FlyHome() const { ::FlyHome(*imgIcon, HomeOfProp(_propId), _num.empty() ? _num : "+" + _num); }
void RewardItemView::FlyHomeAll(const Object& window) {
  std::vector<RewardItemView*> rewards;
  window.CollectBelow(rewards);
  for (const RewardItemView* reward : rewards)
    if (reward->IsRunning()) reward->FlyHome();
}
void RewardItemView::SetTaken(bool isTaken) {
  goTaken->SetActive(isTaken);
  imgIcon->object->alpha = isTaken ? .5f : 1;
}

void RewardItemView::OnClick() {
  // A handler in tapped replaces the window about the prop.
  if (!tapped) return UIManager::OpenPop<PropPop>(_propId);
  tapped();
}
EXPORT_CLASS(RewardItemView)
