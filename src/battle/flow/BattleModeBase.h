#pragma once
#include "battle/buildings/BattleBuildings.h"
#include "battle/core/PlayerSide.h"
#include "battle/field/BattleActors.h"
#include "battle/field/BattleBuffs.h"
#include "battle/flow/BattleWaves.h"
#include "battle/flow/CardChoices.h"
#include "battle/run/BattleData.h"
#include "battle/run/RunWorld.h"
#include "engine/Task.h"

// One battle, from its start to the way back to the menu. The mode itself is the flow: states, speed, the end of a
// wave, the fall of the home, the settlement. Everything else is in its members.
//
//   Start --> Building --> Battle --> Building of the next wave ... --> Settle
//                          Battle --> RandBuff (three cards) --> Battle
//                          Battle --> HomeDead --> Settle, or by a revive --> Battle
//
// Everything of the battle that waits or listens is tied to `life`, so nothing is left of it after Out.
class BattleModeBase : public RunWorld {
 public:
  explicit BattleModeBase(EBattleType type);
  ~BattleModeBase() override;
  BattleModeBase(const BattleModeBase&) = delete;

  Life life;
  BattleActors actors;
  BattleBuildings buildings;
  BattleWaves waves;
  BattleBuffs buffs;
  CardChoices cards;
  PlayerSide player;

  EBattleType BattleType() const { return _battleType; }
  EBattleState State() const { return _state; }
  int LevelID() const { return _levelID; }
  int Wave() const { return _wave; }                       // from 1 on, 0 before the first
  bool IsBetweenWaves() const { return _isBetweenWaves; }  // one has ended and the next is being prepared
  int WaveMax() const { return _waveMax; }
  float BattleTime() const { return _battleTime; }
  int SpeedIndex() const { return _speedIndex; }

  // ---- BattleManager calls these
  bool Start(int levelID);  // false: the level has no sound board
  void OnUpdate();          // every frame
  void Out();
  void SetSpeed(int index);
  void Continue();  // the building phase is over
  virtual void Revive();
  void Settle(bool isWin);
  virtual std::string GetShowWave() const;
  virtual bool IsCleared() const;  // nobody is left or still to come

  // ---- for its members
  void SetState(EBattleState state, bool isRecover = false);  // isRecover: the run has it already
  // An enemy fell: the wave is not over before a moment has passed.
  void DelaySettle();
  void OnHomeDead();
  void OpenChoice();         // of cards
  virtual void Meet(int) {}  // one of these comes: noted before anybody hears of him
  virtual void OnEnemyCreate(ActorEnemyBase& enemy);
  void DropReward(int prop, int num, glm::vec2 screenPos, int max, bool isOnce = false);

  // ---- what the saved run asks
  const BattleMap& Map() const override { return buildings.Map(); }
  void SaveBoard(BattleData& run) const override;
  int CountBuildings(int towerKind) const override;
  bool HeroesHaveSkill(int skill) const override;
  float HomeHealth() const override;
  float DragonProgress() const override { return 0; }
  bool IsTowerUnlocked(int kind) const override { return player.IsTowerUnlocked(kind); }
  std::vector<int> UnlockedCards() const override { return player.UnlockedCards(); }
  std::vector<int> FreshCards() const override { return player.FreshCards(); }
  const GuideCfg* GuideStep() const override { return player.GuideStep(); }

 protected:
  // What differs between the modes.
  virtual void OnStart() = 0;                                  // level, music, number of waves
  virtual void CreateWave(bool isRecover, bool needBuilding);  // the base clears up and begins the building phase
  virtual void CreateQueueEnemy() { waves.CreateQueueEnemy(); }
  virtual void CheckSettle();                                             // once in a while during the fight
  static std::vector<EEnemyType> TypesOf(std::span<const int> monsters);  // each once

  int _wave = 0, _waveMax = 0;
  float _startTime = .2f;  // seconds before the first wave is built

 private:
  void OnDead(const DamageData& hit);
  bool RecoverState();
  void Building(bool isRecover);
  void CollectBoxes();
  void TellFound();
  Task<> WaitForRevive();

  const EBattleType _battleType;
  EBattleState _state = EBattleState::None;
  bool _isBetweenWaves = false;
  int _levelID = 0, _speedIndex = 0;
  float _battleTime = 0;
  double _checkSettleTime = 0;     // game time
  std::vector<RewardShow> _found;  // in boxes, and not told yet
  Life _standstill;                // while a card is chosen, the home has fallen or the battle is settled
  Life _fight;                     // while foes are about, and until the result was seen
};
