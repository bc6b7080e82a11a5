#include "player/TowerModule.h"

#include "config/Progress.h"
#include "config/Towers.h"
#include "player/Attribute.h"
#include "player/BagModule.h"

void TowerModule::Init() {
  Log::Info("TowerModule.InitData");
  if (_towerList.Contains(nullptr)) std::erase(_towerList.Edit(), nullptr);  // out of a damaged file
  for (const TowerInfoCfg& row : TowerInfoConfig::GetList())
    if (!GetTowerDataByConfigID(row.Key))
      _towerList.Add(std::make_shared<TowerData>(TowerData{.TowerId = row.Key,
                                                           .Unlock = IsOpenFromTheStart(row.Unlock),
                                                           .Quality = row.Quality,
                                                           .TowerType = row.Type}));
}

std::vector<const TowerData*> TowerModule::TowerList() const {
  std::vector<const TowerData*> towers;
  for (const auto& tower : _towerList.Get()) towers.push_back(tower.get());
  return towers;
}

const TowerData* TowerModule::GetTowerDataByConfigID(int id) const {
  for (const auto& tower : _towerList.Get())
    if (tower->TowerId == id) return tower.get();
  return nullptr;
}

TowerData* TowerModule::Edit(int id) {
  for (const auto& tower : _towerList.Edit())
    if (tower->TowerId == id) return tower.get();
  return nullptr;
}

bool TowerModule::IsTowerUnlock(int id) const {
  const TowerData* tower = GetTowerDataByConfigID(id);
  return tower && tower->Unlock;
}

void TowerModule::UnlockTower(int id) {
  TowerData* tower = Edit(id);
  if (!tower) return;
  tower->Unlock = true;
  GlobalEvent::DispatchEvent<EGameEvent::TowerUnlock>(id);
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

void TowerModule::UpLevelTower(int id, bool isMax) {
  const TowerData* tower = GetTowerDataByConfigID(id);
  const auto [count, costs] = tower ? GetPayable(*tower, isMax) : BagModule::Payable();
  if (count == 0) return Log::Error("id为{0}的塔升级条件不满足", id);
  Edit(id)->Level += count;
  BagModule::Instance().UseProp(costs);
  GlobalEvent::DispatchEvent<EGameEvent::TowerUpLevel>(tower->TowerType);
}

const TowerUpLevelCfg* TowerModule::GetTowerUpLevelCfg(const TowerData& tower) {
  for (const TowerUpLevelCfg& row : TowerUpLevelConfig::GetList())
    if (row.TowerInfoId == tower.TowerId && row.Level == tower.Level + 1) return &row;
  return nullptr;
}

bool TowerModule::GetTowerUpRed() const {
  const auto& towers = _towerList.Get();
  return std::any_of(towers.begin(), towers.end(),
                     [this](const auto& tower) { return tower->Unlock && GetTowerUpLevel(*tower, false) > 0; });
}

// ---- what they are worth

TowerModule::Attributes TowerModule::GetTowerAttr(const TowerData& tower) {
  const TowerInfoCfg* kind = TowerInfoConfig::Get(tower.TowerId);
  if (!kind) return {};
  Attributes sums = Attribute(kind->AttrTypes, kind->AttrValues, EAttrFrom::Self).GetAllAttrView();
  for (const TowerUpLevelCfg& row : TowerUpLevelConfig::GetList()) {
    if (row.TowerInfoId != tower.TowerId || row.Level > tower.Level) continue;
    const Attribute grown(row.AttributeType, row.AttributeParameter, EAttrFrom::Self);
    for (const AttributeData& data : grown.ListAttr())
      if (float* sum = sums.Find(data.Type)) *sum += data.FValue;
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
