#pragma once
#include <vector>

#include "battle/board/BattleMap.h"

struct BattleData;
struct GuideCfg;

// What a run asks of those around it: the board, the fight and the player's progress. The battle answers for real,
// tests and the simulated player as they like.
class RunWorld {
 public:
  virtual ~RunWorld() = default;

  virtual const BattleMap& Map() const = 0;
  // Notes what stands on the board (MapData.buildings), on the standby bar (ListRandBuilding) and in the storage slot
  // (Storage), all at once, so that nothing is there twice or missing when the run is resumed.
  virtual void SaveBoard(BattleData& run) const = 0;
  virtual int CountBuildings(int towerKind) const = 0;
  virtual bool HeroesHaveSkill(int skill) const = 0;
  virtual float HomeHealth() const = 0;      // the share that is left
  virtual float DragonProgress() const = 0;  // the share that is gone

  virtual bool IsTowerUnlocked(int kind) const = 0;    // by the player
  virtual std::vector<int> UnlockedCards() const = 0;  // by upgrades of the base
  virtual std::vector<int> FreshCards() const = 0;     // those among them that no run has offered yet
  virtual const GuideCfg* GuideStep() const = 0;       // the tutorial's current step, if there is one
};
