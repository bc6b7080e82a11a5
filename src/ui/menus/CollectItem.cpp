#include "ui/menus/CollectItem.h"

#include "config/Heroes.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Towers.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/CollectModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"
#include "ui/Faces.h"

class UIHeroPop;
class UITowerPop;

// "Level 12", or what else opens it.
static std::string WhenOf(int unlock) {
  const UnLockCfg* row = UnLockConfig::Get(unlock);
  return row && row->UnlockType == EUnlockType::PassLevel && LevelConfig::Get(row->Condition)
             ? Util::GetLocalize("collect_when", row->Condition)
             : UnlockManager::GetUnlockTip(unlock);
}

void CollectItem::Show(const Card& card) {
  ShowFace(*quality, *icon, card.quality, card.icon);
  art->SetSprite(fmt::format("quality/art_{}", card.quality));
  textName->SetText(card.name);
  textLockedName->SetText(card.name);
  textLevel->SetText(fmt::format("Lv {}", card.level));
  textWhen->SetText(WhenOf(card.unlock));
  mask->SetActive(!card.isUnlocked);
  textName->object->SetActive(card.isUnlocked);
  textLevel->object->Parent()->SetActive(card.isUnlocked && card.hasLevels);
  if (targetTags) targetTags->Show(card.targets);

  const bool hasNext = card.isUnlocked && card.price.size() > 0;
  shards->object->SetActive(hasNext);
  if (!hasNext) return;
  const auto& [shard, need] = *card.price.begin();
  const double held = BagModule::Instance().GetPropNum(shard);
  shards->SetValue(static_cast<float>(held / std::max(need, 1)));
  shards->fill->Get<Image>()->SetSprite(held >= need ? "common/level_green" : "common/level_blue");
  textShards->SetText(fmt::format("{}/{}", Extend::ToShort(held, true), need));
  up->SetActive(card.canGrow);
}

void HeroItem::SetData(const HeroData& hero) {
  const RoleCfg* row = RoleConfig::Get(hero.ID);
  if (!row) return;
  _id = hero.ID;
  Show({.name = Util::GetLocalize(row->Name),
        .icon = FullName(row->CircleHead),
        .quality = row->Quality,
        .level = hero.Level,
        .unlock = row->Unlock,
        .isUnlocked = hero.IsUnlock,
        .canGrow = CollectModule::Instance().GetHeroUpLevel(hero, false) > 0,
        .price = CollectModule::Instance().GetRoleUpLevelCost(hero)});
}
void HeroItem::OnClickOpen() { UIManager::OpenPop<UIHeroPop>(_id); }
EXPORT_CLASS(HeroItem)

void TowerItem::SetData(const TowerData& tower) {
  const TowerInfoCfg* row = TowerInfoConfig::Get(tower.TowerId);
  if (!row) return;
  _id = tower.TowerId;
  const TowerUpLevelCfg* next = TowerModule::GetTowerUpLevelCfg(tower);
  Show({.name = Util::GetLocalize(row->Name),
        .icon = row->IconQuality.empty() ? std::string() : FullName(row->IconQuality.front()),
        .quality = row->Quality,
        .level = tower.Level,
        .unlock = row->Unlock,
        .isUnlocked = tower.Unlock,
        .canGrow = TowerModule::Instance().GetTowerUpLevel(tower, false) > 0,
        .price = next ? BagModule::ToCosts(next->NeedItemType, next->NeedItemNum) : BagModule::Costs(),
        .targets = row->TargetTypes,
        .hasLevels = row->Type == ETowerType::Tower});
}
void TowerItem::OnClickOpen() { UIManager::OpenPop<UITowerPop>(_id); }
EXPORT_CLASS(TowerItem)
