#pragma once
#include "config/Config.h"

// Who comes, in which waves, on which boards.

struct MonsterCfg {  // enemies, and the units that towers send out
  int ID = 0;
  Id<struct MonsterInfoCfg> MonsterInfoId;
  EEnemyQuality Quality{};
  TemplateName Res;
  std::string Skin;
  std::string Args;  // each class reads its own
  Ids<struct MonsterCfg> ChangeOrder;
  int Scale = 100, UIScale = 100, BuffScale = 100, HpBarScale = 100;  // hundredths
  TemplateName DeathEffect;
  int Atk = 0;
  double HP = 0;
  int Speed = 0, Distance = 0;  // hundredths
  std::vector<EEnemyType> TargetTypes;
  int AlertDistance = 0;  // hundredths
  EEnemyType Type{};
  Ids<struct SkillCfg> Skills;
  Ids<struct BuffCfg> Buffs;
  std::vector<EAttr> AttrTypes;
  std::vector<int> AttrValues;
  Ids<struct TowerInfoCfg> RecommendTower;
  std::vector<TextKey> Speech;
  bool IfWaveClean = false;  // a unit that leaves with its wave
  FIELDS(ID, MonsterInfoId, Quality, Res, Skin, Args, ChangeOrder, Scale, UIScale, BuffScale, HpBarScale, DeathEffect,
         Atk, HP, Speed, Distance, TargetTypes, AlertDistance, Type, Skills, Buffs, AttrTypes, AttrValues,
         RecommendTower, Speech, IfWaveClean)
};
using MonsterConfig = ConfigTable<MonsterCfg>;

struct MonsterInfoCfg {
  int ID = 0;
  IconName Icon, IconRound;
  EEnemyQuality Quality{};
  TextKey Name, Desc;
  std::string Res;
  std::vector<EEnemyType> TargetTypes;
  EEnemyType Type{};
  std::vector<int> Skills;
  FIELDS(ID, Icon, IconRound, Quality, Name, Desc, Res, TargetTypes, Type, Skills)
};
using MonsterInfoConfig = ConfigTable<MonsterInfoCfg>;

struct WaveCfg {
  int ID = 0;                      // level x 100 + wave
  std::vector<int> Amplification;  // percent more hit points, attack
  int ReviveAttack = 0;
  Ids<struct PropCfg> SettleType;  // paid if the level ends in this wave
  std::vector<int> SettleValue;
  Ids<struct PropCfg> FirstRewardType;
  std::vector<int> FirstRewardNum;
  ListText<";||", struct PropCfg> DropBox;              // one group a box, each carried by a random enemy
  ListText<";||", struct MonsterCfg> Raid;              // one group a side hole
  ListText<"  |"> RaidStart;                            // the tick and the effect that goes with it
  ListText<" ;|", struct MonsterCfg> Group_1, Group_2;  // who comes on the first and the second road
  Id<struct RandBuildingCfg> FirstRandBuilding, RandBuilding;
  int RoadRate = 0, MustBuildingRate = 0;  // ten-thousandths
  int Coin = 0;
  int MonsterSpeechNum = 0;
  int WaveExp = 0;
  FIELDS(ID, Amplification, ReviveAttack, SettleType, SettleValue, FirstRewardType, FirstRewardNum, DropBox, Raid,
         RaidStart, Group_1, Group_2, FirstRandBuilding, RandBuilding, RoadRate, MustBuildingRate, Coin,
         MonsterSpeechNum, WaveExp)
};
using WaveConfig = ConfigTable<WaveCfg>;

// What the n-th card of a run costs.
struct WaveExpCfg {
  int ID = 0, ChosseCostExp = 0;
  FIELDS(ID, ChosseCostExp)
};
using WaveExpConfig = ConfigTable<WaveExpCfg>;

struct LevelCfg {
  int ID = 0;  // mode x 10000 + number
  Ids<struct WaveCfg> WaveID;
  std::string Line;
  Named<"Picture", "level/"> Icon, IconOverview;
  Picture MapBg;
  ELevelDifficulty Difficulty{};
  LayoutName Map;
  Id<struct AudioCfg> Music;
  TextKey Name;
  ListText<"|; ", struct PropCfg> BoxRewardValue;  // one group for each star
  ListText<"|; "> BoxRewardNum;
  int AutoMerge = 0;  // 1 on, 2 off, else as the player likes it
  bool ShowGetLine = false;
  int TowerNum = 0;
  Id<struct RandBuildingCfg> TowerRandPool;
  bool IsEvening = false;  // lies in the last light of the day
  FIELDS(ID, WaveID, Line, Icon, IconOverview, MapBg, Difficulty, Map, Music, Name, BoxRewardValue, BoxRewardNum,
         AutoMerge, ShowGetLine, TowerNum, TowerRandPool, IsEvening)
  static constexpr std::size_t LATER = 1;
};
using LevelConfig = ConfigTable<LevelCfg>;

struct DragonLevelCfg {
  int Id = 0;
  LayoutName Map;
  Picture MapBg;
  ::Id<struct AudioCfg> Music;
  int ReviveBack = 0;
  Ids<struct MonsterCfg> SegmentGroup_1;  // head first; the next three have an entry for each segment
  std::vector<int> SegmentAdd_1;
  std::vector<ListText<" ||", struct PropCfg>> SegmentReward_1;
  std::vector<int> SegmentBox_1;
  Ids<struct MonsterCfg> SegmentGroup_2;
  std::vector<int> SegmentAdd_2;
  std::vector<ListText<" ||", struct PropCfg>> SegmentReward_2;
  std::vector<int> SegmentBox_2;
  ::Id<struct RandBuildingCfg> RandBuilding;
  int Coin = 0, SegmentExp = 0;
  std::vector<int> UpgradeExp;     // what the n-th card costs; the last entry goes on
  ListText<" |;"> ProgressReward;  // least and most percent, box
  ListText<"|;;", struct PropCfg> WinReward;
  ListText<"|;;", struct PropCfg> CleanReward;
  std::vector<int> Skill, Buff;
  Ids<struct RandBuffCfg> IgnoreChoseBuff;
  FIELDS(Id, Map, MapBg, Music, ReviveBack, SegmentGroup_1, SegmentAdd_1, SegmentReward_1, SegmentBox_1, SegmentGroup_2,
         SegmentAdd_2, SegmentReward_2, SegmentBox_2, RandBuilding, Coin, SegmentExp, UpgradeExp, ProgressReward,
         WinReward, CleanReward, Skill, Buff, IgnoreChoseBuff)
};
using DragonLevelConfig = ConfigTable<DragonLevelCfg, &DragonLevelCfg::Id>;

struct ChallengeCfg {
  EChallengeType Type{};
  int UnlockID = 0;
  std::string Icon;
  TextKey Name;
  int RedType = 0;
  Id<struct TimesCfg> ChallengeTimes;
  Id<struct RewardedVideoCfg> CleanAd;
  Ids<struct PropCfg> RewardTypes;
  FIELDS(Type, UnlockID, Icon, Name, RedType, ChallengeTimes, CleanAd, RewardTypes)
};
using ChallengeConfig = ConfigTable<ChallengeCfg, &ChallengeCfg::Type>;
