#pragma once
#include "battle/core/ActorBase.h"
#include "battle/enemies/CreateMonsterInfo.h"
#include "config/Levels.h"
#include "engine/Task.h"
#include "framework/StateMachine.h"

enum class EEnemyState { None = 0, Idle = 1, Move = 2, Atk = 3, Dead = 4, Back = 5, Create = 6, Giddy = 7 };
struct EnemyOrder {
  const DamageData* hit = nullptr;  // Atk
  float duration = 0;               // Giddy, in seconds
  float backTo = 0, backSpeed = 0;  // Back: the place on the road and how much of it a second; 0: as usual
};
using EnemyMachine = StateMachine<EEnemyState, EnemyOrder>;

// A creature on its way to the home. It walks from point to point, stops for walls, units and at last the home, and
// attacks by its skills.
//
// BattleWaves puts it on the board: Show, SetPath, the attributes of the wave, SetInfo.
class ActorEnemyBase : public ActorBase {
 public:
  void OnInit() override;
  void Show(int cfgID, int insID, glm::vec2 pos, float rot = 0) override;
  virtual void SetInfo(const CreateMonsterInfo& info);
  void OnUpdate() override;
  void Hide() override;
  void OnDead(DamageData& hit) override;

  int timesDragged = 0;  // by hooks; whoever changes it takes him over

  const MonsterCfg& Cfg() const { return *_monsterCfg; }
  EEnemyType EnemyType() const { return _enemyType; }
  void ChangeEnemyType(EEnemyType type) { _enemyType = type; }
  EEnemyQuality EnemyQuality() const { return _monsterCfg->Quality; }
  // A hit for these kinds may touch it.
  virtual bool CanHit(int targetTypes) const {
    return IsAlive() && !IsAway() && (targetTypes == 0 || targetTypes & 1 << static_cast<int>(_enemyType));
  }
  // An area hurts him once, however many pieces of him lie in it.
  virtual const ActorEnemyBase* Whole() const { return this; }
  virtual bool HasPieces() const { return false; }
  bool IsPiece() const { return Whole() != this; }
  const CreateMonsterInfo& CreateInfo() const { return _createInfo; }  // what it came with
  float Exp() const { return _createInfo.Exp; }
  bool IsRaid() const { return _createInfo.IsRaid; }  // knows no road

  // ---- walking
  virtual void SetPath(std::span<const glm::vec2> path, bool forceMove);
  void GoOn();  // to the home, after a stop or wherever somebody dragged it
  int PathLeft() const { return static_cast<int>(_path.size()) - _nextPoint; }  // points still to reach
  glm::vec2 MoveDir() const { return _moveDir; }
  void SetPos(glm::vec2 pos) override;
  virtual void SetFlip(float x);                // looks right, or left for 0 and less
  void SetFlip();                               // to whom it fights, or where it goes
  float FullSize() const { return _fullSize; }  // when it has grown

  virtual std::shared_ptr<Life> Hold(float share);  // slower by that share until nobody keeps the answer any more

  // ---- fighting
  ActorBase* GetTarget() override;  // in reach
  ActorBase* GetTargetInAlert();    // near enough to walk to
  // Units fight on the road only. Who met them beside it would fight for ever: nobody strikes back, and others come.
  bool MeetsOnRoad(const ActorBase& unit) const;
  void Attack(const DamageData& hit) override;
  void DoAttack(const DamageData& hit) override;
  BuffBase* AddBuff(int id, DamageData* hit = nullptr, float seconds = 0) override;
  void Giddy(float duration) override;
  double GetHpMax(bool isInit = false) const override { return isInit ? _initMaxHp : _hpMax; }
  void SetHp(double hp, double maxHp = 0) override;
  void OnAttrChange() override;

  // Who cannot move does not strike either.
  bool CanDoSkill() const override { return ActorBase::CanDoSkill() && AnimSpeed() > 0; }

  EEnemyState State() const { return _machine.CurState(); }
  void PlayStateAnim();  // that of what it does, after another one
  void Goto(EEnemyState state) { _machine.Goto(state); }
  void SetStateMachine(EEnemyState state);  // the same, but leaves all others first

 protected:
  void CheckTarget();  // looks for one, at most five times a second
  virtual void PlayDeathEffect();
  virtual std::string_view FallenLook() const { return "eff_fallen"; }  // how its figure vanishes
  virtual void DoOutShow();                                             // grows, and loses patience after a while
  void CreateStateMachine() override;
  void CreateSkills() override;
  void CreateBuffs() override;

  // What every frame reads comes first.
  float _growTime = 1;  // seconds; 0: it is there at once
  EnemyMachine _machine;
  Ref<ActorBase> _target;

 private:
  bool SetNextPoint();
  void CreateDropBox();

  float _outTime = 0;  // seconds on the board
  int _nextPoint = 0;
  glm::vec2 _nextPlace{0, 0}, _moveDir{0, 0};
  std::vector<glm::vec2> _path;
  double _checkTargetTime = 0;
  EEnemyType _enemyType{};
  float _atkRange = 0, _alertRange = 0;
  float _fullSize = 1;

 protected:
  const MonsterCfg* _monsterCfg = nullptr;
  CreateMonsterInfo _createInfo;
  double _initMaxHp = 0;  // before attributes
};
