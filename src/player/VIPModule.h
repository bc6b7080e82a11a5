#pragma once
#include "config/Enums.h"
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedTime.h"
#include "player/RewardShow.h"

// The VIP level. It grows with the prop VipExp, of which every rewarded ad brings some, and never falls. A level brings
// a reward once and one each day, more of some props, and attributes.
class VIPModule final : public DataBase<VIPModule> {
 public:
  static constexpr int ATTRIBUTE = 1, PROP = 2;  // types of VipPrivilegeCfg

  void Init() override;

  static bool Unlocked();
  int CurLevel() const { return _currentLevel.Get(); }
  int MaxLevel() const;
  int CurrentExp() const;
  int GetCurLevelTotalExp() const;  // needed for the current level
  int GetNextLevelExp() const;      // from there to the next, 0 at the highest
  int GetNextLevelTotalExp() const { return GetCurLevelTotalExp() + GetNextLevelExp(); }

  // What a level promises and the player has not taken yet.
  bool IsOnceRewardAvailable(int level) const;
  // Answers whether it was given, for some levels only after an ad.
  Reply<bool> ClaimOnceReward(int level);
  bool IsDailyRewardAvailable() const;
  bool ClaimDailyReward();
  void OnLevelSelected(int level);  // the player has looked at what it brings

  // What the level adds to rewards, and to actors in the integers of the tables.
  std::vector<RewardShow> CalcAdditionalProps(const std::vector<RewardShow>& rewards) const;
  OrderedMap<EAttr, int> CalcAdditionalAttrs(ETalentTarget target) const;

  // The digits as pictures for a text: GetVipNumText("vip_", 12).
  static std::string GetVipNumText(std::string_view prefix, int num);

 private:
  void ConvertAdTimesToExp();
  void CheckVipLevelUp();
  void CheckDailyRewardReset();
  void ResetDailyReward();
  bool GiveOnceReward(int level);
  void RefreshRed();

  SerializeInt _currentLevel{"VIP.CurrentLevel", 0};
  SerializeInt _dailyRewardClaimed{"VIP.DailyRewardClaimed", 0};
  SerializeTime _lastDailyRewardTime{"VIP.LastDailyRewardTime"};
  SerializeDictionary<int, bool> _claimedOnceRewards{"VIP.ClaimedOnceRewards"};
  SerializeDictionary<int, bool> _freshOnceRewards{"VIP.FreshOnceRewards"};  // true: looked at
  SerializeInt _hasConvertedAdToExp{"VIP.HasConvertedAdToExp", 0};
};
