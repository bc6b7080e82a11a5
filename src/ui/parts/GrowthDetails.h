#pragma once
#include "ui/parts/AttrList.h"
#include "ui/parts/CostItem.h"
#include "ui/parts/TowerLists.h"

// What somebody of the collection can do, what he learns and what his next level costs. The button belongs to the
// window around it.
class GrowthDetails final : public Component {
 public:
  // `next` is the same as `now` for who cannot grow; the price is empty at the highest level and for who is not there
  // yet. Shows `most` attributes, with 0 all of them.
  void Show(const AttrList::Attributes& now, const AttrList::Attributes& next, const BagModule::Costs& price,
            bool isUnlocked, int most = 0);
  void ShowLock(int unlock);  // of who is not there yet: what opens him; 0 for all others
  const BagModule::Costs& Price() const { return _price; }

  Bound<TowerUplevelList> uplevelList;
  FIELDS_OF(Component, attrList, uplevelList, costTemp, costsRoot, upBtn, maxTip, lockTip)

 private:
  Bound<AttrList> attrList;
  Bound<CostItem> costTemp;
  Bound<Object> costsRoot, upBtn, maxTip;
  Bound<Text> lockTip;
  BagModule::Costs _price;
};

void Celebrate(Object* grown, std::string_view effect = "eff_rewards");  // who has just reached a level
