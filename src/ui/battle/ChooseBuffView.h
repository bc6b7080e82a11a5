#pragma once
#include "engine/Button.h"
#include "engine/Event.h"
#include "engine/Image.h"
#include "engine/Task.h"
#include "engine/Text.h"
#include "engine/Tween.h"
#include "ui/parts/StarRow.h"
#include "ui/parts/TargetTags.h"

// One of the cards to choose from: what it is called, whom it helps and how, and how far its kind of towers has come.
class ChooseBuffView final : public Component {
 public:
  Signal<int> chosen;  // its buff

  void Show(int buffID);
  int BuffID() const { return _buffID; }
  void SetValid(bool isValid) { object->Get<Button>()->SetEnabled(isValid); }
  void Hide();  // until it appears
  void ShowAppearAnim();
  void ShowDisappearAnim();
  Tween ShowSelectedAnim();
  void OnClick();
  void OnClickNext();  // what the next star brings, to read at leisure

  FIELDS_OF(Component, root, shadow, background, art, icon, title, targetTags, paper, textWhom, textWhat, stars,
            textNext, btnNext)
  ACTIONS(&ChooseBuffView::OnClick, &ChooseBuffView::OnClickNext)

 private:
  void ShowStars(int towerID);
  void DrawStars(int count);
  Object* NextStar() const;  // the one this card brings, if it is for a kind of towers
  void ShareRoom();
  Task<> Shine();  // after it has come, and again and again if it is for a kind of towers

  Bound<Object> root, paper, btnNext;
  Bound<TargetTags> targetTags;
  Bound<Image> shadow, background, art, icon;
  Bound<Text> title, textWhom, textWhat, textNext;
  Bound<StarRow> stars;
  int _buffID = 0, _nextBuffID = 0;
  Life _shine;
  std::size_t _nextStar = 0;
};
