#pragma once
#include "engine/Fields.h"

// Values that tables, rules and windows share. Tables write them by name; assets and saves keep the numbers, so a
// member never changes its value.

enum class EAttr {
  Atk = 1,
  Hp = 2,
  AtkRange = 3,
  AtkSpeed = 4,
  CriOdds = 5,
  CriDamage = 6,
  CoolDown = 7,
  Duration = 8,
  LongDamage = 9,
  Heal = 10,
  Radius = 11,
  CircleRange = 12,
  Continue = 13,
  ContinueInterval = 14,
  SplashDamage = 15,
  HealByLose = 16,
  SecondsDamage = 17,
  DamageByMaxHp = 18,
  Bullet = 19,
  Pass = 20,
  Back = 21,
  BulletDistance = 22,
  Speed = 23,
  Refraction = 24,
  Grid = 25,
  Gun = 26,
  Count = 27,
  ChangeBullet = 28,
  ChangeDuration = 29,
  ChangeSize = 30,
  Jump = 31,
  Stage = 32,
  Style = 33,
  TowerLock = 34,
  DamageByHp = 35,
  SpeedBonus = 101,
  GiddyDuration = 102,
  BurnDuration = 103,
  StopMoveDuration = 104,
  Tow = 105,
  AtkBonus = 201,
  HpBonus = 202,
  AtkRangeBonus = 203,
  AtkSpeedBonus = 204,
  CriOddsBonus = 205,
  CriDamageBonus = 206,
  CoolDownReduction = 207,
  DurationBonus = 208,
  BurnDamageBonus = 209,
  HealBonus = 210,
  RadiusBonus = 211,
  TriggerOdds = 212,
  BulletDistanceBonus = 213,
  ExpBonus = 214,
  TowBonus = 215,
  RangMin = 216,
  RangMax = 217,
  SummonNumber = 301,
  Coin = 302,
  CoinBonus = 303,
  Exp = 304,
  IgnoreControl = 305,
  SecKillOdds = 401,
};
template <>
struct EnumRange<EAttr> {
  static constexpr int First = 0, Count = 402;
};
// Where an entry of an attribute set came from.
enum class EAttrFrom { Skill = 0, Buff = 1, Self = 2, Talent = 3, Merge = 4, VIP = 5, BaseCultivate = 6 };

// ---- the board and who stands on it
enum class EBuildingType { None = 0, Home = 1, Road = 2, Hole = 3, Tower = 4, Wall = 5, RaidPoint = 6 };
enum class EBuildingOperate { Save = 0, Rotate = 1, Cancel = 2, Flag = 3, Delete = 4 };
enum class ETowerType { None = 0, Tower = 1, Skill = 2 };
enum class EEnemyType { None = 0, Ground = 1, Fly = 2, Invalid = 3 };  // also what an actor may aim at
enum class EEnemyQuality { None = 0, Small = 1, Normal = 2, Elite = 3, Boss = 4 };

// ---- skills and buffs
enum class ESkillType {
  None = 0,
  Mat = 1,
  Fire = 2,
  Electric = 3,
  Ice = 4,
  Wind = 5,
  Boom = 6,
  Bullet = 7,
  Ground = 8,
  Energy = 9
};
enum class ESkillTargetType { None = 0, Active = 1, Passive = 2 };  // None: no screen lists the skill
enum class ESkillBuffAddType { Init = 0, Self = 1, Target = 2, Hero = 3 };
enum class EBuffEffectType {
  None = 0,
  Frost = 1,
  Giddy = 2,
  Palsy = 3,
  Back = 4,
  Burn = 5,
  Freeze = 6,
  Slow = 7,
  Stop = 8
};
enum class EBindType { None = 0, Hero = 1, Tower = 2, Monster = 3, Home = 4, MyAll = 5 };
enum class ETriggerType {
  OnAdd = 0,
  OnHit = 1,
  OnHurt = 2,
  OnTargetDead = 3,
  OnSelfDead = 4,
  OnDoSkill = 5,
  OnSkillEnd = 6,
  OnDamage = 7,
  OnChangeTime = 8,
  OnAccDamageCount = 9,
  OnHpChange = 10,
  OnTime = 11,
  OnControl = 12,
  OnAddReward = 13,
  OnSettle = 14,
  OnBulletHit = 15,
  OnEnemyHurt = 16,
  OnSkillStart = 17,
  InRange = 18,
  OnWillDead = 19,
  OnCross = 20,
  OnSelfHide = 21,
  OnCreateDamage = 22,
  OnBulletHide = 23,
  OnWaveComplete = 24,
  OnCriticalDamage = 25,
  Custom = 99,
};
enum class EBuffTriggerCondition { None = 0, HpHigher = 1, HpBelow = 2, QualityLow = 3, WaveComplete = 4 };
enum class EBuffTargetType {
  None = 0,
  Skill = 1,
  Buff = 2,
  Self = 3,
  Target = 4,
  SkillType = 5,
  BuffEffectType = 6,
  MonsterQuality = 7,
  EnemyType = 8,
  TowerOccupation = 9,
  SkillOccupation = 10,
};

