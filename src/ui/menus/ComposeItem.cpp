#include "ui/menus/ComposeItem.h"

#include "framework/GameEvents.h"

constexpr std::size_t TOGETHER = 3;  // towers make one

void ComposeItem::OnCreated() {
  GlobalEvent::AddEvent<EGameEvent::TowerComposeSelece>(
      object->life, [this](std::span<const TowerData* const> selected) { OnComposeSelece(selected); });
}

void ComposeItem::SetData(const TowerData& tower, std::vector<const TowerData*>& selected) {
  _towerData = &tower;
  _selectTowerDatas = &selected;
  towerItem->SetData(tower);
}

void ComposeItem::OnToggleClick(bool on) {
  if (!_selectTowerDatas) return;
  if (on)
    _selectTowerDatas->push_back(_towerData);
  else
    std::erase(*_selectTowerDatas, _towerData);
  select->object->SetActive(on);
  GlobalEvent::DispatchEvent<EGameEvent::TowerComposeSelece>(*_selectTowerDatas);
}

void ComposeItem::OnComposeSelece(std::span<const TowerData* const> selected) {
  if (!_towerData) return;
  if (selected.size() == TOGETHER) {
    if (!toggle->on) toggle->SetInteractable(false);
  } else {
    SetLock(!selected.empty() &&
            (selected.front()->TowerId != _towerData->TowerId || selected.front()->Quality != _towerData->Quality));
  }
}

void ComposeItem::SetLock(bool isLock) {
  lockImag->SetActive(isLock);
  toggle->SetInteractable(!isLock);
}
EXPORT_CLASS(ComposeItem)
