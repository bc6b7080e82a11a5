#include "player/TalentModule.h"

#include "config/Progress.h"
#include "framework/Util.h"
#include "player/BagModule.h"
#include "player/RedManager.h"
#include "player/UnlockManager.h"

void TalentModule::Init() {
  Log::Info("TalentModule.Init");
  for (const TalentCfg& row : TalentConfig::GetList())
    if (!_talentDic.ContainsKey(row.ID)) _talentDic.SetValue(row.ID, false);
  FindNext();
  CheckRed();
  AddListener<EGameEvent::PropChange>([this] { CheckRed(); });
  AddListener<EGameEvent::PassLevel>([this] { CheckRed(); });
}

int TalentModule::MaxTalentID() const {
  return TalentConfig::GetList().empty() ? 0 : TalentConfig::GetList().back().ID;
}

void TalentModule::FindNext() {
  int next = MaxTalentID();
  for (const TalentCfg& row : TalentConfig::GetList())
    if (!IsUnlocked(row.ID)) {
      next = row.ID;
      break;
    }
  _curTalentId.Set(next);
}

bool TalentModule::CanUnlock(int id, bool quite) const {
  const TalentCfg* row = TalentConfig::Get(id);
  const char* problem = nullptr;
  if (IsUnlocked(id))
    problem = "talent_has_unlock_tips";
  else if (!row || id != CurTalentId())
    problem = "talent_cant_unlock_by_level";
  else if (!BagModule::Instance().IsEnough(BagModule::ToCosts(row->CostType, row->CostValue)))
    problem = "Common_PropLack";
  if (problem && !quite) Util::FloatTips(problem);
  return !problem;
}

void TalentModule::UnLock(int id, const std::function<void()>& callback) {
  if (!CanUnlock(id, false)) return;
  const TalentCfg& row = *TalentConfig::Get(id);
  _talentDic.SetValue(id, true);
  FindNext();
  BagModule::Instance().UseProp(BagModule::ToCosts(row.CostType, row.CostValue));
  GlobalEvent::DispatchEvent<EGameEvent::UpdateTalent>(id);
  if (callback) callback();
}

OrderedMap<EAttr, int> TalentModule::GetTalentAttr(ETalentTarget target) const {
  OrderedMap<EAttr, int> sums;
  for (const TalentCfg& row : TalentConfig::GetList()) {
    if (!IsUnlocked(row.ID) || !std::count(row.TargetType.begin(), row.TargetType.end(), target)) continue;
    for (std::size_t i = 0; i < std::min(row.AttriType.size(), row.AttriValue.size()); ++i)
      sums[row.AttriType[i]] += row.AttriValue[i];
  }
  return sums;
}

void TalentModule::CheckRed() {
  RedManager::Instance().SetRed(
      ERedType::TALENT, UnlockManager::GetIsUnlockById(UnlockManager::TALENT) && CanUnlock(CurTalentId(), true));
}

EXPORT_MODULE(TalentModule)
