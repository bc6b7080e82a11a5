#include "ui/battle/AutoMergeController.h"

#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/buildings/BattleView.h"
#include "battle/core/BattleManager.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "engine/Tween.h"
#include "framework/DelayTimer.h"
#include "framework/GameEvents.h"
#include "framework/Geometry.h"
#include "player/UnlockManager.h"

namespace {
bool IsUnlocked() { return UnlockManager::GetIsUnlockById(UnlockManager::AUTO_MERGE); }

float Pace() { return BattleManager::SPEED[BattleManager::SpeedIndex()]; }

bool IsTimeToBuild() {
  const BattleData* run = BattleModule::Instance().Data();
  return run && (run->Type == EBattleType::Dragon || BattleManager::State() == EBattleState::Building);
}

// Where they come from; between the holes if there are several.
glm::vec2 HolePoint() {
  const std::vector<BattleMap::Hole> holes = BattleManager::Map().GetHolePosAndRot();
  if (holes.empty()) return {0, 0};
  return holes.size() == 1 ? holes[0].pos : (holes[0].pos + holes[1].pos) * .5f;
}

// Towers that may merge, those first that should go: out of the storage slot and the tray, then the weakest, then those
// farthest from where the enemies come.
std::vector<ActorTower*> Candidates(glm::vec2 hole) {
  std::vector<ActorTower*> towers;
  for (ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (auto* tower = dynamic_cast<ActorTower*>(building); tower && !tower->IsLock() && !tower->IsHeld())
      towers.push_back(tower);
  const auto rank = [&](const ActorTower* tower) {
    return std::tuple(!tower->InStorage(), !tower->InStandby(), tower->Quality(),
                      -glm::distance(tower->WorldPos(), hole));
  };
  std::stable_sort(towers.begin(), towers.end(),
                   [&](const ActorTower* a, const ActorTower* b) { return rank(a) < rank(b); });
  return towers;
}
}  // namespace

void AutoMergeController::OnEnabled() {
  const BattleData* run = BattleModule::Instance().Data();
  toggle->SetInteractable(IsUnlocked());
  if (!run || !IsUnlocked()) return;
  SerializeBool& isOn = BattleModule::Instance().AutoMerging;
  const LevelCfg* level = run->Type == EBattleType::Main && run->Wave <= 1 ? LevelConfig::Get(run->Level) : nullptr;
  if (level && (level->AutoMerge == 1 || level->AutoMerge == 2)) isOn.Set(level->AutoMerge == 1);
  toggle->SetOn(isOn.Get(), false);
  GlobalEvent::AddEvent<EGameEvent::BattleNewBuilding>(active, [this] { TryLater(); });
  GlobalEvent::AddEvent<EGameEvent::BattleUnlockBuilding>(active, [this] { TryLater(); });
  TryLater();
}

void AutoMergeController::OnToggle(bool on) {
  BattleModule::Instance().AutoMerging.Set(on);
  if (on) TryLater();
}

void AutoMergeController::TryLater() {
  _next.End();
  DelayTimer::Add(_next, ConstValue::AutoMergeInterval / Pace(), true, [this] { Try(); });
}

void AutoMergeController::Try() {
  if (!IsRunning() || _isMerging || !BattleModule::Instance().AutoMerging.Get() || !IsTimeToBuild()) return;
  const glm::vec2 hole = HolePoint();
  const std::vector<ActorTower*> towers = Candidates(hole);
  for (ActorTower* from : towers) {
    ActorTower* to = nullptr;
    for (ActorTower* other : towers)
      if (from->MergedWith(*other) &&
          (!to || glm::distance(other->WorldPos(), hole) < glm::distance(to->WorldPos(), hole)))
        to = other;
    if (!to) continue;
    Log::Info("AutoMergeController: Merging {0} with {1}", from->object->Name(), to->object->Name());
    return Start(life, Merge(from, to));
  }
}

// Only its look flies: until it arrives the tower is where it was, also for a game that is killed on the way.
Task<> AutoMergeController::Merge(Ref<ActorTower> from, Ref<ActorTower> to) {
  constexpr std::int16_t ABOVE_ALL = 100;
  _isMerging = true;
  const Ref<Object> look = from->object->Find("base");
  const glm::vec2 place = look->position;
  const std::int16_t order = std::exchange(from->object->order, ABOVE_ALL);
  from->SetSelectable(false);
  from->ShowUpgrade(false);
  co_await Tween::Path(look.Get(), Util::GenerateRandomPath(from->WorldPos(), to->WorldPos()))
      .For(ConstValue::AutoMergeFlyTime / Pace())
      .Ease(EEase::InQuad)
      .Unscaled();
  if (from) {
    look->position = place;
    from->object->order = order;
    from->SetSelectable(true);
    if (to && !to->IsHeld() && IsTimeToBuild() && from->MergedWith(*to.Get())) {
      BattleManager::Buildings().MergeTower(from->InsID(), to->InsID());
      BattleView::Instance().SetCameraPos(BattleManager::State());
    }
  }
  co_await NextFrame();
  _isMerging = false;
  TryLater();
}
EXPORT_CLASS(AutoMergeController)
