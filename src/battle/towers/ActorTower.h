#pragma once
#include "battle/buildings/ActorBuilding.h"
#include "battle/towers/TowerStates.h"

class ActorEnemyBase;

// A tower: looks for a target, turns towards it and fires what its skills ask for. Two equal ones merge.
//
// A kind derives from this, overrides what differs and is named by its template; numbers come from TowerInfoCfg and
// TowerMergeCfg.
class ActorTower : public ActorBuilding {
 public:
  Maybe<Object> tsGun, goRange, goUpgrade;  // the gun turns; towers without one shoot without turning
  FIELDS_OF(ActorBuilding, tsGun, goRange, goUpgrade)

  void OnInit() override;
  void ShowBuilding(int id, int insID, int offset, int rotType) override;
  void OnUpdate() override;
  void Hide() override;
  bool IsAlive() const override { return IsShown(); }

  int TowerID() const { return _buildingCfg->BindID; }  // its kind
  int Quality() const { return _buildingCfg->Quality; }
  int Star() const { return _star; }
  virtual void SetStar(int star);
  float AtkRange() const { return _atkRange; }
  const ActorEnemyBase* Target() const { return _target.Get(); }  // whether or not it aims at him yet

  bool CanDoSkill() const override;
  BuffBase* AddBuff(int id, DamageData* hit = nullptr, float seconds = 0) override;
  void Attack(const DamageData& hit) override;
  void DoAttack(const DamageData& hit) override;  // bullets, or a hit at once
  void OnTargetHurt(const DamageData& hit) override;
  void OnAttrChange() override;
  ActorBase* GetTarget() override;  // only once it aims at him
  void SetRange() override;
  void ShowRange(bool show) override;
  void ClearCD();

  // ---- in the player's hand
  const BuildingCfg* MergedWith(const ActorTower& other) const;  // what the two become, nullptr: they do not merge
  static bool CanSwitch(int idFrom, int idTo);                   // each may stand where the other does
  ActorTower* FindTwin() const;                                  // on which it is held, to merge with
  ActorTower* FindOther() const;                                 // or to trade places with
  bool CheckShapeValid(const Shape& shape, int offset) const override;
  void Select(EBuildingSelectState state) override;
  void ShowUpgrade(bool show);  // there is another to merge with
  void PlayMerge();             // it has just been made of two

  virtual void SetDefaultState();  // at ease, for the building phase
  virtual void LookAtHole();

 protected:
  virtual void CheckTarget();            // looks for one, at most five times a second
  virtual void LookAtTarget();           // a tenth of the way in each frame
  virtual void DoShoot(DamageData hit);  // a fan: 15 degrees from one to the next, or less if he is far away
  // Bullet + 1 bullets, the first one in this direction and each so many degrees on. Only a single one flies at the
  // target itself.
  void Fire(DamageData hit, float first, float step);
  void SetSquareRange();                                // CircleRange cells around it
  void ShowShoot(const DamageData& hit, glm::vec2 at);  // flash and sound of its bullet
  virtual void UpdateQuality();                         // what the merge row adds
  // One for each quality: "skin" means skin_0 to skin_4.
  void ShowSkin(std::string_view name);
  void ShowPlate(int better);  // its own, or a better one
  void ShowMerged(ActorTower* twin);
  void CreateStateMachine() override;
  void CreateSkills() override;
  void CreateBuffs() override;
  void LookNowhere() override;
  void OnMoveAnimComplete() override;
  void CheckValid() override;
  bool CanPutDown() const override;

  TowerMachine _machine;
  Ref<ActorEnemyBase> _target;
  Ref<ActorTower> _twin;  // that it is held over
  std::string _skin;
  glm::vec2 _dir{0, 1}, _dirTarget{0, 1};  // where it aims, and where it should
  bool _mustAim = true;                    // shoots only where it looks
  float _atkRange = 0;
  int _star = 0;

 private:
  void Turn();
  // The tower on which this one is held: on the board by its cell, in the tray by the distance.
  ActorTower* FindUnder(float reach) const;
  double _checkTargetTime = 0;
  glm::vec2 _gunPos{0, 0};  // as drawn
  float _rangeScale = 0;    // of the disc for a range of one unit
};
