#include "ui/menus/LevelBoxView.h"

#include "engine/Clips.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/Popups.h"
#include "ui/Texts.h"

void LevelBoxView::Show(int level, int star, EBoxStatus status) {
  _level = level, _star = star, _boxStatus = status;
  const bool isEarned = status != EBoxStatus::NotReceive, isOpen = status == EBoxStatus::ReceivedReward;
  available->SetActive(isEarned && !isOpen);
  goReceived->SetActive(isOpen);
  ground->SetSprite(isEarned && !isOpen ? "common/step_ready" : "common/step_ahead");
  box->alpha = isOpen ? .5f : 1;
  box->Get<Clips>()->Keep(isEarned && !isOpen ? "wobble" : "");
  for (std::size_t i = 0; i < starsRoot->Children().size(); ++i) {
    Object* sign = starsRoot->Children()[i];
    sign->SetActive(static_cast<int>(i) < star);
    sign->Get<Image>()->SetSprite(isEarned ? "common/star" : "common/star_off");
  }
}

void LevelBoxView::OnClick() {
  if (_boxStatus == EBoxStatus::CanGetReceived) return LevelModule::Instance().ReceiveBox(_level);
  UIManager::OpenPop<UITipsPop>(TipsData{.Title = Util::GetLocalize("random_box_title"),
                                         .ListReward = LevelModule::GetLevelStarBoxReward(_level, _star),
                                         .ListTips = {StarRule(_star)}},
                                object->WorldPosition());
}
EXPORT_CLASS(LevelBoxView)
