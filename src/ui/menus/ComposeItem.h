#pragma once
#include "engine/Image.h"
#include "engine/Toggle.h"
#include "ui/parts/CollectItem.h"

// A tower of the forge. Three of one kind and quality can be chosen together.
class ComposeItem final : public Component {
 public:
  // The chosen ones belong to the forge, and all its items share them.
  void SetData(const TowerData& tower, std::vector<const TowerData*>& selected);
  void OnToggleClick(bool on);
  void OnCreated() override;

  FIELDS_OF(Component, towerItem, lockImag, toggle, select)
  ACTIONS(&ComposeItem::OnToggleClick)

 private:
  void OnComposeSelece(std::span<const TowerData* const> selected);
  void SetLock(bool isLock);

  Bound<TowerItem> towerItem;
  Bound<Object> lockImag;
  Bound<Toggle> toggle;
  Bound<Image> select;
  const TowerData* _towerData = nullptr;
  std::vector<const TowerData*>* _selectTowerDatas = nullptr;
};
