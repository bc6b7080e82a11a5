#include "player/VIPModule.h"

#include "config/ConstValue.h"
#include "config/Shop.h"
#include "framework/UIManager.h"
#include "player/ADManager.h"
#include "player/BagModule.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"
#include "player/UnlockManager.h"

class UIVipUpgradePop;

namespace {
void AddExp(int exp) { RewardManager::GetReward({{BagModule::VIP_EXP, exp}}, false); }
}  // namespace

void VIPModule::Init() {
  Log::Info("VIPModule.InitData");
  auto refresh = [this] {
    ConvertAdTimesToExp();
    CheckVipLevelUp();
    RefreshRed();
  };
  refresh();
  AddListener<EGameEvent::FunctionUnlock>(refresh);
  AddListener<EGameEvent::AdWatched>([] {
    if (Unlocked()) AddExp(ConstValue::VipExpPerAd);
  });
  AddListener<EGameEvent::PropChange>([this](std::span<const int> props) {
    if (!std::count(props.begin(), props.end(), int{BagModule::VIP_EXP})) return;
    CheckVipLevelUp();
    GlobalEvent::DispatchEvent<EGameEvent::VIPDataChanged>();
  });
  AddListener<EGameEvent::DayChange>([this] { CheckDailyRewardReset(); });
  AddListener<EGameEvent::RewardBonus>(
      [this](const auto& rewards, auto& bonus) { bonus = CalcAdditionalProps(rewards); });
}

// ---- the level

bool VIPModule::Unlocked() { return UnlockManager::GetIsUnlockById(UnlockManager::VIP); }

int VIPModule::MaxLevel() const {
  int most = 0;
  for (const VIPCfg& row : VIPConfig::GetList()) most = std::max(most, row.Level);
  return most;
}

int VIPModule::CurrentExp() const { return static_cast<int>(BagModule::Instance().GetPropNum(BagModule::VIP_EXP)); }

int VIPModule::GetCurLevelTotalExp() const {
  int total = 0;
  for (const VIPCfg& row : VIPConfig::GetList())
    if (row.Level <= CurLevel()) total += row.Exp;
  return total;
}

int VIPModule::GetNextLevelExp() const {
  const VIPCfg* next = VIPConfig::Get(CurLevel() + 1);
  return next ? next->Exp : 0;
}

// Ads that were watched before there was a VIP level count as well.
void VIPModule::ConvertAdTimesToExp() {
  if (_hasConvertedAdToExp.Get() == 1 || !Unlocked()) return;
  _hasConvertedAdToExp.Set(1);
  const int ads = ADManager::AdCount(), exp = ads * ConstValue::VipExpPerAd;
  if (ads <= 0) return;
  AddExp(exp);
  Log::Info("VIP功能解锁，已将 {0} 次广告转换为 {1} 点VIP经验", ads, exp);
}

void VIPModule::CheckVipLevelUp() {
  if (!Unlocked()) return;
  int level = CurLevel(), needed = 0;
  for (const VIPCfg& row : VIPConfig::GetList()) {
    needed += row.Exp;
    if (CurrentExp() < needed) break;
    level = row.Level;
  }
  if (level <= CurLevel()) return;
  _currentLevel.Set(level);
  GlobalEvent::DispatchEvent<EGameEvent::VIPLevelUp>(level);
  ResetDailyReward();  // that of the new level may be claimed today
  if (!UIManager::HasPushPop<UIVipUpgradePop>()) UIManager::PushPop<UIVipUpgradePop>(1, true);
}

// ---- its rewards

bool VIPModule::IsOnceRewardAvailable(int level) const {
  const VIPCfg* row = VIPConfig::Get(level);
  return row && !row->Rewards.Pairs().empty() && !_claimedOnceRewards.GetValue(level);
}
bool VIPModule::IsDailyRewardAvailable() const {
  const VIPCfg* row = VIPConfig::Get(CurLevel());
  return row && !row->DailyRewards.Pairs().empty() && _dailyRewardClaimed.Get() == 0;
}

Reply<bool> VIPModule::ClaimOnceReward(int level) {
  const VIPCfg* row = VIPConfig::Get(level);
  const bool isWaiting = row && level <= CurLevel() && IsOnceRewardAvailable(level);
  if (isWaiting && row->RewardsAd > 0)
    return ADManager::GiveForAd(row->RewardsAd, [this, level] { return GiveOnceReward(level); });
  const Reply<bool> given;
  given.Set(isWaiting && GiveOnceReward(level));
  return given;
}

