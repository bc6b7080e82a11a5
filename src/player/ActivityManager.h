#pragma once
#include "framework/DataBase.h"

// When a gift is put before the player.
class ActivityManager final : public DataBase<ActivityManager> {
 public:
  void Init() override;

  // The small gift below other pop-ups, at that height. False if there is none now.
  static bool CheckDownGift(float posY);
  static void CloseDownGift();

 private:
  static void OfferLimitedGift(int level, bool isWin);
};
