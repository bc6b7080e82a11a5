#include "config/Props.h"
#include "config/Skills.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/ShowRows.h"
#include "framework/AudioManager.h"
#include "framework/EffectManager.h"
#include "framework/Popups.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/TowerModule.h"
#include "ui/menus/AttrItem.h"
#include "ui/menus/CollectItem.h"
#include "ui/menus/CostItem.h"

// A tower or a skill in detail, and its next level. Argument: its TowerInfoCfg.
class UITowerPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::TowerUpLevel>([this] {
      AudioManager::PlayAudio(EAudio::TowerUpgrade);
      SetTowerInfo();
    });
    _towerData = TowerModule::Instance().GetTowerDataByConfigID(Arg<int>(0));
    SetTowerInfo();
  }

  void OnClickUp() {
    if (!_towerData) return;
    constexpr int WAY_TO_SHARDS = 1003;
    TowerModule& towers = TowerModule::Instance();
    if (towers.GetTowerUpLevel(*_towerData, false) < 1)
      return UIManager::OpenPop<UICostBox>(CostBoxData{.GetWayID = WAY_TO_SHARDS});
    towers.UpLevelTower(*_towerData, false);
    EffectManager::PlayEffect("eff_rewards", towerItem->object, {0, 0}, {.unscaleTime = true});
    Tween::Stop(towerItem->object, true);
    Tween::PunchScale(towerItem->object, {.15f, .15f}, 1).For(.3f).Unscaled();
  }

  FIELDS_OF(WindowBase, towerItem, title, desc, attrTemp, costTemp, upBtn, maxTip)
  ACTIONS(&UITowerPop::OnClickUp)

 private:
  void SetTowerInfo() {
    const TowerInfoCfg* row = _towerData ? TowerInfoConfig::Get(_towerData->TowerId) : nullptr;
    if (!row) return;
    towerItem->SetData(*_towerData);
    title->SetText(Util::GetLocalize(row->Name));
    desc->SetText(Util::GetLocalize(row->Description));

    const TowerUpLevelCfg* next = _towerData->Unlock ? TowerModule::GetTowerUpLevelCfg(*_towerData) : nullptr;
    TowerData grown = *_towerData;
    if (next) ++grown.Level;
    const auto more = TowerModule::GetTowerAttr(grown);
    ShowRows(attrTemp, TowerModule::GetTowerAttr(*_towerData), [&more](AttrItem& item, const auto& attribute) {
      const AttributeCfg* kind = AttributeConfig::Get(attribute.first);
      const float* raised = more.Find(attribute.first);
      if (kind) item.Show(*kind, attribute.second, raised ? *raised : attribute.second);
    });
    ShowRows(costTemp, next ? BagModule::ToCosts(next->NeedItemType, next->NeedItemNum) : BagModule::Costs(),
             [](CostItem& item, const auto& cost) { item.Refresh(cost.first, cost.second); });
    upBtn->SetActive(next);
    maxTip->SetActive(_towerData->Unlock && !next);
  }

  std::shared_ptr<TowerData> _towerData;
  Bound<TowerItem> towerItem;
  Bound<Text> title, desc;
  Bound<AttrItem> attrTemp;
  Bound<CostItem> costTemp;
  Bound<Object> upBtn, maxTip;
};
EXPORT_CLASS(UITowerPop)
