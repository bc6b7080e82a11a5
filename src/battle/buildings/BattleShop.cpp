#include "battle/buildings/BattleShop.h"

#include "battle/core/BattleManager.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "config/Progress.h"
#include "framework/GameEvents.h"
#include "player/ADManager.h"
#include "player/LevelModule.h"
#include "player/RewardManager.h"
#include "player/TimesModule.h"
#include "player/UnlockManager.h"

namespace {
BattleModule& Run() { return BattleModule::Instance(); }
bool HasCards() { return Run().Data() && !Run().Data()->ListRandBuff.empty(); }

Reply<bool> Now(bool isGiven) {
  const Reply<bool> given;
  given.Set(isGiven);
  return given;
}

bool DrawCards(int ofDefence) {
  if (!HasCards()) return false;
  Run().RefreshRandBuff(false, ofDefence);
  return true;
}
bool DrawKinds() {
  Run().RefreshTower();
  return Run().Data();
}
bool TakeAllCards() {
  if (!HasCards()) return false;
  std::vector<int> cards = Run().Data()->ListRandBuff;
  GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(cards);
  return true;
}
}  // namespace

Reply<bool> BattleShop::Pennies() {
  return ADManager::GiveForAd(EAd::Pennies, [] {
    Run().AddCoin(ConstValue::BattleAdGetCoin);
    return Run().Data() != nullptr;
  });
}

Reply<bool> BattleShop::Road() {
  return ADManager::GiveForAd(EAd::Road, [] {
    Run().AdGetRandLine();
    return Run().Data() != nullptr;
  });
}

Reply<bool> BattleShop::Speed() {
  return ADManager::GiveForAd(EAd::BattleSpeed, [] {
    Run().BuySpeedUp();
    BattleManager::SetSpeed(1);
    return Run().Data() != nullptr;
  });
}

Reply<bool> BattleShop::Boost() {
  return ADManager::GiveForAd(EAd::BattleBoost, [] { return Run().Data() != nullptr; });
}

Reply<bool> BattleShop::OtherKinds() {
  return TimesModule::UseTimes(TimesModule::FREE_KINDS) ? Now(DrawKinds())
                                                        : ADManager::GiveForAd(EAd::TowerKinds, DrawKinds);
}

Reply<bool> BattleShop::LockedOffer(int insID) {
  return ADManager::GiveForAd(EAd::LockedOffer, [insID] {
    Run().UnlockRandBuilding(insID);
    return true;
  });
}

bool BattleShop::IsStorageFree() {
  const UnLockCfg* row = UnLockConfig::Get(UnlockManager::STORAGE);
  return row && Run().Data() && row->Condition + 1 >= Run().Data()->Level;
}
Reply<bool> BattleShop::StorageSlot() {
  const BattleData* run = Run().Data();
  if (!run) return Now(false);
  const auto unlock = [type = run->Type, level = run->Level] {
    Run().UnlockStorage(type, level);
    return true;
  };
  return IsStorageFree() ? Now(unlock()) : ADManager::GiveForAd(EAd::StorageSlot, unlock);
}

Reply<bool> BattleShop::OtherCards() {
  if (TimesModule::UseTimes(TimesModule::FREE_CARDS))
    return Now(DrawCards(TimesModule::UseTimes(TimesModule::SURE_DEFENCE) ? 1 : 0));
  return ADManager::GiveForAd(EAd::Cards, [] { return DrawCards(0); });
}

bool BattleShop::AreAllCardsFree() {
  return LevelModule::Instance().CurrLevel() == 2 && TimesModule::GetTimes(TimesModule::FREE_ALL_CARDS) > 0;
}
Reply<bool> BattleShop::AllCards() {
  if (!AreAllCardsFree()) return ADManager::GiveForAd(EAd::AllCards, TakeAllCards);
  TimesModule::UseTimes(TimesModule::FREE_ALL_CARDS);
  return Now(TakeAllCards());
}

// Who did not wait for the phone's answer has taken the reward by then, and gets it once more.
Reply<bool> BattleShop::DoubleReward() {
  return ADManager::GiveForAd(EAd::DoubleReward, [reward = Run().SettleReward()] {
    if (Run().SettleReward() == reward)
      Run().ChangeSettleReward(1);
    else
      RewardManager::GetRewardShownLater(reward);
    return !reward.empty();
  });
}
