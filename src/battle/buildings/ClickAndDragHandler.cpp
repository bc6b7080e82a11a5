#include "battle/buildings/ClickAndDragHandler.h"

#include <glm/common.hpp>

#include "battle/buildings/ActorBuilding.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/buildings/BattleShop.h"
#include "battle/buildings/BattleStandby.h"
#include "battle/buildings/MergeLineView.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "config/ConstValue.h"
#include "config/Progress.h"
#include "engine/ObjectPool.h"
#include "engine/Pointer.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "framework/GameEvents.h"

namespace {
constexpr float LIFT_AT_TRAY = .3f;
constexpr float RISE = .3f;  // of what is left, each frame

// What the tutorial asks the player to do on the board, if anything.
const GuideCfg* GuideOnBoard() {
  const GuideCfg* step = BattleManager::GuideStep();
  return step && step->UIName == "BattleRoot" ? step : nullptr;
}
}  // namespace

void ClickAndDragHandler::Watch(const Life& battle) {
  GlobalEvent::AddEvent<EGameEvent::BattleNewBuilding>(battle, [](const ActorBuilding& building) {
    const EBuildingType type = building.BuildingType();
    const bool canMove = type == EBuildingType::Tower || type == EBuildingType::Road;
    if (canMove && !building.object->Get<ClickAndDragHandler>()) building.object->Add<ClickAndDragHandler>();
  });
}

void ClickAndDragHandler::OnCreated() { _actorBuilding = object->Get<ActorBuilding>(); }

// ---- held

void ClickAndDragHandler::TakeUp(const PointerEvent& event) {
  _isHeld = true;
  _finger = event.finger;
  _start = _grip = BattleRoot::ScreenToWorldPos(event.start);
  _lift = 0;
  // The tutorial hands on drags that begin beside it, perhaps on its twin: then it comes to the finger.
  const auto under = Pointer::AllUnder(event.start);
  if (std::none_of(under.begin(), under.end(), [this](const Object* one) { return one->IsBelow(object); }))
    _grip = _actorBuilding->WorldPos();
}

void ClickAndDragHandler::Follow() {
  const glm::vec2 way = BattleRoot::ScreenToWorldPos(Pointer::Get(_finger).at) - _start;
  _actorBuilding->Move(way + ConstValue::BuildingDragOffset * _lift);
}

void ClickAndDragHandler::OnFrame() {
  if (!_isHeld) return;
  // Nobody tells of a finger that was lifted after the buttons of a building had closed under it.
  const bool isLifted = !Pointer::Get(_finger).isDown;
  // A second finger ends a drag, and what only lies under a finger may have been traded away to a cell.
  const bool isTaken = _isDragging ? Pointer::Count() > 1 : _actorBuilding->InBattle();
  if (isLifted || isTaken) return PutDown();
  // High above the finger over the board, close to it over the tray, where the player wants to hit a slot.
  const BattleStandby& tray = BattleStandby::Instance();
  const float height = tray.HeightAbove(BattleRoot::ScreenToWorldPos(Pointer::Get(_finger).at));
  _lift += (glm::mix(LIFT_AT_TRAY, 1.f, height) - _lift) * RISE;
  _start += (_grip - _start) * RISE;
  Follow();
}

void ClickAndDragHandler::OnPointerDown(const PointerEvent& event) {
  if (!_actorBuilding->IsLock() && !_actorBuilding->InBattle()) TakeUp(event);
}

void ClickAndDragHandler::OnPointerUp(const PointerEvent& event) {
  if (!_isHeld || _isDragging) return;
  PutDown();
  // Who touches its lower part sees it rise from under his finger; that is a tap as well.
  if (!event.over || event.over->IsBelow(BattleStandby::Instance().object)) OnPointerClick(event);
}

void ClickAndDragHandler::OnBeginDrag(const PointerEvent& event) {
  const GuideCfg* step = GuideOnBoard();
  if (_actorBuilding->IsLock() || (step && step->GuideType == EGuideType::Click)) return;
  if (!_isHeld) TakeUp(event);
  _isDragging = true;
  _actorBuilding->Select(EBuildingSelectState::Move);
  _actorBuilding->PlayAnim("pick", false);
  _actorBuilding->AddAnim("drag", true, 0);
  ShowPartners();
}

void ClickAndDragHandler::PutDown() {
  if (!std::exchange(_isHeld, false)) return;
  if (!std::exchange(_isDragging, false)) return _actorBuilding->EndDrag();
  Follow();
  ClearLine();
  const Ref<ActorBuilding> held = _actorBuilding;  // a merge ends it
  held->EndDrag();
  if (!JoinOthers()) {
    const BuildingPlace& trial = held->Trial();
    const bool isRoad = held->BuildingType() == EBuildingType::Road;  // it finds its place by itself
    const bool isOnBoard =
        BattleRoot::InRect(held->WorldPos()) && !BattleStandby::Instance().CheckInStandby(held->WorldPos());
    if (BattleStandby::Instance().InStorageArea(held->WorldPos()))
      BattleEvent::DispatchEvent<EBattleEvent::StorageChange>(held->InsID());
    else if (isRoad ? isOnBoard : !trial.cells.Empty() && held->CheckShapeValid(trial.shape, trial.offsetIndex))
      held->TakeTrial();
    else
      held->BackToStandby();
  }
  if (!held) return;
  if (held->SelectState() == EBuildingSelectState::Move) held->Select(EBuildingSelectState::None);
  if (!held->InBattle()) {
    held->PlayAnim("place", false);
    held->AddAnim("daiji", true, 0);
  }
  BattleEvent::DispatchEvent<EBattleEvent::PlaceBuilding>(*held.Get());
}

