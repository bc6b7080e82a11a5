#include "battle/towers/ActorTowerSummoner.h"

#include "battle/board/BattleMap.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "engine/Pointer.h"
#include "engine/Task.h"
#include "framework/GameEvents.h"

void ActorTowerSummoner::OnInit() {
  ActorTower::OnInit();
  _needTarget = false;
}

void ActorTowerSummoner::ShowBuilding(int id, int insID, int offset, int rotType) {
  _listSummonBuff.clear();
  _listCreate.clear();
  ActorTower::ShowBuilding(id, insID, offset, rotType);
  ShowFlag(false);
  GlobalEvent::AddEvent<EGameEvent::BattleWaveStart>(life, [this] { RestartSummon(); });
}

void ActorTowerSummoner::Hide() {
  ClearSummon();  // without it they would stand about
  ActorTower::Hide();
}

BuffBase* ActorTowerSummoner::AddBuff(int id, DamageData* hit, float seconds) {
  const BuffCfg* row = BuffConfig::Get(id);
  if (!row || row->BindSummon < 1) return ActorTower::AddBuff(id, hit, seconds);
  _listSummonBuff.push_back(id);
  if (row->BindID == -1) return ActorTower::AddBuff(id, hit, seconds);  // for every tower: it may strike itself as well
  if (const RandBuffCfg* card = RandBuffConfig::Get(id); card && card->Star > 0) SetStar(Star() + card->Star);
  return nullptr;
}

// ---- the units

void ActorTowerSummoner::DoAttack(const DamageData& hit) {
  FindFlag();
  ClearSummon();
  Start(_summoning, DoSummon(hit.BulletID, hit.Attr->GetAttrInt(EAttr::SummonNumber)));
}

Task<> ActorTowerSummoner::DoSummon(int monster, int count) {
  for (; count > 0; --count) {
    if (const int unit = BattleManager::CreateSummon(monster, InsID(), ShootPos())) _listCreate.push_back(unit);
    co_await Seconds(.1);
  }
}

void ActorTowerSummoner::ClearSummon() {
  _summoning.End();
  for (int unit : std::exchange(_listCreate, {})) BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(unit);
}

void ActorTowerSummoner::RestartSummon() {
  const TowerInfoCfg* row = TowerInfoConfig::Get(TowerID());
  if (SkillBase* skill = InBattle() && row && !row->Skills.empty() ? GetSkill(row->Skills[0]) : nullptr)
    skill->DoSkill();
}

void ActorTowerSummoner::RenewSummon() {
  if (std::any_of(_listCreate.begin(), _listCreate.end(), [](int id) { return BattleManager::GetActor(id); }))
    RestartSummon();
}

// Back on the tray during a fight: its units go, and it sends out others as soon as it stands somewhere else.
void ActorTowerSummoner::SetStandbyIndex(int index) {
  ActorTower::SetStandbyIndex(index);
  if (index < 0) return;
  ClearSummon();
  ClearCD();
}

// ---- the flag

bool ActorTowerSummoner::CheckFlagValid(int flag) const {
  if (!IsRoadState(BattleManager::Map().GetGridState(flag))) return false;
  const int reach = GetAttrInt(EAttr::CircleRange);
  return std::any_of(Place().cells.begin(), Place().cells.end(), [&](int cell) {
    return std::abs(cell / GRID_COL - flag / GRID_COL) <= reach && std::abs(cell % GRID_COL - flag % GRID_COL) <= reach;
  });
}

int ActorTowerSummoner::GetDefaultFlag() const {
  for (int cell : Place().cells)
    for (int near : GetAroundIndex(cell, GetAttrInt(EAttr::CircleRange)))
      if (IsRoadState(BattleManager::Map().GetGridState(near))) return near;
  return OffsetIndex();
}

int ActorTowerSummoner::FindFlag() {
  if (!CheckFlagValid(_flagIndex)) _flagIndex = GetDefaultFlag();
  return _flagIndex;
}

void ActorTowerSummoner::SetFlag(int flag) {
  _flagIndex = flag;
  if (towerFlag && towerFlag->object->IsActiveSelf()) ShowFlag(true);
}

void ActorTowerSummoner::ShowFlag(bool show) {
  if (!towerFlag) return;
  towerFlag->object->SetActive(show && InBattle());
  if (!towerFlag->object->IsActiveSelf()) return;
  towerFlag->object->SetWorldPosition(GetGridPos(FindFlag()));
}

void ActorTowerSummoner::SetRange() { SetSquareRange(); }

void ActorTowerSummoner::ShowRange(bool show) {
  ActorTower::ShowRange(show);
  ShowFlag(show);
}

void ActorTowerFlag::OnBeginDrag(const PointerEvent& event) {
  _finger = event.finger;
  if (goMove) goMove->SetActive(true);
}

void ActorTowerFlag::OnFrame() {
  if (_finger < 0) return;
  const glm::vec2 at = BattleRoot::ScreenToWorldPos(Pointer::Get(_finger).at);
  if (const int cell = GetGridIndexByPos(at); _tower->CheckFlagValid(cell)) _tower->SetFlag(cell);
  object->SetWorldPosition(at);
  GlobalEvent::DispatchEvent<EGameEvent::BattleShowValidState>(std::vector{_tower->FlagIndex()}, true);
}

void ActorTowerFlag::OnDisabled() {
  _finger = -1;
  if (goMove) goMove->SetActive(false);
}

void ActorTowerFlag::OnEndDrag(const PointerEvent&) {
  OnDisabled();
  _tower->ShowFlag(true);
  GlobalEvent::DispatchEvent<EGameEvent::BattleShowValidState>(std::vector<int>(), false);
  BattleManager::UpdateMap();  // the run keeps where it stands
}

// ---- kinds

// A Whirl waits until somebody is on its flag.
class ActorTowerQY final : public ActorTowerSummoner {
 public:
  void OnInit() override {
    ActorTowerSummoner::OnInit();
    _needTarget = true;
    _mustAim = false;
  }

 protected:
  void CheckTarget() override {
    const auto there = BattleManager::Actors().enemies.InBounds(GetGridRectByIndex(FindFlag()), _targetTypes);
    _target = there.Empty() ? nullptr : there[0];
  }
};

// A Hangar has better Copters with every star.
class ActorTowerWRJ final : public ActorTowerSummoner {
 public:
  void SetStar(int star) override {
    const int before = Star();
    ActorTowerSummoner::SetStar(star);
    if (star != before) RenewSummon();
  }
};

// A Camp sends out somebody else with every stage.
class ActorTowerWS final : public ActorTowerSummoner {
 public:
  void OnAttrChange() override {
    ActorTowerSummoner::OnAttrChange();
    if (const int before = std::exchange(_stage, GetAttrInt(EAttr::Stage)); _stage != before) RenewSummon();
  }

 private:
  int _stage = 0;
};

EXPORT_CLASS(ActorTowerFlag)
EXPORT_CLASS(ActorTowerQY)
EXPORT_CLASS(ActorTowerWRJ)
EXPORT_CLASS(ActorTowerWS)
