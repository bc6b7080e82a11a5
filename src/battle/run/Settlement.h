#pragma once
#include "battle/run/BattleData.h"
#include "player/RewardShow.h"

// What a run pays that has ended, won or lost. Nothing is granted or booked here.
struct Settlement {
  std::vector<RewardShow> rewards;
  int wave = 0;   // the last one that was finished
  int stars = 1;  // of a level, 1 to 3
  int box = 0;    // RewardBoxCfg from which a dragon's progress draws once more, 0 for none
  int kills = 0;  // since the run began or was resumed
};

// topWave: the best wave of this level before; the first win also pays the first rewards of all waves.
Settlement SettleLevel(const BattleData& run, bool isWin, double homeHealth, int topWave);
// progress: the share of the dragon that is gone.
Settlement SettleDragon(const BattleData& run, bool isWin, double progress);
