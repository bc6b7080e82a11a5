#include "ui/battle/BattleTowerStarView.h"

#include <set>

#include "battle/core/BattleManager.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "config/Towers.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "ui/parts/TowerLists.h"

class TowerStarInfoPopup;

void BattleTowerStarItemView::Show(int towerID) {
  _towerID = towerID;
  const TowerInfoCfg* row = TowerInfoConfig::Get(towerID);
  const BattleData* run = BattleModule::Instance().Data();
  if (!row || !run) return;
  if (!row->IconQuality.empty()) imgIcon->SetSprite(row->IconQuality.front());
  stars->Show(GetTowerStar(*run, towerID));
}

void BattleTowerStarItemView::OnClick() { UIManager::OpenPop<TowerStarInfoPopup>(_towerID); }
EXPORT_CLASS(BattleTowerStarItemView)

void BattleTowerStarView::OnEnabled() {
  GlobalEvent::AddEvent<EGameEvent::BattleGridStateChange>(active, [this] { Refresh(); });
  Refresh();
}

void BattleTowerStarView::Refresh() {
  std::set<int> kinds;  // in their own order: each merge changes that of the towers
  for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (const auto* tower = dynamic_cast<const ActorTower*>(building); tower && tower->InBattle())
      kinds.insert(tower->TowerID());
  toggle->object->SetActive(!kinds.empty());
  list->SetActive(toggle->on && !kinds.empty());
  ShowRows(viewTemp, kinds);
}
EXPORT_CLASS(BattleTowerStarView)

// What the stars of a kind of towers bring. Argument: its TowerInfoCfg key.
class TowerStarInfoPopup final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const TowerInfoCfg* row = TowerInfoConfig::Get(Arg<int>(0));
    if (!row) return;
    textName->SetText(Util::GetLocalize(row->Name));
    starList->Refresh(row->Key);
  }
  FIELDS_OF(WindowBase, textName, starList)

 private:
  Bound<Text> textName;
  Bound<TowerStarList> starList;
};
EXPORT_CLASS(TowerStarInfoPopup)
