#pragma once
#include <span>

#include "player/ProfileData.h"

namespace Korvo {
struct KVRankingInfo;
}

// A row of a ranking.
struct RankingData {
  int Rank = -1;  // from 1 on; -1 without one
  ProfileData Info;
  FIELDS(Rank, Info)

  int GetLevelId() const { return Info.TopWave / 100; }  // its number within the mode
  int GetWave() const { return Info.TopWave % 100; }
  std::string GetProgressText() const;                // 10-20
  bool IsBetterThan(const RankingData& other) const;  // a later wave, or the same with more stars
};

// The rows as others sent them, ranked; those who are equal stay in their order. Their texts are cut to what a window
// can show, and who says nothing that can be read is left out.
std::vector<RankingData> ToRanking(std::span<const Korvo::KVRankingInfo> infos);
