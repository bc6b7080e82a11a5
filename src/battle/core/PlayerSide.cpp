#include "battle/core/PlayerSide.h"

#include "battle/core/SkillBase.h"
#include "battle/run/BuffOffers.h"
#include "config/ConstValue.h"
#include "config/Heroes.h"
#include "config/Skills.h"
#include "config/Towers.h"
#include "framework/TimeHelper.h"
#include "player/AttrManager.h"
#include "player/BagModule.h"
#include "player/BaseCultivateModule.h"
#include "player/ChallengeModule.h"
#include "player/CollectModule.h"
#include "player/GuideModule.h"
#include "player/LevelModes.h"
#include "player/LevelModule.h"
#include "player/LimitGainModule.h"
#include "player/PurchaseModule.h"
#include "player/RewardManager.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"
#include "player/VIPModule.h"
#include "services/actions/KVOPGSMgr.h"

namespace {
template <class Values>
Attribute AttrOf(const Values& values) {
  Attribute attr;
  for (const auto& [type, value] : values)
    attr.AddAttr(type, static_cast<int>(std::lround(value * static_cast<float>(AttributeConfig::Get(type)->Divide))),
                 EAttrFrom::Buff);
  return attr;
}

// A kind of tower, or a skill of the Keeper, as far as the player has trained it.
Attribute TrainedAttr(const TowerInfoCfg& kind) {
  const auto data = TowerModule::Instance().GetTowerDataByConfigID(kind.Key);
  return data ? AttrOf(TowerModule::GetTowerAttr(*data)) : Attribute(kind.AttrTypes, kind.AttrValues, EAttrFrom::Self);
}
}  // namespace

// ---- brought along

std::vector<int> PlayerSide::Heroes() const {
  std::vector<int> heroes = CollectModule::Instance().GetUnlockHero();
  std::sort(heroes.begin(), heroes.end());
  return heroes;
}

std::vector<int> PlayerSide::StandingBuffs(int level) const {
  std::vector<int> buffs;
  for (int id : CollectModule::Instance().GetUnlockHero()) {
    const auto hero = CollectModule::Instance().GetHeroData(id);
    for (const RoleUpLevelCfg& row : RoleUpLevelConfig::GetList())
      if (hero && row.BuffId > 0 && row.RoleId == id && row.Level <= hero->Level) buffs.push_back(row.BuffId);
  }
  if (_type == EBattleType::Main) {
    const auto chosen = LevelModes::Instance().GetLevelModeData(LevelModule::ModeOf(level)).SelectBuff;
    buffs.insert(buffs.end(), chosen.begin(), chosen.end());
  }
  return buffs;
}

std::vector<std::pair<int, float>> PlayerSide::TimedGains() const {
  std::vector<std::pair<int, float>> gains;
  for (const auto& [buff, end] : LimitGainModule::Instance().GetGainBuff())
    gains.emplace_back(buff, static_cast<float>(end - TimeHelper::GetTimeStamp()));
  return gains;
}
int PlayerSide::SpeedIndex() const { return TimesModule::GetTimesByAd(EAd::BattleSpeed) == 0; }

bool PlayerSide::IsUnlocked(int feature) const { return UnlockManager::GetIsUnlockById(feature); }
int PlayerSide::LockBonus() const {
  return VIPModule::Instance().CalcAdditionalAttrs(ETalentTarget::Battle)[EAttr::TowerLock];
}
bool PlayerSide::IsWithoutAds() const { return PurchaseModule::Instance().InNoAD(); }

void PlayerSide::EquipTower(ActorBase& tower, const TowerInfoCfg& kind) const {
  const auto data = TowerModule::Instance().GetTowerDataByConfigID(kind.Key);
  Attribute attr = TrainedAttr(kind);
  AttrManager::AddAdditionalAttr(attr, ETalentTarget::Tower);
  tower.AddAttr(attr);
  for (const TowerUpLevelCfg& row : TowerUpLevelConfig::GetList()) {
    if (!data || row.TowerInfoId != kind.Key || row.Level > data->Level) continue;
    for (int buff : row.Buff) tower.AddBuff(buff);
    if (row.UnlockSkill > 0) tower.AddSkill(row.UnlockSkill);
  }
}

