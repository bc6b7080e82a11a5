#include "battle/buildings/BattleBuildings.h"

#include "battle/buildings/ActorHole.h"
#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleStandby.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleRoot.h"
#include "battle/field/BattleActors.h"
#include "battle/field/BattleBuffs.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "engine/ObjectPool.h"
#include "engine/Time.h"
#include "framework/EffectManager.h"
#include "framework/GameEvents.h"
#include "framework/MergeNumberView.h"
#include "framework/UIManager.h"

namespace {
constexpr int HOLE = 30101;

const ActorTower* AsTower(const ActorBuilding* building) {
  return building && building->BuildingType() == EBuildingType::Tower ? static_cast<const ActorTower*>(building)
                                                                      : nullptr;
}

const BattleData& Run() { return *BattleModule::Instance().Data(); }
}  // namespace

BattleBuildings::BattleBuildings(const Life& battle) : _isThere(true) {
  GlobalEvent::AddEvent<EGameEvent::BattleRefreshRandBuilding>(battle, [this] { ShowOffers(); });
  GlobalEvent::AddEvent<EGameEvent::BattleNewRandBuilding>(battle, [this](int id) { CreateStandbyBuilding(id, -1); });
  GlobalEvent::AddEvent<EGameEvent::BattleUnlockBuilding>(battle, [](int insID) {
    if (ActorBuilding* building = BattleManager::Actors().buildings.Find(insID)) building->SetIsLock(false);
  });
  BattleEvent::AddEvent<EBattleEvent::StorageChange>(battle, [this](int insID) { OnStorageChange(insID); });
}

std::span<ActorBuilding* const> BattleBuildings::All() const { return BattleManager::Actors().buildings.All(); }

void BattleBuildings::UpdateMap(int ignore) {
  if (!_isThere) return;
  std::vector<BoardBuilding> standing;
  for (const ActorBuilding* b : All())
    if (b->InBattle()) standing.push_back({b->CfgID(), b->InsID(), b->BuildingType(), &b->Place()});
  _map.UpdateGridUsed(standing, ignore);
  _isChanged = true;
  ShowMarks();
  if (BattleManager::State() != EBattleState::Battle)  // in the fight they have somebody to look at
    for (ActorBuilding* b : All())
      if (b->BuildingType() == EBuildingType::Tower) static_cast<ActorTower*>(b)->LookAtHole();
  GlobalEvent::DispatchEvent<EGameEvent::BattleGridStateChange>();
}

// ---- on the board

bool BattleBuildings::LoadMap() {
  for (const BattleBuildingData& data : std::vector(Run().MapData.buildings)) CreateBuilding(data);
  // Its cards brought theirs again, used up or not.
  if (_home && Run().State > EBattleState::Start) _home->SetShield(Run().Shield);
  UpdateMap();
  return _home != nullptr;
}

template <class F>
ActorBuilding* BattleBuildings::Create(int id, F place) {
  const BuildingCfg* row = BuildingConfig::Get(id);
  if (!row) {
    Log::Error("there is no building {0}", id);
    return nullptr;
  }
  auto* building = ObjectPool::Get<ActorBuilding>(row->Res, BattleRoot::Instance().BuildingRoot, 1, false);
  if (!building) return nullptr;
  place(*building, BattleManager::Actors().buildings.NewID());
  BattleManager::Actors().buildings.Add(*building);
  if (auto* home = dynamic_cast<ActorHome*>(building)) _home = home;
  BattleManager::Buffs().Welcome(*building);
  GlobalEvent::DispatchEvent<EGameEvent::BattleNewBuilding>(*building);
  return building;
}

ActorBuilding* BattleBuildings::CreateBuilding(const BattleBuildingData& data, bool inStorage) {
  return Create(data.id, [&](ActorBuilding& building, int insID) {
    building.ShowBuilding(data.id, insID, inStorage ? -1 : data.index, data.rotType);
    building.SetFlag(data.flagIndex);
    building.SetInStorage(inStorage);
    building.SetIsLock(data.isLock);
    if (building.BuildingType() == EBuildingType::Road) building.SetSelectable(inStorage);
  });
}

void BattleBuildings::DeleteBuilding(int insID) {
  ActorBuilding* building = BattleManager::Actors().buildings.Find(insID);
  if (!building) return;
  GlobalEvent::DispatchEvent<EGameEvent::BattleDeleteBuilding>(*building);
  building->SetDefaultSortOrder();
  BattleManager::Actors().buildings.Remove(*building);
}

void BattleBuildings::SaveChanges() {
  if (std::exchange(_isChanged, false)) BattleModule::Instance().SaveCache();
}

