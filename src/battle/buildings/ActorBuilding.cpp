#include "battle/buildings/ActorBuilding.h"

#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/board/RoadPlacement.h"
#include "battle/buildings/BattleStandby.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "config/Progress.h"
#include "config/Towers.h"
#include "engine/Collider.h"
#include "engine/Random.h"
#include "engine/Tween.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "framework/Util.h"

class UIBuildingOperatePop;

namespace {
constexpr float FLY_TIME = .2f, FALL_TIME = .1f;  // the latter is that of the clip "place"
constexpr float LIFT = .2f, LIFT_TIME = .2f;
constexpr float TURN = -90;  // degrees of a quarter turn

BattleStandby& Bar() { return BattleStandby::Instance(); }
}  // namespace

void ActorBuilding::OnInit() {
  _actorType = EActorType::Building;
  clampPos = false;
  _tsBase = object->FindBelow("base");
  if (!_tsBase) _tsBase = object;
  _basePos = _tsBase->position;
  _collider = object->Get<Collider>();
  if (_collider) _touchSize = _collider->size;
}

void ActorBuilding::ShowBuilding(int id, int insID, int offset, int rotType) {
  _buildingCfg = BuildingConfig::Get(id);
  _place = _trial = {};
  _standbyIndex = -1;
  _inStorage = _isLock = _isValid = WasOnBoard = false;
  _selectState = EBuildingSelectState::None;
  if (_tsBase != object) _tsBase->position = _basePos;
  Show(id, insID, {0, 0});
  SetSelectable(true);
  SetTouchSize({0, 0});
  if (offset >= 0) ChangeGridIndex(offset, rotType);
}

void ActorBuilding::Hide() {
  Leave();
  if (std::exchange(_selectState, EBuildingSelectState::None) != EBuildingSelectState::None) CheckValid();
  ActorBase::Hide();
}

// ---- its place

int ActorBuilding::AnchorIndex() const {
  const Shape& shape = _trial.shape.empty() ? Cfg().Shape : _trial.shape;
  return GetGridIndexByPos(_curPos + GetAnchorOffset(shape));
}

void ActorBuilding::Leave() {
  if (InStandby()) Bar().Remove(*this);
  if (std::exchange(_inStorage, false)) Bar().SetStorage(nullptr);
  SetTouchSize({0, 0});
}

void ActorBuilding::ChangeGridIndex(int offset, int rotType, EBuildingMove move) {
  Leave();
  _place = _trial = BuildingPlace(_buildingCfg->Shape, offset, rotType);
  UpdateSortOrder();
  UpdatePos(move);
  CheckValid();
  BattleEvent::DispatchEvent<EBattleEvent::BuildingMove>(BuildingType());
}

void ActorBuilding::SetDefaultGridIndex(int offset, int rotType, EBuildingMove move) {
  const auto& operate = _buildingCfg->Operate;
  const bool canTurn = std::find(operate.begin(), operate.end(), EBuildingOperate::Rotate) != operate.end();
  ChangeGridIndex(offset, canTurn ? rotType : 0, move);
}

void ActorBuilding::BackToStandby(int slot) {
  _trial = _place;
  const GuideCfg* step = BattleManager::GuideStep();
  const bool staysOnBoard = !Bar().IsShown() || (InBattle() && step && step->GuideType == EGuideType::Move);
  if (!InStandby() && staysOnBoard) {
    UpdatePos(EBuildingMove::Straight);
  } else if (!InStandby()) {
    WasOnBoard = true;
    Leave();
    _place = _trial = {};
    Bar().Add(*this, slot < 0 ? Bar().GetIndex(_curPos) : slot);
  }
  Select(EBuildingSelectState::None);
  BattleEvent::DispatchEvent<EBattleEvent::BuildingMove>(BuildingType());
}

void ActorBuilding::SetInStorage(bool inStorage) {
  if (inStorage == _inStorage) return;
  Leave();
  if (!inStorage) return BackToStandby();
  _place = _trial = {};
  _inStorage = true;
  Bar().SetStorage(this);
  Select(EBuildingSelectState::None);
}

void ActorBuilding::SetStandbyIndex(int index) {
  _standbyIndex = index;
  if (index >= 0) LookNowhere();
  UpdateSortOrder();
  ShowTrail(index < 0);
}

void ActorBuilding::UpdatePos(EBuildingMove move) {
  const glm::vec2 to = _trial.Centre(), from = object->position;
  object->rotation = TURN * static_cast<float>(_trial.rotType);
  Tween::Stop(object);
  SetPos(to);
  CheckScale();
  if (move == EBuildingMove::None) return;

  object->position = from;
  if (move == EBuildingMove::Curve) {
    const glm::vec2 aside = Random::Looks().InCircle(glm::distance(from, to)) * glm::vec2{.3f, .1f};
    const glm::vec2 middle = (from + to) / 2.f + aside;
    Tween::Bezier(object, middle, middle, to).For(FLY_TIME).Unscaled().OnDone([this] { OnMoveAnimComplete(); });
    PlayAnim("drag", true);
    AddAnim("place", false, FLY_TIME - FALL_TIME);
  } else {
    Tween::Move(object, to).For(FALL_TIME).Unscaled().OnDone([this] { OnMoveAnimComplete(); });
    PlayAnim("place", false);
  }
  AddAnim("daiji", true, 0);
}

