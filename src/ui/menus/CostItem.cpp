#include "ui/menus/CostItem.h"

#include "config/Props.h"
#include "framework/Popups.h"
#include "framework/UIManager.h"
#include "framework/Util.h"

class UIExchangeBox;

void CostItem::Refresh(int costType, int costValue) {
  ShowHeld(costType);
  const bool isEnough = BagModule::Instance().IsEnough(costType, costValue);
  text->SetText(
      fmt::format("<color={}>{}</color>/{}", isEnough ? "enough" : "lacking", text->text, Extend::ToShort(costValue)));
}

void CostItem::ShowHeld(int prop) {
  if (const PropCfg* row = PropConfig::Get(prop)) icon->SetSprite(row->Atlas + "/" + row->Icon);
  text->SetText(Extend::ToShort(BagModule::Instance().GetPropNum(prop), true));
}
EXPORT_CLASS(CostItem)

bool OfferMissing(const BagModule::Costs& price) {
  const BagModule& bag = BagModule::Instance();
  for (const auto& [prop, count] : price) {
    const double missing = count - bag.GetPropNum(prop);
    if (missing <= 0) continue;
    if (const ExchangeCfg* row = BagModule::GetExchangeCfgByTarget(prop)) {
      const int times = static_cast<int>(std::ceil(missing / row->ToValue));
      if (bag.GetPropNum(row->FromType) > double(times) * row->FromValue) {
        UIManager::OpenPop<UIExchangeBox>(row->ID, times);
        return true;
      }
    }
    const std::vector<int> ways = BagModule::GetWayByPropID(prop);
    if (ways.empty()) continue;
    UIManager::OpenPop<UICostBox>(CostBoxData{.GetWayID = ways.front()});
    return true;
  }
  return false;
}
