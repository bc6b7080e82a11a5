#pragma once
#include "config/Config.h"

// How everybody fights: skills, buffs, bullets and the attributes they change.

struct SkillCfg {
  int ID = 0;
  std::vector<ESkillType> Types;
  ESkillTargetType SkillType{};
  int TriggerOdds = 0;  // percent, or every n-th attack
  TextKey Name, Desc;
  IconName Icon;
  TemplateName Effect;
  Id<struct AudioCfg> Audio;
  SkillClass Actor;
  std::string Anim;
  int AnimTime = 0, AtkTime = 0;  // milliseconds
  bool ShakeScreen = false;
  int Bullet = 0;   // of a summoning skill the unit it sends out
  int Ratio = 100;  // percent of the owner's damage
  std::vector<EAttr> AttrTypes;
  std::vector<int> AttrValues;
  Ids<struct BuffCfg> BuffTrigger;
  std::vector<ESkillBuffAddType> BuffTarget;
  std::vector<int> Args;  // each class reads its own
  Id<struct MonsterCfg> Enemy;
  FIELDS(ID, Types, SkillType, TriggerOdds, Name, Desc, Icon, Effect, Audio, Actor, Anim, AnimTime, AtkTime,
         ShakeScreen, Bullet, Ratio, AttrTypes, AttrValues, BuffTrigger, BuffTarget, Args, Enemy)
};
using SkillConfig = ConfigTable<SkillCfg>;

struct BuffCfg {
  int ID = 0;
  TextKey Name, Desc;
  IconName Icon;
  BuffClass Actor;
  EBuffEffectType EffectType{};
  EBindType BindType{};
  int BindID = -1;              // the hero, tower kind, enemy or cannon it is bound to; -1 for all
  int BindSummon = 0;           // 1: a tower keeps it for the units it sends out
  std::vector<int> TriggerIDs;  // skills or bullets; empty for any
  ETriggerType TriggerType{};
  int TriggerTimes = 0;   // 0 for always
  int TriggerOdds = 100;  // percent
  std::vector<EBuffTriggerCondition> TriggerCondition;
  std::vector<int> Conditions;
  EBuffTargetType TargetType{};
  std::vector<int> TargetIDs;
  std::vector<int> Args;  // each class reads its own
  std::vector<EAttr> AttrTypes;
  std::vector<int> AttrValues;
  TemplateName Effect;
  int MaxLayer = 0;           // 0 for any number
  bool IsDisposable = false;  // further layers add nothing, and a run does not keep it
  FIELDS(ID, Name, Desc, Icon, Actor, EffectType, BindType, BindID, BindSummon, TriggerIDs, TriggerType, TriggerTimes,
         TriggerOdds, TriggerCondition, Conditions, TargetType, TargetIDs, Args, AttrTypes, AttrValues, Effect,
         MaxLayer, IsDisposable)
};
using BuffConfig = ConfigTable<BuffCfg>;

// The cards of a run: which buffs are offered, when and how often.
struct RandBuffCfg {
  Id<struct BuffCfg> ID;
  std::vector<int> ConditionType;  // 1 Num buildings of kind c, 3 heroes with skill c, 4 card c taken Num times, 5 home
                                   // lost Num / 10000
  std::vector<int> Condition, ConditionNum;
  int Star = 0;
  int MaxNum = 1;
  int Weight = 1000;
  Id<struct QualityCfg> Quality;
  int UseType = 0;         // 1: a card of defence
  bool AutoEquip = false;  // offered from the first run on; others wait for the base
  FIELDS(ID, ConditionType, Condition, ConditionNum, Star, MaxNum, Weight, Quality, UseType, AutoEquip)
};
using RandBuffConfig = ConfigTable<RandBuffCfg>;

struct BulletCfg {
  int ID = 0;
  TemplateName Res;
  int AnimPlayTime = 0;  // milliseconds
  TemplateName Shoot, Hit;
  Id<struct AudioCfg> ShootSound, HitSound, FlySound;
  int Speed = 0, Size = 100;  // hundredths
  FIELDS(ID, Res, AnimPlayTime, Shoot, Hit, ShootSound, HitSound, FlySound, Speed, Size)
};
using BulletConfig = ConfigTable<BulletCfg>;

struct AttributeCfg {
  EAttr ID{};
  TextKey NamePlus, NameMinus;
  Named<"Picture", "collect/"> Icon;
  int Divide = 1;  // turns the stored integer into the value
  bool IsInt = false, IsPercent = false;
  EAttr BonusID{};  // raises this one: value x (1 + bonus)
  FIELDS(ID, NamePlus, NameMinus, Icon, Divide, IsInt, IsPercent, BonusID)
};
using AttributeConfig = ConfigTable<AttributeCfg>;

namespace AttrExt {
// What an attribute is called that gives so much, or takes it.
inline const TextKey& Name(const AttributeCfg& attribute, double value) {
  return value < 0 && !attribute.NameMinus.empty() ? attribute.NameMinus : attribute.NamePlus;
}
}  // namespace AttrExt
