#include "battle/run/BuildingOffers.h"

#include "battle/board/RoadPlacement.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Towers.h"
#include "engine/Log.h"
#include "framework/Chance.h"

namespace {
constexpr int OFFERS = 3;
constexpr int THESE = 1, BY_WEIGHT = 2;  // RandBuildingCfg::Type

using Pool = OrderedMap<int, int>;  // building -> weight

bool IsRoad(int building) { return TypeOfBuilding(building) == EBuildingType::Road; }
bool IsTower(int building) { return TypeOfBuilding(building) == EBuildingType::Tower; }

int KindOf(int building) {
  const BuildingCfg* row = BuildingConfig::Get(building);
  return row ? row->BindID.value : 0;
}
int ExtraWeight(int building) {
  const BuildingCfg* row = BuildingConfig::Get(building);
  const int* weight = row ? ConstValue::RecommendTowerWeight.Find(row->Quality) : nullptr;
  return weight ? *weight : 0;
}

// A road piece that can be joined somewhere.
bool Fits(int road, const BattleMap& map) {
  const BuildingCfg* row = BuildingConfig::Get(road);
  return row && CheckCanSet(map, row->Shape);
}

// Each with the largest weight it has in the table.
template <class F>
Pool GetBuildingWeights(const RandBuildingCfg& table, F canOffer) {
  Pool pool;
  for (std::size_t i = 0; i < table.IDs.size(); ++i) {
    if (table.Weights[i] <= 0 || !canOffer(table.IDs[i])) continue;
    int& weight = pool[table.IDs[i]];
    weight = std::max(weight, table.Weights[i]);
  }
  return pool;
}

const RandBuildingCfg* GetTable(int id) {
  const RandBuildingCfg* table = RandBuildingConfig::Get(id);
  if (table && table->IDs.size() == table->Weights.size()) return table;
  Log::Error("rand building config error, rand:{0}", id);
  return nullptr;
}

int TableOf(const BattleData& run, const WaveCfg* wave, bool isFirst) {
  constexpr int OTHERWISE = 10103;
  if (wave) return isFirst && wave->FirstRandBuilding >= 1 ? wave->FirstRandBuilding : wave->RandBuilding;
  const DragonLevelCfg* dragon = run.Type == EBattleType::Dragon ? DragonLevelConfig::Get(run.Level) : nullptr;
  return dragon ? int{dragon->RandBuilding} : OTHERWISE;
}

// The towers that help against somebody of the run's wave.
std::vector<int> GetRecommendTowers(const BattleData& run) {
  std::vector<int> kinds;
  if (const WaveCfg* wave = GetWaveCfg(run))
    for (const auto* group : {&wave->Group_1, &wave->Group_2})
      for (const IntPair& enemy : group->Pairs())
        if (const MonsterCfg* row = MonsterConfig::Get(enemy.first))
          kinds.insert(kinds.end(), row->RecommendTower.begin(), row->RecommendTower.end());
  return kinds;
}

bool Contains(const std::vector<int>& list, int value) {
  return std::find(list.begin(), list.end(), value) != list.end();
}
}  // namespace

const WaveCfg* GetWaveCfg(const BattleData& run) {
  if (run.Type != EBattleType::Main) return nullptr;
  const LevelCfg* level = LevelConfig::Get(run.Level);
  if (!level || level->WaveID.empty()) return nullptr;
  int last = static_cast<int>(level->WaveID.size()) - 1;
  return WaveConfig::Get(level->WaveID[static_cast<std::size_t>(std::clamp(run.Wave - 1, 0, last))]);
}

bool BuildingOffers::CheckIsRecommendTower(const BattleData& run, int kind) {
  return Contains(GetRecommendTowers(run), kind);
}
bool BuildingOffers::CheckIsRecommendBuilding(const BattleData& run, int id) {
  return CheckIsRecommendTower(run, KindOf(id));
}

// ---- one deal

