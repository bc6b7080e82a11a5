#pragma once
#include "config/Config.h"

// What a player grows by and what opens on the way.

struct UnLockCfg {
  int ID = 0;
  EUnlockType UnlockType{};
  int Condition = 0;  // the level, ad, hero, buff or star buff, by UnlockType
  TextKey Title;
  EFunctionType FunctionType{};
  int FunctionID = 0;  // the tower kind or hero that opens
  TextKey FunctionName;
  int MainTabIndex = 0;
  std::string Atlas, Icon;
  TextKey Desc;  // what it brings; towers, skills and heroes have their own
  FIELDS(ID, UnlockType, Condition, Title, FunctionType, FunctionID, FunctionName, MainTabIndex, Atlas, Icon, Desc)
  static constexpr std::size_t LATER = 1;
};
using UnLockConfig = ConfigTable<UnLockCfg>;
// Without any condition.
inline bool IsOpenFromTheStart(int unlock) {
  const UnLockCfg* row = UnLockConfig::Get(unlock);
  return row && row->UnlockType == EUnlockType::None;
}

// One chain, in the order of the rows.
struct TalentCfg {
  int ID = 0;
  std::vector<ETalentTarget> TargetType;
  std::vector<EAttr> AttriType;
  std::vector<int> AttriValue;
  Ids<struct PropCfg> CostType;
  std::vector<int> CostValue;
  TextKey Name, Desc;
  IconName Icon;
  FIELDS(ID, TargetType, AttriType, AttriValue, CostType, CostValue, Name, Desc, Icon)
};
using TalentConfig = ConfigTable<TalentCfg>;

// The levels of the home; what they add sums up.
struct BaseUpgradeCfg {
  int ID = 0;
  std::string Desc;
  std::vector<EAttr> Attr;
  std::vector<int> Value;
  Ids<struct BuffCfg> BuffID;
  Ids<struct RandBuffCfg> RandBuffID;  // cards offered from this level on
  Ids<struct PropCfg> CostID;
  std::vector<int> CostNum;
  FIELDS(ID, Desc, Attr, Value, BuffID, RandBuffID, CostID, CostNum)
};
using BaseUpgradeConfig = ConfigTable<BaseUpgradeCfg>;

struct HeadCfg {
  int ID = 0;
  TextKey Name;
  std::string Sprite, Atlas;
  Id<struct UnLockCfg> UnlockID;
  FIELDS(ID, Name, Sprite, Atlas, UnlockID)
};
using HeadConfig = ConfigTable<HeadCfg>;

struct HeadFrameCfg {
  int ID = 0;
  TextKey Name;
  std::string Sprite, Atlas;
  Id<struct UnLockCfg> UnlockID;
  FIELDS(ID, Name, Sprite, Atlas, UnlockID)
};
using HeadFrameConfig = ConfigTable<HeadFrameCfg>;

// One step of the tutorial. The steps of a group run in the order of the rows.
struct GuideCfg {
  int ID = 0, Group = 0;
  Id<struct GuideTriggerCfg> TriggerId;
  EGuideType GuideType{};
  TextKey Talk, Desc;
  std::string UIName;  // a window, or "BattleRoot" for the board
  std::vector<std::string> ClickPath, MovePath;
  std::vector<int> DescPos, ClickSize;
  int RotIndex = 0, OffsetIndex = 0;
  Id<struct BuildingCfg> BuildingId;  // offered during this group
  Id<struct RandBuffCfg> RandBuffId;
  int AutoCompleteDelay = 0;  // milliseconds
  bool IsShowMask = false;
  std::vector<int> Args;
  std::vector<EGuideNeed> Needs;
  EGuideEnd EndsBy{};
  FIELDS(ID, Group, TriggerId, GuideType, Talk, Desc, UIName, ClickPath, MovePath, DescPos, ClickSize, RotIndex,
         OffsetIndex, BuildingId, RandBuffId, AutoCompleteDelay, IsShowMask, Args, Needs, EndsBy)
  static constexpr std::size_t LATER = 2;
};
using GuideConfig = ConfigTable<GuideCfg>;

struct GuideTriggerCfg {
  int ID = 0;
  EGuideTriggerType Type{};
  std::vector<int> Parameter;
  Id<struct TimesCfg> TimesID;
  int Delay = 0;  // milliseconds that the player first looks at the window, also in a pause
  int Repeat = 0;
  FIELDS(ID, Type, Parameter, TimesID, Delay, Repeat)
};
using GuideTriggerConfig = ConfigTable<GuideTriggerCfg>;
