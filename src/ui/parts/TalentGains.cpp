/*
 * Puts a talent's gains into words: its own description first, then what ForEachGain reports, one
 * line for each pair of target and attribute. Two targets with three attributes give six lines.
 */
#include "ui/parts/TalentGains.h"

#include "config/Skills.h"
#include "framework/Util.h"
#include "player/AttrManager.h"

std::string TargetName(ETalentTarget target) {
  switch (target) {
    case ETalentTarget::Home: return Util::GetLocalize("talent_target_home");
    case ETalentTarget::Tower: return Util::GetLocalize("talent_target_tower");
    case ETalentTarget::Skill: return Util::GetLocalize("talent_target_skill");
    case ETalentTarget::Hero: return Util::GetLocalize("talent_target_hero");
    default: return {};
  }
}

std::string GainsOf(const TalentCfg& row) {
  std::string gains = Util::GetLocalize(row.Desc);
  ForEachGain(row, [&gains](ETalentTarget target, EAttr type, int value) {
    const AttributeCfg* attribute = AttributeConfig::Get(type);
    // An attribute without a row gets no line.
    if (!attribute) return;
    // The break comes before a line, not after it, so the text neither starts nor ends with an
    // empty one.
    gains += fmt::format("{}{}{} +{}", gains.empty() ? "" : "\n", TargetName(target),
                         Util::GetLocalize(AttrExt::Name(*attribute, value)),
                         AttrManager::GetConfigAttrString(*attribute, value));
  });
  return gains;
}
