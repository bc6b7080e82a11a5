#pragma once
#include "framework/SavedValues.h"
#include "framework/Singleton.h"

struct RewardedVideoCfg;

// Rewarded ads, each by its row of RewardedVideoCfg.
class ADManager final : public Singleton<ADManager> {
 public:
  using Answer = std::function<void()>;

  // Calls one of both, once: `success` when the ad was watched to its end or the player need not watch any.
  static void ShowRewardAd(int id, Answer success, Answer failed = {});
  static int AdCount() { return Instance()._accAdCount.Get(); }  // ever watched

 private:
  static void OnShowAdSuccess(const RewardedVideoCfg& row, bool addCount, const Answer& success);

  SerializeInt _accAdCount{"AccAdCount", 0};
};
