#include "battle/core/ActorBuilding.h"

#include <glm/geometric.hpp>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleMap.h"
#include "battle/core/BattleRoot.h"
#include "engine/Random.h"
#include "engine/Tween.h"

namespace {
constexpr float MOVE_TIME = .2f;
constexpr int PLACE_SOUND = 202;
}  // namespace

void ActorBuilding::OnInit() {
  _actorType = EActorType::Building;
  clampPos = false;
  _tsBase = object->FindBelow("base");
  if (!_tsBase) _tsBase = object;
}

void ActorBuilding::ShowBuilding(int id, int insID, int offset, int rotType) {
  _buildingCfg = BuildingConfig::Get(id);
  _standbyIndex = _originStandbyIndex = -1;
  _inStorage = _isLock = false;
  _selectState = EBuildingSelectState::None;
  _prePos.reset();
  Show(id, insID, {0, 0});
  ChangeGridIndex(offset, rotType);
}

// ---- its place

int ActorBuilding::AnchorIndex() const {
  const bool isCentred = BuildingType() == EBuildingType::Tower || BuildingType() == EBuildingType::Home;
  return GetGridIndexByPos(_curPos + (isCentred ? GetAnchorOffset(_buildingCfg->Shape) : glm::vec2{0, 0}));
}

void ActorBuilding::ChangeGridIndex(int offset, int rotType, EBuildingMove move) {
  _place = BuildingPlace(_buildingCfg->Shape, offset, rotType);
  SetInStorage(false);
  UpdatePos(move);
  object->rotation = -90.f * static_cast<float>(RotType());
  CheckValid();
  BattleEvent::DispatchEvent<EBattleEvent::BuildingMove>(BuildingType());
}

void ActorBuilding::SetDefaultGridIndex(int offset, int rotType, EBuildingMove move) {
  const auto& operate = _buildingCfg->Operate;
  const bool canTurn = std::find(operate.begin(), operate.end(), EBuildingOperate::Rotate) != operate.end();
  ChangeGridIndex(offset, canTurn ? rotType : 0, move);
}

void ActorBuilding::UpdatePos(EBuildingMove move) {
  const glm::vec2 to = _place.Centre();
  Tween::Stop(object);
  if (move == EBuildingMove::None) {
    SetPos(to);
    CheckScale();
    return;
  }
  const glm::vec2 from = object->position;
  _curPos = to;
  Tween flight = Tween::Move(object, to);
  if (move == EBuildingMove::Curve) {
    const glm::vec2 middle =
        (from + to) / 2.f + Random::Looks().InCircle(glm::distance(from, to)) * glm::vec2{.3f, .1f};
    flight.Stop();
    flight = Tween::Bezier(object, middle, middle, to);
  }
  flight.For(MOVE_TIME).Unscaled().OnDone([this] { OnMoveAnimComplete(); });
  Tween::Scale(object, 1).For(MOVE_TIME).Unscaled();
}

void ActorBuilding::SetStandbyIndex(int index) {
  if (index < 0) _originStandbyIndex = _standbyIndex;
  _standbyIndex = index;
  if (index >= 0) {
    _place = {};
    _inStorage = false;
  }
  ShowTrail(index < 0);
}

void ActorBuilding::SetInStorage(bool inStorage) {
  _inStorage = inStorage;
  if (!inStorage) return;
  _place = {};
  SetStandbyIndex(-1);
}

void ActorBuilding::CheckScale() {
  SetScale(AnchorIndex() >= 0 ? 1 : static_cast<float>(_buildingCfg->StandbyScale) * .02f);
}

// ---- in the player's hand

void ActorBuilding::Move(glm::vec2 offset) {
  if (!_prePos) _prePos = _curPos;
  SetPos(*_prePos + offset);
  CheckScale();
}

void ActorBuilding::Rot() { ChangeGridIndex(OffsetIndex(), (RotType() + 1) % 4); }

void ActorBuilding::Save() {
  Select(EBuildingSelectState::None);
  BattleManager::UpdateMap();
  PlaySetEffect();
}

void ActorBuilding::Select(EBuildingSelectState state) {
  _selectState = state;
  BattleEvent::DispatchEvent<EBattleEvent::BuildingSelectStateChanged>(*this);
  CheckValid();
}

bool ActorBuilding::CheckShapeValid(const Shape& shape, int offset) const {
  return BattleManager::Map().CheckShapeValid(shape, offset);
}

// ---- how it looks

void ActorBuilding::SetIsLock(bool isLock) {
  _isLock = isLock;
  if (goLock) goLock->SetActive(isLock);
}

void ActorBuilding::ShowTrail(bool show) {
  if (goTrail) goTrail->SetActive(show);
}

void ActorBuilding::PlaySetEffect() {
  if (!_buildingCfg->SetEffect.empty())
    PlayWorldEffect(_buildingCfg->SetEffect, WorldPos(), {.order = object->order - 1, .unscaled = true});
  PlayAudio(PLACE_SOUND);
}

EXPORT_CLASS(ActorBuilding)
