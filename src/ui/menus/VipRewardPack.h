#pragma once
#include "engine/Task.h"
#include "ui/parts/RewardItemView.h"

// The gift of a VIP level: once, or every day as long as it is the player's.
class VipRewardPack final : public Component {
 public:
  void Setup(int level, bool isDaily);
  void Claim() { Start(active, ClaimReward()); }
  FIELDS_OF(Component, rewardTemp, claimButton, adClaimButton, claimed, unlockText)
  ACTIONS(&VipRewardPack::Claim)

 private:
  Task<> ClaimReward();

  Bound<RewardItemView> rewardTemp;
  Bound<Object> claimButton, adClaimButton, claimed;
  Bound<Text> unlockText;
  int _level = 0;
  bool _isDaily = false;
};
