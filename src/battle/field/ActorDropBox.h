#pragma once
#include "battle/core/BattleRoot.h"
#include "player/RewardShow.h"

// A box that somebody beaten left behind. It flies in from a corner of the view, drifts about in it and pays when the
// player taps it. What still lies about at the end of a wave is his as well.
class ActorDropBox final : public Component {
 public:
  Bound<Object> hand;  // points at the first one of a player
  FIELDS_OF(Component, hand)

  void Show(std::vector<RewardShow> rewards);
  void GetReward(bool isShow);
  void Hide();
  static std::vector<RewardShow> TakeAll();  // of all boxes, which go

  void OnPointerClick(const PointerEvent&) override { GetReward(true); }
  void OnLateFrame() override;

 private:
  void TouchSide();

  std::vector<RewardShow> _listReward;
  glm::vec2 _moveDir{0, 0};  // a frame
  bool _isMoveIn = false;    // it has come to the middle; from then on it stays in the view
  Rect _moveRect;
  glm::vec2 _centerPos{0, 0};
};
