#pragma once
#include "config/Config.h"

// What can be placed on the board, and the kinds of towers.

struct BuildingCfg {
  int ID = 0;  // type x 10000 + a number; of towers kind x 100 + quality
  EBuildingType BuildingType{};
  int Quality = 0;
  Id<struct TowerInfoCfg> BindID;  // the kind of a tower, and of the home
  std::string Name, Desc;
  TemplateName Res;
  IconName Icon;
  bool AdUnlock = false;  // may be offered behind an ad
  bool InEditor = false;
  std::vector<EBuildingOperate> Operate;  // without Rotate it is placed as authored
  std::vector<std::vector<int>> Shape;    // 0 empty, 1 connector, above 1 occupied
  int StandbyScale = 50;                  // hundredths
  TemplateName SetEffect;
  FIELDS(ID, BuildingType, Quality, BindID, Name, Desc, Res, Icon, AdUnlock, InEditor, Operate, Shape, StandbyScale,
         SetEffect)
};
using BuildingConfig = ConfigTable<BuildingCfg>;
constexpr EBuildingType TypeOfBuilding(int id) { return static_cast<EBuildingType>(id / 10000); }
constexpr int TowerBuilding(int kind, int quality) {
  return static_cast<int>(EBuildingType::Tower) * 10000 + kind * 100 + quality;
}
constexpr int KindOfTower(int id) { return id % 10000 / 100; }

struct TowerInfoCfg {
  int Key = 0;
  TextKey Name;
  Id<struct QualityCfg> Quality;
  std::vector<IconName> IconQuality;  // the first is the usual one
  TextKey Description;
  std::vector<EEnemyType> TargetTypes;
  Id<struct UnLockCfg> Unlock;
  ETowerType Type{};
  std::vector<EAttr> AttrTypes;
  std::vector<int> AttrValues;
  Ids<struct SkillCfg> Skills;  // of the home: one for each of its cannons
  Ids<struct BuffCfg> Buffs;
  Ids<struct BuffCfg> StarUpBuff;  // the n-th comes with star n, 0 for none
  FIELDS(Key, Name, Quality, IconQuality, Description, TargetTypes, Unlock, Type, AttrTypes, AttrValues, Skills, Buffs,
         StarUpBuff)
};
inline constexpr int TRAP = 8;  // the kind that lies on the road
using TowerInfoConfig = ConfigTable<TowerInfoCfg, &TowerInfoCfg::Key>;

// Two equal towers of kind k and quality q become what row k x 100 + q + 1 says.
struct TowerMergeCfg {
  int Key = 0;
  Id<struct TowerInfoCfg> Type;
  int Level = 0;
  std::vector<EAttr> MergeAttributeType;
  std::vector<int> MergeAttributePower;
  FIELDS(Key, Type, Level, MergeAttributeType, MergeAttributePower)
};
using TowerMergeConfig = ConfigTable<TowerMergeCfg, &TowerMergeCfg::Key>;

// A tower of level L has the attributes and buffs of every row of its kind up to L.
struct TowerUpLevelCfg {
  int ID = 0, Level = 0;
  Id<struct TowerInfoCfg> TowerInfoId;
  std::vector<EAttr> AttributeType;
  std::vector<int> AttributeParameter;
  Ids<struct BuffCfg> Buff;
  Id<struct SkillCfg> UnlockSkill;
  Ids<struct PropCfg> NeedItemType;  // paid to reach this level
  std::vector<int> NeedItemNum;
  FIELDS(ID, Level, TowerInfoId, AttributeType, AttributeParameter, Buff, UnlockSkill, NeedItemType, NeedItemNum)
};
using TowerUpLevelConfig = ConfigTable<TowerUpLevelCfg>;

struct RandBuildingCfg {
  int ID = 0;
  int Type = 0;          // 1: exactly these, in order; 2: drawn by weight
  std::vector<int> IDs;  // buildings; kinds of towers where a level names the row as its TowerRandPool
  std::vector<int> Weights;
  FIELDS(ID, Type, IDs, Weights)
};
using RandBuildingConfig = ConfigTable<RandBuildingCfg>;
