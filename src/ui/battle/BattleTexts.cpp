#include "ui/battle/BattleTexts.h"

#include "config/Skills.h"
#include "framework/Util.h"
#include "player/AttrManager.h"
#include "player/TimesModule.h"

std::string TimesLeft(int counter) {
  const int left = TimesModule::GetTimes(counter);
  return Util::GetLocalize("common_left_times", fmt::format("<color={}>{}", left > 0 ? "enough" : "lacking", left),
                           TimesModule::GetMaxTimes(counter));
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
