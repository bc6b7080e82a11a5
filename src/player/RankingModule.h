#pragma once
#include "framework/DataBase.h"
#include "framework/SavedValues.h"
#include "player/LevelModule.h"
#include "player/RankingLists.h"

enum class ERedType;
struct RankingRewardCfg;

// Who has come how far, a ranking for each mode, and the gift that each rank brings every day. A result that has not
// arrived goes up again until it has; whatever fails, the player keeps the list, his rank and his gift.
class RankingModule final : public DataBase<RankingModule> {
 public:
  using List = std::shared_ptr<const RankingLists::Rows>;

  void Init() override;
  static bool IsAsleep();  // no service keeps rankings; results wait for one
  bool Initialized() { return _sdkInitialized || InitSDK(); }

  // ---- the lists
  // Fetched anew if the last one is five minutes old or did not come.
  Task<List> GetRankingData(ELevelMode mode, bool forceRefresh = false);
  void UpdateRankingData(ELevelMode mode, RankingLists::Rows rows);  // they are in order and have their ranks
  List GetCachedRankingData(ELevelMode mode) { return _lists.Get(mode); }
  bool IsReached(ELevelMode mode) const { return !_isUnreached[IndexOf(mode)]; }  // by the last attempt
  int GetPlayerRank(ELevelMode mode);                                             // -1 if he is not in the list

  // ---- the player's own row
  RankingData GetPlayerRankingData(ELevelMode mode) const;
  // The best wave of a level, and all stars of its mode.
  void UpdatePlayerRankingData(int level);

  // ---- the gift of the day
  bool GetRewardState(ELevelMode mode) const { return _rewardStates.GetValue(IndexOf(mode)); }  // whether it waits
  const RankingRewardCfg* GetRankingRewardConfig(ELevelMode mode);
  Reply<bool> ClaimReward(ELevelMode mode);  // whether he got it
  static ERedType GetRedTypeForMode(ELevelMode mode);

 private:
  static std::size_t IndexOf(ELevelMode mode) { return static_cast<std::size_t>(mode); }
  static const char* GetRankingId(ELevelMode mode);
  bool InitSDK();

  bool ShouldRefresh(ELevelMode mode) const;
  Task<> RequestRankingData(ELevelMode mode);
  void TakeOwnRow(ELevelMode mode, const RankingData& listed);

  Task<> Send(ELevelMode mode);
  Reply<bool> UploadPlayerRankingData(ELevelMode mode, const RankingData& data);
  Task<> KeepSending();

  bool CanClaimReward(ELevelMode mode) const;
  void UpdateRewardState(ELevelMode mode);
  void SetRewardState(ELevelMode mode, bool state);
  void UpdateRedDotState(ELevelMode mode) const;
  Task<> GiveReward(ELevelMode mode, Reply<bool> given);
  Task<> RenewRewards();

  bool _sdkInitialized = false;
  std::array<bool, LevelModule::MODES.size()> _isUnreached{}, _isSending{}, _isClaiming{};
  RankingLists _lists;
  SerializeList<std::optional<RankingData>> _playerRankingData{"Ranking.PlayerRankingData"};
  SerializeList<bool> _isUnsent{"Ranking.IsUnsent"};  // the service lacks the player's best result
  SerializeList<bool> _rewardStates{"Ranking.RewardStates"};
  SerializeList<double> _lastClaimTime{"Ranking.LastClaimTime"};
  SerializeList<double> _lastRefreshTime{"Ranking.LastRefreshTime"};  // 0: fetch at the next look
};
