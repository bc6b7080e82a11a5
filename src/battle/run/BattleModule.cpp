#include "battle/run/BattleModule.h"

#include <cmath>

#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Towers.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "framework/AudioManager.h"
#include "framework/ResourceManager.h"

namespace {
float Clock() { return static_cast<float>(GameTime::UnscaledNow()); }

// A level of either kind by one number.
int StorageKey(EBattleType type, int level) { return static_cast<int>(type) * 1000000 + level; }

// What levels of both kinds have.
struct Stage {
  std::string map;
  int music = 0;
};
Stage StageOf(EBattleType type, int level) {
  if (const LevelCfg* row = type == EBattleType::Main ? LevelConfig::Get(level) : nullptr)
    return {row->Map, row->Music};
  const DragonLevelCfg* row = type == EBattleType::Dragon ? DragonLevelConfig::Get(level) : nullptr;
  return row ? Stage{row->Map, row->Music} : Stage{};
}
}  // namespace

void BattleModule::Init() {
  Log::Info("BattleModule.Init");
  _lockTowerMaxNum = ConstValue::DefaultLockTowerMaxNum;
  if (_cacheData.Get().empty()) return;
  _battleData = FromJson<BattleData>(_cacheData.Get());
  if (_battleData && _battleData->Type == EBattleType::Dragon) {
    // Nobody goes on with a dragon who was left alone, but what he had lost by then is the player's.
    std::vector<RewardShow> collected;
    for (const auto& [prop, count] : _battleData->DicCollect) collected.push_back({prop, count});
    if (!collected.empty()) AddSettleReward(collected);
    ClearBattleData();
  } else if (_battleData) {
    _battleData->CostStartTime = Clock();
  } else {
    Log::Error("the saved battle cannot be read and is given up");
    SaveCache();
  }
}

// ---- the run

bool BattleModule::CreateBattleData(EBattleType type, int level, int lockBonus) {
  _lockTowerMaxNum = ConstValue::DefaultLockTowerMaxNum + lockBonus;
  bool goesOn = _battleData && _battleData->Type == type && _battleData->Level == level;
  if (!goesOn) {
    std::optional<BattleMapData> layout;
    ResourceManager::LoadMapData(StageOf(type, level).map,
                                 [&](std::string_view text) { layout = FromJson<BattleMapData>(text); });
    _battleData.reset();
    if (layout) {
      _battleData.emplace(
          BattleData{.Type = type, .Level = level, .CostStartTime = Clock(), .MapData = std::move(*layout)});
      _battleData->StorageUnlock = _listUnlockStorageLevel.Contains(StorageKey(type, level));
    }
    _paidWave.Set(0);
    SaveCache();
    if (!_battleData) {
      Log::Error("level {0} has no board", level);
      return false;
    }
  }
  _earned.clear();
  if (const BattleWaveStart& start = _battleData->WaveStart; goesOn && start.Wave == _battleData->Wave) {
    _battleData->KillMonster = start.KillMonster;
    _battleData->DicDamage = start.DicDamage;
    _battleData->ActiveSkillCD = start.ActiveSkillCD;
  }
  OnUpdateChooseCount();
  GlobalEvent::DispatchEvent<EGameEvent::BattleLoadMap>();
  if (!goesOn) GlobalEvent::DispatchEvent<EGameEvent::BattleNew>();
  return true;
}

void BattleModule::ClearBattleData() {
  _battleData.reset();
  _buildingOffers = {};
  SaveCache();
  GlobalEvent::DispatchEvent<EGameEvent::BattleOver>();
}

void BattleModule::SaveCache() {
  if (!_battleData) return _cacheData.Set("");
  if (_battleData->State == EBattleState::Building && _world) _world->SaveBoard(*_battleData);
  _battleData->CostTime += Clock() - _battleData->CostStartTime;
  _battleData->CostStartTime = Clock();
  _cacheData.Set(ToJson(*_battleData));
}

void BattleModule::SetState(EBattleState state) {
  if (!_battleData) return;
  _battleData->State = state;
  SaveCache();
  GlobalEvent::DispatchEvent<EGameEvent::BattleState>();
}

void BattleModule::SaveBuilding() {
  if (!_battleData) return;
  _world->SaveBoard(*_battleData);
  SaveCache();
}

const LevelMusicCfg& BattleModule::Music() const {
  return AudioManager::LevelMusic(_battleData ? StageOf(_battleData->Type, _battleData->Level).music : 0);
}

// ---- what the run earns

void BattleModule::OnUpdateChooseCount() {
  if (_battleData->Type == EBattleType::Dragon) {
    const DragonLevelCfg* level = DragonLevelConfig::Get(_battleData->Level);
    if (level && !level->UpgradeExp.empty()) {
      int last = static_cast<int>(level->UpgradeExp.size()) - 1;
      _expMax = static_cast<float>(
          level->UpgradeExp[static_cast<std::size_t>(std::clamp(_battleData->ChooseCount, 0, last))]);
    }
  } else if (const auto& rows = WaveExpConfig::GetList(); !rows.empty()) {  // all further cards cost what the last did
    const WaveExpCfg* row = WaveExpConfig::Get(_battleData->ChooseCount + 1);
    _expMax = static_cast<float>((row ? *row : rows.back()).ChosseCostExp);
  }
  GlobalEvent::DispatchEvent<EGameEvent::BattleExpChange>();
}

