#pragma once
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

struct LimitGainCfg;

struct LimitGainData {
  int level = 1, exp = 0;
  std::int64_t endTimeStamp = 0;  // seconds of UTC
  FIELDS(level, exp, endTimeStamp)
};

// Boosts for all battles of the next while, each for an ad. The more often one is used, the higher its level.
class LimitGainModule final : public DataBase<LimitGainModule> {
 public:
  void Init() override;

  LimitGainData GetGainData(int type) const { return _dicData.GetValue(type); }
  static const LimitGainCfg* GetGainCfg(int type, int level);
  Reply<bool> GainForAd(int type);
  void AddGain(int type);  // starts or prolongs it

  // What runs now: the buff of each boost, and until when.
  OrderedMap<int, double> GetGainBuff() const;
  bool CheckInWork() const { return !GetGainBuff().empty(); }

 private:
  Task<> TellEnd();

  SerializeDictionary<int, LimitGainData> _dicData{"LimitGainModule.DicData"};
};
