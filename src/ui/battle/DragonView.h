#pragma once
#include "engine/Image.h"
#include "engine/ProgressBar.h"
#include "engine/Text.h"

// What one kind of prop came to, out of a dragon's balls.
class CollectView final : public Component {
 public:
  void Show(int prop, int count);
  int Prop() const { return _prop; }
  FIELDS_OF(Component, imgIcon, textNum)

 private:
  int _prop = 0;
  Bound<Image> imgIcon;
  Bound<Text> textNum;
};

// The upper edge of a dragon's battle: how much of him has come out of the hole, and what the player has collected.
class DragonView final : public Component {
 public:
  void Show(const Life& shown);  // in a dragon's battle until `shown` ends, in others not at all
  Object* CounterOf(int prop) const;
  void OnFrame() override;
  FIELDS_OF(Component, icon, textProgress, line, collectTemp)

 private:
  void ShowProgress();
  void ShowCollected();
  Bound<Image> icon;
  Bound<Text> textProgress;
  Bound<ProgressBar> line;
  Bound<CollectView> collectTemp;
  std::vector<CollectView*> _rows;
  bool _isHot = false;
};