void ActorBuilding::CheckScale() {
  SetScale(AnchorIndex() >= 0 ? 1 : static_cast<float>(_buildingCfg->StandbyScale) * .02f);
}

// ---- in the player's hand

int ActorBuilding::GetDefaultIndex() const {
  return BattleManager::Map().GetDefaultIndex(Cfg().Shape, Cfg().BindID == TRAP);
}

bool ActorBuilding::CanBePlaced() const {
  if (!InStandby() || IsLock()) return false;
  return BuildingType() == EBuildingType::Road ? CheckCanSet(BattleManager::Map(), Cfg().Shape)
                                               : GetDefaultIndex() >= 0;
}

void ActorBuilding::SetDefaultIndex() {
  int cell = GetDefaultIndex();
  if (cell < 0) {
    Util::FloatTips("not_valid_grid_tips");
    return GlobalEvent::DispatchEvent<EGameEvent::BattleBuildingNoValidGrid>();
  }
  if (const GuideCfg* step = BattleManager::GuideStep();
      step && step->OffsetIndex > 0 && BattleManager::Map().GetGridState(step->OffsetIndex) == GRID_EMPTY)
    cell = step->OffsetIndex;
  SetDefaultGridIndex(cell, 0, EBuildingMove::Curve);
  BattleManager::UpdateMap();
}

void ActorBuilding::Move(glm::vec2 offset) {
  if (!_prePos) Tween::Stop(object);
  ActorBase::Move(offset);
  const int anchor = Bar().CheckInStandby(_curPos) ? -1 : AnchorIndex();  // the tray covers some cells
  _trial = anchor < 0 ? BuildingPlace() : BuildingPlace(Cfg().Shape, anchor, _trial.rotType);
  // Long pieces lie on their side in the tray.
  object->rotation += std::remainder(TURN * static_cast<float>(_trial.rotType) - object->rotation, 360.f) * .3f;
  CheckValid();
  CheckScale();
}

void ActorBuilding::TakeTrial() { SetDefaultGridIndex(_trial.offsetIndex, _trial.rotType, EBuildingMove::Straight); }

void ActorBuilding::Rot() {
  if (InBattle()) ChangeGridIndex(OffsetIndex(), RotType() + 1);
}

void ActorBuilding::Save() {
  Select(EBuildingSelectState::None);
  PlaySetEffect();
}

void ActorBuilding::Select(EBuildingSelectState state) {
  if (std::exchange(_selectState, state) != state) ShowLift();
  UpdateSortOrder();
  BattleManager::UpdateMap(state == EBuildingSelectState::None ? 0 : InsID());
  CheckValid();
  BattleEvent::DispatchEvent<EBattleEvent::BuildingSelectStateChanged>(*this);
  if (state == EBuildingSelectState::Select) UIManager::OpenPop<UIBuildingOperatePop>(InsID());
}

void ActorBuilding::ShowLift() {
  if (_tsBase == object) return;
  const glm::vec2 lift = _selectState == EBuildingSelectState::Select ? Lift() : glm::vec2{0, 0};
  Tween::Stop(_tsBase);
  Tween::Move(_tsBase, _basePos + lift).For(LIFT_TIME).Ease(EEase::OutBack).Unscaled();
}

glm::vec2 ActorBuilding::Lift() const { return {0, LIFT}; }

void ActorBuilding::UpdateSortOrder() {
  object->order = _selectState == EBuildingSelectState::Move     ? BoardOrder::HELD
                  : _selectState == EBuildingSelectState::Select ? BoardOrder::SELECTED
                  : InStandby()                                  ? BoardOrder::ON_BAR
                  : _inStorage                                   ? BoardOrder::STORED
                                                                 : RestingOrder();
}

bool ActorBuilding::CheckShapeValid(const Shape& shape, int offset) const {
  return BattleManager::Map().CheckShapeValid(shape, offset);
}

void ActorBuilding::CheckValid() {
  std::vector<int> cells;
  if (_selectState != EBuildingSelectState::None) {
    cells.assign(_trial.cells.begin(), _trial.cells.end());
    _isValid = !cells.empty() && CanPutDown();
  }
  GlobalEvent::DispatchEvent<EGameEvent::BattleShowValidState>(cells, _isValid);
}

bool ActorBuilding::CanPutDown() const { return CheckShapeValid(_trial.shape, _trial.offsetIndex); }

void ActorBuilding::SetSelectable(bool canSelect) {
  if (_collider) _collider->SetEnabled(canSelect);
}

void ActorBuilding::SetTouchSize(glm::vec2 size) {
  if (_collider) _collider->size = size == glm::vec2{0, 0} ? _touchSize : size / object->scale;
}

// ---- how it looks

void ActorBuilding::SetIsLock(bool isLock) {
  _isLock = isLock;
  if (goLock) goLock->SetActive(isLock);
}

void ActorBuilding::ShowTrail(bool show) {
  if (goTrail) goTrail->SetActive(show);
}

void ActorBuilding::Shake() const {
  if (BuildingType() != EBuildingType::Tower) return;
  Tween::Stop(object, true);
  Tween::PunchRotation(object, 30, 15).For(.5f).Unscaled();
}

void ActorBuilding::PlaySetEffect() {
  if (!_buildingCfg->SetEffect.empty())
    PlayWorldEffect(_buildingCfg->SetEffect, WorldPos(), {.order = object->order - 1, .unscaled = true});
  PlayAudio(EAudio::BuildingPlace);
}

EXPORT_CLASS(ActorBuilding)
