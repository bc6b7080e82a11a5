#include "battle/flow/BattleModeDragon.h"
#include "config/Levels.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/Layout.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "engine/Time.h"
#include "engine/Toggle.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/LevelModule.h"
#include "player/TowerModule.h"
#include "ui/Faces.h"
#include "ui/battle/HelpersView.h"
#include "ui/battle/LevelPreview.h"
#include "ui/battle/MonsterPreviewPopup.h"
#include "ui/parts/AttrList.h"
#include "ui/parts/CollectItem.h"
#include "ui/parts/TowerLists.h"

// A tower or an enemy in detail, and all the others to switch to. Arguments: an EPreviewType, and its TowerInfoCfg or
// MonsterInfoCfg; without them the first tower.
class UILevelPreviewPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    GameTime::Pause(shown, "preview");
    AddListener<EGameEvent::StartGuide>([this] { OnClickClose(); });
    _monsterIds = GetLevelMonsters();
    _towerIds = UnlockedTowers();
    _type = HasArg<int>(1) ? Arg<EPreviewType>(0) : EPreviewType::Tower;
    _id = HasArg<int>(1) ? Arg<int>(1) : Ids().empty() ? 0 : Ids().front();
    (_type == EPreviewType::Tower ? towerToggle : monsterToggle)->SetOn(true, false);
    SetInfo();
    hint->SetActive(!IsListStep());
    Start(shown, ScrollToItem());
  }

  void OnTab(bool isTower) {
    _type = isTower ? EPreviewType::Tower : EPreviewType::Monster;
    _id = Ids().empty() ? 0 : Ids().front();
    previewList->SetNormalized({0, 1});
    SetInfo();
  }

  FIELDS_OF(WindowBase, hint, title, desc, towerItem, monsterItem, whoHelps, helpers, attrList, uplevelList, starPanel,
            towerToggle, monsterToggle, previewList, previewItem)
  ACTIONS(&UILevelPreviewPop::OnTab)

 private:
  // The plain ones first.
  static std::vector<int> UnlockedTowers() {
    auto towers = TowerModule::Instance().TowerList();
    std::erase_if(towers, [](const TowerData* tower) {
      return !tower->Unlock || tower->TowerType != ETowerType::Tower || !TowerInfoConfig::Get(tower->TowerId);
    });
    std::sort(towers.begin(), towers.end(), [](const TowerData* a, const TowerData* b) {
      return std::pair(a->Quality, a->TowerId) < std::pair(b->Quality, b->TowerId);
    });
    std::vector<int> ids;
    for (const TowerData* tower : towers) ids.push_back(tower->TowerId);
    return ids;
  }
  const std::vector<int>& Ids() const { return _type == EPreviewType::Tower ? _towerIds : _monsterIds; }

  void SetInfo() {
    const bool isTower = _type == EPreviewType::Tower;
    const TowerData* tower = isTower ? TowerModule::Instance().GetTowerDataByConfigID(_id) : nullptr;
    const TowerInfoCfg* towerRow = tower ? TowerInfoConfig::Get(_id) : nullptr;
    const MonsterInfoCfg* monster = isTower ? nullptr : MonsterInfoConfig::Get(_id);
    ShowStrip();
    towerItem->object->SetActive(towerRow);
    monsterItem->object->SetActive(monster);
    const MonsterCfg* actor = monster ? MonsterConfig::Get(_id) : nullptr;
    if (actor) helpers->Show(*actor);
    whoHelps->SetActive(actor && helpers->object->IsActiveSelf());
    uplevelList->object->SetActive(false);
    starPanel->object->SetActive(false);
    if (towerRow) {
      towerItem->SetData(*tower);
      title->SetText(Util::GetLocalize(towerRow->Name));
      desc->SetText(Util::GetLocalize(towerRow->Description));
      attrList->Refresh(TowerModule::GetTowerAttr(*tower));
      uplevelList->Refresh(*tower);
      starPanel->Refresh(_id);
    } else if (monster) {
      monsterItem->Refresh(_id);
      title->SetText(Util::GetLocalize(monster->Name));
      desc->SetText(Util::GetLocalize(monster->Desc));
      const auto* dragon = dynamic_cast<const BattleModeDragon*>(BattleManager::BattleMode());
      attrList->Refresh(dragon ? dragon->Strength() : LevelModule::GetMonsterAttr(_id, WaveRow()));
    }
  }

  // As strong as it is now.
  static int WaveRow() {
    const BattleModeBase* mode = BattleManager::BattleMode();
    const LevelCfg* level =
        mode && mode->BattleType() == EBattleType::Main ? LevelConfig::Get(mode->LevelID()) : nullptr;
    if (!level || level->WaveID.empty()) return 0;
    return level
        ->WaveID[static_cast<std::size_t>(std::clamp(mode->Wave(), 1, static_cast<int>(level->WaveID.size())) - 1)];
  }

  void ShowStrip() {
    ShowRows(previewItem, Ids(), [this](Button& item, int id) {
      Image &quality = *item.object->Find("Quality")->Get<Image>(), &icon = *item.object->Find("Icon")->Get<Image>();
      if (_type == EPreviewType::Tower)
        ShowFace(quality, icon, *TowerInfoConfig::Get(id));
      else
        ShowFace(quality, icon, *MonsterInfoConfig::Get(id));
      item.object->Find("Select")->SetActive(id == _id);
      item.clicked.Set(shown, [this, id] {
        _id = id;
        SetInfo();
        if (Object* chosen = FindItem()) previewList->ScrollTo(*chosen, .2f);
      });
    });
    Layout::Rebuild(previewList->object);
  }
  // Once the window has a size.
  Task<> ScrollToItem() {
    for (int frame = 0; frame < 2; ++frame) co_await NextFrame();
    if (Object* item = FindItem()) previewList->ScrollTo(*item);
  }
  Object* FindItem() const {
    const auto index = std::find(Ids().begin(), Ids().end(), _id) - Ids().begin();
    const Object& sample = *previewItem->object;
    return sample.Parent()->Find(fmt::format("{}_{}", sample.Name(), index));
  }

  Bound<Object> hint, whoHelps;
  Bound<Text> title, desc;
  Bound<TowerItem> towerItem;
  Bound<MonsterItem> monsterItem;
  Bound<HelpersView> helpers;
  Bound<AttrList> attrList;
  Bound<TowerUplevelList> uplevelList;
  Bound<TowerStarList> starPanel;
  Bound<Toggle> towerToggle, monsterToggle;
  Bound<ScrollView> previewList;
  Bound<Button> previewItem;
  EPreviewType _type = EPreviewType::Tower;
  int _id = 0;
  std::vector<int> _towerIds, _monsterIds;
};
EXPORT_CLASS(UILevelPreviewPop)
