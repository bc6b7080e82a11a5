#include "ui/battle/BattleTexts.h"

#include "battle/controller/BattleData.h"
#include "config/Levels.h"
#include "config/Skills.h"
#include "framework/Util.h"
#include "player/AttrManager.h"
#include "player/TimesModule.h"

std::string TimesLeft(int counter) {
  const int left = TimesModule::GetTimes(counter);
  return Util::GetLocalize("common_left_times", fmt::format("<color={}>{}", left > 0 ? "enough" : "lacking", left),
                           TimesModule::GetMaxTimes(counter));
}

const WaveCfg* CurrentWave(const BattleData& run) {
  const LevelCfg* level = LevelConfig::Get(run.Level);
  if (!level || level->WaveID.empty()) return nullptr;
  const int index = std::clamp(run.Wave - 1, 0, static_cast<int>(level->WaveID.size()) - 1);
  return WaveConfig::Get(level->WaveID[static_cast<std::size_t>(index)]);
}

std::string BuffExt::GetDesc(const BuffCfg& buff) {
  std::vector<std::string> numbers;
  const auto add = [&](const BuffCfg& row) {
    for (std::size_t i = 0; i < row.AttrTypes.size() && i < row.AttrValues.size(); ++i)
      if (const AttributeCfg* attribute = AttributeConfig::Get(row.AttrTypes[i]))
        numbers.push_back(AttrManager::GetConfigAttrString(*attribute, std::abs(row.AttrValues[i])));
  };
  add(buff);
  // One that gives others tells their numbers after its own.
  if (buff.Actor == "BuffTriggerBuff")
    for (int id : buff.Args)
      if (const BuffCfg* given = BuffConfig::Get(id)) add(*given);
  std::vector<TextArg> args(numbers.begin(), numbers.end());
  return Util::GetLocalize(buff.Desc, std::span<const TextArg>(args));
}
