#pragma once
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

struct SevenDaySignCfg;

// The reward for coming back: seven days, one claim each. A day that is not claimed waits; after the seventh a new
// round begins.
class SignModule final : public DataBase<SignModule> {
 public:
  void Init() override;

  int SevenDaySignNum() const { return _sevenDaySignNum.Get(); }  // the day to claim, 1 to 7
  const OrderedMap<int, bool>& SevenDayDic() const { return _sevenDayDic.Get(); }
  bool IsSigned(int day) const { return _sevenDayDic.GetValue(day); }
  void SevenDaySign(bool isAd);  // claims it; twice as much after an ad
  static void SignByAd();

 private:
  static void Give(const SevenDaySignCfg& row, int times);
  void OnDayChange();
  void StartRound();
  void UpdataRed() const;

  SerializeInt _sevenDaySignNum{"SignModule.SevenDaySignNum", 1};
  SerializeDictionary<int, bool> _sevenDayDic{"SignModule.SevenDayDic"};
};
