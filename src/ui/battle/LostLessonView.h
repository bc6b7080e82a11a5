#pragma once
#include "ui/battle/HelpersView.h"

class Text;
struct BattleData;

// What a lost battle teaches: how far it went, who got through and where, and which towers help against him.
class LostLessonView final : public Component {
 public:
  void Show(const BattleData& run);
  FIELDS_OF(Component, imgQuality, imgIcon, textWave, textWho, whoHelps, helpers)

 private:
  Bound<Image> imgQuality, imgIcon;
  Bound<Text> textWave, textWho;
  Bound<Object> whoHelps;
  Bound<HelpersView> helpers;
};
