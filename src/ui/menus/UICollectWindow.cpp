#include "config/Heroes.h"
#include "config/Progress.h"
#include "config/Towers.h"
#include "engine/Layout.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "framework/WindowBase.h"
#include "player/CollectModule.h"
#include "player/TowerModule.h"
#include "ui/parts/CollectItem.h"

// The menu's second tab: everybody who helps, those whom the player has first.
class UICollectWindow final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::PropChange>([this] { Refresh(); });
    AddListener<EGameEvent::TowerUpLevel>([this] { Refresh(); });
    AddListener<EGameEvent::AdWatched>([this] { Refresh(); });
    AddListener<EGameEvent::LanguageChange>([this] { Refresh(); });
    Refresh();
    ShowNext();
  }

  FIELDS_OF(WindowBase, scroll, heroTemp, towerTemp, skillTemp)

 private:
  // Whom the player has first, then the others as they will open; the common ones before the rare ones.
  template <class Row>
  static std::pair<int, int> Turn(bool isUnlocked, const Row* row) {
    const UnLockCfg* unlock = row && !isUnlocked ? UnLockConfig::Get(row->Unlock) : nullptr;
    return {unlock ? unlock->Condition : isUnlocked ? -1 : 0, row ? int{row->Quality} : 0};
  }
  void Refresh() {
    auto heroes = CollectModule::Instance().HeroList();
    std::stable_sort(heroes.begin(), heroes.end(), [](const HeroData* a, const HeroData* b) {
      return Turn(a->IsUnlock, RoleConfig::Get(a->ID)) < Turn(b->IsUnlock, RoleConfig::Get(b->ID));
    });
    _heroes = ShowRows(heroTemp, heroes, [](HeroItem& item, const HeroData* hero) { item.SetData(*hero); });
    _towers = ShowTowers(towerTemp, ETowerType::Tower);
    ShowTowers(skillTemp, ETowerType::Skill);
  }
  static std::vector<TowerItem*> ShowTowers(const Bound<TowerItem>& sample, ETowerType type) {
    auto towers = TowerModule::Instance().TowerList();
    std::erase_if(towers, [type](const TowerData* tower) { return tower->TowerType != type; });
    std::stable_sort(towers.begin(), towers.end(), [](const TowerData* a, const TowerData* b) {
      return Turn(a->Unlock, TowerInfoConfig::Get(a->TowerId)) < Turn(b->Unlock, TowerInfoConfig::Get(b->TowerId));
    });
    return ShowRows(sample, towers, [](TowerItem& item, const TowerData* tower) { item.SetData(*tower); });
  }

  // The first hero and the first tower that can grow have a frame until the tab closes. One of them is in sight.
  void ShowNext() const {
    constexpr float MARGIN = 50;
    const Object* hero = FrameFirst(_heroes);
    const Object* tower = FrameFirst(_towers);
    const Object* next = hero ? hero : tower;
    if (!next) return;
    Layout::Rebuild(scroll->object);
    const float fromMiddle = std::abs(scroll->object->ToLocal(next->Middle()).y);
    if (fromMiddle > (scroll->object->Size().y - next->Size().y) / 2 - MARGIN) scroll->ScrollTo(*next);
  }
  template <class Item>
  static const Object* FrameFirst(const std::vector<Item*>& cards) {
    const Object* first = nullptr;
    for (const Item* card : cards) {
      const bool isFirst = !first && card->IsNear();
      card->next->SetActive(isFirst);
      if (isFirst) first = card->object;
    }
    return first;
  }

  Bound<ScrollView> scroll;
  Bound<HeroItem> heroTemp;
  Bound<TowerItem> towerTemp, skillTemp;
  std::vector<HeroItem*> _heroes;
  std::vector<TowerItem*> _towers;
};
EXPORT_CLASS(UICollectWindow)
