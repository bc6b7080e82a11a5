#include "player/BaseCultivateModule.h"

#include "config/Progress.h"
#include "player/BagModule.h"
#include "player/RedManager.h"
#include "player/UnlockManager.h"

void BaseCultivateModule::Init() {
  CheckRed();
  AddListener<EGameEvent::PropChange>([this] { CheckRed(); });
  AddListener<EGameEvent::BattleOver>([this] { _freshRandBuffList.Clear(); });
  Log::Info("BaseCultivateModule initialized with current level: {0}", CurLevel());
}

bool BaseCultivateModule::IsUnlocked() const { return UnlockManager::GetIsUnlockById(UnlockManager::BASE_UPGRADE); }

std::span<const BaseUpgradeCfg> BaseCultivateModule::Bought() const {
  const auto& rows = BaseUpgradeConfig::GetList();
  for (std::size_t i = 0; i < rows.size(); ++i)
    if (rows[i].ID == CurLevel()) return std::span(rows).first(i + 1);
  if (CurLevel() != 0) Log::Error("BaseCultivateModule: Current level {0} not found in config", CurLevel());
  return {};
}

int BaseCultivateModule::GetNextLevel() const {
  const auto& rows = BaseUpgradeConfig::GetList();
  const std::size_t bought = Bought().size();
  return bought < rows.size() && (bought > 0 || CurLevel() == 0) ? rows[bought].ID : 0;
}

bool BaseCultivateModule::CanUpgrade() const {
  const BaseUpgradeCfg* next = BaseUpgradeConfig::Get(GetNextLevel());
  return next && BagModule::Instance().IsEnough(BagModule::ToCosts(next->CostID, next->CostNum));
}

bool BaseCultivateModule::Upgrade() {
  if (!IsUnlocked()) return false;
  const int level = GetNextLevel();
  if (!CanUpgrade()) {
    if (level == 0)
      Log::Warn("BaseCultivateModule: Upgrade failed, no next level available");
    else
      Log::Warn("BaseCultivateModule: Upgrade failed to level {0}, insufficient resources", level);
    return false;
  }
  const BaseUpgradeCfg& next = *BaseUpgradeConfig::Get(level);
  Log::Info("BaseCultivateModule: Upgrade successful from level {0} to level {1}", CurLevel(), next.ID);
  _curLevel.Set(next.ID);
  for (int card : next.RandBuffID) _freshRandBuffList.Add(card);
  BagModule::Instance().UseProp(BagModule::ToCosts(next.CostID, next.CostNum));
  GlobalEvent::DispatchEvent<EGameEvent::BaseCultivateUpgrade>(next.ID);
  return true;
}

namespace {
void AddTo(OrderedMap<EAttr, int>& sums, const BaseUpgradeCfg& row) {
  for (std::size_t i = 0; i < std::min(row.Attr.size(), row.Value.size()); ++i) sums[row.Attr[i]] += row.Value[i];
}
std::vector<int> Collect(std::span<const BaseUpgradeCfg> rows, auto ids) {
  std::vector<int> all;
  for (const BaseUpgradeCfg& row : rows) all.insert(all.end(), (row.*ids).begin(), (row.*ids).end());
  return all;
}
}  // namespace

OrderedMap<EAttr, int> BaseCultivateModule::GetTotalAttributes() const {
  OrderedMap<EAttr, int> sums;
  for (const BaseUpgradeCfg& row : Bought()) AddTo(sums, row);
  return sums;
}
std::vector<int> BaseCultivateModule::GetUnlockedBuffIds() const { return Collect(Bought(), &BaseUpgradeCfg::BuffID); }
std::vector<int> BaseCultivateModule::GetUnlockedRandBuffIds() const {
  return Collect(Bought(), &BaseUpgradeCfg::RandBuffID);
}

OrderedMap<EAttr, int> BaseCultivateModule::GetNextLevelAttributes() const {
  OrderedMap<EAttr, int> sums;
  if (const BaseUpgradeCfg* next = BaseUpgradeConfig::Get(GetNextLevel())) AddTo(sums, *next);
  return sums;
}

std::vector<const BaseUpgradeCfg*> BaseCultivateModule::BuffLevels() const {
  std::vector<const BaseUpgradeCfg*> rows;
  for (const BaseUpgradeCfg& row : BaseUpgradeConfig::GetList())
    if (!row.BuffID.empty() || !row.RandBuffID.empty()) rows.push_back(&row);
  return rows;
}

void BaseCultivateModule::CheckRed() {
  if (IsUnlocked()) RedManager::Instance().SetRed(ERedType::BASE_CULTIVATE, CanUpgrade());
}

EXPORT_MODULE(BaseCultivateModule)
