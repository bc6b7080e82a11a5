#include "player/LimitGainModule.h"

#include "config/Shop.h"
#include "framework/TimeHelper.h"
#include "player/ADManager.h"

void LimitGainModule::Init() { Start(life, TellEnd()); }

// When the last one is over, before the eyes of who sees that they run.
Task<> LimitGainModule::TellEnd() {
  for (bool wasRunning = false;; co_await UnscaledSeconds(1)) {
    const bool isRunning = CheckInWork();
    if (std::exchange(wasRunning, isRunning) && !isRunning) GlobalEvent::DispatchEvent<EGameEvent::LimitGainChange>();
  }
}

const LimitGainCfg* LimitGainModule::GetGainCfg(int type, int level) {
  for (const LimitGainCfg& row : LimitGainConfig::GetList())
    if (row.Type == type && row.Level == level) return &row;
  return nullptr;
}

Reply<bool> LimitGainModule::GainForAd(int type) {
  const LimitGainCfg* row = GetGainCfg(type, GetGainData(type).level);
  return ADManager::GiveForAd(row ? row->AdID.value : 0, [this, type] {
    AddGain(type);
    return true;
  });
}

void LimitGainModule::AddGain(int type) {
  LimitGainData data = GetGainData(type);
  const LimitGainCfg* row = GetGainCfg(type, data.level);
  if (!row) return;
  data.endTimeStamp = std::max(data.endTimeStamp, TimeHelper::Now()) + row->Duration;
  ++data.exp;
  if (data.exp >= row->UpExp && GetGainCfg(type, data.level + 1)) {
    ++data.level;
    data.exp = 0;
  }
  _dicData.SetValue(type, data);
  GlobalEvent::DispatchEvent<EGameEvent::LimitGainChange>();
}

OrderedMap<int, double> LimitGainModule::GetGainBuff() const {
  OrderedMap<int, double> buffs;
  for (const auto& [type, data] : _dicData.Get()) {
    const LimitGainCfg* row = data.endTimeStamp > TimeHelper::Now() ? GetGainCfg(type, data.level) : nullptr;
    if (row && !buffs.Contains(row->Buff)) buffs[row->Buff] = static_cast<double>(data.endTimeStamp);
  }
  return buffs;
}

EXPORT_MODULE(LimitGainModule)
