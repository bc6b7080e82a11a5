#pragma once
#include "battle/run/BattleData.h"
#include "battle/run/RunWorld.h"

struct BuffCfg;

// The cards among which a player chooses one. Each refresh of the same choice makes cards of defence more likely.
class BuffOffers {
 public:
  // isInit: a new choice, not a refresh. At least `mast` cards are of defence, as far as there are such; what a choice
  // begins with also holds for its refreshes.
  void RefreshRandBuff(BattleData& run, const RunWorld& world, bool isInit, int mast);
  // The card may be offered now.
  static bool CheckBuffCondition(const BattleData& run, const RunWorld& world, int id);

 private:
  int _addDefenseOdds = 0;  // percent
};

int GetChooseBuffCount(const BattleData& run, int id);  // how often a card was taken
int GetTowerStar(const BattleData& run, int kind);      // stars that cards gave to a kind of towers
bool BringsTicket(const BuffCfg& card);                 // for an ad in this battle
