#include "battle/controller/PlayerSide.h"

#include "battle/buffs_skills/SkillBase.h"
#include "battle/controller/BattleModeBase.h"
#include "battle/core/ActorHome.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/towers/ActorTower.h"
#include "config/Progress.h"

// ---- brought along. The player's modules answer here as they come to be.

std::vector<int> PlayerSide::Heroes() const { return {}; }
std::vector<int> PlayerSide::StandingBuffs(int) const { return {}; }
std::vector<std::pair<int, float>> PlayerSide::TimedGains() const { return {}; }
void PlayerSide::Equip(ActorTower&) const {}

void PlayerSide::Equip(ActorHome& home) const {
  for (const TowerInfoCfg& row : TowerInfoConfig::GetList())
    if (row.Type == ETowerType::Skill && IsTowerUnlocked(row.Key)) home.AddSkill(row.Skills[0]);
}

void PlayerSide::Equip(SkillBase& skill) const {
  for (const TowerInfoCfg& row : TowerInfoConfig::GetList())
    if (row.Type == ETowerType::Skill && std::count(row.Skills.begin(), row.Skills.end(), skill.ID()) > 0)
      skill.AddAttr(Attribute(row.AttrTypes, row.AttrValues, EAttrFrom::Buff));
}

// ---- taken home

int PlayerSide::TopWave(int) const { return 0; }
void PlayerSide::PassWave(int, int) const {}
void PlayerSide::AddProp(int, int) const {}
bool PlayerSide::CanRevive() const { return false; }

// ---- what the run asks

const BattleMap& PlayerSide::Map() const { return _mode.buildings.Map(); }
void PlayerSide::SaveBoard(BattleData& run) const { _mode.buildings.SaveBoard(run); }

int PlayerSide::CountBuildings(int towerKind) const {
  int count = 0;
  for (const ActorBuilding* building : _mode.actors.buildings.All())
    count +=
        building->InBattle() && building->BuildingType() == EBuildingType::Tower && building->Cfg().BindID == towerKind;
  return count;
}

bool PlayerSide::HeroesHaveSkill(int skill) const {
  const auto& heroes = _mode.actors.heroes.All();
  return std::any_of(heroes.begin(), heroes.end(), [&](ActorHeroBase* hero) { return hero->GetSkill(skill); });
}

float PlayerSide::HomeHealth() const { return _mode.buildings.Home() ? _mode.buildings.Home()->HpPercent() : 0; }
float PlayerSide::DragonProgress() const { return 0; }

// Kinds that are open from the start.
bool PlayerSide::IsTowerUnlocked(int kind) const {
  const TowerInfoCfg* tower = TowerInfoConfig::Get(kind);
  const UnLockCfg* unlock = tower ? UnLockConfig::Get(tower->Unlock) : nullptr;
  return unlock && unlock->UnlockType == EUnlockType::None;
}

// Cards that are offered from the first run on.
std::span<const int> PlayerSide::UnlockedCards() const { return {}; }
std::span<const int> PlayerSide::FreshCards() const { return {}; }
const GuideCfg* PlayerSide::GuideStep() const { return nullptr; }
