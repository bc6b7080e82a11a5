#pragma once
#include "battle/field/RangeTrigger.h"
#include "framework/StateMachine.h"

class ActorEnemyBase;
struct RoleCfg;
struct SkillCfg;

enum class EHeroState { None = 0, Idle = 1, Atk = 2, Move = 3, Skill = 4 };
enum class EMoveState { None = 0, AtkMove = 1, ManualMove = 2 };  // why he walks
struct HeroOrder {
  const DamageData* hit = nullptr;  // Atk
  float duration = 0;               // of one that goes on, in seconds
  const SkillCfg* skill = nullptr;  // Skill
};
using HeroMachine = StateMachine<EHeroState, HeroOrder>;

// A hero guards his post, the place where he was shown: whoever comes near it is chased and fought. The joystick moves
// all heroes at once, and then their post is where they stop.
//
// A kind says in Shoot what its blow is.
class ActorHeroBase : public ActorBase {
 public:
  float alertRange = 3;        // around the post, in units
  Maybe<RangeTrigger> sensor;  // a circle of one unit: buffs that wait for somebody in his range hear of it
  FIELDS_OF(ActorBase, alertRange, sensor)

  void OnInit() override { _atkActorTypes = {EActorType::Enemy}; }
  void Show(int cfgID, int insID, glm::vec2 pos, float rot = 0) override;
  void OnUpdate() override;
  void Hide() override;

  const RoleCfg& Cfg() const { return *_cfg; }
  glm::vec2 Post() const { return _startPos; }
  bool WasLed() const { return _wasLed; }  // there; until then it is where he was shown
  EMoveState MoveState() const { return _moveState; }
  bool InAtk() const { return _machine.CurState() == EHeroState::Atk; }
  bool IsReach() const { return _isReach; }  // near enough to strike
  glm::vec2 ManualMoveDir() const { return _manualMoveDir; }
  void SetManualMoveDir(glm::vec2 dir);  // the joystick; zero when it is let go

  void SetSkillActive(const SkillBase& skill);  // stands and plays its clip to the end

  ActorBase* GetTarget() override;  // the nearest in sight
  void Attack(const DamageData& hit) override;
  void DoAttack(const DamageData& hit) override;
  void OnAttrChange() override;

  // ---- for his states
  void Walk();       // a step to his enemy, or as the joystick says
  void StepAside();  // from who stands in the same place
  void SetFlip();

 protected:
  virtual void Shoot(const DamageData& hit, ActorEnemyBase& enemy);
  glm::vec2 Muzzle() const;  // by the clip he plays
  bool IsSpecial() const;    // that is his special one
  void CreateStateMachine() override;
  void CreateSkills() override;

  HeroMachine _machine;

 private:
  void Measure();

  const RoleCfg* _cfg = nullptr;
  Ref<ActorEnemyBase> _enemy;  // whom he deals with
  EMoveState _moveState = EMoveState::None;
  glm::vec2 _manualMoveDir{0, 0}, _startPos{0, 0};  // _startPos: his post
  float _atkRange = 0;
  double _checkTargetTime = 0;
  bool _isReach = false, _wasLed = false;
};
