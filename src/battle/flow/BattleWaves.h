#pragma once
#include <deque>
#include <span>

#include "battle/core/BattleManager.h"
#include "engine/OrderedMap.h"
#include "player/Attribute.h"
#include "player/RewardShow.h"

class ActorEnemyBase;
class ActorHole;
class BattleLineArrow;

// One monster that is going to come.
struct CreateMonsterInfo {
  int ID = 0;             // MonsterCfg
  int Line = -1;          // its road, or its side hole; -1 if no wave sends it
  int BoxType = -1;       // how the box of a dragon's segment looks; below 0: it has none
  int Arg = 0;            // the segment a dragon's node belongs to
  float Exp = 0;          // Sparks it drops
  double InitHp = 0;      // above 0 in place of full health
  bool IfSpeech = false;  // says something when it comes
  bool IsRaid = false;    // straight over the grass
  std::vector<RewardShow> BoxReward;
  Attribute AddAttr;

  void AddReward(int id, int num);  // but no tickets, which the run keeps to itself
};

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
  void Clear();

  int CreateEnemy(int monster, glm::vec2 pos, const CreateMonsterInfo& info);
  // How every enemy is put on the board, on a path of its own.
  ActorEnemyBase* CreateEnemy(int monster, glm::vec2 pos, std::span<const glm::vec2> path,
                              const CreateMonsterInfo& info);

  void CreateRaidHole();  // the side holes of this wave, each with an arrow to the home
  void ClearRaidHole();
  const OrderedMap<int, ActorHole*>& RaidHoles() const { return _raidHoles; }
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
