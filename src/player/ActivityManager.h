#pragma once
#include "framework/DataBase.h"

// Which activities and gifts the player sees now, and when a gift is put before him.
class ActivityManager final : public DataBase<ActivityManager> {
 public:
  void Init() override;

  static bool ActivityIsOpen(int activity);
  static std::vector<int> GetOpenActivity();
  // Its gifts, of one page or with page 0 of all; none while it is closed, unless that does not matter.
  static std::vector<int> GetActivityGift(int activity, bool ignoreOpen = false, int page = 0);

  // The small gift below other pop-ups, at that height. False if there is none now.
  static bool CheckDownGift(float posY);
  static void CloseDownGift();

 private:
  static void OfferLimitedGift(int level, bool isWin);
};
