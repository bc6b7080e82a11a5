#pragma once
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "ui/battle/Joystick.h"

class SkillBase;
struct TowerData;

// One of the Keeper's skills: a tap casts it, then it cools down. Who holds it reads what it does. A locked one says
// when it opens.
class BattleSkillView final : public Component {
 public:
  void Show(SkillBase* skill, const TowerData* tower);  // nothing: it is still locked
  void OnClick();
  void MakeReady();  // for the tutorial, which asks for it now

  void OnFrame() override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent&) override;
  void OnDisabled() override { _hold.End(); }
  FIELDS_OF(Component, imgQuality, imgIcon, imgMask, textCd, goLock)
  ACTIONS(&BattleSkillView::OnClick)

 private:
  void ShowCoolDown();
  void Explain();
  void ShowPlace(bool isHeld);  // where it would strike
  Bound<Image> imgQuality, imgIcon, imgMask;
  Bound<Text> textCd;
  Bound<Object> goLock;
  int _skillID = 0, _towerID = 0;
  int _shownSeconds = -1;
  Life _hold;  // of the finger on it
};

// What the player does while they come: cast, hurry and lead the heroes.
class BattlePanelSkillView final : public Component {
 public:
  void Show(bool showSkill);
  void Hide() { object->SetActive(false); }
  void UpdateSpeed();
  void OnClickSpeed();

  void OnCreated() override;
  void OnFrame() override;
  FIELDS_OF(Component, listSkill, btnSpeed, textSpeed, joystick, guideMove)
  ACTIONS(&BattlePanelSkillView::OnClickSpeed)

 private:
  void ShowSkills();
  void PlaceGuide();
  void OnMoveDir(glm::vec2 dir);
  Bound<Object> listSkill, guideMove;
  Bound<Button> btnSpeed;
  Bound<Text> textSpeed;
  Bound<Joystick> joystick;
  bool _isGuided = false;  // in this battle
};