bool ClickAndDragHandler::JoinOthers() {
  auto* tower = dynamic_cast<ActorTower*>(_actorBuilding);
  if (!tower) return false;
  BattleBuildings& all = BattleManager::Buildings();
  if (const ActorTower* twin = tower->FindTwin()) return all.MergeTower(tower->InsID(), twin->InsID());
  if (ActorTower* other = tower->FindOther()) {
    const BuildingPlace mine = tower->Place(), theirs = other->Place();
    const int slot = tower->StandbyIndex(), otherSlot = other->StandbyIndex();
    const auto put = [](ActorTower& one, const BuildingPlace& place, int index) {
      if (place.offsetIndex >= 0)
        one.SetDefaultGridIndex(place.offsetIndex, place.rotType, EBuildingMove::Straight);
      else
        one.BackToStandby(index);
    };
    put(*tower, theirs, otherSlot);
    put(*other, mine, slot);
    all.UpdateMap();
    return true;
  }
  // One of another shape sends those whose cells it needs back to the tray.
  const BuildingPlace& trial = tower->Trial();
  if (tower->TowerID() != TRAP && BattleStandby::Instance().IsShown() &&
      BattleManager::Map().CheckTowerCanSet(trial.offsetIndex, tower->Cfg().Shape, true) &&
      all.CanClearAreaTower(trial.cells)) {
    all.ClearAreaTower(trial.cells, tower->InsID());
    all.UpdateMap(tower->InsID());
  }
  return false;
}

// Nothing stays in the player's hand when the fight begins.
void ClickAndDragHandler::PutDownAll() {
  const auto all = BattleManager::Actors().buildings.All();
  for (ActorBuilding* building : std::vector(all.begin(), all.end())) {
    if (!building->IsShown() || !building->IsHeld()) continue;
    if (auto* finger = building->object->Get<ClickAndDragHandler>()) finger->PutDown();
    if (building->IsShown() && building->SelectState() != EBuildingSelectState::None) building->Save();
  }
}

void ClickAndDragHandler::OnDisabled() {
  _isHeld = _isDragging = false;
  ClearLine();
}

// ---- tapped

void ClickAndDragHandler::OnPointerClick(const PointerEvent& event) {
  const GuideCfg* step = GuideOnBoard();
  if (!event.dragged && !(step && step->GuideType == EGuideType::Move && !step->MovePath.empty())) OnClick();
}

void ClickAndDragHandler::OnClick() {
  Log::Info("{0} 被单击", object->Name());
  if (_actorBuilding->IsLock()) {
    if (GameTime::UnscaledNow() - _lastAdTime < ConstValue::AdButtonDisableTime) return;
    _lastAdTime = GameTime::UnscaledNow();
    BattleShop::LockedOffer(_actorBuilding->InsID());
  } else if (_actorBuilding->InStandby()) {
    BattleManager::UpdateMap();  // whoever was selected in this very frame keeps his cell
    _actorBuilding->SetDefaultIndex();
    BattleEvent::DispatchEvent<EBattleEvent::PlaceBuilding>(*_actorBuilding);
  } else if (_actorBuilding->InStorage()) {
    BattleStandby::Instance().storage->OnClick();
  } else if (_actorBuilding->BuildingType() == EBuildingType::Tower) {
    BattleManager::Buildings().OnClick(nullptr);
    _actorBuilding->Select(EBuildingSelectState::Select);
  }
}

// ---- whom it would merge with

void ClickAndDragHandler::ShowPartners() {
  for (int id : BattleManager::Buildings().GetMergeTower(_actorBuilding->InsID())) {
    ActorBuilding* partner = BattleManager::Actors().buildings.Find(id);
    partner->PlayAnim("partner", true);
    _partners.emplace_back(partner);
    auto* line = ObjectPool::Get<MergeLineView>("eff_HC_dian", BattleRoot::Instance().EffectRoot);
    if (!line) continue;
    line->Show(*_actorBuilding, *partner);
    _listMergeLine.emplace_back(line);
  }
}

void ClickAndDragHandler::ClearLine() {
  for (const Ref<ActorBuilding>& partner : std::exchange(_partners, {}))
    if (partner) partner->PlayAnim("daiji", true);
  for (const Ref<MergeLineView>& line : std::exchange(_listMergeLine, {}))
    if (line) line->Hide();
}

EXPORT_CLASS(ClickAndDragHandler)
