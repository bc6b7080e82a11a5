#pragma once
#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"
#include "player/RewardShow.h"

struct ChallengeData {
  int Level = 1;     // the highest that may be played
  int TopLevel = 0;  // the one won last; its sweep can be had for an ad
  int Progress = 0;  // the highest one won since that is noted
  std::int64_t StartTime = 0, EndTime = 0;
  FIELDS(Level, TopLevel, Progress, StartTime, EndTime)

  int Won() const { return std::max({Level - 1, TopLevel, Progress}); }  // the highest
};

// How far the player has come against the dragon.
class ChallengeModule final : public DataBase<ChallengeModule> {
 public:
  void Init() override;

  ChallengeData GetChallengeData(EChallengeType type) const { return _data.GetValue(static_cast<int>(type)); }
  void PassLevel(EChallengeType type, int level);
  // Of today's tries.
  static void TakeTry(EChallengeType type);
  // A quick visit pays the level won last once more: CleanLevel after its ad was watched, `sweep` counts those of a day
  // from 0.
  void CleanLevel(EChallengeType type);
  std::vector<RewardShow> GetCleanReward(EChallengeType type, int sweep) const;
  static std::vector<int> GetMonsterInfoList(EChallengeType type, int level);  // kinds of its segments, the tail first

 private:
  void UpdateRed();

  SerializeDictionary<int, ChallengeData> _data{"ChallengeModule.DicChallengeData"};
};
