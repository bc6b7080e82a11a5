#include "player/CollectModule.h"

#include "config/Heroes.h"
#include "config/Progress.h"
#include "player/Attribute.h"
#include "player/BagModule.h"
#include "player/RedManager.h"
#include "player/TowerModule.h"

void CollectModule::Init() {
  Log::Info("CollectModule.InitData");
  for (const RoleCfg& row : RoleConfig::GetList())
    if (!GetHeroData(row.ID))
      _heroDic.SetValue(row.ID,
                        std::make_shared<HeroData>(HeroData{.ID = row.ID, .IsUnlock = IsOpenFromTheStart(row.Unlock)}));
  CheckRed();
  AddListener<EGameEvent::PropChange>([this] { CheckRed(); });
  AddListener<EGameEvent::TowerUnlock>([this] { CheckRed(); });
  AddListener<EGameEvent::HeroUnlock>([this] { CheckRed(); });
}

std::vector<const HeroData*> CollectModule::HeroList() const {
  std::vector<const HeroData*> heroes;
  for (const auto& [id, hero] : _heroDic.Get())
    if (hero) heroes.push_back(hero.get());  // nothing is left of one in a damaged file
  return heroes;
}

std::vector<int> CollectModule::GetUnlockHero() const {
  std::vector<int> ids;
  for (const HeroData* hero : HeroList())
    if (hero->IsUnlock) ids.push_back(hero->ID);
  return ids;
}

bool CollectModule::IsHeroUnlock(int id) const {
  const HeroData* hero = GetHeroData(id);
  return hero && hero->IsUnlock;
}

void CollectModule::UnlockHero(int id) {
  if (!GetHeroData(id)) return Log::Error("表中没有id为：{0}的英雄", id);
  _heroDic.Edit()[id]->IsUnlock = true;
  GlobalEvent::DispatchEvent<EGameEvent::HeroUnlock>(id);
}

// ---- levels

namespace {
// What the levels above the hero's own cost, one after the other.
std::vector<BagModule::Costs> Prices(const HeroData& hero) {
  std::vector<BagModule::Costs> prices;
  for (const RoleUpLevelCfg& row : RoleUpLevelConfig::GetList())
    if (row.RoleId == hero.ID && row.Level > hero.Level)
      prices.push_back(BagModule::ToCosts(row.CostType, row.CostValue));
  return prices;
}
}  // namespace

int CollectModule::GetHeroUpLevel(const HeroData& hero, bool isMax, int ignoreCostType) const {
  if (!hero.IsUnlock) return 0;
  const int count = BagModule::Instance().GetPayable(Prices(hero), ignoreCostType).count;
  return isMax ? count : std::min(count, 1);
}

OrderedMap<int, int> CollectModule::GetRoleUpLevelCost(const HeroData& hero) const {
  const auto prices = Prices(hero);
  return prices.empty() ? OrderedMap<int, int>() : prices.front();
}

void CollectModule::UpLevelHero(int id) {
  if (!IsHeroUnlock(id)) return;
  const auto prices = Prices(*GetHeroData(id));
  if (prices.empty() || !BagModule::Instance().GetPropIsEnough(prices.front())) return;
  ++_heroDic.Edit()[id]->Level;
  BagModule::Instance().UseProp(prices.front());
  GlobalEvent::DispatchEvent<EGameEvent::HeroUpLevel>(id);
}

CollectModule::Attributes CollectModule::CalcHeroAttr(int id, int level) {
  Attribute all;
  if (const RoleCfg* row = RoleConfig::Get(id)) all.AddAttr(row->BaseAttrType, row->BaseAttrValue, EAttrFrom::Self);
  for (const RoleUpLevelCfg& row : RoleUpLevelConfig::GetList())
    if (row.RoleId == id && row.Level >= 2 && row.Level <= level)
      all.AddAttr(row.BaseAttrType, row.BaseAttrValue, EAttrFrom::Self);
  return all.GetAllAttrView();
}

void CollectModule::CheckRed() {
  const auto heroes = HeroList();
  const bool canGrow = std::any_of(heroes.begin(), heroes.end(),
                                   [this](const HeroData* hero) { return GetHeroUpLevel(*hero, false) > 0; });
  RedManager::Instance().SetRed(ERedType::COLLECT, canGrow || TowerModule::Instance().GetTowerUpRed());
}

EXPORT_MODULE(CollectModule)
