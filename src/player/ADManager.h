#pragma once
#include "config/Enums.h"
#include "engine/Singleton.h"
#include "engine/Task.h"
#include "framework/SavedValues.h"

struct RewardedVideoCfg;

// The rules for ads. A rewarded one goes by its row of RewardedVideoCfg: how often it may be watched, and what it gives
// in a running battle beside its reward. A card or a period without ads gives the same without one.
class ADManager final : public Singleton<ADManager> {
 public:
  using Answer = std::function<void()>;

  ADManager();

  // Calls one of both, once: `success` when the ad was watched to its end or the player need not watch any.
  static void ShowRewardAd(int id, Answer success, Answer failed = {});
  // For whoever owns what the ad gives: `give` grants it, whether or not somebody still looks. The answer is what it
  // answered, or false without the ad.
  static Reply<bool> GiveForAd(int id, std::function<bool()> give);
  static Reply<bool> GiveForAd(EAd ad, std::function<bool()> give) {
    return GiveForAd(static_cast<int>(ad), std::move(give));
  }
  // Between two levels, unless the player paid for quiet. Answers when it is over, at once if none comes, and
  // after a while if the phone never says so.
  static Reply<bool> ShowInterstitialAd(const std::string& node);
  static int AdCount() { return Instance()._accAdCount.Get(); }  // ever watched

  // ---- while UIUseNoAdCardPop asks whether to spend a card instead
  static void DoShowAd();
  static void UseNoAdCard();
  static void GiveUp();      // neither; nothing happens once he has chosen
  static int BattleCards();  // of the running battle; they are spent first
  static int BagCards();
  static bool CheckNoAdCard() { return BattleCards() + BagCards() > 0; }

  // The running battle's own cards. It says how many there are, and takes one.
  struct BattleTickets {
    std::function<int()> count;
    std::function<bool()> use;
  };
  static void SetBattleTickets(BattleTickets tickets);

  // Keeps fingers off until an ad is over or does not come.
  static void ShowAdLoading();

 private:
  struct Request {
    const RewardedVideoCfg* row = nullptr;
    Answer success, failed;
  };
  static void Show(const Request& ad);
  static void OnShowAdComplete(const Request& ad, bool isWatched);
  static void OnShowAdSuccess(const Request& ad, bool addCount);
  static Request TakeRequest();

  SerializeInt _accAdCount{"AccAdCount", 0};
  Request _request;  // waits for the player's choice
  BattleTickets _battle;
  Life _life;
};
