#pragma once
#include "battle/board/MapData.h"
#include "config/Enums.h"
#include "engine/OrderedMap.h"

enum class EBattleState {
  None = 0,
  Wait = 1,
  Start = 2,
  Battle = 3,
  Building = 4,
  RandBuff = 5,
  HomeDead = 6,
  Settle = 7,
};

// Props that are only good for the run that brings them. Sparks are counted in hundredths.
struct RunProp {
  static constexpr int SPARKS = 101, PENNIES = 102, TICKETS = 103, CHOICE = 104, DEFENCE_CHOICE = 105;
  static constexpr bool Is(int prop) { return prop >= SPARKS && prop <= DEFENCE_CHOICE; }
};

// An offer on the standby bar.
struct BattleRandBuildingData {
  int ID = 0;           // BuildingCfg
  bool IsLock = false;  // was dealt locked; the player may take it all the same
  bool WasOnBoard = false;
  FIELDS(ID, IsLock, WasOnBoard)
  bool operator==(const BattleRandBuildingData&) const = default;
};

// What counts on during a fight, as it was before the wave: one that begins anew after a kill has it back.
struct BattleWaveStart {
  int Wave = 0;
  int KillMonster = 0;
  OrderedMap<int, double> DicDamage;
  OrderedMap<int, float> ActiveSkillCD;
  FIELDS(Wave, KillMonster, DicDamage, ActiveSkillCD)
};

// A wall that outlasts its wave.
struct BattleWallData {
  int Cell = 0;
  double Hp = 0, HpMax = 0;
  float Seconds = 0;  // left
  FIELDS(Cell, Hp, HpMax, Seconds)
};

// Everything of a running level that survives when the game is killed. It is stored as one JSON text with these
// members in this order, so a new one goes to the end.
struct BattleData {
  EBattleType Type{};
  int Level = 0;    // LevelCfg or DragonLevelCfg
  int Wave = 0;     // from 1 on, 0 before the first
  int WaveBox = 0;  // reward boxes given out in this wave
  int Coin = 0, NoADCard = 0;
  int ChooseCount = 0, AdditionalChooseCount = 0;  // cards paid with experience, and cards from drops
  int RecommendMissingTimes = 0;                   // deals in a row without a tower that would help
  EBattleState State{};
  int Storage = 0;                         // building in the storage slot
  int ContinueTimes = 0, ReviveTimes = 0;  // resumed, revived
  int KillMonster = 0;
  float CostTime = 0, CostStartTime = 0;  // seconds spent, and the clock when they were last counted
  float Exp = 0;
  bool CanSpeedUp = false, StorageUnlock = false;
  int RefreshTimes = 0, RefreshRoadTimes = 0, GetRoadTimes = 0;  // redraws, roads dealt, roads from ads
  BattleMapData MapData;
  std::vector<int> ListChooseBuff;  // cards taken, in order
  std::vector<int> ListRandBuff;    // cards on the table
  std::vector<int> ListExtraBuff;   // buffs for the whole side besides the cards
  std::vector<int> ListTower;       // kinds of towers this run offers; all if empty
  std::vector<int> ListTowerLock;   // places in that list which a redraw leaves alone
  std::vector<BattleRandBuildingData> ListRandBuilding;
  OrderedMap<int, double> DicDamage;     // by kind of tower
  std::vector<int> NextMustBuildingIds;  // merged buildings, one of which the next deal may repeat
  OrderedMap<int, float> ActiveSkillCD;  // seconds left, by skill
  OrderedMap<int, int> DicCollect;       // props collected from a dragon
  int OwedRoads = 0;                     // pieces from ads that wait for the next deal
  std::vector<int> OwedChoices;          // of cards, from drops; how many of the three must be of defence
  double Shield = 0;                     // of the home, before the wave and with what cards gave it since
  int Speed = 0;                         // that the player chose, of BattleManager::SPEED
  OrderedMap<int, int> DicPaid;          // props that the fight of this wave has paid so far
  BattleWaveStart WaveStart;
  int SureDefence = 0;  // so many of ListRandBuff must be of defence, also when they are drawn anew
  std::vector<BattleWallData> Walls;

  FIELDS(Type, Level, Wave, WaveBox, Coin, NoADCard, ChooseCount, AdditionalChooseCount, RecommendMissingTimes, State,
         Storage, ContinueTimes, ReviveTimes, KillMonster, CostTime, CostStartTime, Exp, CanSpeedUp, StorageUnlock,
         RefreshTimes, RefreshRoadTimes, GetRoadTimes, MapData, ListChooseBuff, ListRandBuff, ListExtraBuff, ListTower,
         ListTowerLock, ListRandBuilding, DicDamage, NextMustBuildingIds, ActiveSkillCD, DicCollect, OwedRoads,
         OwedChoices, Shield, Speed, DicPaid, WaveStart, SureDefence, Walls)
};
