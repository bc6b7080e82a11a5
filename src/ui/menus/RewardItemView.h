#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "player/RewardShow.h"

// A reward with its picture and number.
class RewardItemView final : public Component {
 public:
  void Show(const RewardShow& reward);
  FIELDS_OF(Component, imgQuality, imgIcon, imgPiece, textNum)

 private:
  Bound<Image> imgQuality, imgIcon, imgPiece;
  Bound<Text> textNum;
};
