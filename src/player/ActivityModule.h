#pragma once
#include "config/Enums.h"
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"
#include "player/Price.h"
#include "player/RewardShow.h"

struct ActivityGiftCfg;

// Times are seconds of UTC.
struct ActivityGiftData {
  int ID = 0;
  int BuyCount = 0, BuyAcc = 0;  // taken since its page was refreshed, and ever
  std::int64_t EndTime = 0;      // a limited gift is offered until then
  FIELDS(ID, BuyCount, BuyAcc, EndTime)
};
struct ActivityData {
  int ID = 0;
  int Progress = 0;            // each activity counts its own
  std::int64_t StartTime = 0;  // first recharge: a gift was taken, so the next day counts
  std::int64_t EndTime = 0;    // 0 for no end
  OrderedMap<int, ActivityGiftData> DicGiftData;
  FIELDS(ID, Progress, StartTime, EndTime, DicGiftData)
};

// Gifts that the player takes or buys, some again each day or week. An activity without such pages is over once each of
// its gifts was taken.
class ActivityModule final : public DataBase<ActivityModule> {
 public:
  static constexpr int BUNDLE = 2;  // RewardType of a gift made of others
  enum { FIRST_RECHARGE = 1, SAVE_SOLDIER, GAME_CLUB, DOWN_GIFT, DAILY_GIFT, LIMIT_GIFT, AD_FREE_GIFT };

  void Init() override;

  static bool ActivityIsOpen(int activity);
  static std::vector<int> GetOpenActivity();
  // Its gifts, of one page or with page 0 of all; none while it is closed, unless that does not matter.
  static std::vector<int> GetActivityGift(int activity, bool ignoreOpen = false, int page = 0);

  int LoginDay() const { return _loginDayNum.Get(); }  // how many days he has played
  ActivityData GetActivityData(int activity) const { return _dicActivityData.GetValue(activity, {.ID = activity}); }
  ActivityGiftData GetActivityGiftData(int gift) const;
  void UpdateActivityProgress(int activity, int progress);

  // conditionEnd: a gift that must be taken before must no longer be on offer either.
  ERewardStatus GetGiftStatus(int gift, bool conditionEnd = false) const;
  static Price PriceOf(int gift);
  int Shares() const { return _shareTimes.Get(); }
  bool IsPartTaken(int gift) const;  // of a bundle, which cannot be had any more then
  bool HasFreeGift(int activity, int page = 0) const;
  std::vector<int> RunningOffers() const;  // limited gifts that can be had until midnight

  // ---- taking and buying
  // Settles what the gift costs, and gives it even if nobody looks any more.
  void BuyActivityGift(int gift);
  void BuyAllActivityGift(int activity);  // what is free or can be paid in props
  // Gives what was paid for.
  std::vector<RewardShow> GetActivityGiftReward(int gift);
  void GotoGameClub();
  void OfferUntilMidnight(int gift);

 private:
  bool IfActivityOpen(int activity) const;  // it is not over
  ActivityData& Record(int activity);
  ActivityGiftData& GiftRecord(const ActivityGiftCfg& row);
  void Take(const ActivityGiftCfg& row, std::vector<RewardShow>& rewards);
  void CheckActivityEnd(int activity);
  void OnTaken(int activity);
  void RefreshActivity(EActivityRefreshType type);
  void OnDayChange();
  void UpdateRed();
  Task<> ShareAndClaim(int gift, int needed);
  Task<> VisitGameClub();

  SerializeDictionary<int, ActivityData> _dicActivityData{"ActivityModule.DicActivityData"};
  SerializeInt _loginDayNum{"ActivityModule.LoginDayNum", 1};
  SerializeInt _shareTimes{"ActivityModule.ShareTimes", 0};
};
