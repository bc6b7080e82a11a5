#include "player/SignModule.h"

#include "config/Activities.h"
#include "player/ADManager.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"

namespace {
constexpr int DAYS = 7;
}

void SignModule::Init() {
  Log::Info("SignModule.Init");
  if (SevenDaySignNum() < 1 || SevenDaySignNum() > DAYS || _sevenDayDic.Count() < DAYS) StartRound();
  UpdataRed();
  AddListener<EGameEvent::DayChange>([this] { OnDayChange(); });
}

void SignModule::StartRound() {
  _sevenDaySignNum.Set(1);
  for (int day = 1; day <= DAYS; ++day) _sevenDayDic.SetValue(day, false);
}

void SignModule::SevenDaySign(bool isAd) {
  const int day = SevenDaySignNum();
  const SevenDaySignCfg* row = SevenDaySignConfig::Get(day);
  if (!row || _sevenDayDic.GetValue(day)) return;
  _sevenDayDic.SetValue(day, true);
  GlobalEvent::DispatchEvent<EGameEvent::SevenDaySign>(day);
  UpdataRed();
  Give(*row, isAd ? 2 : 1);
}

void SignModule::Give(const SevenDaySignCfg& row, int times) {
  std::vector<RewardShow> rewards = ToRewardShow(row.PropType, row.PropNum);
  for (RewardShow& reward : rewards) reward.Num *= times;
  RewardManager::GetReward(rewards);
}

// Who signed while the phone had still to answer has one half of it already.
void SignModule::SignByAd() {
  const int day = Instance().SevenDaySignNum();
  if (Instance().IsSigned(day)) return;
  ADManager::GiveForAd(EAd::DoubleSignIn, [day] {
    const SevenDaySignCfg* row = Instance().IsSigned(day) ? SevenDaySignConfig::Get(day) : nullptr;
    row ? Give(*row, 1) : Instance().SevenDaySign(true);
    return true;
  });
}

void SignModule::OnDayChange() {
  if (SevenDaySignNum() == DAYS)
    StartRound();
  else if (_sevenDayDic.GetValue(SevenDaySignNum()))
    _sevenDaySignNum.Add(1);
  UpdataRed();
}

void SignModule::UpdataRed() const {
  RedManager::Instance().SetRed(ERedType::SVEENDAYSIGN, !_sevenDayDic.GetValue(SevenDaySignNum()));
}

EXPORT_MODULE(SignModule)