// ---- what a player owns and buys
enum class ERewardType {
  None = 0,
  Coin = 1,
  Diamond = 2,
  Talent = 3,
  HeroChip = 4,
  Hero = 5,
  NoAdCard = 7,
  Stamina = 10,
  VipExp = 11,
  SkillPoint = 13,
  Tower = 101,
  Box = 201,
};
template <>
struct EnumRange<ERewardType> {
  static constexpr int First = 0, Count = 202;
};
enum class EShopType { None = 0, Box = 1, Discount = 2, Resource = 3, Diamond = 4, MonthCard = 5, Ticket = 6 };
enum class EBuyType { None = 0, Free = 1, Ad = 2, Prop = 3, Iap = 4, Share = 5 };
enum class EShopGainType {
  None = 0,
  NoAdInDay = 1,
  CleanTimes = 2,
  ChallengeTimes = 3,
  StaminaMax = 4,
  OfflineMaxHours = 5,
  NoAdForever = 6,
  NoInterstitialAdForever = 7,
  Max = 99,
};
enum class ETalentTarget { None = 0, Home = 1, Tower = 2, Skill = 3, Hero = 4, Battle = 5 };
enum class EActivityCost { Free = 0, Prop = 1, AD = 2, Share = 3, IAP = 4 };
enum class EActivityRefreshType { NoRefresh = 0, Daily = 1, Weekly = 2 };
enum class EActivityGiftTriggerType { None = 0, LevelPass = 1, LevelFailed = 2 };

// ---- levels, progress, tutorial, languages
enum class EBattleType { Main = 0, Dragon = 1 };
enum class ELevelMode { All = -1, Normal = 0, Hero = 1, Epic = 2 };
template <>
struct EnumRange<ELevelMode> {
  static constexpr int First = -1, Count = 4;
};
enum class ELevelDifficulty { None = 0, Easy = 1, Hard = 2, Hell = 3 };
enum class EChallengeType { None = 0, Dragon = 1 };
enum class EUnlockType {
  None = 0,  // always open
  PlayerLevel = 1,
  PassLevel = 2,
  Ad = 3,
  EnterLevel = 4,
  UseProp = 5,  // a hero who is a reward
  Hero = 6,
  ChooseBuff = 7,
  StarBuff = 8,
};
enum class EFunctionType { None = 0, Tower = 1, Role = 2, Skill = 3, Function = 4, Challenge = 5, Head = 6 };
enum class EGuideType { None = 0, Talk = 1, Click = 2, Move = 3, NoClick = 4 };
// What must hold before the player is asked: he has used up his offers, has Pennies for others, and
// Coins for a talent, of which he has none yet.
enum class EGuideNeed { None = 0, EmptyTray = 1, Pennies = 2, FirstTalent = 3 };
// What he does that ends a step, wherever he does it.
enum class EGuideEnd { None = 0, Merge = 1, Skill = 2 };
enum class EGuideTriggerType {
  None = 0,
  Wave = 1,
  CreateMonster = 2,
  TowerCanUp = 3,
  MonsterHpChange = 4,
  FunctionUnlock = 5,
  LevelPassed = 6,
  BattleState = 7,
  NoGridOnRoadAvailable = 8,
  NoGridOnRoadAdAvailable = 9,
};
enum class ELanguageType {
  None = 0,
  Chinese = 1,
  English = 2,
  ZhChinese = 3,
  French = 4,
  German = 5,
  Japanese = 6,
  Korean = 7,
  Spanish = 8,
  Portuguese = 9,
};

// ---- rows that the code names
enum class EAudio {
  MusicMain = 1,
  MusicBattle = 2,
  MusicBuilding = 3,
  MusicShop = 51,
  ButtonClick = 101,
  Upgrade = 102,
  SettleWin = 103,
  SettleFailed = 104,
  ClaimReward = 105,
  TowerMerge = 201,
  BuildingPlace = 202,
  EnemyDead = 301,
  BuffSelected = 401,
  BuffAppear = 402,
  TalentUpgrade = 501,
  SwitchMainTab = 601,
  SettleStar = 701,
  TowerUpgrade = 801,
  BossComing = 802,
  Revive = 803,
  Raid = 804,
  HomeDead = 805,
  Clack = 904,
  Tornado = 2005,
  Net = 2006,
  Bleat = 2007,
  Portal = 2008,
};
template <>
struct EnumRange<EAudio> {
  static constexpr int First = 1, Count = 2008;
};
// Each is what the player gets for the ad.
enum class EAd {
  Bargains = 1001,  // other ones
  Road = 2001,
  BattleSpeed = 2002,
  LockedOffer = 2003,
  StorageSlot = 2004,
  TowerKinds = 2101,  // other ones
  Cards = 2201,       // other ones
  AllCards = 2202,
  DoubleReward = 2203,
  Revival = 2204,
  Pennies = 2205,
  BattleBoost = 2207,
  DoubleSignIn = 4001,
  Patrol = 4002,
};
template <>
struct EnumRange<EAd> {
  static constexpr int First = 1001, Count = 3002;
};
