#pragma once
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedTime.h"
#include "player/RewardShow.h"

// What gathers while the player is away: each whole hour since he emptied it last, up to a maximum of hours. A patrol
// brings some hours at once, for an ad or stamina.
class OfflineRewardModule final : public DataBase<OfflineRewardModule> {
 public:
  void Init() override;

  const std::vector<RewardShow>& RewardShowList() const { return _rewardShowList.Get(); }
  int GetOfflineMaxHours() const;
  std::string OfflineHour() const;  // how long it has gathered, as a sentence
  float Gathered() const;           // the same in seconds, up to the maximum
  void GetReward();                 // empties it
  bool PatrolForStamina();
  Reply<bool> PatrolForAd();
  void GetAdReward();  // of a patrol; it was paid

 private:
  double Elapsed() const;  // seconds
  void SetAfkTime();
  Task<> Gather();

  SerializeTime _offlineStartTime{"OfflineRewardModule.OfflineStartTime", SerializeTime::YEAR_1601};  // UTC
  SerializeList<RewardShow> _rewardShowList{"OfflineRewardModule.RewardShowList"};
  SerializeInt _rewardNumber{"OfflineRewardModule.RewardNumber", 0};  // hours that are in the list
};
