#pragma once
#include "engine/Object.h"
#include "ui/menus/GoodsCard.h"

// What the shop has of one kind, under its heading. ShopTab.csv says which of them a page shows.
class ShopPanelBase : public Component {
 public:
  EShopType type{};
  FIELDS_OF(Component, type)

  virtual void Refresh() = 0;
};

class GoodsShop : public ShopPanelBase {
 public:
  FIELDS_OF(ShopPanelBase, card)

  void Refresh() override;

 private:
  Bound<GoodsCard> card;
};