struct BuildingOffers::Draw {
  BattleData& run;
  const RunWorld& world;
  int table;     // RandBuildingCfg
  bool adLocks;  // offers may be behind an ad
  Pool towers, roads;
  std::vector<int> recommended;
  Offers offers;
  int merged = 0;  // the building that was repeated

  bool IsRecommended(int id) const { return Contains(recommended, KindOf(id)); }
  bool Helps() const {
    return std::any_of(offers.begin(), offers.end(), [this](const auto& offer) { return IsRecommended(offer.ID); });
  }

  void Add(int id) {
    const BuildingCfg* row = BuildingConfig::Get(id);
    bool isLocked = adLocks && row && row->AdUnlock;
    if (isLocked && IsRoad(id)) isLocked = Random::Rules().Float(0, 1) >= ConstValue::RefreshLineFree;
    offers.push_back({id, isLocked});
  }

  void RepeatMerged(float chance) {
    if (run.NextMustBuildingIds.empty()) return;
    if (Random::Rules().Float(0, 1) < chance) Add(merged = Util::RandomInList(run.NextMustBuildingIds));
    run.NextMustBuildingIds.clear();
  }

  // The first wave always offers a tower that helps.
  bool RecommendFirst() {
    auto helping =
        std::find_if(towers.begin(), towers.end(), [&](const auto& tower) { return IsRecommended(tower.first); });
    if (run.Wave != 1 || helping == towers.end()) return false;
    Log::Info("Adding recommended tower for first wave: {0}", helping->first);
    Add(helping->first);
    run.RecommendMissingTimes = 0;
    return true;
  }
  // And so does any other after too many deals without one.
  bool RecommendMissing() {
    Pool helping;
    for (const auto& [id, weight] : towers)
      if (ExtraWeight(id) > 0 && IsRecommended(id)) helping[id] = weight;
    if (helping.empty() || run.RecommendMissingTimes < ConstValue::RecommendGuaranteeTimes) return false;
    int id = Util::RandByWeight(helping);
    Log::Info("Adding recommended tower: {0} for missing {1} times", id, run.RecommendMissingTimes);
    Add(id);
    run.RecommendMissingTimes = 0;
    return true;
  }

  // Until one was offered, towers that help come more often; pieces that the roads need always do.
  void RaiseTowers() {
    if (towers.empty()) return;
    Log::Info("Adding recommend tower weight for wave {0}", run.Wave);
    for (auto& [id, weight] : towers)
      if (IsTower(id) && IsRecommended(id)) weight += ExtraWeight(id);
  }
  void RaiseRoads() {
    for (auto& [id, weight] : roads)
      weight +=
          world.Map().GetRoadExtraWeight(id, ConstValue::BattleNeedRoadWeight0, ConstValue::BattleNeedRoadWeight1);
  }

  // Fewer free cells beside the roads, more roads.
  float GetRoadRate(float base) const {
    int free = world.Map().GetEmptyValidCount();
    float rate = base;
    if (free <= ConstValue::BattleAddRoadWeight.first) {
      rate += static_cast<float>(ConstValue::BattleAddRoadWeight.second) / 10000;
      Log::Info("GetRandBuilding, increase road rate, emptyValidCount: {0}, randBuildingId: {1} {2} -> {3}", free,
                table, base, rate);
    }
    const int* change = nullptr;
    for (const auto& [cells, delta] : ConstValue::BattleDecRoadWeight)
      if (free >= cells) change = &delta;
    if (change) {
      rate += static_cast<float>(*change) / 10000;
      Log::Info("GetRandBuilding, decrease road rate, emptyValidCount: {0}, randBuildingId: {1} {2} -> {3}", free,
                table, base, rate);
    }
    Log::Info("GetRandBuilding: {0} towers, {1} roads, roadRate: {2} originRoadRate: {3}", towers.size(), roads.size(),
              rate, base);
    return rate;
  }

