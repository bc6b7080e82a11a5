#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "player/RewardShow.h"

// A reward with its picture and number. A touch tells more about it, unless `tapped` does something else.
class RewardItemView final : public Component {
 public:
  void Show(const RewardShow& reward);  // hidden if there is no such prop
  void SetTaken(bool isTaken);
  void OnDisabled() override;
  static void FlyHomeAll(const Object& window);  // what it shows, to where the player will find it
  void OnClick();
  FIELDS_OF(Component, imgQuality, imgIcon, imgPiece, textNum, goTaken)

  std::function<void()> tapped;
  ACTIONS(&RewardItemView::OnClick)

 private:
  Task<> Stamp();

  Bound<Image> imgQuality, imgIcon, imgPiece;
  Bound<Text> textNum;
  Bound<Object> goTaken;
  int _propId = 0, _num = 0;
  bool _isTaken = false, _isWaiting = false, _isStamping = false;
};

// Until the player has closed the window with what he got. What he claimed changes before his eyes then.
detail::Wait RewardsSeen();
