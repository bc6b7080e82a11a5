#include "ui/parts/CostItem.h"

#include "config/Props.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/Popups.h"
#include "ui/Faces.h"
#include "ui/Texts.h"

class PropPop;

void CostItem::Show(const BagModule::Costs::Entry& cost) {
  const auto& [prop, count] = cost;
  ShowHeld(prop);
  const bool isEnough = BagModule::Instance().IsEnough(prop, count);
  text->SetText(fmt::format("{}/{}", Enough(isEnough, text->text), Extend::ToShort(count)));
}

void CostItem::OnClick() { UIManager::OpenPop<PropPop>(_prop); }

void CostItem::ShowHeld(int prop) {
  _prop = prop;
  if (const PropCfg* row = PropConfig::Get(prop)) icon->SetSprite(PictureOf(*row));
  text->SetText(Extend::ToShort(BagModule::Instance().GetPropNum(prop), true));
}
EXPORT_CLASS(CostItem)

bool CanPay(const BagModule::Costs& price, std::function<void(bool)> skip) {
  const BagModule& bag = BagModule::Instance();
  if (bag.IsEnough(price)) return true;
  for (const auto& [prop, count] : price) {
    if (bag.IsEnough(prop, count)) continue;
    const std::vector<int> ways = BagModule::GetWayByPropID(prop);
    if (ways.empty()) continue;
    UIManager::OpenPop<UICostBox>(CostBoxData{.GetWayID = ways.front(), .CallbackSkip = std::move(skip)});
    return false;
  }
  Util::FloatTips("Common_PropLack");
  return false;
}
