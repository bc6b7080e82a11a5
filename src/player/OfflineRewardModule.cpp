#include "player/OfflineRewardModule.h"

#include "config/ConstValue.h"
#include "config/Shop.h"
#include "framework/Util.h"
#include "player/ADManager.h"
#include "player/BagModule.h"
#include "player/LevelModule.h"
#include "player/PurchaseModule.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"
#include "player/StaminaModule.h"

namespace {
constexpr int HOUR = 3600;

std::vector<RewardShow> Hours(int count) {
  const int level = LevelModule::Instance().CurrLevel();
  const OfflineRewardCfg* row = OfflineRewardConfig::Get(level);
  std::vector<RewardShow> rewards;
  if (!row) {
    Log::Error("nothing gathers while a player of level {0} is away", level);
    return rewards;
  }
  rewards.push_back({BagModule::COIN, row->CoinNum * count});
  for (int i = 0; i < row->RewardNum * count; ++i)
    for (const RewardShow& drawn : RewardManager::GetBoxReward(row->RewardBoxId)) rewards.push_back(drawn);
  return MergeRewardShow(rewards);
}

void UpdateRed(bool isRed) { RedManager::Instance().SetRed(ERedType::OFFLINEREWARD, isRed); }
}  // namespace

void OfflineRewardModule::Init() {
  Log::Info("OfflineRewardModule.InitData");
  if (!_offlineStartTime.IsSet()) _offlineStartTime.Set(TimeHelper::GetTimeStamp());
  SetAfkTime();
  UpdateRed(!RewardShowList().empty());
  Start(life, Gather());
}

Task<> OfflineRewardModule::Gather() {
  while (true) {
    co_await Seconds(1);
    SetAfkTime();
  }
}

int OfflineRewardModule::GetOfflineMaxHours() const {
  return ConstValue::OfflineDurationMax + PurchaseModule::Instance().GetGainValue(EShopGainType::OfflineMaxHours);
}

double OfflineRewardModule::Elapsed() const {
  return std::max(0., TimeHelper::GetTimeStamp() - _offlineStartTime.Get());
}

float OfflineRewardModule::Gathered() const {
  return static_cast<float>(std::min(Elapsed(), double(GetOfflineMaxHours()) * HOUR));
}

std::string OfflineRewardModule::OfflineHour() const {
  const bool isFull = Elapsed() >= GetOfflineMaxHours() * HOUR;
  return Util::GetLocalize("Offline_Reward_1", isFull ? Util::GetLocalize("Offline_Reward_3", GetOfflineMaxHours())
                                                      : TimeHelper::SecondsToHMS(static_cast<float>(Elapsed())));
}

void OfflineRewardModule::SetAfkTime() {
  // The clock was ahead when the time was noted: nobody waits for that, nor for hours that he has already.
  if (const double now = TimeHelper::GetTimeStamp(); _offlineStartTime.Get() > now)
    _offlineStartTime.Set(now - std::max(0, _rewardNumber.Get()) * HOUR);
  const int hours = static_cast<int>(std::min(Elapsed() / HOUR, double(GetOfflineMaxHours())));
  const int added = hours - std::max(0, _rewardNumber.Get());
  if (added < 1) return;
  _rewardNumber.Set(hours);
  std::vector<RewardShow> all = RewardShowList();
  for (const RewardShow& reward : Hours(added)) all.push_back(reward);
  _rewardShowList.Set(MergeRewardShow(all));
  GlobalEvent::DispatchEvent<EGameEvent::OfflineReward>();
  UpdateRed(!RewardShowList().empty());
}

void OfflineRewardModule::GetReward() {
  const std::vector<RewardShow> rewards = RewardShowList();
  _rewardShowList.Clear();
  _rewardNumber.Set(0);
  _offlineStartTime.Set(TimeHelper::GetTimeStamp());
  RewardManager::GetReward(rewards);
  GlobalEvent::DispatchEvent<EGameEvent::OfflineReward>();
  UpdateRed(false);
}

bool OfflineRewardModule::PatrolForStamina() {
  const bool isPaid = StaminaModule::Instance().ConsumeForPatrol();
  if (isPaid) GetAdReward();
  return isPaid;
}
Reply<bool> OfflineRewardModule::PatrolForAd() {
  return ADManager::GiveForAd(EAd::Patrol, [this] {
    GetAdReward();
    return true;
  });
}

void OfflineRewardModule::GetAdReward() {
  RewardManager::GetReward(Hours(ConstValue::OfflineHour));
  GlobalEvent::DispatchEvent<EGameEvent::OfflineReward>();
}

EXPORT_MODULE(OfflineRewardModule)
