#include "ui/parts/CollectItem.h"

#include "config/Heroes.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Towers.h"
#include "framework/DelayTimer.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/ADManager.h"
#include "player/ActivityModule.h"
#include "player/TimesModule.h"
#include "player/UnlockManager.h"
#include "ui/Faces.h"
#include "ui/parts/MainTab.h"

class UIFirstRechargePop;
class UIHeroPop;
class UITowerPop;

// "Level 12", or what else opens a tower: its card has no room for a sentence.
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
  textWhen->SetText(card.when);
  mask->SetActive(!card.isUnlocked);
  textName->object->SetActive(card.isUnlocked);
  textLevel->object->Parent()->SetActive(card.isUnlocked && card.hasLevels);
  if (targetTags) targetTags->Show(card.targets);

  const bool hasNext = card.isUnlocked && !card.price.empty();
  highest->SetActive(card.isUnlocked && !hasNext && !_isReadOnly);
  shards->object->SetActive(hasNext);
  if (!hasNext) return;
  const auto& [shard, need] = *card.price.begin();
  const double held = BagModule::Instance().GetPropNum(shard);
  shards->SetValue(static_cast<float>(held / std::max(need, 1)));
  shards->fill->Get<Image>()->SetSprite(held >= need ? "common/level_green" : "common/level_blue");
  textShards->SetText(fmt::format("{}/{}", Extend::ToShort(held, true), need));
  up->SetActive(card.canGrow);
}

void HeroItem::SetData(const HeroData& hero, bool isReadOnly) {
  const RoleCfg* row = RoleConfig::Get(hero.ID);
  if (!row) return;
  _hero = hero;
  _isReadOnly = isReadOnly;
  Show({.name = Util::GetLocalize(row->Name),
        .icon = FullName(row->BustImg),
        .quality = row->Quality,
        .level = hero.Level,
        .when = Ad() || IsGift() ? "" : UnlockManager::GetUnlockTip(row->Unlock),  // its button says it
        .isUnlocked = hero.IsUnlock,
        .canGrow = CollectModule::Instance().GetHeroUpLevel(hero, false) > 0,
        .price = isReadOnly ? BagModule::Costs() : CollectModule::Instance().GetRoleUpLevelCost(hero),
        .targets = row->Target});
  btnGoto->SetActive(IsGift());
  btnAd->SetActive(Ad());
  const int ads = TimesModule::GetMaxTimesByAd(Ad());
  textAds->SetText(fmt::format("{}/{}", ads - TimesModule::GetTimesByAd(Ad()), ads));
}

const UnLockCfg* HeroItem::Unlock() const {
  const RoleCfg* row = _hero.IsUnlock || _isReadOnly ? nullptr : RoleConfig::Get(_hero.ID);
  return row ? UnLockConfig::Get(row->Unlock) : nullptr;
}
int HeroItem::Ad() const { return Unlock() && Unlock()->UnlockType == EUnlockType::Ad ? Unlock()->Condition : 0; }
bool HeroItem::IsGift() const {
  return Unlock() && Unlock()->UnlockType == EUnlockType::UseProp &&
         ActivityModule::ActivityIsOpen(ActivityModule::FIRST_RECHARGE);
}
void HeroItem::OnClickAd() { ADManager::ShowRewardAd(Ad(), {}); }
void HeroItem::OnClickGoto() {
  constexpr float LOOK = .5f;  // at where its sign stands
  UIManager::CloseAllByLayer(EWindowLayer::Popup);
  GlobalEvent::DispatchEvent<EGameEvent::MainTab>(EMainTab::Level, 0);
  DelayTimer::Add(life, LOOK, true, [] { UIManager::OpenPop<UIFirstRechargePop>(); });
}
void HeroItem::OnClickOpen() {
  _isReadOnly ? UIManager::OpenPop<UIHeroPop>(_hero) : UIManager::OpenPop<UIHeroPop>(_hero.ID);
}
EXPORT_CLASS(HeroItem)

void TowerItem::SetData(const TowerData& tower, bool isReadOnly) {
  const TowerInfoCfg* row = TowerInfoConfig::Get(tower.TowerId);
  if (!row) return;
  _tower = tower;
  _isReadOnly = isReadOnly;
  const TowerUpLevelCfg* next = isReadOnly ? nullptr : TowerModule::GetTowerUpLevelCfg(tower);
  Show({.name = Util::GetLocalize(row->Name),
        .icon = row->IconQuality.empty() ? std::string() : FullName(row->IconQuality.front()),
        .quality = row->Quality,
        .level = tower.Level,
        .when = WhenOf(row->Unlock),
        .isUnlocked = tower.Unlock,
        .canGrow = TowerModule::Instance().GetTowerUpLevel(tower, false) > 0,
        .price = next ? BagModule::ToCosts(next->NeedItemType, next->NeedItemNum) : BagModule::Costs(),
        .targets = row->TargetTypes,
        .hasLevels = next || tower.Level > 1 || tower.TowerType == ETowerType::Tower});
}
void TowerItem::OnClickOpen() {
  _isReadOnly ? UIManager::OpenPop<UITowerPop>(_tower) : UIManager::OpenPop<UITowerPop>(_tower.TowerId);
}
EXPORT_CLASS(TowerItem)
