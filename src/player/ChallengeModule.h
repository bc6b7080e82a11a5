#pragma once
#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

struct ChallengeData {
  int Level = 1;     // the highest that may be played
  int TopLevel = 0;  // the one won last; its sweep can be had for an ad
  int Progress = 0;
  std::int64_t StartTime = 0, EndTime = 0;
  FIELDS(Level, TopLevel, Progress, StartTime, EndTime)
};

// How far the player has come against the dragon.
class ChallengeModule final : public DataBase<ChallengeModule> {
 public:
  void Init() override;

  ChallengeData GetChallengeData(EChallengeType type) const { return _data.GetValue(static_cast<int>(type)); }
  void PassLevel(EChallengeType type, int level);
  void CleanLevel(EChallengeType type);  // pays the level won last once more; the ad for it was watched
  static std::vector<int> GetMonsterInfoList(EChallengeType type, int level);  // kinds of its segments, the tail first

 private:
  void UpdateRed();

  SerializeDictionary<int, ChallengeData> _data{"ChallengeModule.DicChallengeData"};
};