void PlayerSide::EquipHome(ActorBase& home) const {
  Attribute attr;
  AttrManager::AddAdditionalAttr(attr, ETalentTarget::Home);
  home.AddAttr(attr);
  for (const TowerInfoCfg& row : TowerInfoConfig::GetList())
    if (row.Type == ETowerType::Skill && IsTowerUnlocked(row.Key)) home.AddSkill(row.Skills[0]);
  for (int buff : BaseCultivateModule::Instance().GetUnlockedBuffIds()) home.AddBuff(buff);
}

void PlayerSide::EquipHero(ActorBase& hero) const {
  const auto data = CollectModule::Instance().GetHeroData(hero.CfgID());
  Attribute attr = AttrOf(CollectModule::CalcHeroAttr(hero.CfgID(), data ? data->Level : 1));
  AttrManager::AddAdditionalAttr(attr, ETalentTarget::Hero);
  hero.AddAttr(attr);
}

void PlayerSide::EquipSkill(SkillBase& skill) const {
  AttrManager::AddAdditionalAttr(skill, ETalentTarget::Skill);
  for (const TowerInfoCfg& row : TowerInfoConfig::GetList()) {
    if (std::count(row.Skills.begin(), row.Skills.end(), skill.ID()) == 0) continue;
    return skill.AddAttr(TrainedAttr(row));
  }
}

// ---- taken home

int PlayerSide::CurrLevel() const { return LevelModule::Instance().CurrLevel(); }
int PlayerSide::TopWave(int level) const { return LevelModule::Instance().GetLevelData(level).TopWave; }
void PlayerSide::PassWave(int level, int wave) const { LevelModule::Instance().UpdateLevelWave(level, wave); }
void PlayerSide::PassLevel(int level, bool isWin, const Settlement& result) const {
  if (_type == EBattleType::Main) {
    LevelModule::Instance().PassLevel(isWin, level, result.wave, result.stars);
    constexpr const char* KILLS = "mainKills";
    Korvo::KVOPGSMgr::SetAchievementTotal(KILLS, result.kills);
    Log::Info("------更新成就：{0} {1}", KILLS, result.kills);
  } else if (isWin) {
    ChallengeModule::Instance().PassLevel(EChallengeType::Dragon, level);
  }
}
void PlayerSide::TakeTry() const { ChallengeModule::TakeTry(EChallengeType::Dragon); }
void PlayerSide::AddProp(int prop, int num) const { BagModule::Instance().AddProp(prop, num); }
std::vector<RewardShow> PlayerSide::OpenBox(int box) const { return RewardManager::GetBoxReward(box); }
bool PlayerSide::CanRevive() const { return TimesModule::GetTimesByAd(EAd::Revival) > 0; }
void PlayerSide::ResetRefreshTimes() const { TimesModule::ResetTimes(ConstValue::BattleRefreshTimes); }

// ---- how far he is

bool PlayerSide::IsTowerUnlocked(int kind) const { return TowerModule::Instance().IsTowerUnlock(kind); }
bool PlayerSide::IsVain(int card) {
  const BuffCfg* row = BuffConfig::Get(card);
  return row && BringsTicket(*row) && PurchaseModule::Instance().InNoAD();
}
// The base may know cards of heroes who have not come yet.
std::vector<int> PlayerSide::UnlockedCards() const {
  std::vector<int> cards = BaseCultivateModule::Instance().GetUnlockedRandBuffIds();
  const std::vector<int> heroes = Heroes();
  std::erase_if(cards, [&](int id) {
    if (IsVain(id)) return true;
    const BuffCfg* card = BuffConfig::Get(id);
    if (!card || card->BindType != EBindType::Hero) return false;
    return card->BindID > 0 ? !std::count(heroes.begin(), heroes.end(), card->BindID) : heroes.empty();
  });
  return cards;
}
std::vector<int> PlayerSide::FreshCards() const { return BaseCultivateModule::Instance().FreshRandBuffList(); }
const GuideCfg* PlayerSide::GuideStep() const { return GuideModule::Instance().GuideCfg(); }
bool PlayerSide::IsGuided() const { return GuideModule::Instance().IsStartGuide(); }
