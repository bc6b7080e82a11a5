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
    std::vector<std::shared_ptr<HeroData>> heroes;
    for (const auto& [id, hero] : CollectModule::Instance().HeroDic()) heroes.push_back(hero);
    std::stable_partition(heroes.begin(), heroes.end(), [](const auto& hero) { return hero->IsUnlock; });
    ShowRows(heroTemp, heroes, [](HeroItem& item, const auto& hero) { item.SetData(*hero); });
    ShowTowers(towerTemp, ETowerType::Tower);
    ShowTowers(skillTemp, ETowerType::Skill);
  }
  static void ShowTowers(const Bound<TowerItem>& sample, ETowerType type) {
    std::vector<std::shared_ptr<TowerData>> towers;
    for (const auto& tower : TowerModule::Instance().TowerList())
      if (tower->TowerType == type) towers.push_back(tower);
    std::stable_partition(towers.begin(), towers.end(), [](const auto& tower) { return tower->Unlock; });
    ShowRows(sample, towers, [](TowerItem& item, const auto& tower) { item.SetData(*tower); });
  }

  Bound<HeroItem> heroTemp;
  Bound<TowerItem> towerTemp, skillTemp;
};
EXPORT_CLASS(UICollectWindow)
