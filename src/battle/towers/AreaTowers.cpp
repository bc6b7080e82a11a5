#include "battle/board/BattleMap.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/field/RangeTrigger.h"
#include "battle/towers/ActorTower.h"
#include "battle/towers/TowerStates.h"

// Towers that strike everybody in an area at once.

// A Storm: all in its circle.
class ActorTowerDJ final : public ActorTower {
 public:
  Bound<RangeTrigger> rangeTrigger;  // a circle of one unit
  FIELDS_OF(ActorTower, rangeTrigger)

  // Its object may be that of one which ended in the player's hand.
  void ShowBuilding(int id, int insID, int offset, int rotType) override {
    rangeTrigger->object->SetActive(true);
    ActorTower::ShowBuilding(id, insID, offset, rotType);
  }
  void SetRange() override {
    ActorTower::SetRange();
    rangeTrigger->object->scale = glm::vec2(_atkRange);
  }
  // Whoever is there when the player lets it go has come anew.
  void Select(EBuildingSelectState state) override {
    ActorTower::Select(state);
    rangeTrigger->object->SetActive(state == EBuildingSelectState::None);
  }
  ActorBase* GetTarget() override {
    const ActorList<ActorBase> inside = rangeTrigger->Targets();
    _machine.Goto(inside.Empty() ? ETowerState::Idle : ETowerState::Atk);
    return inside.Empty() ? nullptr : inside[0];
  }
  void Attack(const DamageData& hit) override {
    const BulletCfg* row = BulletConfig::Get(hit.BulletID);
    for (ActorBase* enemy : rangeTrigger->Targets())
      if (row)
        enemy->OnHurt(hit, row->Hit, row->HitSound);
      else
        enemy->OnHurt(hit);
  }
  void LookAtHole() override {}

 protected:
  // Where it has most of the road around it.
  int GetDefaultIndex() const override {
    const BattleMap& map = BattleManager::Map();
    int best = -1, most = 0;
    for (int cell : map.GetGridIndexByState(GRID_EMPTY)) {
      int road = 0;
      for (int near : GetAroundIndex(cell, 1)) road += IsRoadState(map.GetGridState(near));
      if (road <= most || !map.CheckTowerCanSet(cell, Cfg().Shape)) continue;
      best = cell;
      most = road;
    }
    return best >= 0 ? best : ActorTower::GetDefaultIndex();
  }
  void CheckTarget() override {}
  void CreateStateMachine() override { _machine.Begin<TowerStateIdle, TowerStateAtk_DJ>(*this); }
};
EXPORT_CLASS(ActorTowerDJ)

// A Trap: all who stand on it.
class ActorTowerJC final : public ActorTower {
 public:
  void OnInit() override {
    ActorTower::OnInit();
    _mustAim = false;
  }
  void DoAttack(const DamageData& hit) override {
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.InBounds(Ground(), _targetTypes)) enemy->OnHurt(hit);
    if (const SkillBase* skill = GetSkill(hit.SkillID)) PlayAudio(skill->Cfg().Audio);
  }
  void LookAtHole() override {}
  // On a road, one to a cell.
  bool CheckShapeValid(const Shape& shape, int offset) const override {
    bool isValid = true;
    ForEachCell(shape, offset, [&](int cell, int code) {
      if (code <= GRID_OPEN_END) return;
      const ActorTower* other = BattleManager::Buildings().GetTower(cell);
      isValid = isValid && IsRoadState(BattleManager::Map().GetGridState(cell)) && (!other || other == this);
    });
    return isValid;
  }

 protected:
  Rect Ground() const { return Rect::Around(WorldPos(), glm::vec2(GRID_SIZE * (1 + GetAttr(EAttr::AtkRangeBonus)))); }
  void CheckTarget() override {
    const auto inside = BattleManager::Actors().enemies.InBounds(Ground(), _targetTypes);
    _target = inside.Empty() ? nullptr : inside[0];
  }
  void LookAtTarget() override {}
};
EXPORT_CLASS(ActorTowerJC)
