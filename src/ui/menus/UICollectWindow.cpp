#include "config/Heroes.h"
#include "config/Progress.h"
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
  // Whom the player has first, then the others as they will open.
  template <class Row>
  static int Turn(bool isUnlocked, const Row* row) {
    const UnLockCfg* unlock = row && !isUnlocked ? UnLockConfig::Get(row->Unlock) : nullptr;
    return unlock ? unlock->Condition : isUnlocked ? -1 : 0;
  }
  void Refresh() {
    auto heroes = CollectModule::Instance().HeroList();
    std::stable_sort(heroes.begin(), heroes.end(), [](const HeroData* a, const HeroData* b) {
      return Turn(a->IsUnlock, RoleConfig::Get(a->ID)) < Turn(b->IsUnlock, RoleConfig::Get(b->ID));
    });
    ShowRows(heroTemp, heroes, [](HeroItem& item, const HeroData* hero) { item.SetData(*hero); });
    ShowTowers(towerTemp, ETowerType::Tower);
    ShowTowers(skillTemp, ETowerType::Skill);
  }
  static void ShowTowers(const Bound<TowerItem>& sample, ETowerType type) {
    auto towers = TowerModule::Instance().TowerList();
    std::erase_if(towers, [type](const TowerData* tower) { return tower->TowerType != type; });
    std::stable_sort(towers.begin(), towers.end(), [](const TowerData* a, const TowerData* b) {
      return Turn(a->Unlock, TowerInfoConfig::Get(a->TowerId)) < Turn(b->Unlock, TowerInfoConfig::Get(b->TowerId));
    });
    ShowRows(sample, towers, [](TowerItem& item, const TowerData* tower) { item.SetData(*tower); });
  }

  Bound<HeroItem> heroTemp;
  Bound<TowerItem> towerTemp, skillTemp;
};
EXPORT_CLASS(UICollectWindow)
