#include "battle/run/LevelReport.h"

#include "battle/run/BattleModule.h"
#include "config/Levels.h"
#include "framework/GameEvents.h"
#include "player/BagModule.h"
#include "player/LevelModule.h"
#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"

using Korvo::KorvoSDK;
using Korvo::KVDEvent;

namespace {
constexpr const char* TOPIC = "main";

// Levels count from 1 in each mode, and so do the modes.
std::string ModeOf(int level) { return std::to_string(level / LevelModule::MODE + 1); }

// The run, if analytics wants to hear of it. The dragon's battles are not counted.
const BattleData* Run() {
  const BattleData* run = BattleModule::Instance().Data();
  return run && run->Type == EBattleType::Main ? run : nullptr;
}

Korvo::Table TimesOf(const BattleData& run) {
  return {{"lv_cost_time", static_cast<int>(run.CostTime)}, {"lv_continue_times", run.ContinueTimes}};
}

void OnLevelStart(const BattleData& run) {
  for (const auto& [name, prop] : {std::pair("gold", 1), {"diamond", 2}})
    KorvoSDK::UCustomAttr(name, fmt::format("{:.0f}", BagModule::Instance().GetPropNum(prop)));
  KorvoSDK::GamePlaytimes();
  KVDEvent::Instance().onLvStart(LevelModule::NumberOf(run.Level), TOPIC, ModeOf(run.Level));
}

void OnLevelComplete(const BattleData& run) {
  Korvo::Table event = TimesOf(run);
  event["lv_times_winning_client"] = LevelModule::Instance().WinningStreak();
  const std::string config = fmt::format(R"({{"refresh":{},"road":{},"road_ad":{}}})", run.RefreshTimes,
                                         run.RefreshRoadTimes, run.GetRoadTimes);
  event["lv_config"] = config;
  Log::Info("SdkManager.OnLevelComplete, lv_config: {0}", config);
  KVDEvent::Instance().onLvComplete(event);
}

void OnLevelFailed(const BattleData& run) {
  const LevelCfg* level = LevelConfig::Get(run.Level);
  const int waves = level ? static_cast<int>(level->WaveID.size()) : 0;
  const int best = LevelModule::Instance().GetLevelData(run.Level).TopWave;
  Korvo::Table event = TimesOf(run);
  event["lv_node"] = "lvFailed_outLife";
  event["lv_wave"] = run.Wave;
  event["lv_process"] = waves ? (best * 100 + waves - 1) / waves : 0;  // percent, rounded up
  KVDEvent::Instance().onLvFailed(event);
}

void OnLevelRevive(const BattleData& run) {
  Korvo::Table event = TimesOf(run);
  event["lv_type"] = "lvRevive_diamond";
  event["lv_node"] = "lvFailed_outLife";
  KVDEvent::Instance().onLvRevive(event);
}
}  // namespace

LevelReport::LevelReport() {
  GlobalEvent::AddEvent<EGameEvent::BattleNew>(_life, [this] {
    const BattleData* run = Run();
    if (run) OnLevelStart(*run);
    _isNew = run;
  });
  GlobalEvent::AddEvent<EGameEvent::BattleWave>(_life, [this](bool isRevive, bool isResumed) {
    const BattleData* run = Run();
    const bool isNew = std::exchange(_isNew, false);
    if (run && isRevive) OnLevelRevive(*run);
    const bool wasKilled = run && run->Wave == 1 && !isNew && !isRevive;  // before the first wave
    if (run && (isResumed || wasKilled))
      KVDEvent::Instance().onRestart(LevelModule::NumberOf(run->Level), TOPIC, ModeOf(run->Level),
                                     {{"lv_continue_times", run->ContinueTimes}});
  });
  GlobalEvent::AddEvent<EGameEvent::BattleSettle>(_life, [](EBattleType, int, bool isWin) {
    if (const BattleData* run = Run()) isWin ? OnLevelComplete(*run) : OnLevelFailed(*run);
  });
}

void LevelReport::OnQuit() {
  if (Run()) KVDEvent::Instance().onLvQuit();
}
