#pragma once
#include "battle/towers/TowerStates.h"
#include "engine/Task.h"

class ActorEnemyBase;

// A cannon of the home. It aims at whoever comes nearest to the home and shoots in its name: it has its ids, its
// attributes and its targets. It belongs to the home's template and stays where that puts it; unturned it points down.
class ActorHomeTower : public ActorBase {
 public:
  void BindHome(ActorBase& home, int skill);  // 0: none
  void UpdateAttribute(const Attribute& attr);
  void Hide() override;
  glm::vec2 WorldPos() const override { return object->WorldPosition(); }
  glm::vec2 BodyPos() const override { return WorldPos(); }
  void SetPos(glm::vec2) override {}

  void OnUpdate() override;
  void Attack(const DamageData& hit) override;
  void DoAttack(const DamageData& hit) override;
  ActorBase* GetTarget() override;
  glm::vec2 Dir() const { return _dir; }

 protected:
  void CreateStateMachine() override;
  virtual void LookAtTarget() { Turn(*object); }
  void Turn(Object& barrel);  // towards the target, or back to rest
  void Shoot(const DamageData& hit, glm::vec2 from);

  ActorBase* _actorHome = nullptr;
  Ref<ActorEnemyBase> _target;
  glm::vec2 _dir{0, -1};

 private:
  void CheckTarget();
  TowerMachine _machine;
  double _checkTargetTime = 0;
};

// One with several barrels, which can sweep a beam across the line to its target.
class ActorHomeTowerDouble final : public ActorHomeTower {
 public:
  std::vector<Bound<Object>> shoots;
  Bound<Object> tsGun, shootPosMiddle;
  FIELDS_OF(ActorHomeTower, shoots, tsGun, shootPosMiddle)

  void DoAttack(const DamageData& hit) override;

  // Sweeps that far to either side, at that distance, so many units a second. Meanwhile it does nothing else.
  void Scan(glm::vec2 dir, float targetDist, float range, float speed);
  bool IsScanning() const { return _isScanning; }
  glm::vec2 ScanPoint() const { return _scanPoint; }  // where the beam ends now
  glm::vec2 TargetDir() const { return _targetDir; }
  float ScanRange() const { return _scanRange; }
  float ScanDuration() const { return _scanRange * 2 / _scanSpeed; }

  void Hide() override;

 protected:
  void LookAtTarget() override;

 private:
  Task<> Volley(DamageData hit);
  void UpdateScan();
  void StopScan();

  bool _isScanning = false;
  glm::vec2 _scanPoint{0, 0}, _targetDir{0, 0};
  float _scanRange = 0, _scanTargetDist = 0, _scanSpeed = 1, _curScanDist = 0;
  Life _scan;
};
