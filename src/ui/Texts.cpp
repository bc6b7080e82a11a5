#include "ui/Texts.h"

#include "config/ConstValue.h"
#include "config/Skills.h"
#include "framework/Util.h"
#include "player/AttrManager.h"
#include "player/TimesModule.h"

static std::string TimesLeft(int left, int most) {
  // Buttons are grey if nothing is left, and red would be dark then.
  return Util::GetLocalize("common_left_times", left > 0 ? Enough(true, left) : "0", most);
}
std::string TimesLeft(int counter) {
  return TimesLeft(TimesModule::GetTimes(counter), TimesModule::GetMaxTimes(counter));
}
std::string TimesLeft(EAd ad) { return TimesLeft(TimesModule::GetTimesByAd(ad), TimesModule::GetMaxTimesByAd(ad)); }

std::string StarRule(int star) {
  const auto at = static_cast<std::size_t>(star) - 1;
  const int percent = at < ConstValue::SettleStarRange.size() ? ConstValue::SettleStarRange[at] : 0;
  if (percent >= 100) return Util::GetLocalize("level_star_all");
  return percent > 0 ? Util::GetLocalize("level_star_rule", percent) : Util::GetLocalize("level_star_win");
}

namespace {
struct Numbers {
  std::vector<std::string> texts;
  void Add(std::span<const EAttr> types, std::span<const int> values) {
    for (std::size_t i = 0; i < std::min(types.size(), values.size()); ++i)
      if (const AttributeCfg* attribute = AttributeConfig::Get(types[i]))
        texts.push_back(AttrManager::GetConfigAttrString(*attribute, std::abs(values[i])));
  }
  // One that gives others tells their numbers after its own. Last comes the health at which it works.
  void Add(const BuffCfg& buff) {
    Add(buff.AttrTypes, buff.AttrValues);
    std::span<const int> given;
    if (buff.Actor == "BuffTriggerBuff") given = buff.Args;
    if (buff.Actor == "BuffTriggerBuffByAccDamage") {
      texts.push_back(fmt::to_string(buff.Args[0]));
      given = std::span(buff.Args).subspan(2);
    }
    for (int id : given)
      if (const BuffCfg* other = BuffConfig::Get(id)) Add(other->AttrTypes, other->AttrValues);
    for (int share : buff.Conditions) texts.push_back(fmt::format("{}%", share));
  }
  std::string In(std::string_view text) const {
    const std::vector<TextArg> args(texts.begin(), texts.end());
    return Util::GetLocalize(text, std::span<const TextArg>(args));
  }
};
}  // namespace

std::string BuffExt::GetDesc(const BuffCfg& buff, std::string_view numberColour) {
  Numbers numbers;
  numbers.Add(buff);
  if (!numberColour.empty())
    for (std::string& text : numbers.texts) text = fmt::format("<color={}>{}</color>", numberColour, text);
  return numbers.In(buff.Desc);
}

std::string GetSkillDesc(const SkillCfg& skill) {
  Numbers numbers;
  numbers.Add(skill.AttrTypes, skill.AttrValues);
  for (int id : skill.BuffTrigger)
    if (const BuffCfg* buff = BuffConfig::Get(id)) numbers.Add(*buff);
  return numbers.In(skill.Desc);
}
