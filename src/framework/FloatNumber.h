#pragma once
#include "engine/Image.h"
#include "engine/Text.h"

// A number that rises, beside a picture of what it counts. EffectManager::PlayFloatNumber shows one.
class FloatNumber final : public Component {
 public:
  void Show(std::string_view num, std::string_view icon);  // the picture may be missing
  FIELDS_OF(Component, imgIcon, txtChange)

 private:
  Bound<Image> imgIcon;
  Bound<Text> txtChange;
};