void BattleModule::AddExp(float add) {
  if (!_battleData) return;
  _battleData->Exp += add;
  GlobalEvent::DispatchEvent<EGameEvent::BattleExpChange>();
}

void BattleModule::AddCoin(int add) {
  if (!_battleData) return;
  _battleData->Coin += add;
  if (_battleData->State == EBattleState::Building) SaveCache();
  GlobalEvent::DispatchEvent<EGameEvent::BattleCoinChange>(add);
}

bool BattleModule::AddWaveCoin(int coin) {
  if (!_battleData || _paidWave.Get() == _battleData->Wave) return false;
  _paidWave.Set(_battleData->Wave);
  AddCoin(coin);
  SaveCache();
  return true;
}

void BattleModule::AddNoAd(int add) {
  if (!_battleData) return;
  _battleData->NoADCard += add;
  GlobalEvent::DispatchEvent<EGameEvent::BattleNoADChange>();
  SaveCache();
}

bool BattleModule::UseNoAd() {
  if (!_battleData || _battleData->NoADCard <= 0) return false;
  AddNoAd(-1);
  return true;
}

int BattleModule::TakeDue(int prop, int num) {
  if (!_battleData) return num;
  int& paid = _battleData->DicPaid[prop];
  const int due = std::min(num, std::max(0, (_earned[prop] += num) - paid));
  paid += due;
  return due;
}

bool BattleModule::AddDropReward(int id, int num) {
  switch (id) {
    case RunProp::SPARKS: AddExp(static_cast<float>(num) * 0.01f); return true;
    case RunProp::PENNIES: AddCoin(num); return true;
    case RunProp::TICKETS: AddNoAd(num); return true;
    case RunProp::CHOICE:
    case RunProp::DEFENCE_CHOICE: return false;
  }
  if (!_battleData || _battleData->Type != EBattleType::Dragon) return false;
  _battleData->DicCollect[id] += num;
  SaveCache();
  GlobalEvent::DispatchEvent<EGameEvent::BattleCollect>();
  return true;
}

void BattleModule::RecordDamage(int towerKind, double damage) {
  if (_battleData) _battleData->DicDamage[towerKind] += damage;
}

void BattleModule::CountKill() {
  if (_battleData) ++_battleData->KillMonster;
}

// ---- waves

void BattleModule::UpdateWave(int wave) {
  _buildingOffers.StartWave();
  BattleData& run = *_battleData;
  run.Wave = wave;
  run.WaveStart = {wave, run.KillMonster, run.DicDamage, run.ActiveSkillCD};
  run.DicPaid.clear();
  _earned.clear();
  SaveCache();
}

void BattleModule::CountContinue() {
  ++_battleData->ContinueTimes;
  SaveCache();
}

void BattleModule::CountRevive() {
  ++_battleData->ReviveTimes;
  SaveCache();
}

void BattleModule::AddWaveBoxCount() {
  ++_battleData->WaveBox;
  SaveCache();
}

void BattleModule::ResetWaveBoxCount() {
  _battleData->WaveBox = 0;
  SaveCache();
}

void BattleModule::UnlockStorage(EBattleType type, int level) {
  _listUnlockStorageLevel.Add(StorageKey(type, level));
  if (!_battleData || _battleData->Type != type || _battleData->Level != level) return;
  _battleData->StorageUnlock = true;
  SaveCache();
}

void BattleModule::BuySpeedUp() {
  if (!_battleData) return;
  _battleData->CanSpeedUp = true;
  SaveCache();
}

void BattleModule::SetSpeed(int index) {
  if (!_battleData || _battleData->Speed == index) return;
  _battleData->Speed = index;
  SaveCache();
}

void BattleModule::AddExtraBuff(int buff) {
  if (!_battleData) return;
  _battleData->ListExtraBuff.push_back(buff);
  SaveCache();
}

// ---- offers

// What lies on the standby bar is saved as it lies there, so new offers come first.
bool BattleModule::RefreshRandBuilding(bool cost, bool isFirst) {
  BattleData& run = *_battleData;
  if (cost) {
    if (run.Coin < ConstValue::BattleRefreshCost) return false;
    if (run.Type == EBattleType::Main) ++run.RefreshTimes;
    AddCoin(-ConstValue::BattleRefreshCost);
  }
  run.ListRandBuilding = _buildingOffers.Deal(run, *_world, isFirst);
  if (run.Type == EBattleType::Main)
    for (const BattleRandBuildingData& offer : run.ListRandBuilding)
      run.RefreshRoadTimes += TypeOfBuilding(offer.ID) == EBuildingType::Road;
  GlobalEvent::DispatchEvent<EGameEvent::BattleRefreshRandBuilding>();
  LayOwedRoads();
  SaveCache();
  return true;
}

