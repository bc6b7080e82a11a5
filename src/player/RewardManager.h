#pragma once
#include "player/RewardShow.h"

// The one way to give the player something, wherever it comes from.
class RewardManager {
 public:
  // Opens the boxes among them, pays for heroes whom he has, adds the bonus of his VIP level, puts all into the bag and
  // shows it. Answers what he got, a line for each prop, without the bonus.
  static std::vector<RewardShow> GetReward(const std::vector<RewardShow>& rewards, bool isShow = true,
                                           bool ignoreVIP = false);
  // Whoever may be in a battle sees it when he is in the menu again.
  static void GetRewardShownLater(const std::vector<RewardShow>& rewards);
  static void Exchange(int exchangeID, int exchangeTimes);  // one prop for another; nothing happens if he lacks it
  // Shows without giving. While the player looks at others these come after them.
  static void ShowReward(const std::vector<RewardShow>& rewards, const std::vector<RewardShow>& vipRewards = {});

  // Draws once from a RewardBoxCfg: one line, or none if it holds nothing that the player could use. A favoured prop
  // has so much more weight.
  static std::vector<RewardShow> GetBoxReward(int boxId, int favoured = 0, int bonusWeight = 0);
  // Whether boxes and offers may contain a prop: chips only of heroes and towers that he has.
  static bool GetPropIsUnlock(int propId);
};