bool VIPModule::GiveOnceReward(int level) {
  if (!IsOnceRewardAvailable(level)) return false;
  _claimedOnceRewards.SetValue(level, true);
  RewardManager::GetReward(ToRewardShow(VIPConfig::Get(level)->Rewards.Pairs()));
  RefreshRed();
  return true;
}

bool VIPModule::ClaimDailyReward() {
  const VIPCfg* row = VIPConfig::Get(CurLevel());
  if (!row || !IsDailyRewardAvailable()) return false;
  _dailyRewardClaimed.Set(1);
  _lastDailyRewardTime.Set(TimeHelper::GetDateTimeNow());
  RewardManager::GetReward(ToRewardShow(row->DailyRewards.Pairs()));
  RefreshRed();
  return true;
}

void VIPModule::CheckDailyRewardReset() {
  using std::chrono::days;
  if (std::chrono::floor<days>(_lastDailyRewardTime.Date()) != std::chrono::floor<days>(TimeHelper::GetDateTimeNow()))
    ResetDailyReward();
}

void VIPModule::ResetDailyReward() {
  _dailyRewardClaimed.Set(0);
  RefreshRed();
}

void VIPModule::OnLevelSelected(int level) {
  if (!_freshOnceRewards.ContainsKey(level)) return;
  _freshOnceRewards.SetValue(level, true);
  RefreshRed();
}

void VIPModule::RefreshRed() {
  if (!Unlocked()) return;
  RedManager& red = RedManager::Instance();
  bool hasReward = IsDailyRewardAvailable();
  red.SetRed(ERedType::VIP_DAILY_REWARD, hasReward);
  for (const VIPCfg& row : VIPConfig::GetList()) {
    const bool isReached = row.Level <= CurLevel();
    if (isReached && !_freshOnceRewards.ContainsKey(row.Level)) _freshOnceRewards.SetValue(row.Level, false);
    const bool isSeen = _freshOnceRewards.GetValue(row.Level);
    const bool isRed = isReached && IsOnceRewardAvailable(row.Level) && (!isSeen || row.RewardsAd == 0);
    red.SetRed(ERedType::VIP_LEVEL_0 + row.Level, isRed);
    hasReward |= isRed;
  }
  red.SetRed(ERedType::VIP, hasReward);
}

// ---- what the level adds

namespace {
std::vector<const VipPrivilegeCfg*> Privileges(int level, int type) {
  std::vector<const VipPrivilegeCfg*> rows;
  if (const VIPCfg* row = VIPConfig::Get(level))
    for (int id : row->Privilege)
      if (const VipPrivilegeCfg* privilege = VipPrivilegeConfig::Get(id); privilege && privilege->Type == type)
        rows.push_back(privilege);
  return rows;
}
}  // namespace

std::vector<RewardShow> VIPModule::CalcAdditionalProps(const std::vector<RewardShow>& rewards) const {
  std::vector<RewardShow> bonus;
  if (!Unlocked()) return bonus;
  const auto privileges = Privileges(CurLevel(), PROP);
  for (const RewardShow& reward : rewards) {
    const auto found = std::find_if(privileges.begin(), privileges.end(),
                                    [&](const VipPrivilegeCfg* row) { return row->EffectID == reward.ID; });
    if (found == privileges.end()) continue;
    const VipPrivilegeCfg& row = **found;
    // A fixed number, or a share of the reward in which any part counts as a whole one.
    const std::int64_t share = std::int64_t{row.Value} * reward.Num + row.Divide - 1;
    bonus.push_back({reward.ID, row.Divide == 1 ? row.Value : static_cast<int>(share / row.Divide)});
  }
  return bonus;
}

OrderedMap<EAttr, int> VIPModule::CalcAdditionalAttrs(ETalentTarget target) const {
  OrderedMap<EAttr, int> sums;
  if (!Unlocked()) return sums;
  for (const VipPrivilegeCfg* row : Privileges(CurLevel(), ATTRIBUTE))
    if (std::count(row->TargetType.begin(), row->TargetType.end(), target))
      sums[static_cast<EAttr>(row->EffectID)] += row->Value;
  return sums;
}

std::string VIPModule::GetVipNumText(std::string_view prefix, int num) {
  std::string text = "<voffset=0.5em>";
  for (char digit : std::to_string(num)) text += fmt::format("<sprite name=\"{0}{1}\">", prefix, digit);
  return text + "</voffset>";
}

EXPORT_MODULE(VIPModule)
