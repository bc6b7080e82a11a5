#pragma once
#include "battle/towers/ActorTower.h"
#include "engine/Task.h"

class ActorTowerFlag;

// A tower that fights through units. Each time its skill is ready a fresh set takes the place of the old one and walks
// to the flag: a cell of a road near by, which the player chooses.
class ActorTowerSummoner : public ActorTower {
 public:
  Maybe<ActorTowerFlag> towerFlag;
  FIELDS_OF(ActorTower, towerFlag)

  void OnInit() override;
  void ShowBuilding(int id, int insID, int offset, int rotType) override;
  void Hide() override;
  BuffBase* AddBuff(int id, DamageData* hit = nullptr, float seconds = 0) override;
  void DoAttack(const DamageData& hit) override;
  const std::vector<int>& SummonBuff() const { return _listSummonBuff; }  // what every new unit gets

  void SetFlag(int flag) override;
  bool CheckFlagValid(int flag) const;
  void ShowFlag(bool show) override;
  void SetRange() override;
  void ShowRange(bool show) override;
  void LookAtHole() override {}

 protected:
  void CheckTarget() override {}
  void LookAtTarget() override {}
  void SetStandbyIndex(int index) override;
  int FindFlag();  // another one if roads or the tower have moved
  void RestartSummon();
  void RenewSummon();            // the same, if some of them are still there
  std::vector<int> _listCreate;  // instance ids; some may be gone

 private:
  int GetDefaultFlag() const;
  Task<> DoSummon(int monster, int count);
  void ClearSummon();
  Life _summoning;
  std::vector<int> _listSummonBuff;
};

// The flag itself, which can be dragged to another cell.
class ActorTowerFlag final : public Component {
 public:
  Maybe<Object> goMove;  // seen while it is dragged
  FIELDS_OF(Component, goMove)

  void OnCreated() override { _tower = object->GetAbove<ActorTowerSummoner>(); }
  void OnBeginDrag(const PointerEvent& event) override;
  void OnFrame() override;
  void OnEndDrag(const PointerEvent&) override;
  void OnDisabled() override;

 private:
  ActorTowerSummoner* _tower = nullptr;
  int _finger = -1;  // that holds it
};
