#include "player/BaseCultivateModule.h"

#include "config/Progress.h"
#include "player/BagModule.h"
#include "player/RedManager.h"
#include "player/UnlockManager.h"

void BaseCultivateModule::Init() {
  CheckRed();
  AddListener<EGameEvent::PropChange>([this] { CheckRed(); });
  AddListener<EGameEvent::PassLevel>([this] { CheckRed(); });
  AddListener<EGameEvent::BattleOver>([this] {
    Log::Info("BaseCultivateModule: Clear fresh rand buffs");
    _freshRandBuffList.Clear();
  });
  Log::Info("BaseCultivateModule initialized with current level: {0}", CurLevel());
}

bool BaseCultivateModule::IsUnlocked() const { return UnlockManager::GetIsUnlockById(UnlockManager::BASE_UPGRADE); }

std::span<const BaseUpgradeCfg> BaseCultivateModule::Bought(std::string_view purpose) const {
  const auto& rows = BaseUpgradeConfig::GetList();
  for (std::size_t i = 0; i < rows.size(); ++i)
    if (rows[i].ID == CurLevel()) return std::span(rows).first(i + 1);
  if (CurLevel() != 0) Log::Error("BaseCultivateModule: Current level {0} not found in config{1}", CurLevel(), purpose);
  return {};
}

int BaseCultivateModule::GetNextLevel() const {
  const auto& rows = BaseUpgradeConfig::GetList();
  const std::size_t bought = Bought().size();
  if (bought > 0 && bought == rows.size()) Log::Info("BaseCultivateModule: Already at max level {0}", CurLevel());
  return bought < rows.size() && (bought > 0 || CurLevel() == 0) ? rows[bought].ID : 0;
}

bool BaseCultivateModule::CanUpgrade() const {
  const BaseUpgradeCfg* next = BaseUpgradeConfig::Get(GetNextLevel());
  if (!next) Log::Info("BaseCultivateModule: Cannot upgrade, no next level. Current: {0}", CurLevel());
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

void BaseCultivateModule::Tell(std::string_view who, const std::string& what) const {
  if (CurLevel() == 0)
    Log::Info("BaseCultivateModule: {0} called with no unlocked levels", who);
  else if (BaseUpgradeConfig::Get(CurLevel()))
    Log::Info("BaseCultivateModule: {0} {1} for level {2}", who, what, CurLevel());
}

OrderedMap<EAttr, int> BaseCultivateModule::GetTotalAttributes() const {
  OrderedMap<EAttr, int> sums;
  for (const BaseUpgradeCfg& row : Bought(" for attribute calculation")) AddTo(sums, row);
  Tell("GetTotalAttributes", fmt::format("calculated {} total attributes", sums.size()));
  return sums;
}
std::vector<int> BaseCultivateModule::GetUnlockedBuffIds() const {
  std::vector<int> ids = Collect(Bought(" for buff calculation"), &BaseUpgradeCfg::BuffID);
  Tell("GetUnlockedBuffIds", fmt::format("found {} buffs", ids.size()));
  return ids;
}
std::vector<int> BaseCultivateModule::GetUnlockedRandBuffIds() const {
  std::vector<int> ids = Collect(Bought(" for rand buff calculation"), &BaseUpgradeCfg::RandBuffID);
  Tell("GetUnlockedRandBuffIds", fmt::format("found {} rand buffs", ids.size()));
  return ids;
}

OrderedMap<EAttr, int> BaseCultivateModule::GetNextLevelAttributes() const {
  OrderedMap<EAttr, int> sums;
  const BaseUpgradeCfg* next = BaseUpgradeConfig::Get(GetNextLevel());
  if (!next) {
    Log::Info("BaseCultivateModule: GetNextLevelAttributes called, no next level available");
    return sums;
  }
  AddTo(sums, *next);
  Log::Info("BaseCultivateModule: GetNextLevelAttributes calculated {0} attributes for level {1}", sums.size(),
            next->ID);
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
