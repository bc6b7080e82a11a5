#pragma once
#include "engine/Image.h"
#include "player/LevelModule.h"

// The box for that many stars of a level: ahead, to be opened, opened.
class LevelBoxView final : public Component {
 public:
  void Show(int level, int star, EBoxStatus status);
  void OnClick();

  FIELDS_OF(Component, available, goReceived, ground, box, starsRoot)
  ACTIONS(&LevelBoxView::OnClick)

 private:
  Bound<Object> available, goReceived, box, starsRoot;
  Bound<Image> ground;
  int _level = 0, _star = 0;
  EBoxStatus _boxStatus{};
};
