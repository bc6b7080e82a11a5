#include "config/Heroes.h"
#include "config/Towers.h"
#include "engine/ShowRows.h"
#include "framework/WindowBase.h"
#include "player/CollectModule.h"
#include "player/TowerModule.h"
#include "ui/menus/CollectItem.h"

// The menu's second tab: everybody who helps, those whom the player has first.
class UICollectWindow final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::PropChange>([this] { Refresh(); });
    AddListener<EGameEvent::TowerUpLevel>([this] { Refresh(); });
    AddListener<EGameEvent::LanguageChange>([this] { Refresh(); });
    Refresh();
  }

  FIELDS_OF(WindowBase, heroTemp, towerTemp, skillTemp)

 private:
  void Refresh() {
    auto heroes = CollectModule::Instance().HeroList();
    std::stable_partition(heroes.begin(), heroes.end(), [](const HeroData* hero) { return hero->IsUnlock; });
    ShowRows(heroTemp, heroes, [](HeroItem& item, const HeroData* hero) { item.SetData(*hero); });
    ShowTowers(towerTemp, ETowerType::Tower);
    ShowTowers(skillTemp, ETowerType::Skill);
  }
  static void ShowTowers(const Bound<TowerItem>& sample, ETowerType type) {
    auto towers = TowerModule::Instance().TowerList();
    std::erase_if(towers, [type](const TowerData* tower) { return tower->TowerType != type; });
    std::stable_partition(towers.begin(), towers.end(), [](const TowerData* tower) { return tower->Unlock; });
    ShowRows(sample, towers, [](TowerItem& item, const TowerData* tower) { item.SetData(*tower); });
  }

  Bound<HeroItem> heroTemp;
  Bound<TowerItem> towerTemp, skillTemp;
};
EXPORT_CLASS(UICollectWindow)
