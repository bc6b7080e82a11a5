#include "battle/board/Shape.h"
#include "config/Heroes.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Skills.h"
#include "config/Towers.h"
#include "pack/checks/checks.h"

namespace {
template <class E>
bool Contains(const std::vector<E>& list, E value) {
  return std::find(list.begin(), list.end(), value) != list.end();
}

// ---- what stands on the board
std::string ShapeProblem(const BuildingCfg& building) {
  int connectors = 0, towers = 0, cells = 0;
  for (const auto& row : building.Shape) {
    if (row.size() != building.Shape[0].size()) return "all rows of a shape have the same length";
    for (int code : row) connectors += code == 1, towers += code == GRID_TOWER, cells += code > 1;
  }
  switch (building.BuildingType) {
    case EBuildingType::Road: return connectors == 2 ? "" : "a road piece has two connectors (1)";
    case EBuildingType::Home: return connectors ? "" : "a home needs an exit (1)";
    case EBuildingType::Tower: return cells && cells == towers && !connectors ? "" : "a tower is made of 1000";
    default: return "";
  }
}

void CheckBuildings(const TableRows& rows) {
  for (const BuildingCfg& b : BuildingConfig::GetList()) {
    if (TypeOfBuilding(b.ID) != b.BuildingType)
      rows.Report(b, "BuildingType", fmt::format("{} is no id of a {}", b.ID, EnumName(b.BuildingType)));
    if (const std::string problem = ShapeProblem(b); !problem.empty()) rows.Report(b, "Shape", problem);
    const bool isTower = b.BuildingType == EBuildingType::Tower;
    if (isTower && b.ID != TowerBuilding(b.BindID, b.Quality))
      rows.Report(b, "BindID", "the id of a tower is 40000 + kind x 100 + quality");
    if (b.BuildingType == EBuildingType::Home && !b.BindID) rows.Report(b, "BindID", "a home needs its TowerInfo row");
    if (isTower && b.Icon.empty()) rows.Report(b, "Icon", "Icon is missing");
  }
  for (const TowerMergeCfg& merge : TowerMergeConfig::GetList())
    rows.Refer(merge, "Level", "BuildingCfg", fmt::to_string(TowerBuilding(merge.Type, merge.Level)));
  for (const TowerUpLevelCfg& level : TowerUpLevelConfig::GetList())
    if (const TowerInfoCfg* tower = TowerInfoConfig::Get(level.TowerInfoId))
      for (EAttr type : level.AttributeType)
        if (!Contains(tower->AttrTypes, type))
          rows.Report(level, "AttributeType",
                      fmt::format("{} counts only if the tower's own AttrTypes hold it", EnumName(type)));
}

// Pools hold buildings; those from 30000 on the kinds of towers from which a level draws its own.
bool HoldsKinds(int pool) { return pool / 10000 == 3; }

void CheckPools(const TableRows& rows) {
  for (const RandBuildingCfg& pool : RandBuildingConfig::GetList()) {
    if (pool.Type != 1 && pool.Type != 2) rows.Report(pool, "Type", "1 for exactly these, 2 for drawn by weight");
    for (int id : pool.IDs)
      rows.Refer(pool, "IDs", HoldsKinds(pool.ID) ? "TowerInfoCfg" : "BuildingCfg", fmt::to_string(id));
  }
  for (const LevelCfg& level : LevelConfig::GetList())
    if (!HoldsKinds(level.TowerRandPool)) rows.Report(level, "TowerRandPool", "needs a pool of tower kinds");
  for (const WaveCfg& wave : WaveConfig::GetList())
    if (HoldsKinds(wave.FirstRandBuilding) || HoldsKinds(wave.RandBuilding))
      rows.Report(wave, "RandBuilding", "needs a pool of buildings");
}

// ---- buffs
// What the Args of a class name, from the given one on.
struct ArgsOf {
  std::string_view actor, kind;
  std::size_t first = 0;
};
constexpr ArgsOf BUFF_ARGS[] = {
    {"BuffAddSkill", "SkillCfg"},          {"BuffAreaTrigger", "BuffCfg"},
    {"BuffChange", "MonsterCfg"},          {"BuffSummon", "MonsterCfg"},
    {"BuffSummonInTime", "MonsterCfg"},    {"BuffTriggerBuff", "BuffCfg"},
    {"BuffTriggerBullet", "BulletCfg"},    {"BuffTriggerBuffByAccDamage", "BuffCfg", 2},
    {"BuffTriggerBuffByStage", "BuffCfg"},
};
constexpr ArgsOf SKILL_ARGS[] = {
    {"SkillTowerWS", "MonsterCfg"},
    {"SkillTowerDJ_1", "SkillCfg"},
    {"SkillTowerDJ_2", "SkillCfg"},
};
template <class T>
void CheckArgs(const TableRows& rows, const T& record, std::span<const ArgsOf> classes) {
  for (const ArgsOf& c : classes) {
    if (c.actor != record.Actor) continue;
    if (record.Args.size() <= c.first) rows.Report(record, "Args", fmt::format("{} needs Args", c.actor));
    for (std::size_t i = c.first; i < record.Args.size(); ++i)
      if (record.Args[i]) rows.Refer(record, "Args", c.kind, fmt::to_string(record.Args[i]));
  }
}

bool IsOneOf(std::string_view name, std::initializer_list<std::string_view> names) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

std::string_view TriggeredBy(ETriggerType type) {
  switch (type) {
    case ETriggerType::OnHit:
    case ETriggerType::OnDoSkill:
    case ETriggerType::OnDamage:
    case ETriggerType::OnSkillStart:
    case ETriggerType::OnCreateDamage: return "SkillCfg";
    case ETriggerType::OnBulletHit:
    case ETriggerType::OnBulletHide: return "BulletCfg";
    default: return "";
  }
}

void CheckBuffs(const TableRows& rows) {
  for (const BuffCfg& buff : BuffConfig::GetList()) {
    const auto needs = [&](std::string_view field, bool isMet, std::string reason) {
      if (!isMet) rows.Report(buff, field, fmt::format("{} {}", buff.Actor, reason));
    };
    const ETriggerType trigger = buff.TriggerType;
    needs("TriggerType",
          trigger != ETriggerType::OnSkillEnd && trigger != ETriggerType::OnChangeTime &&
              trigger != ETriggerType::OnAccDamageCount && trigger != ETriggerType::OnControl,
          fmt::format("waits for {}, which never happens", EnumName(trigger)));
    needs("TriggerOdds", buff.TriggerOdds > 0, "never triggers with odds of 0");
    const bool hearsNothing = trigger == ETriggerType::OnDoSkill || trigger == ETriggerType::OnDamage ||
                              trigger == ETriggerType::OnBulletHide ||
                              IsOneOf(buff.Actor, {"BuffCreateArea", "BuffDoSplash", "BuffTriggerBullet"});
    needs("TriggerIDs", !hearsNothing || !buff.TriggerIDs.empty(),
          fmt::format("with {} has to say whom it answers to", EnumName(trigger)));
    if (const std::string_view kind = TriggeredBy(trigger); !kind.empty())
      for (int id : buff.TriggerIDs) rows.Refer(buff, "TriggerIDs", kind, fmt::to_string(id));
    if (buff.TargetType == EBuffTargetType::Skill || buff.TargetType == EBuffTargetType::Buff)
      for (int id : buff.TargetIDs)
        if (id != -1)
          rows.Refer(buff, "TargetIDs", buff.TargetType == EBuffTargetType::Skill ? "SkillCfg" : "BuffCfg",
                     fmt::to_string(id));

    needs("MaxLayer",
          buff.MaxLayer == 1 ||
              !IsOneOf(buff.Actor, {"BuffBleed", "BuffBurn", "BuffDianWang", "BuffSpeed", "BuffStopMove", "BuffWang"}),
          "piles up without a MaxLayer of 1");
    needs("BindType", buff.BindType == EBindType::Home || buff.Actor != "BuffGlobal",
          "belongs to the home: everybody who has it hands out a copy");
    needs("BindType", buff.BindType == EBindType::Monster || !IsOneOf(buff.Actor, {"BuffDianWang", "BuffWang"}),
          "holds nobody but enemies: its BindType is Monster");
    needs("TargetIDs",
          buff.TargetType != EBuffTargetType::TowerOccupation || buff.TargetIDs == std::vector{-1} ||
              buff.Actor != "BuffAddAttr",
          "reaches all towers only with -1");
    needs("Args", buff.Args.size() % 2 == 0 || buff.Actor != "BuffAddProp", "gives props and counts");
    CheckArgs(rows, buff, BUFF_ARGS);
    for (std::size_t i = 0; i < std::min(buff.AttrTypes.size(), buff.AttrValues.size()); ++i)
      if (buff.AttrTypes[i] == EAttr::ChangeBullet)
        rows.Refer(buff, "AttrValues", "BulletCfg", fmt::to_string(buff.AttrValues[i]));
  }
}

void CheckCards(const TableRows& rows) {
  std::set<int> brought;  // by levels of the home
  for (const BaseUpgradeCfg& level : BaseUpgradeConfig::GetList())
    brought.insert(level.RandBuffID.begin(), level.RandBuffID.end());
  for (const RandBuffCfg& card : RandBuffConfig::GetList()) {
    if (!card.AutoEquip && !brought.contains(card.ID))
      rows.Report(card, "ID", "is never offered: it needs AutoEquip, or a level in BaseUpgrade.csv that brings it");
    if (card.MaxNum < 1) rows.Report(card, "MaxNum", "a card that can never be taken");
    if (const BuffCfg* buff = BuffConfig::Get(card.ID);
        buff && (buff->Name.empty() || buff->Desc.empty() || buff->Icon.empty()))
      rows.Report(card, "ID", fmt::format("the buff {} needs Name, Desc and Icon to be a card", card.ID.value));
    for (std::size_t i = 0; i < std::min(card.ConditionType.size(), card.Condition.size()); ++i) {
      const int type = card.ConditionType[i];
      const std::string_view kind = type == 1   ? "TowerInfoCfg"
                                    : type == 3 ? "SkillCfg"
                                    : type == 4 ? "RandBuffCfg"
                                                : "";
      if (!kind.empty()) rows.Refer(card, "Condition", kind, fmt::to_string(card.Condition[i]));
      if (type < 1 || type > 5) rows.Report(card, "ConditionType", "conditions go from 1 to 5");
    }
  }
}

// ---- skills
void CheckSkills(const TableRows& rows) {
  for (const SkillCfg& skill : SkillConfig::GetList()) {
    const bool summons = IsOneOf(skill.Actor, {"SkillTowerSummoner", "SkillTowerWS"});
    if (skill.Bullet) rows.Refer(skill, "Bullet", summons ? "MonsterCfg" : "BulletCfg", fmt::to_string(skill.Bullet));
    if (skill.Ratio < 1) rows.Report(skill, "Ratio", "a hit needs at least 1 percent");
    if (IsOneOf(skill.Actor, {"SkillBSZL", "SkillZDZY", "SkillTowerDJ_1", "SkillTowerGL_1"}) && skill.Effect.empty())
      rows.Report(skill, "Effect", fmt::format("{} does nothing without its Effect", skill.Actor));
    if (skill.Actor == "SkillHomeLaser" && skill.Args.size() != 5)
      rows.Report(skill, "Args", "SkillHomeLaser needs five: skill, chance, cool-down, width, unit");
    if (skill.Actor == "SkillGw_09" && !skill.Enemy) rows.Report(skill, "Enemy", "SkillGw_09 leaves enemies behind");
    CheckArgs(rows, skill, SKILL_ARGS);
    for (std::size_t i = 0; i < std::min(skill.BuffTrigger.size(), skill.BuffTarget.size()); ++i) {
      const ESkillBuffAddType target = skill.BuffTarget[i];
      const BuffCfg* buff = BuffConfig::Get(skill.BuffTrigger[i]);
      if (target != ESkillBuffAddType::Self && target != ESkillBuffAddType::Target)
        rows.Report(skill, "BuffTarget", "only Self and Target receive buffs");
      else if (target == ESkillBuffAddType::Target && buff && buff->BindType != EBindType::None &&
               buff->BindType != EBindType::Monster)
        rows.Report(
            skill, "BuffTrigger",
            fmt::format("the buff {} misses the target, its BindType is {}", buff->ID, EnumName(buff->BindType)));
    }
  }
  // The home and summoned units have times of their own.
  const auto needTimes = [&](const std::vector<int>& skills) {
    for (int id : skills)
      if (const SkillCfg* skill = SkillConfig::Get(id);
          skill && (skill->AnimTime < 1 || skill->AtkTime < 1) &&
          IsOneOf(skill->Actor, {"SkillTower", "SkillTowerNoTarget", "SkillTowerTrigger", "SkillHero", "SkillHeroLS",
                                 "SkillHeroMY", "SkillHeroSD"}))
        rows.Report(*skill, "AnimTime", fmt::format("{} needs AnimTime and AtkTime", skill->Actor));
  };
  for (const TowerInfoCfg& tower : TowerInfoConfig::GetList())
    if (tower.Type == ETowerType::Tower) needTimes(tower.Skills);
  for (const RoleCfg& hero : RoleConfig::GetList()) needTimes(hero.Skills);
}

// What the code reads as whole numbers, and what waves add to in ten-thousandths; 0 where the table is free.
int ExpectedDivide(EAttr attribute) {
  switch (attribute) {
    case EAttr::AtkBonus:
    case EAttr::HpBonus: return 10000;
    case EAttr::CircleRange:
    case EAttr::Continue:
    case EAttr::Bullet:
    case EAttr::Pass:
    case EAttr::Refraction:
    case EAttr::Grid:
    case EAttr::Count:
    case EAttr::ChangeBullet:
    case EAttr::Stage:
    case EAttr::SummonNumber:
    case EAttr::Coin: return 1;
    default: return 0;
  }
}

// Whether each of these rows leads to another one for ever.
template <class Row, class F>
bool IsEndless(const Row& first, std::size_t count, F next) {
  for (const Row* row = &first; row; row = next(*row))
    if (count-- == 0) return true;
  return false;
}

// What comes out of somebody who falls.
const MonsterCfg* LeftBehind(const MonsterCfg& monster) {
  for (int id : monster.Skills)
    if (const SkillCfg* skill = SkillConfig::Get(id); skill && skill->Actor == "SkillGw_09")
      return MonsterConfig::Get(skill->Enemy);
  return nullptr;
}

void CheckMonsters(const TableRows& rows) {
  for (const MonsterCfg& monster : MonsterConfig::GetList())
    if (IsEndless(monster, MonsterConfig::GetList().size(), LeftBehind))
      rows.Report(monster, "Skills", "what it leaves behind leaves others for ever");
}

void CheckAttributes(const TableRows& rows) {
  for (const AttributeCfg& attribute : AttributeConfig::GetList()) {
    if (const int expected = ExpectedDivide(attribute.ID); expected && attribute.Divide != expected)
      rows.Report(attribute, "Divide", fmt::format("the code reads {} with {}", EnumName(attribute.ID), expected));
    else if (attribute.Divide < 1)
      rows.Report(attribute, "Divide", "at least 1");
    if (IsEndless(attribute, AttributeConfig::GetList().size(),
                  [](const AttributeCfg& row) { return AttributeConfig::Get(row.BonusID); }))
      rows.Report(attribute, "BonusID", "a bonus of a bonus for ever");
  }
}
}  // namespace

void CheckFight(const TableRows& rows) {
  CheckBuildings(rows);
  CheckPools(rows);
  CheckBuffs(rows);
  CheckCards(rows);
  CheckSkills(rows);
  CheckMonsters(rows);
  CheckAttributes(rows);
}
