#include "ui/menus/CostItem.h"

#include "config/Props.h"
#include "framework/Util.h"
#include "player/BagModule.h"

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
