#include "ui/parts/RewardItemView.h"

#include <map>

#include "config/Props.h"
#include "engine/Tween.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "ui/Faces.h"
#include "ui/parts/FlyHome.h"

class PropPop;
class RewardsShowPop;

void RewardItemView::Show(const RewardShow& reward) {
  const PropCfg* prop = PropConfig::Get(reward.ID);
  object->SetActive(prop);
  if (!prop) return Log::Error("没有道具为:{0}的id", reward.ID);
  _propId = reward.ID;
  ShowFace(*imgQuality, *imgIcon, *prop);
  imgPiece->object->SetActive(prop->RewardType == ERewardType::Tower || prop->RewardType == ERewardType::HeroChip);
  _num = reward.Num;
  textNum->SetText(_num > 0 ? "x" + Extend::ToShort(_num, true) : "");
}

// Each of them flies, and what came of one kind is told in one sum: the bonus of a VIP level goes to the same counter.
void RewardItemView::FlyHomeAll(const Object& window) {
  std::vector<RewardItemView*> rewards;
  window.CollectBelow(rewards);
  std::erase_if(rewards, [](const RewardItemView* reward) { return !reward->IsRunning(); });
  std::map<int, int> gains;
  for (const RewardItemView* reward : rewards) gains[reward->_propId] += reward->_num;
  for (const RewardItemView* reward : rewards)
    FlyHome(*reward->imgIcon, HomeOfProp(reward->_propId), std::exchange(gains[reward->_propId], 0));
}
void RewardItemView::SetTaken(bool isTaken) {
  for (Object* part : {imgQuality->object, imgIcon->object, textNum->object}) part->alpha = isTaken ? .5f : 1;
  _isTaken = isTaken;
  if (!isTaken || !_isWaiting) {
    _isWaiting = !isTaken;
    goTaken->SetActive(isTaken);
  } else if (!std::exchange(_isStamping, true)) {
    Start(active, Stamp());
  }
}

// Who saw it waiting sees the stamp come down, once he has seen what he got.
Task<> RewardItemView::Stamp() {
  co_await RewardsSeen();
  _isStamping = false;
  if (!_isTaken) co_return;
  _isWaiting = false;
  goTaken->SetActive(true);
  Tween::Stop(goTaken);
  Tween::Scale(goTaken, 1).From(2.4f).For(.3f).Ease(EEase::OutBounce).Unscaled();
}
void RewardItemView::OnDisabled() { _isWaiting = _isStamping = false; }

void RewardItemView::OnClick() {
  if (!tapped) return UIManager::OpenPop<PropPop>(_propId);
  tapped();
}
EXPORT_CLASS(RewardItemView)

detail::Wait RewardsSeen() {
  return Until([] { return !UIManager::IsOpen<RewardsShowPop>(); });
}
