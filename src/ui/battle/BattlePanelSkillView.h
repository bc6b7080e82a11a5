#pragma once
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Text.h"

class SkillBase;
struct TowerData;

// One of the Keeper's skills: a tap casts it, then it cools down.
class BattleSkillView final : public Component {
 public:
  void Show(SkillBase* skill, const TowerData* tower);  // nothing: it is still locked
  void OnClick();

  void OnFrame() override;
  FIELDS_OF(Component, imgQuality, imgIcon, imgMask, textCd, goLock)
  ACTIONS(&BattleSkillView::OnClick)

 private:
  void ShowCoolDown();
  Bound<Image> imgQuality, imgIcon, imgMask;
  Bound<Text> textCd;
  Bound<Object> goLock;
  int _skillID = 0;
  int _shownSeconds = -1;
};

// What the player does while they come: cast and hurry.
class BattlePanelSkillView final : public Component {
 public:
  void Show(bool showSkill);
  void Hide() { object->SetActive(false); }
  void UpdateSpeed();
  void OnClickSpeed();

  FIELDS_OF(Component, listSkill, btnSpeed, textSpeed)
  ACTIONS(&BattlePanelSkillView::OnClickSpeed)

 private:
  Bound<Object> listSkill;
  Bound<Button> btnSpeed;
  Bound<Text> textSpeed;
};
