#pragma once
#include "battle/enemies/ActorEnemyDragon.h"
#include "battle/flow/BattleModeBase.h"
#include "config/Levels.h"

// A dragon as long as the road: up to two, each on a road of his own. There are no waves. After a countdown he crawls
// out of his hole, and the player builds, merges and draws anew while he comes.
class BattleModeDragon final : public BattleModeBase {
 public:
  BattleModeDragon() : BattleModeBase(EBattleType::Dragon) {}

  int TotalEnemyCount() const { return _totalEnemyCount; }  // balls, heads among them
  bool IsInRage() const;
  int CreatedEnemyCount() const { return _createdEnemyCount; }
  double GetHPProgress() const;               // the share of him that is gone
  OrderedMap<EAttr, float> Strength() const;  // his own, and the health of all his balls
  float DragonProgress() const override { return static_cast<float>(GetHPProgress()); }

  void Revive() override;
  std::string GetShowWave() const override;
  bool IsCleared() const override;
  void OnEnemyCreate(ActorEnemyBase& enemy) override;

 protected:
  void OnStart() override;
  void CreateWave(bool isRecover, bool needBuilding) override;
  void CreateQueueEnemy() override;
  void CheckSettle() override;

 private:
  // What a road still has to see.
  struct Line {
    Ref<ActorEnemyDragonHead> head;
    CreateMonsterInfo leader;  // as whom he comes
    bool hasBegun = false;
  };
  void ParseLineEnemy(int line);
  void Lead(int line);
  Task<> DoDelayStart();

  const DragonLevelCfg* _levelCfg = nullptr;
  std::array<DragonRoad, 2> _roads;  // every piece knows its own, so they stay where they are
  OrderedMap<int, Line> _lines;
  int _totalEnemyCount = 0, _createdEnemyCount = 0;
  double _fullHp = 0;
  float _untilTick = 0;
};
