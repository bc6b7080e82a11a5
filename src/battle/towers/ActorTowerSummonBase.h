#pragma once
#include "battle/core/ActorBase.h"
#include "framework/StateMachine.h"

class ActorEnemyBase;
struct MonsterCfg;

enum class ETowerSummonState { None = 0, Idle = 1, Move = 2, Atk = 3 };
struct SummonOrder {
  glm::vec2 to{0, 0};               // Move
  const DamageData* hit = nullptr;  // Atk
};
using SummonMachine = StateMachine<ETowerSummonState, SummonOrder>;

// A unit that a tower, a buff or the home sends out. It takes attributes and targets from its parent, walks to the
// rally point and holds it until its time is over.
//
// The battle mode calls Show and then InitSummon. One without a parent asks to be removed at once.
class ActorTowerSummonBase : public ActorBase {
 public:
  void OnInit() override { _isCanAtk = true; }
  void Show(int cfgID, int insID, glm::vec2 pos, float rot = 0) override;
  // Above 0: with that health; below 0: unhurt, and with the tower's summon buffs.
  virtual void InitSummon(int parent, double initHp);
  void OnFrame() override;
  void OnUpdate() override;
  void Hide() override;
  void OnDead(DamageData& hit) override;
  void SetPos(glm::vec2 pos) override;

  bool CanDoSkill() const override;  // only while its parent can
  void Attack(const DamageData& hit) override;
  void DoAttack(const DamageData& hit) override;
  void AddHp(double add, std::string_view eff = {}) override;
  void OnTargetHurt(const DamageData& hit) override;
  ActorBase* GetTarget() override;     // in reach
  ActorEnemyBase* GetTargetInAlert();  // near enough to walk to

  EEnemyType EnemyType() const { return _enemyType; }
  ETowerSummonState SummonState() const { return _machine.CurState(); }
  ActorBase* Parent() const { return _parent.Get(); }
  int Quality() const { return _quality; }
  float AtkRange() const { return _atkRange; }
  glm::vec2 FlagPos() const { return _flagPos; }
  bool IfWaveClean() const { return _ifWaveClean; }  // leaves with its wave
  void LookAtHole();

 protected:
  virtual void CheckTarget();                                     // at most five times a second
  ActorEnemyBase* FindOnRoad(glm::vec2 from, float range) const;  // whoever is there and nearest to the unit
  void TakeNumbers(const ActorBase& parent);                      // in place of those that it took before
  void TakeOwnTargets();                                          // those of its row in place of its parent's
  void SetFlip(bool right);
  void CreateStateMachine() override;
  void CreateSkills() override;
  void CreateBuffs() override;

  float _outDuration = 2;  // seconds in which it grows
  float _fullSize = 1;
  SummonMachine _machine;
  const MonsterCfg* _cfg = nullptr;
  EEnemyType _enemyType{};
  Ref<ActorBase> _parent;
  Ref<ActorEnemyBase> _target;
  glm::vec2 _flagPos{0, 0}, _dir{0, 0};
  float _atkRange = 0, _alertRange = 0;
  float _further = 1;   // so many times as far as its row says, since its parent reaches further
  float _duration = 0;  // seconds left; 0 or less: no end
  int _quality = 1;
  bool _ifWaveClean = true;

 private:
  Attribute _ofParent;
  float _outTime = 0;
  double _checkTargetTime = 0;
};