void BattleModule::AdGetRandLine() {
  if (!_battleData || !_world) return;
  if (_battleData->Type == EBattleType::Main) ++_battleData->GetRoadTimes;
  ++_battleData->OwedRoads;
  if (_battleData->State == EBattleState::Building) LayOwedRoads();
  SaveCache();
}

void BattleModule::LayOwedRoads() {
  for (; _battleData->OwedRoads > 0; --_battleData->OwedRoads)
    GlobalEvent::DispatchEvent<EGameEvent::BattleNewRandBuilding>(BuildingOffers::GetRoadByAd(_world->Map()));
}

void BattleModule::UnlockRandBuilding(int insID) {
  GlobalEvent::DispatchEvent<EGameEvent::BattleUnlockBuilding>(insID);
  SaveCache();
}

void BattleModule::OnMergeNewBuilding(int id) {
  if (_battleData) BuildingOffers::OnMergeNewBuilding(*_battleData, id);
}

void BattleModule::RefreshRandBuff(bool isInit, int mast) {
  _buffOffers.RefreshRandBuff(*_battleData, *_world, isInit, mast);
  SaveCache();
  GlobalEvent::DispatchEvent<EGameEvent::BattleRefreshRandBuff>();
}

void BattleModule::OweChoice(int mast) {
  _battleData->OwedChoices.push_back(mast);
  SaveCache();
}

void BattleModule::ChooseBuff(const std::vector<int>& buffs, double shield) {
  BattleData& run = *_battleData;
  run.Shield += shield;
  run.ListRandBuff.clear();
  run.ListChooseBuff.insert(run.ListChooseBuff.end(), buffs.begin(), buffs.end());
  if (run.Exp >= _expMax) {
    run.Exp -= _expMax;
    ++run.ChooseCount;
    OnUpdateChooseCount();
  } else {
    ++run.AdditionalChooseCount;
    if (!run.OwedChoices.empty()) run.OwedChoices.erase(run.OwedChoices.begin());
    GlobalEvent::DispatchEvent<EGameEvent::BattleExpChange>();
  }
}

// ---- which kinds of towers the run offers

void BattleModule::RefreshTower() {
  if (!_battleData || !_world) return;
  _buildingOffers.RefreshTower(*_battleData, *_world);
  SaveCache();
  GlobalEvent::DispatchEvent<EGameEvent::TowerRefresh>();
}

bool BattleModule::LockTower(int index, bool isLock) {
  if (!_battleData) return false;
  std::vector<int>& locked = _battleData->ListTowerLock;
  std::erase(locked, index);
  bool isAllowed = !isLock || static_cast<int>(locked.size()) < _lockTowerMaxNum;
  if (isLock && isAllowed) locked.push_back(index);
  SaveCache();
  GlobalEvent::DispatchEvent<EGameEvent::TowerRefreshLock>();
  return isAllowed;
}

bool BattleModule::GetLockState(int index) const {
  return _battleData && std::count(_battleData->ListTowerLock.begin(), _battleData->ListTowerLock.end(), index) > 0;
}

// ---- the end

Settlement BattleModule::Settle(bool isWin, int topWave) {
  BattleData& run = *_battleData;
  Settlement result = run.Type == EBattleType::Dragon
                          ? SettleDragon(run, isWin, _world->DragonProgress())
                          : SettleLevel(run, isWin, isWin ? _world->HomeHealth() : 0, topWave);
  AddSettleReward(result.rewards);
  run.DicCollect.clear();
  run.KillMonster = 0;
  // Whoever wins a level has met everybody in it.
  if (const LevelCfg* level = isWin && run.Type == EBattleType::Main ? LevelConfig::Get(run.Level) : nullptr) {
    for (int id : level->WaveID)
      if (const WaveCfg* wave = WaveConfig::Get(id))
        for (const auto* group : {&wave->Group_1, &wave->Group_2})
          for (const IntPair& enemy : group->Pairs()) MonsterAppearWave.Edit()[enemy.first] = 0;
  }
  SaveCache();
  return result;
}

void BattleModule::AddSettleReward(const std::vector<RewardShow>& more) {
  std::vector<RewardShow> all = _listSettleReward.Get();
  all.insert(all.end(), more.begin(), more.end());
  _listSettleReward.Set(MergeRewardShow(all));
}

void BattleModule::ChangeSettleReward(float addPercent) {
  std::vector<RewardShow> all = _listSettleReward.Get();
  for (RewardShow& reward : all)
    reward.Num = static_cast<int>(std::floor((1 + addPercent) * static_cast<float>(reward.Num)));
  _listSettleReward.Set(all);
}

std::vector<RewardShow> BattleModule::TakeSettleReward() {
  std::vector<RewardShow> all = _listSettleReward.Get();
  _listSettleReward.Clear();
  return all;
}

EXPORT_MODULE(BattleModule)
