#pragma once
#include "engine/Image.h"
#include "player/RedManager.h"

// A red dot, there as long as something of its kind waits for the player:
//
//   <RedTipsView name="red" redType="DAILY_GIFT" pos="30 36"/>
class RedTipsView final : public Image {
 public:
  RedTipsView();

  ERedType redType = ERedType::None;  // change it with Show once it is seen
  bool isDailyCheck = false;          // gone for today once he has looked
  FIELDS_OF(Image, redType, isDailyCheck)

  bool Show(ERedType type);  // whether it is red
  void OnEnabled() override;

 private:
  bool UpdateRed();
};
