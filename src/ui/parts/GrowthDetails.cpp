/*
 * Fills the panel from the current and next attributes and the price. The price alone decides
 * whether growth is offered: costs and button show only while it has entries.
 */
#include "ui/parts/GrowthDetails.h"

#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/EffectManager.h"
#include "framework/UIExtension.h"
#include "player/UnlockManager.h"

void GrowthDetails::Show(const AttrList::Attributes& now, const AttrList::Attributes& next,
                         const BagModule::Costs& price, bool isUnlocked, int most) {
  _price = price;
  attrList->Refresh(now, next, most);
  const bool canGrow = price.size() > 0;
  costsRoot->SetActive(canGrow);
  ShowRows(costTemp, price);
  upBtn->SetActive(canGrow);
  upBtn->grey = BagModule::Instance().IsEnough(price) ? 0.f : 1.f;  // a touch still says what is missing
  // An empty price means the highest level only for who is unlocked; who is locked gets the text
  // of ShowLock instead.
  maxTip->SetActive(isUnlocked && !canGrow);
}

void GrowthDetails::ShowLock(int unlock) {
  lockTip->object->SetActive(unlock);
  lockTip->SetText(UnlockManager::GetUnlockTip(unlock));
}
EXPORT_CLASS(GrowthDetails)

void Celebrate(Object* grown, std::string_view effect) {
  EffectManager::PlayEffect(effect, grown, {0, 0}, {.unscaleTime = true});
  UIExtension::Swell(grown, {.15f, .15f}, .3f);
}