  void Fill(float roadRate) {
    float raised = GetRoadRate(roadRate);
    int drawnRoads = 0;
    for (int tries = 0; tries < 100 && offers.size() < OFFERS; ++tries) {
      // A second road piece only comes with the wave's own chance, a third never.
      float chance = roads.empty() || drawnRoads > 1 ? 0 : drawnRoads == 0 ? raised : raised <= roadRate ? roadRate : 0;
      const float random = Random::Rules().Float(0, 1);
      int id = Util::RandByWeight(random < chance ? roads : towers);
      if (id == 0 || (offers.size() == 2 && offers[0].ID == id && offers[1].ID == id)) continue;
      Add(id);
      Log::Info("GetRandBuilding, result:{0} random: {1}, rate: {2}, roadNum: {3}", id, random, chance, drawnRoads);
      if (IsRecommended(id)) Log::Info("Recommend tower hit: {0}", id);
      drawnRoads += IsRoad(id);
    }
    while (offers.size() < OFFERS) Add(ConstValue::BattleDefaultBuilding);
  }

  // Of several towers behind an ad, or else of several roads, one is opened.
  void LimitAdLocks() {
    auto isLockedTower = [](const BattleRandBuildingData& o) { return o.IsLock && IsTower(o.ID); };
    auto isLockedRoad = [](const BattleRandBuildingData& o) { return o.IsLock && IsRoad(o.ID); };
    if (std::count_if(offers.begin(), offers.end(), isLockedTower) >= 2) {
      auto offer = std::find_if(offers.begin(), offers.end(), isLockedTower);
      if (offer->ID == merged) offer = std::find_if(offer + 1, offers.end(), isLockedTower);
      Replace("tower", *offer, towers, ConstValue::BattleDefaultBuilding);
    } else if (std::count_if(offers.begin(), offers.end(), isLockedRoad) >= 2) {
      Replace("road", *std::find_if(offers.begin(), offers.end(), isLockedRoad), roads, ConstValue::BattleDefaultRoad);
    }
  }
  static void Replace(std::string_view kind, BattleRandBuildingData& offer, const Pool& pool, int fallback) {
    std::vector<int> open;
    for (const auto& [id, weight] : pool)
      if (!BuildingConfig::Get(id)->AdUnlock) open.push_back(id);
    const int before = offer.ID;
    offer = {open.empty() ? fallback : Util::RandomInList(open), false};
    Log::Info("Replace {0} with non-ad: {1} -> {2}", kind, before, offer.ID);
  }

  // The tutorial deals what it talks about.
  void Teach() {
    const GuideCfg* step = world.GuideStep();
    if (!step || step->BuildingId <= 0) return;
    std::size_t next = 0;
    for (const GuideCfg& row : GuideConfig::GetList())
      if (row.Group == step->Group && row.BuildingId > 0 && next < offers.size()) offers[next++].ID = row.BuildingId;
  }
};

bool BuildingOffers::HasTarget(int kind) const {
  const TowerInfoCfg* row = TowerInfoConfig::Get(kind);
  if (!row || row->TargetTypes.empty() || _levelMonsterTypes.empty()) return true;
  for (EEnemyType type : row->TargetTypes)
    if (std::find(_levelMonsterTypes.begin(), _levelMonsterTypes.end(), type) != _levelMonsterTypes.end()) return true;
  Log::Info("Tower {0} has no valid targets, skipping", kind);
  return false;
}

bool BuildingOffers::CanOffer(int id, const BattleData& run, const RunWorld& world) const {
  const BuildingCfg* row = BuildingConfig::Get(id);
  if (!row || IsRoad(id)) return Fits(id, world.Map());
  int kind = row->BindID;
  return !IsTower(id) ||
         (world.IsTowerUnlocked(kind) && (run.ListTower.empty() || Contains(run.ListTower, kind)) && HasTarget(kind));
}

