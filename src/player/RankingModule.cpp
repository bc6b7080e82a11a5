#include "player/RankingModule.h"

void RankingModule::UpdatePlayerRankingData(ELevelMode mode, int level, int wave, int starCount) {
  last = {mode, level, wave, starCount};
}

EXPORT_MODULE(RankingModule)
