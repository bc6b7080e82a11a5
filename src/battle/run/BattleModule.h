#pragma once
#include "battle/run/BuffOffers.h"
#include "battle/run/BuildingOffers.h"
#include "battle/run/Settlement.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

struct LevelMusicCfg;

// The saved run: what a level in progress has earned, offers and remembers. It lives from the start of a battle until
// the player leaves it, and survives a kill at any moment.
//
// Whoever runs the battle lends a RunWorld from its start to its end. Without a run the questions answer nothing and
// whatever only adds to it does nothing; offers, waves and the end need both.
class BattleModule final : public DataBase<BattleModule> {
 public:
  void Init() override;

  // Changed only through the operations below, which tell the others and save.
  const BattleData* Data() const { return _battleData ? &*_battleData : nullptr; }

  // Goes on with the saved run of this level or begins a new one. False if the level has no sound board.
  // lockBonus: how many more kinds of towers may be locked than usual.
  bool CreateBattleData(EBattleType type, int level, int lockBonus = 0);
  void SetWorld(const RunWorld* world) { _world = world; }
  void ClearBattleData();
  void SaveCache();
  void SetState(EBattleState state);
  // Notes what stands on the board, on the standby bar and in the storage slot. Until then a resumed run has all three
  // as they were noted last.
  void SaveBuilding();
  const LevelMusicCfg& Music() const;  // what sounds around its level

  // ---- what the run earns
  void AddExp(float add);
  float ExpProgress() const { return _battleData ? _battleData->Exp / _expMax : 0; }
  bool IsExpFull() const { return _battleData && _battleData->Exp > _expMax; }
  void AddCoin(int add);
  // The Pennies of a wave. False if they were paid already, before the game was killed.
  bool AddWaveCoin(int coin);
  void AddNoAd(int add);
  bool UseNoAd();
  // A wave that begins anew after a kill pays only what goes beyond what it had paid before: so much of `num` is due.
  int TakeDue(int prop, int num);
  // A drop that the run keeps. False for what the battle has to see to: a further choice (104, 105), and outside a
  // dragon's battle props for the player's bag.
  bool AddDropReward(int id, int num);
  void RecordDamage(int towerKind, double damage);
  void CountKill();
  void SetSkillCD(int skill, float seconds) { _battleData->ActiveSkillCD[skill] = seconds; }

  // ---- waves
  void UpdateWave(int wave);
  void CountContinue();  // the run was resumed
  void CountRevive();
  void AddWaveBoxCount();
  void ResetWaveBoxCount();
  void UnlockStorage(EBattleType type, int level);  // in this run, if it is of that level, and in later ones
  void BuySpeedUp();
  void SetSpeed(int index);
  void AddExtraBuff(int buff);

  // ---- offers
  // With `cost` a redraw for Pennies; false if there are too few.
  bool RefreshRandBuilding(bool cost, bool isFirst);
  void AdGetRandLine();                // one more road piece, for an ad; during a fight it waits for the next deal
  void UnlockRandBuilding(int insID);  // after the ad of a locked offer
  void OnMergeNewBuilding(int id);
  void RefreshRandBuff(bool isInit, int mast);
  void OweChoice(int mast);
  // With the shield that they gave the home: a wave that begins anew after a kill has it from the start.
  void ChooseBuff(const std::vector<int>& buffs, double shield = 0);

  // ---- which kinds of towers the run offers
  void RefreshTower();
  bool LockTower(int index, bool isLock);  // false if as many are locked as may be
  bool GetLockState(int index) const;
  int LockTowerMaxNum() const { return _lockTowerMaxNum; }
  void SetLevelMonsterTypes(std::vector<EEnemyType> types) { _buildingOffers.SetLevelMonsterTypes(std::move(types)); }

  // ---- the end
  // Reckons up the run. Its rewards wait here, also across a kill, until somebody takes them to grant them. The battle
  // books the rest with those whom it concerns, then tells of BattleSettle.
  Settlement Settle(bool isWin, int topWave);
  const std::vector<RewardShow>& SettleReward() const { return _listSettleReward.Get(); }
  void AddSettleReward(const std::vector<RewardShow>& more);
  void ChangeSettleReward(float addPercent);  // 1 doubles them
  std::vector<RewardShow> TakeSettleReward();

  SerializeDictionary<int, int> MonsterAppearWave{"BattleModule.MonsterAppearWave"};  // wave row; 0 once introduced
  SerializeDictionary<int, int> TowerAppearWave{"BattleModule.TowerAppearWave"};      // kinds that were introduced
  SerializeBool AutoMerging{"BattleModule.AutoMerging", false};
  SerializeBool JoystickGuided{"BattleModule.JoystickGuided", false};

 private:
  void OnUpdateChooseCount();
  void LayOwedRoads();

  std::optional<BattleData> _battleData;
  const RunWorld* _world = nullptr;
  BuildingOffers _buildingOffers;
  BuffOffers _buffOffers;
  float _expMax = 1;             // what the next card costs
  OrderedMap<int, int> _earned;  // as DicPaid, but since the wave began or began anew
  int _lockTowerMaxNum = 0;

  SerializeString _cacheData{"BattleModule.BattleData", ""};
  SerializeInt _paidWave{"BattleModule.PaidWave", 0};
  SerializeList<int> _listUnlockStorageLevel{"BattleModule.UnlockStorageLevel"};
  SerializeList<RewardShow> _listSettleReward{"BattleModule.SettleReward"};
};
