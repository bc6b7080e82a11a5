#pragma once
#include "engine/Image.h"
#include "engine/Toggle.h"
#include "ui/parts/StarRow.h"

// A kind of towers and the stars that cards gave it; a tap tells what they bring.
class BattleTowerStarItemView final : public Component {
 public:
  void Show(int towerID);
  void OnClick();
  FIELDS_OF(Component, imgIcon, stars)
  ACTIONS(&BattleTowerStarItemView::OnClick)

 private:
  Bound<Image> imgIcon;
  Bound<StarRow> stars;
  int _towerID = 0;
};

// The kinds on the board, in a list at the edge that opens and closes.
class BattleTowerStarView final : public Component {
 public:
  void Refresh();
  void OnToggle(bool) { Refresh(); }

  void OnEnabled() override;
  FIELDS_OF(Component, toggle, list, viewTemp)
  ACTIONS(&BattleTowerStarView::OnToggle)

 private:
  Bound<Toggle> toggle;
  Bound<Object> list;
  Bound<BattleTowerStarItemView> viewTemp;
};
