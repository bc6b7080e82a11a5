#include "player/AttrManager.h"

#include "config/Skills.h"
#include "framework/Util.h"
#include "player/Attribute.h"
#include "player/BaseCultivateModule.h"
#include "player/TalentModule.h"
#include "player/VIPModule.h"

void AttrManager::AddAdditionalAttr(IAttributeHost& host, ETalentTarget target) {
  for (const auto& [type, value] : TalentModule::Instance().GetTalentAttr(target))
    host.AddAttr(type, value, EAttrFrom::Talent);
  for (const auto& [type, value] : VIPModule::Instance().CalcAdditionalAttrs(target))
    host.AddAttr(type, value, EAttrFrom::VIP);
  if (target == ETalentTarget::Home)
    for (const auto& [type, value] : BaseCultivateModule::Instance().GetTotalAttributes())
      host.AddAttr(type, value, EAttrFrom::BaseCultivate);
}

std::string AttrManager::GetConfigAttrString(const AttributeCfg& row, int value) {
  if (row.IsInt) return std::to_string(value);
  const double number = static_cast<double>(value) / row.Divide;
  return row.IsPercent ? Util::Format("{0}%", static_cast<float>(number * 100)) : Util::Format("{0:0.##}", number);
}

void AttrManager::MergeBonusAttr(Attributes& attributes) {
  const Attributes before = attributes;
  for (const auto& [type, value] : before) {
    const AttributeCfg* row = AttributeConfig::Get(type);
    float* base = attributes.Find(type);
    const float* bonus = row && row->BonusID != EAttr{} ? attributes.Find(row->BonusID) : nullptr;
    if (!base || !bonus) continue;
    *base *= 1 + *bonus;
    attributes.Erase(row->BonusID);
  }
}
