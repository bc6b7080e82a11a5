#pragma once
#include <deque>
#include <span>

#include "battle/core/BattleManager.h"
#include "battle/enemies/CreateMonsterInfo.h"
#include "engine/OrderedMap.h"

class ActorEnemyBase;
class ActorHole;
class BattleLineArrow;

// Who comes when, and from where. The mode fills the queues; each line sends one monster a tick.
class BattleWaves {
 public:
  using Queue = std::deque<CreateMonsterInfo>;
  using Queues = OrderedMap<int, Queue>;  // by line

  explicit BattleWaves(BattleModeBase& mode) : _mode(mode) {}

  Queues roads, raids;
  Attribute attr;  // of every enemy of the wave
  int raidStartTick = 0;
  std::string raidStartEffect;
  float interval = .2f;  // seconds between two ticks

  void Begin();             // a wave: forgets what the last one left
  void CreateQueueEnemy();  // every frame of the fight
  bool IsEmpty() const { return roads.empty() && raids.empty(); }
  void ClearWave();  // whoever is there or still to come is gone, and pays nothing
  void Clear();

  int CreateEnemy(int monster, glm::vec2 pos, const CreateMonsterInfo& info);
  // How every enemy is put on the board, on a path of its own.
  ActorEnemyBase* CreateEnemy(int monster, glm::vec2 pos, std::span<const glm::vec2> path,
                              const CreateMonsterInfo& info);

  void CreateRaidHole();  // the side holes of this wave, each with an arrow to the home
  void ClearRaidHole();
  void ClearRaidArrows();

 private:
  void CreateQueueEnemy(Queues& queues, const OrderedMap<int, ActorHole*>& holes);
  void ShowRaidArrow(int hole, glm::vec2 from, int insID);

  BattleModeBase& _mode;
  int _ticks = 0;
  float _untilTick = 0;
  OrderedMap<int, ActorHole*> _raidHoles;
  OrderedMap<int, BattleLineArrow*> _raidArrows;
  OrderedMap<int, int> _raidCount;  // came out of each side hole
};
