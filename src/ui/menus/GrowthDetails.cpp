#include "ui/menus/GrowthDetails.h"

#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/EffectManager.h"
#include "framework/Util.h"

void GrowthDetails::Show(const AttrList::Attributes& now, const AttrList::Attributes& next,
                         const BagModule::Costs& price, bool isUnlocked) {
  _price = price;
  attrList->Refresh(now, next);
  const bool canGrow = price.size() > 0;
  costsRoot->SetActive(canGrow);
  ShowRows(costTemp, price, [](CostItem& item, const auto& cost) { item.Refresh(cost.first, cost.second); });
  upBtn->SetActive(canGrow);
  maxTip->SetActive(isUnlocked && !canGrow);
}

bool GrowthDetails::CanPay() const {
  if (BagModule::Instance().IsEnough(_price)) return true;
  if (!OfferMissing(_price)) Util::FloatTips("Common_PropLack");
  return false;
}
EXPORT_CLASS(GrowthDetails)

void Celebrate(Object* grown, std::string_view effect) {
  EffectManager::PlayEffect(effect, grown, {0, 0}, {.unscaleTime = true});
  Tween::Stop(grown, true);
  Tween::PunchScale(grown, {.15f, .15f}, 1).For(.3f).Unscaled();
}