// Nothing to be noted while the battle is being set up; offers and storage only exist while the player builds.
void BattleBuildings::SaveBoard(BattleData& run) const {
  if (BattleManager::State() == EBattleState::None || BattleManager::State() == EBattleState::Start) return;
  run.MapData.buildings.clear();
  for (const ActorBuilding* b : All())
    if (b->InBattle())
      run.MapData.buildings.push_back({b->CfgID(), b->OffsetIndex(), b->FlagIndex(), b->RotType(), b->IsLock()});
  if (BattleManager::State() != EBattleState::Building) return;
  run.ListRandBuilding.clear();
  run.Storage = 0;
  run.Shield = _home ? _home->Shield() : 0;
  std::vector<const ActorBuilding*> offers;
  for (const ActorBuilding* b : All()) {
    if (b->InStandby()) offers.push_back(b);
    if (b->InStorage()) run.Storage = b->CfgID();
  }
  std::sort(offers.begin(), offers.end(),
            [](const ActorBuilding* a, const ActorBuilding* b) { return a->StandbyIndex() < b->StandbyIndex(); });
  for (const ActorBuilding* b : offers) run.ListRandBuilding.push_back({b->CfgID(), b->IsLock(), b->WasOnBoard});
}

// ---- offers

ActorBuilding* BattleBuildings::CreateStandbyBuilding(int id, int index, bool recommend) {
  ActorBuilding* building = Create(id, [&](ActorBuilding& made, int insID) {
    made.ShowBuilding(id, insID, -1, 0);
    made.Recommend = recommend;
    BattleStandby::Instance().Deal(made, index);
  });
  if (!building) return nullptr;
  Log::Info("CreateStandbyBuilding id:{0}, index:{1}, isMerge:{2}, isLock:{3}, recommend:{4}", id, index, index >= 0,
            building->IsLock(), recommend);
  GlobalEvent::DispatchEvent<EGameEvent::BattleStandbyBuilding>(*building);
  return building;
}

// All offers of the first kind that helps are marked. Each may be taken at once, also one that was dealt locked.
void BattleBuildings::ShowOffers() {
  ClearStandby();
  const std::vector<BattleRandBuildingData> offers = Run().ListRandBuilding;
  const auto kindOf = [](const BattleRandBuildingData& offer) {
    const BuildingCfg* row = BuildingConfig::Get(offer.ID);
    return row ? static_cast<int>(row->BindID) : 0;
  };
  const auto helps = std::find_if(offers.begin(), offers.end(), [&](const BattleRandBuildingData& offer) {
    return BuildingOffers::CheckIsRecommendTower(Run(), kindOf(offer));
  });
  for (const BattleRandBuildingData& offer : offers)
    if (ActorBuilding* building =
            CreateStandbyBuilding(offer.ID, -1, helps != offers.end() && kindOf(offer) == kindOf(*helps)))
      building->WasOnBoard = offer.WasOnBoard;
  ShowMarks();
}

void BattleBuildings::ClearStandby() {
  for (ActorBuilding* b : std::vector(All().begin(), All().end()))
    if (b->InStandby()) BattleManager::Actors().buildings.Remove(*b);
}

// ---- storage

void BattleBuildings::OnStorageChange(int insID) {
  ActorBuilding* wanted = BattleManager::Actors().buildings.Find(insID);
  if (!wanted) return;  // merged since the player was asked
  for (ActorBuilding* b : All())
    if (b != wanted) b->SetInStorage(false);
  wanted->SetInStorage(true);
  UpdateMap();
  BattleModule::Instance().SaveCache();
  Log::Info("--------设置当前暂存的炮塔,insID:{0},cfgID:{1}", insID, wanted->CfgID());
}

void BattleBuildings::CreateStorage() {
  if (Run().Storage > 0) CreateBuilding({.id = Run().Storage}, true);
}

void BattleBuildings::ClearStorage() {
  for (ActorBuilding* b : std::vector(All().begin(), All().end()))
    if (b->InStorage()) BattleManager::Actors().buildings.Remove(*b);
}

// ---- merges

bool BattleBuildings::MergeTower(int from, int to, int standbyIndex) {
  if (!_isThere) return false;
  const ActorTower *a = AsTower(BattleManager::Actors().buildings.Find(from)),
                   *b = AsTower(BattleManager::Actors().buildings.Find(to));
  const BuildingCfg* row = a && b ? a->MergedWith(*b) : nullptr;
  if (!row) return false;

  const bool wasOnBoard = !a->InStandby() || a->WasOnBoard || b->WasOnBoard;
  DeleteBuilding(from);
  const int slot = standbyIndex >= 0 ? standbyIndex : b->StandbyIndex();
  const bool isOffer = b->InStandby(), isStored = b->InStorage();
  const glm::vec2 pos = b->WorldPos();
  const float scale = b->object->scale.x;
  const BattleBuildingData place{row->ID, b->OffsetIndex(), b->FlagIndex(), b->RotType()};
  DeleteBuilding(to);
  if (isOffer) BattleStandby::Instance().KeepStill();
  ActorBuilding* merged = isOffer ? CreateStandbyBuilding(row->ID, slot) : CreateBuilding(place, isStored);
  UpdateMap();
  if (merged) {
    merged->WasOnBoard = wasOnBoard;
    if (!merged->InBattle()) {  // on its cell it stands right already, also where its twin was still on the way
      merged->SetPos(pos);
      merged->SetScale(scale);
    }
    static_cast<ActorTower*>(merged)->PlayMerge();
    OnTowerMerge(merged->WorldPos());
  }
  GlobalEvent::DispatchEvent<EGameEvent::BattleMerge>(merged ? merged->InsID() : 0, from, to);
  BattleModule::Instance().OnMergeNewBuilding(row->ID);
  return true;
}