BuildingOffers::Offers BuildingOffers::Deal(BattleData& run, const RunWorld& world, bool isFirst) {
  const WaveCfg* wave = GetWaveCfg(run);
  const int id = TableOf(run, wave, isFirst);
  Draw draw{run, world, id, !wave || !Contains(ConstValue::Lock_Ad_icon, wave->ID)};
  const RandBuildingCfg* table = GetTable(id);
  if (table && table->Type == THESE)
    for (int building : table->IDs) draw.Add(building);
  else
    DrawByWeight(draw, table, wave);
  draw.Teach();
  for (const BattleRandBuildingData& offer : draw.offers)
    Log::Info("RefreshRandBuilding: {0} AD: {1}", offer.ID, offer.IsLock);
  return draw.offers;
}

void BuildingOffers::DrawByWeight(Draw& draw, const RandBuildingCfg* table, const WaveCfg* wave) {
  BattleData& run = draw.run;
  const auto canOffer = [&](int id) { return CanOffer(id, run, draw.world); };
  if (table && table->Type == BY_WEIGHT) draw.towers = GetBuildingWeights(*table, canOffer);
  if (const RandBuildingCfg* roads = GetTable(ConstValue::AdLineId);
      roads && roads->Type == BY_WEIGHT && run.Type == EBattleType::Main)
    draw.roads = GetBuildingWeights(*roads, canOffer);
  draw.recommended = GetRecommendTowers(run);

  const auto share = [](int rate) { return static_cast<float>(rate) / 10000; };
  draw.RepeatMerged(run.Type == EBattleType::Dragon ? 1 : wave ? share(wave->MustBuildingRate) : 0);
  _waveRecommended = _waveRecommended || draw.RecommendFirst();
  _waveRecommended = draw.RecommendMissing() || _waveRecommended;
  if (!_waveRecommended) draw.RaiseTowers();
  draw.RaiseRoads();
  draw.Fill(wave ? share(wave->RoadRate) : 0);
  draw.LimitAdLocks();

  _waveRecommended = _waveRecommended || draw.Helps();
  run.RecommendMissingTimes = draw.recommended.empty() || draw.Helps() ? 0 : run.RecommendMissingTimes + 1;
  if (run.RecommendMissingTimes > 0)
    Log::Info("GetRandBuilding, missed recommend tower {0} times", run.RecommendMissingTimes);
}

int BuildingOffers::GetRoadByAd(const BattleMap& map) {
  const RandBuildingCfg* table = GetTable(ConstValue::AdLineId);
  if (table && table->Type == THESE && !table->IDs.empty()) return table->IDs[0];
  int id = table && table->Type == BY_WEIGHT
               ? Util::RandByWeight(GetBuildingWeights(*table, [&](int road) { return Fits(road, map); }))
               : 0;
  return id ? id : ConstValue::BattleDefaultRoad;
}

void BuildingOffers::OnMergeNewBuilding(BattleData& run, int id) {
  const BuildingCfg* row = BuildingConfig::Get(id);
  if (row && Contains(ConstValue::NextMastLevel, row->Quality) && !Contains(run.NextMustBuildingIds, id))
    run.NextMustBuildingIds.push_back(id);
}

void BuildingOffers::RefreshTower(BattleData& run, const RunWorld& world) const {
  const LevelCfg* level = LevelConfig::Get(run.Level);
  const RandBuildingCfg* table = level ? GetTable(level->TowerRandPool) : nullptr;
  if (!table) return;
  Pool kinds = GetBuildingWeights(*table, [&](int kind) { return world.IsTowerUnlocked(kind) && HasTarget(kind); });
  for (int place = 0; place < level->TowerNum; ++place) {
    if (Contains(run.ListTowerLock, place)) continue;
    Pool others;
    for (const auto& [kind, weight] : kinds)
      if (!Contains(run.ListTower, kind)) others[kind] = weight;
    int kind = Util::RandByWeight(others);
    if (kind == 0) continue;
    if (place < static_cast<int>(run.ListTower.size()))
      run.ListTower[static_cast<std::size_t>(place)] = kind;
    else
      run.ListTower.push_back(kind);
  }
}
