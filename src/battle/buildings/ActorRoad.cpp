#include "battle/buildings/ActorRoad.h"

#include <glm/trigonometric.hpp>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "config/Progress.h"
#include "framework/Util.h"

// ---- the ways that fit

void ActorRoad::FindPlacements() {
  const BattleMap& map = BattleManager::Map();
  _listValidResult = GetDefaultIndexList(map, Cfg().Shape);
  SortPlacements(map, Cfg().Shape, WorldPos(), _listValidResult);
  if (_listValidResult.empty()) Util::FloatTips("road_not_match_tips");
}

void ActorRoad::Use(const RoadPlacement& placement, EBuildingMove move) {
  _trial = BuildingPlace(Cfg().Shape, placement.offset, placement.rotType);
  UpdatePos(move);
}

bool ActorRoad::CheckShapeValid(const Shape& shape, int offset) const {
  return CheckOutValid(BattleManager::Map(), shape, offset);
}

// ---- in the player's hand

void ActorRoad::Select(EBuildingSelectState state) {
  ActorBuilding::Select(state);
  if (state == EBuildingSelectState::Select) WarnOfGate();
}

void ActorRoad::WarnOfGate() const {
  if (EndsAtHome(BattleManager::Map(), _trial.shape, _trial.offsetIndex)) Util::FloatTips("road_at_gate_tips");
}

void ActorRoad::SetDefaultIndex() {
  FindPlacements();
  if (_listValidResult.empty()) return BackToStandby();
  RoadPlacement wanted = _listValidResult[0];
  if (const GuideCfg* step = BattleManager::GuideStep(); step && step->OffsetIndex > 0)
    wanted = {step->OffsetIndex, step->RotIndex};
  Use(wanted, EBuildingMove::Curve);
  Select(EBuildingSelectState::Select);
}

void ActorRoad::Rot() {
  if (_listValidResult.empty()) return;
  const RoadPlacement now{_trial.offsetIndex, _trial.rotType};
  auto next = std::find(_listValidResult.begin(), _listValidResult.end(), now);
  if (next == _listValidResult.end() || ++next == _listValidResult.end()) next = _listValidResult.begin();
  Use(*next, EBuildingMove::None);
  ShowLift();
  CheckValid();
  WarnOfGate();
}

void ActorRoad::Save() {
  if (!CheckShapeValid(_trial.shape, _trial.offsetIndex)) return BackToStandby();
  ChangeGridIndex(_trial.offsetIndex, _trial.rotType);
  SetSelectable(false);
  ActorBuilding::Save();
  BattleEvent::DispatchEvent<EBattleEvent::PlaceBuilding>(*this);
}

glm::vec2 ActorRoad::Lift() const {
  constexpr float LEAN = .2f;
  const glm::vec2 step = BattleManager::Map().GetJointStep(_trial.cells) * LEAN;
  const float turned = glm::radians(-object->rotation);  // the piece itself is turned
  return {step.x * std::cos(turned) - step.y * std::sin(turned), step.x * std::sin(turned) + step.y * std::cos(turned)};
}

EXPORT_CLASS(ActorRoad)
