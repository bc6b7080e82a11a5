#include "player/StaminaModule.h"

#include "config/ConstValue.h"
#include "framework/UIManager.h"
#include "player/ADManager.h"
#include "player/BagModule.h"
#include "player/Popups.h"
#include "player/PurchaseModule.h"
#include "player/RewardManager.h"
#include "player/TimesModule.h"

void StaminaModule::Init() {
  Log::Info("StaminaModule.InitData");
  RecoverByTime();
  Start(life, Recover());
}

int StaminaModule::CurrentStamina() { return static_cast<int>(BagModule::Instance().GetPropNum(BagModule::STAMINA)); }
int StaminaModule::MaxStamina() {
  return ConstValue::MaxStamina + PurchaseModule::Instance().GetGainValue(EShopGainType::StaminaMax);
}

// ---- with time

// Also while a battle stands still: who left its end open overnight wants to play again.
Task<> StaminaModule::Recover() {
  while (true) {
    co_await UnscaledSeconds(1);
    RecoverByTime();
  }
}

void StaminaModule::RecoverByTime() {
  const double now = TimeHelper::GetTimeStamp();
  const int missing = MaxStamina() - CurrentStamina();
  if (missing <= 0) return;
  if (!_lastRecoverTime.IsSet()) {  // a new player
    _lastRecoverTime.Set(now);
    BagModule::Instance().AddProp(BagModule::STAMINA, missing);
    return;
  }
  // The clock was ahead when the time was noted: nobody waits for that.
  if (_lastRecoverTime.Get() > now) _lastRecoverTime.Set(now);
  const double due = std::floor((now - _lastRecoverTime.Get()) / ConstValue::StaminaRecoverTime);
  if (due < 1) return;
  const int points = static_cast<int>(std::min(due, double(missing)));
  _lastRecoverTime.Set(_lastRecoverTime.Get() + points * double(ConstValue::StaminaRecoverTime));
  BagModule::Instance().AddProp(BagModule::STAMINA, points);
  GlobalEvent::DispatchEvent<EGameEvent::StaminaChanged>();
}

double StaminaModule::GetNaturalRecoverRemainingTime() const {
  if (IsFull()) return 0;
  return std::max(0., _lastRecoverTime.Get() + ConstValue::StaminaRecoverTime - TimeHelper::GetTimeStamp());
}

// ---- spending

bool StaminaModule::ConsumeStamina(int amount) {
  if (CurrentStamina() < amount) return false;
  if (IsFull()) _lastRecoverTime.Set(TimeHelper::GetTimeStamp());
  BagModule::Instance().UseProp(BagModule::STAMINA, amount);
  GlobalEvent::DispatchEvent<EGameEvent::StaminaChanged>();
  return true;
}

bool StaminaModule::ConsumeForLevel() { return ConsumeStamina(ConstValue::StaminaCostLevel); }

bool StaminaModule::ConsumeForPatrol() {
  const int times = ConstValue::PatrolRewardTimesID;
  return TimesModule::GetTimes(times) > 0 && ConsumeStamina(ConstValue::StaminaCostPatrol) &&
         TimesModule::UseTimes(times);
}

// ---- buying

void StaminaModule::Buy(int amount) {
  RewardManager::GetReward({{BagModule::STAMINA, amount}});
  GlobalEvent::DispatchEvent<EGameEvent::StaminaChanged>();
}

void StaminaModule::RecoverByAd() {
  ADManager::ShowRewardAd(ConstValue::RecoverAdId, [] { Buy(ConstValue::StaminaBuyNumAd); });
}

void StaminaModule::RecoverByDiamond() {
  if (!BagModule::Instance().IsEnough(BagModule::DIAMOND, ConstValue::StaminaDiamondCost)) {
    const std::vector<int> ways = BagModule::GetWayByPropID(BagModule::DIAMOND);
    if (!ways.empty()) UIManager::OpenPop<UICostBox>(CostBoxData{.GetWayID = ways.front()});
  } else if (TimesModule::UseTimes(ConstValue::DiamondRecoverTimesID)) {
    BagModule::Instance().UseProp(BagModule::DIAMOND, ConstValue::StaminaDiamondCost);
    Buy(ConstValue::StaminaBuyNumDiamond);
  }
}

EXPORT_MODULE(StaminaModule)
