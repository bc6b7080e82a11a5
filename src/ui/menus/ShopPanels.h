#pragma once
#include "engine/Object.h"
#include "engine/ShowRows.h"
#include "ui/parts/GoodsCard.h"

// What the shop has of one kind, under its heading. ShopTab.csv says which of them a page shows.
class ShopPanelBase : public Component {
 public:
  EShopType type{};
  FIELDS_OF(Component, type)

  virtual void Refresh() = 0;
  const std::vector<Object*>& Cards() const { return _cards; }  // as they were last refreshed

 protected:
  template <class Card>
  void ShowCards(const Bound<Card>& sample) {
    _cards.clear();
    for (Card* card : ShowRows(sample, ShopModule::GetGoodsList(type))) _cards.push_back(card->object);
    object->SetActive(!_cards.empty());
  }

 private:
  std::vector<Object*> _cards;
};

class GoodsShop : public ShopPanelBase {
 public:
  FIELDS_OF(ShopPanelBase, card)

  void Refresh() override;

 private:
  Bound<GoodsCard> card;
};
