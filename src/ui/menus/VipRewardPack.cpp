#include "ui/menus/VipRewardPack.h"

#include "config/Shop.h"
#include "engine/ShowRows.h"
#include "framework/Util.h"
#include "player/VIPModule.h"

void VipRewardPack::Setup(int level, bool isDaily) {
  _level = level;
  _isDaily = isDaily;
  const VIPCfg* row = VIPConfig::Get(level);
  const auto rewards =
      row ? ToRewardShow(isDaily ? row->DailyRewards.Pairs() : row->Rewards.Pairs()) : std::vector<RewardShow>();
  object->SetActive(!rewards.empty());
  ShowRows(rewardTemp, rewards);

  const VIPModule& vip = VIPModule::Instance();
  const bool isReached = isDaily ? level == vip.CurLevel() : level <= vip.CurLevel();
  const bool canClaim = isReached && (isDaily ? vip.IsDailyRewardAvailable() : vip.IsOnceRewardAvailable(level));
  const bool takesAd = !isDaily && row && row->RewardsAd != 0;
  claimButton->SetActive(canClaim && !takesAd);
  adClaimButton->SetActive(canClaim && takesAd);
  claimed->SetActive(isReached && !canClaim);
  unlockText->object->SetActive(!isReached && !isDaily);
  unlockText->SetText(Util::GetLocalize("VIP_UnlockDesc", level));
}

Task<> VipRewardPack::ClaimReward() {
  VIPModule& vip = VIPModule::Instance();
  const bool isGiven = _isDaily ? vip.ClaimDailyReward() : co_await vip.ClaimOnceReward(_level);
  if (isGiven) Setup(_level, _isDaily);
}
EXPORT_CLASS(VipRewardPack)
