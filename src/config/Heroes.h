#pragma once
#include "config/Config.h"

struct RoleCfg {
  int ID = 0;
  TextKey Name, Desc;
  TemplateName Res;
  int Scale = 100, BuffScale = 100, HpBarScale = 100;  // hundredths
  Id<struct UnLockCfg> Unlock;
  std::vector<EAttr> BaseAttrType;
  std::vector<int> BaseAttrValue;
  int AlertDistance = 100;  // hundredths of the sensor as drawn
  int Speed = 0;            // hundredths of a unit a second
  Ids<struct SkillCfg> Skills;
  std::vector<int> Buffs;
  int Type = 0;
  IconName CircleHead;
  Named<"Picture", "collect/"> BustImg;
  Id<struct QualityCfg> Quality;
  std::vector<EEnemyType> Target;
  FIELDS(ID, Name, Desc, Res, Scale, BuffScale, HpBarScale, Unlock, BaseAttrType, BaseAttrValue, AlertDistance, Speed,
         Skills, Buffs, Type, CircleHead, BustImg, Quality, Target)
};
using RoleConfig = ConfigTable<RoleCfg>;

// A hero of level L has the attributes of his rows from 2 to L.
struct RoleUpLevelCfg {
  int ID = 0, Level = 0;
  Id<struct RoleCfg> RoleId;
  std::vector<EAttr> BaseAttrType;
  std::vector<int> BaseAttrValue;
  Id<struct BuffCfg> BuffId;
  Ids<struct PropCfg> CostType;  // paid to reach this level
  std::vector<int> CostValue;
  FIELDS(ID, Level, RoleId, BaseAttrType, BaseAttrValue, BuffId, CostType, CostValue)
};
using RoleUpLevelConfig = ConfigTable<RoleUpLevelCfg>;
