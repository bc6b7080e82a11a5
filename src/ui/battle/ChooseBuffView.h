#pragma once
#include "engine/Button.h"
#include "engine/Event.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "engine/Tween.h"
#include "ui/menus/TargetTags.h"

// One of the cards to choose from: what it is called, what it gives, and how far its kind of towers has come.
class ChooseBuffView final : public Component {
 public:
  Signal<int> chosen;  // its buff

  void Show(int buffID);
  int BuffID() const { return _buffID; }
  void SetValid(bool isValid) { object->Get<Button>()->SetInteractable(isValid); }
  void Hide() { root->alpha = 0; }
  void ShowAppearAnim();
  void ShowDisappearAnim();
  Tween ShowSelectedAnim();
  void OnClick() { chosen(_buffID); }

  FIELDS_OF(Component, root, background, art, icon, title, targetTags, attrs, values, stars, textNext)
  ACTIONS(&ChooseBuffView::OnClick)

 private:
  void ShowStars(int towerID);
  Bound<Object> root;
  Bound<TargetTags> targetTags;
  Bound<Image> background, art, icon;
  Bound<Text> title, textNext;
  std::vector<Bound<Text>> attrs, values;
  std::vector<Bound<Image>> stars;
  int _buffID = 0;
};
