#include "player/UnlockManager.h"

#include <limits>

#include "config/Heroes.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Shop.h"
#include "config/Towers.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/CollectModule.h"
#include "player/LevelModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"

class UIUnlockPop;

namespace {
bool OpensByLevel(const UnLockCfg& row) {
  return row.FunctionType != EFunctionType::None && row.UnlockType == EUnlockType::PassLevel;
}
}  // namespace

void UnlockManager::Init() {
  for (int id : _listToShow.Get()) Show(id);
  OpenKinds();  // those of a new version, for levels that were won before it. Nobody is told of them
  AddListener<EGameEvent::PassLevel>([this] { CheckUnlock(); });
  AddListener<EGameEvent::EnterLevel>([this] { CheckUnlock(); });
  AddListener<EGameEvent::AdWatched>([this] { CheckUnlock(); });
  AddListener<EGameEvent::TowerUnlock>([this](int tower) {
    if (const TowerInfoCfg* row = TowerInfoConfig::Get(tower)) Grant(row->Unlock);
  });
  AddListener<EGameEvent::HeroUnlock>([this](int hero) {
    CheckUnlock();
    if (const RoleCfg* row = RoleConfig::Get(hero)) Grant(row->Unlock);
  });
  AddListener<EGameEvent::BattleChooseBuff>(
      [this](const std::vector<int>& buffs) { OnBattleChoice(EUnlockType::ChooseBuff, buffs); });
  AddListener<EGameEvent::BattleAddStarBuff>(
      [this](int buff) { OnBattleChoice(EUnlockType::StarBuff, std::span(&buff, 1)); });
}

bool UnlockManager::GetIsUnlockById(int id) {
  const UnLockCfg* row = UnLockConfig::Get(id);
  if (!row) return false;
  switch (row->UnlockType) {
    case EUnlockType::None: return true;
    case EUnlockType::PassLevel: return LevelModule::Instance().IsWon(row->Condition);
    case EUnlockType::EnterLevel: return LevelModule::Instance().TopEnterLevel() >= row->Condition;
    case EUnlockType::Hero: return CollectModule::Instance().IsHeroUnlock(row->Condition);
    case EUnlockType::ChooseBuff:
    case EUnlockType::StarBuff: return Instance()._listUnlockedID.Contains(id);
    case EUnlockType::Ad: {
      const RewardedVideoCfg* ad = RewardedVideoConfig::Get(row->Condition);
      return ad && ad->limit > 0 && TimesModule::GetTimes(ad->limit) < 1;
    }
    case EUnlockType::PlayerLevel:
    case EUnlockType::UseProp: break;
  }
  return false;
}

bool UnlockManager::OpensPicture(int id) {
  const auto isOneOf = [id](const auto& rows) {
    return std::any_of(rows.begin(), rows.end(), [id](const auto& row) { return row.UnlockID == id; });
  };
  return isOneOf(HeadConfig::GetList()) || isOneOf(HeadFrameConfig::GetList());
}

std::string UnlockManager::GetUnlockTip(int id) {
  const UnLockCfg* row = UnLockConfig::Get(id);
  if (!row) return "";
  // Nobody is told of levels that are still to be built.
  const bool isAhead = row->UnlockType == EUnlockType::PassLevel && !LevelConfig::Get(row->Condition);
  return isAhead ? Util::GetLocalize("unlock_never") : Util::GetLocalize(row->Title, row->Condition);
}

std::vector<int> UnlockManager::GetUnlockByLevel(int level) {
  std::vector<int> ids;
  for (const UnLockCfg& row : UnLockConfig::GetList())
    if (row.Condition == level && OpensByLevel(row)) ids.push_back(row.ID);
  return ids;
}

int UnlockManager::GetNextUnlockLevel() {
  int next = std::numeric_limits<int>::max();
  for (const UnLockCfg& row : UnLockConfig::GetList())
    if (!LevelModule::Instance().IsWon(row.Condition) && OpensByLevel(row)) next = std::min(next, row.Condition);
  return next;
}

void UnlockManager::OpenKinds() {
  for (const TowerInfoCfg& row : TowerInfoConfig::GetList())
    if (GetIsUnlockById(row.Unlock) && !TowerModule::Instance().IsTowerUnlock(row.Key))
      TowerModule::Instance().UnlockTower(row.Key);
  for (const RoleCfg& row : RoleConfig::GetList())
    if (GetIsUnlockById(row.Unlock) && !CollectModule::Instance().IsHeroUnlock(row.ID))
      CollectModule::Instance().UnlockHero(row.ID);
}

void UnlockManager::CheckUnlock() {
  OpenKinds();
  for (const UnLockCfg& row : UnLockConfig::GetList())
    if (row.FunctionType == EFunctionType::Function && !_listUnlockedID.Contains(row.ID) && GetIsUnlockById(row.ID))
      Grant(row.ID);
}

void UnlockManager::Grant(int id) {
  _listUnlockedID.Add(id);
  _listToShow.Add(id);
  GlobalEvent::DispatchEvent<EGameEvent::FunctionUnlock>(id);
  Show(id);
}

void UnlockManager::Show(int id) { UIManager::PushPop<UIUnlockPop>(1, true, 1, std::vector{id}); }

void UnlockManager::OnShown(std::span<const int> ids) {
  for (int id : ids) _listToShow.Remove(id);
}

void UnlockManager::OnBattleChoice(EUnlockType type, std::span<const int> buffs) {
  for (const UnLockCfg& row : UnLockConfig::GetList()) {
    if (row.FunctionType != EFunctionType::Head || row.UnlockType != type || _listUnlockedID.Contains(row.ID) ||
        !std::count(buffs.begin(), buffs.end(), row.Condition))
      continue;
    _listUnlockedID.Add(row.ID);
    GlobalEvent::DispatchEvent<EGameEvent::FunctionUnlock>(row.ID);
  }
}

EXPORT_MODULE(UnlockManager)