// Praise grows with the merges of a building phase, and quick ones climb a ladder of notes.
void BattleBuildings::OnTowerMerge(glm::vec2 pos) {
  constexpr float INTERVAL = .1f, REST = 1;
  constexpr int NOTES = 16;
  ++mergeCount;
  if (const double late = GameTime::Now() - _soundTime; late > 0) {
    if (late > REST) _soundCount = 0;
    PlaySound(fmt::format("merge_{}", _soundCount++ % NOTES), INTERVAL);
    _soundTime = GameTime::Now() + INTERVAL;
  }
  PlayWorldEffect("eff_lj_baozha", pos, {.duration = 2, .unscaled = true});
  const glm::vec2 above = pos + glm::vec2{0, .8f};
  Object* praise =
      EffectManager::PlayEffect(fmt::format("eff_lj_zimu_{}", std::clamp(mergeCount - 1, 0, 2)), EWindowLayer::Base,
                                BattleRoot::ToInterface(above), {.duration = 2, .unscaleTime = true});
  if (auto* number = praise ? praise->GetBelow<MergeNumberView>() : nullptr) number->Show(mergeCount - 3);
}

std::vector<int> BattleBuildings::GetMergeTower(int insID) const {
  std::vector<int> partners;
  const ActorTower* tower = AsTower(BattleManager::Actors().buildings.Find(insID));
  if (!tower) return partners;
  for (const ActorBuilding* building : All())
    if (const ActorTower* other = AsTower(building); other && tower->MergedWith(*other))
      partners.push_back(other->InsID());
  return partners;
}

// ---- holes

void BattleBuildings::CreateHole() {
  ClearHole();
  const BuildingCfg* row = BuildingConfig::Get(HOLE);
  int road = 0;
  for (const BattleMap::Hole& place : _map.GetHolePosAndRot()) {
    auto* hole = row ? ObjectPool::Get<ActorHole>(row->Res, BattleRoot::Instance().BuildingRoot) : nullptr;
    if (hole) {
      hole->Show(HOLE, BattleManager::Actors().buildings.NewID(), place.pos, place.angle);
      _holes[road] = hole;
    }
    ++road;
  }
}

void BattleBuildings::ClearHole() {
  for (auto& [road, hole] : _holes) hole->Hide();
  _holes.clear();
}

// ---- towers on cells

ActorTower* BattleBuildings::GetTower(int cell) const {
  for (ActorBuilding* b : All())
    if (b->BuildingType() == EBuildingType::Tower && b->ContainsIndex(cell)) return static_cast<ActorTower*>(b);
  return nullptr;
}

bool BattleBuildings::CanClearAreaTower(const CellList& cells) const {
  return std::none_of(cells.begin(), cells.end(), [this](int cell) {
    const ActorTower* tower = GetTower(cell);
    return tower && tower->IsLock();
  });
}

void BattleBuildings::ClearAreaTower(const CellList& cells, int ignore) {
  for (ActorBuilding* b : std::vector(All().begin(), All().end())) {
    const auto covers = [b](int cell) { return b->ContainsIndex(cell); };
    if (b->BuildingType() == EBuildingType::Tower && b->InsID() != ignore &&
        std::any_of(cells.begin(), cells.end(), covers))
      b->BackToStandby();
  }
}

void BattleBuildings::SetTowerDefaultState() {
  if (_home) _home->ShowRange(false);
  for (ActorBuilding* b : All())
    if (b->BuildingType() == EBuildingType::Tower) static_cast<ActorTower*>(b)->SetDefaultState();
}

void BattleBuildings::ShowMarks() {
  const bool isBuilding = BattleManager::State() == EBattleState::Building;
  for (ActorBuilding* b : All()) {
    b->ShowTrail(isBuilding && !b->InStandby());
    if (b->BuildingType() == EBuildingType::Tower)
      static_cast<ActorTower*>(b)->ShowUpgrade(isBuilding && !GetMergeTower(b->InsID()).empty());
  }
}

void BattleBuildings::ClearCD() {
  for (ActorBuilding* b : All())
    if (b->BuildingType() == EBuildingType::Tower) static_cast<ActorTower*>(b)->ClearCD();
}

void BattleBuildings::OnClick(ActorBuilding* building) {
  if (BattleManager::State() != EBattleState::Battle) return;
  if (ActorBuilding* shown = std::exchange(_clickBuilding, {}).Get()) return shown->ShowRange(false);
  if (!building || !building->InBattle()) return;
  Log::Info("点击的对象是: {0}", building->object->Name());
  building->ShowRange(true);
  _clickBuilding = building;
}

void BattleBuildings::Clear() {
  ClearHole();
  _home = nullptr;
}
