#include "config/Towers.h"
#include "framework/AudioManager.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/TowerModule.h"
#include "ui/parts/CollectItem.h"
#include "ui/parts/GrowthDetails.h"

// A tower or a skill in detail, and its next level. Argument: its TowerInfoCfg, or the TowerData of one that is only
// looked at.
class UITowerPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::TowerUpLevel>([this] {
      AudioManager::PlayAudio(EAudio::TowerUpgrade);
      SetTowerInfo();
    });
    AddListener<EGameEvent::PropChange>([this] { SetTowerInfo(); });
    _isReadOnly = HasArg<TowerData>(0);
    if (_isReadOnly) _shown = Arg<TowerData>(0);
    _towerData = _isReadOnly ? &_shown : TowerModule::Instance().GetTowerDataByConfigID(Arg<int>(0));
    SetTowerInfo();
  }

  void OnClickUp() {
    if (!_towerData || !CanPay(details->Price())) return;
    TowerModule::Instance().UpLevelTower(_towerData->TowerId, false);
    Celebrate(towerItem->object);
  }

  FIELDS_OF(WindowBase, towerItem, title, desc, details)
  ACTIONS(&UITowerPop::OnClickUp)

 private:
  void SetTowerInfo() {
    const TowerInfoCfg* row = _towerData ? TowerInfoConfig::Get(_towerData->TowerId) : nullptr;
    if (!row) return;
    towerItem->SetData(*_towerData, _isReadOnly);
    title->SetText(Util::GetLocalize(row->Name));
    desc->SetText(Util::GetLocalize(row->Description));

    const bool canGrow = _towerData->Unlock && !_isReadOnly;
    const TowerUpLevelCfg* next = canGrow ? TowerModule::GetTowerUpLevelCfg(*_towerData) : nullptr;
    TowerData grown = *_towerData;
    if (next) ++grown.Level;
    details->Show(TowerModule::GetTowerAttr(*_towerData), TowerModule::GetTowerAttr(grown),
                  next ? BagModule::ToCosts(next->NeedItemType, next->NeedItemNum) : BagModule::Costs(), canGrow);
    details->ShowLock(_towerData->Unlock ? 0 : int{row->Unlock});
    details->uplevelList->Refresh(*_towerData);
  }

  const TowerData* _towerData = nullptr;
  TowerData _shown;
  bool _isReadOnly = false;
  Bound<TowerItem> towerItem;
  Bound<Text> title, desc;
  Bound<GrowthDetails> details;
};
EXPORT_CLASS(UITowerPop)
