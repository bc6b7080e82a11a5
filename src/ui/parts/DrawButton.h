#pragma once
#include "engine/Image.h"
#include "engine/Text.h"

struct GoodsCfg;

// Opens so many chests of the shop at once, and says what that costs.
class DrawButton final : public Component {
 public:
  void Show(const GoodsCfg& row, int way, bool isNext);  // orange, if it is what the player would do next
  void OnClick();

  FIELDS_OF(Component, label, icon, num)
  ACTIONS(&DrawButton::OnClick)

 private:
  // What one chest held is shown like any reward, that of several in UIBoxResultPop.
  Task<> Open() const;

  Bound<Text> label, num;
  Bound<Image> icon;
  int _goods = 0, _way = 0;
};
