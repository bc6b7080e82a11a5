#pragma once
#include "config/Enums.h"
#include "framework/DataBase.h"

// The leaderboards. Until they are built this only remembers the last result that it was told.
class RankingModule final : public DataBase<RankingModule> {
 public:
  struct Result {
    ELevelMode mode{};
    int level = 0, wave = 0, stars = 0;  // the level's best wave, all stars of the mode
    bool operator==(const Result&) const = default;
  };
  bool Initialized() const { return false; }  // whether anybody answers
  void UpdatePlayerRankingData(ELevelMode mode, int level, int wave, int starCount);
  Result last;
};
