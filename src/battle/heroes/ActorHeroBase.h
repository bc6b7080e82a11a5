#pragma once
#include "battle/core/ActorBase.h"
#include "framework/StateMachine.h"

class ActorEnemyBase;
struct RoleCfg;

enum class EHeroState { None = 0, Atk = 1, Idle = 2, Move = 3, Skill = 4 };
enum class EMoveState { None = 0, AtkMove = 1, FlagMove = 2, ManualMove = 3 };  // why he walks
struct HeroOrder {
  const DamageData* hit = nullptr;  // Atk
  SkillBase* skill = nullptr;       // Skill
};
using HeroMachine = StateMachine<EHeroState, HeroOrder>;

// A hero guards his post near the home: whoever comes into his range is chased and fought. The joystick moves all
// heroes at once.
class ActorHeroBase : public ActorBase {
 public:
  void OnInit() override { _atkActorTypes = {EActorType::Enemy}; }
  void Show(int cfgID, int insID, glm::vec2 pos, float rot = 0) override;
  void OnUpdate() override { _machine.Update(); }

  const RoleCfg& Cfg() const { return *_cfg; }
  EMoveState MoveState() const { return _moveState; }
  bool InAtk() const { return _machine.CurState() == EHeroState::Atk; }
  bool IsReach() const { return _isReach; }  // near enough to strike
  void SetIsReach(bool isReach) { _isReach = isReach; }
  glm::vec2 ManualMoveDir() const { return _manualMoveDir; }
  virtual void SetManualMoveDir(glm::vec2 dir) { _manualMoveDir = dir; }  // the joystick; zero when it is let go

 protected:
  HeroMachine _machine;
  const RoleCfg* _cfg = nullptr;
  Ref<ActorEnemyBase> _actorEnemy;  // whom he deals with
  EMoveState _moveState = EMoveState::None;
  glm::vec2 _manualMoveDir{0, 0}, _startPos{0, 0};  // _startPos: his post
  float _atkRange = 0;
  bool _isReach = false;
};
