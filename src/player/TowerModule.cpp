#include "player/TowerModule.h"

#include "config/Towers.h"
#include "player/AttrManager.h"
#include "player/BagModule.h"
#include "player/UnlockManager.h"

void TowerModule::Init() {
  Log::Info("TowerModule.Init");
  for (const TowerInfoCfg& row : TowerInfoConfig::GetList())
    if (!GetTowerDataByConfigID(row.Key))
      _towerList.Add(std::make_shared<TowerData>(TowerData{.TowerId = row.Key,
                                                           .Unlock = UnlockManager::GetIsUnlockById(row.Unlock),
                                                           .Quality = row.Quality,
                                                           .TowerType = row.Type}));
}

std::shared_ptr<TowerData> TowerModule::GetTowerDataByConfigID(int id) const {
  for (const auto& tower : TowerList())
    if (tower && tower->TowerId == id) return tower;
  return nullptr;
}

bool TowerModule::IsTowerUnlock(int id) const {
  const auto tower = GetTowerDataByConfigID(id);
  return tower && tower->Unlock;
}

void TowerModule::UnlockTower(int id) {
  const auto tower = GetTowerDataByConfigID(id);
  if (!tower) return;
  tower->Unlock = true;
  _towerList.Save();
  GlobalEvent::DispatchEvent<EGameEvent::TowerUnlock>(tower);
}

// ---- levels

namespace {
BagModule::Payable GetPayable(const TowerData& tower, bool isMax) {
  std::vector<BagModule::Costs> prices;
  for (const TowerUpLevelCfg& row : TowerUpLevelConfig::GetList())
    if (row.TowerInfoId == tower.TowerId && row.Level > tower.Level && (isMax || prices.empty()))
      prices.push_back(BagModule::ToCosts(row.NeedItemType, row.NeedItemNum));
  return BagModule::Instance().GetPayable(prices);
}
}  // namespace

int TowerModule::GetTowerUpLevel(const TowerData& tower, bool isMax) const { return GetPayable(tower, isMax).count; }

void TowerModule::UpLevelTower(TowerData& tower, bool isMax) {
  const auto [count, costs] = GetPayable(tower, isMax);
  if (count == 0) return Log::Error("id为{0}的塔升级条件不满足", tower.TowerId);
  tower.Level += count;
  _towerList.Save();
  BagModule::Instance().UseProp(costs);
  GlobalEvent::DispatchEvent<EGameEvent::TowerUpLevel>(tower.TowerType);
}

const TowerUpLevelCfg* TowerModule::GetTowerUpLevelCfg(const TowerData& tower) {
  for (const TowerUpLevelCfg& row : TowerUpLevelConfig::GetList())
    if (row.TowerInfoId == tower.TowerId && row.Level == tower.Level + 1) return &row;
  return nullptr;
}

bool TowerModule::GetTowerUpRed() const {
  return std::any_of(TowerList().begin(), TowerList().end(), [this](const auto& tower) {
    return tower && tower->Unlock && GetTowerUpLevel(*tower, false) > 0;
  });
}

// ---- what they are worth

TowerModule::Attributes TowerModule::GetTowerAttr(const TowerData& tower) {
  const TowerInfoCfg* kind = TowerInfoConfig::Get(tower.TowerId);
  if (!kind) return {};
  Attributes sums;
  for (const auto& [type, value] : AttrManager::ToAttrDic(kind->AttrTypes, kind->AttrValues))
    sums[type] = AttrManager::GetConfigAttr(type, value);
  for (const TowerUpLevelCfg& row : TowerUpLevelConfig::GetList()) {
    if (row.TowerInfoId != tower.TowerId || row.Level > tower.Level) continue;
    for (const auto& [type, value] : AttrManager::ToAttrDic(row.AttributeType, row.AttributeParameter))
      if (float* sum = sums.Find(type)) *sum += AttrManager::GetConfigAttr(type, value);
  }
  return sums;
}

OrderedMap<int, int> TowerModule::GetStarBuff(int id) {
  OrderedMap<int, int> buffs;
  if (const TowerInfoCfg* row = TowerInfoConfig::Get(id))
    for (std::size_t i = 0; i < row->StarUpBuff.size(); ++i)
      if (row->StarUpBuff[i] != 0) buffs[static_cast<int>(i) + 1] = row->StarUpBuff[i];
  return buffs;
}

EXPORT_MODULE(TowerModule)
