#pragma once
#include "framework/DataBase.h"
#include "framework/SavedValues.h"
#include "player/RewardShow.h"

struct PassportCfg;
struct PassportItemCfg;

struct PassportData {
  int Type = 0;              // PassportCfg
  double EndTimeStamp = -1;  // seconds of UTC, -1 for no end
  bool IsBuySenior = false;
  std::vector<int> ListGetFree, ListGetSenor;  // items whose rewards were taken
  int NextDay = 0;                             // on which another one begins, 20260305; 0 if none does
  double PaidUntil = 0;                        // as the player was told when he bought it
  FIELDS(Type, EndTimeStamp, IsBuySenior, ListGetFree, ListGetSenor, NextDay, PaidUntil)
};

// The seasons: a row of rewards that the player reaches by his level or by the chips he uses, and beside it a second
// row that he can buy. Some begin anew each day or week. What he paid for outlives a clock that was wrong for a while.
class PassportModule final : public DataBase<PassportModule> {
 public:
  void Init() override;

  PassportData GetPassportData(int type) { return Season(type); }
  std::vector<int> GetOpenPassportList();
  static std::vector<int> GetPassportItemList(int type);
  double SecondsLeft(int type);                        // until it ends or begins anew, 0 if it does neither
  static std::int64_t ProgressOf(const PassportCfg&);  // what its items count: the level, or chips used
  static bool CheckItemIsUnlock(int itemID);           // reached
  ERewardStatus GetItemRewardStatus(int itemID, bool isFree);
  bool CheckPassportRed(int type);  // something can be taken

  void GetItemReward(int itemID);  // of both rows
  void GetAllReward(int type);
  void BuyPassport(int type);
  std::vector<RewardShow> ActivePassport(int type);  // the second row was paid

 private:
  const PassportData& Season(int type);  // the one that runs; begins one if there is none
  const PassportData& Begin(int type);
  bool IsOpen(int type);
  PassportData& Record(int type);  // to change it
  void Refresh();
  void Take(std::span<const int> items);
  void UpdateRed();

  SerializeList<PassportData> _data{"ActivityManager.PassportData"};
};
