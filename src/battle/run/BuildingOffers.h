#pragma once
#include "battle/run/BattleData.h"
#include "battle/run/RunWorld.h"

struct RandBuildingCfg;
struct WaveCfg;

// The row of the run's wave in a main level; none in a dragon's.
const WaveCfg* GetWaveCfg(const BattleData& run);

// Deals the three buildings of a wave. Towers come by weight out of the wave's table, more often if they help against
// who comes; the fewer free cells lie beside the roads, the more often a road piece comes. What is dealt depends on
// nothing but the run, the world and Random::Rules.
class BuildingOffers {
 public:
  using Offers = std::vector<BattleRandBuildingData>;

  // isFirst: the free deal at the start of a building phase, not a redraw.
  Offers Deal(BattleData& run, const RunWorld& world, bool isFirst);
  // A road piece for an ad.
  static int GetRoadByAd(const BattleMap& map);
  // A merge made this building: one of those the next deal may repeat.
  static void OnMergeNewBuilding(BattleData& run, int id);
  // Draws the kinds of towers that this run offers, apart from those in locked places.
  void RefreshTower(BattleData& run, const RunWorld& world) const;

  // Helps against an enemy of the current wave.
  static bool CheckIsRecommendTower(const BattleData& run, int kind);
  static bool CheckIsRecommendBuilding(const BattleData& run, int id);

  void StartWave() { _waveRecommended = false; }
  // Towers that can hit none of a level's enemies stay out. Empty: they all come.
  void SetLevelMonsterTypes(std::vector<EEnemyType> types) { _levelMonsterTypes = std::move(types); }

 private:
  struct Draw;
  void DrawByWeight(Draw& draw, const RandBuildingCfg* table, const WaveCfg* wave);
  bool CanOffer(int id, const BattleData& run, const RunWorld& world) const;
  bool HasTarget(int kind) const;

  bool _waveRecommended = false;  // a tower that helps was offered in this wave
  std::vector<EEnemyType> _levelMonsterTypes;
};
