#pragma once
#include "config/Config.h"
#include "engine/OrderedMap.h"

struct ConstCfg {
  std::string key;               // the name of a constant
  int value_1 = 0, value_2 = 1;  // a number, or numerator and denominator
  std::string value_3;           // everything else
  FIELDS(key, value_1, value_2, value_3)
};
using ConstConfig = ConfigTable<ConstCfg, &ConstCfg::key>;

struct WeightRule {
  int lower = 0, upper = 0, bonus = 0;  // upper -1: no end
  bool operator==(const WeightRule&) const = default;
  FIELDS(lower, upper, bonus)
};

// Numbers that rules and windows read by name, such as ConstValue::MaxStamina. Each has the value that stands here
// until the tables are loaded; then the row of its name in the table Const sets it for good.
struct ConstValue {
  // Applies the table. A row whose text does not fit is logged and leaves its constant as it is.
  static void Init();
  // False if there is no such constant or the row does not fit it.
  static bool Set(const ConstCfg& row);

  // growth and offline rewards
  inline static int VipExpPerAd = 10;
  inline static int OfflineHour = 2;         // paid by the ad
  inline static int OfflineDurationMax = 8;  // hours

  // offers of a battle
  inline static float EnemyCreateInterval = 1;  // seconds between two enemies of one road
  inline static int BattleRandDefenseOdds = 50;
  inline static int Refresh_Weight = 10;  // added to those odds by each refresh
  inline static int BattleDefaultBuilding = 40101;
  inline static int BattleDefaultRoad = 20101;
  inline static IntPair BattleAddRoadWeight{3, 5000};      // with so few free cells, so much more chance of a road
  inline static OrderedMap<int, int> BattleDecRoadWeight;  // free cells -> change of that chance, ten-thousandths
  inline static int BattleNeedRoadWeight0 = 50, BattleNeedRoadWeight1 = 20;
  inline static int BattleRefreshCost = 15;
  inline static int BattleRefreshTimes = 0;  // the counter of refreshes
  inline static int BattleAdGetCoin = 15;
  inline static int BattleReviveCost = 100;
  inline static std::vector<int> Lock_Ad_icon{101, 102};  // waves whose offers need no ad
  inline static std::vector<int> NextMastLevel{3};        // merged to such a quality, a building is offered again
  inline static float GridAndAtkRangeScale = 0;
  inline static std::vector<int> SettleStarRange{0, 50, 100};  // percent of the home's health for each star
  inline static float RefreshLineFree = 0;
  inline static int AdLineId = 200101;
  inline static OrderedMap<int, int> RecommendTowerWeight;  // quality -> extra weight
  inline static int RecommendGuaranteeTimes = 0;
  inline static int BossHpLevelFactor = 0;
  inline static glm::vec2 BuildingDragOffset{0, 1};  // units, so that the finger does not hide it

  // the box of the shop
  inline static std::vector<WeightRule> SweepWeightRules{{0, 10, 100}, {10, -1, 5000}};
  inline static int GuaranteeTriggerCount = 5;
  inline static int GuaranteeBoxId = 20101;

  // the board
  inline static IntPair MonsterCrazyBuff{30, 4010101};  // after so many seconds an enemy gets this buff
  inline static float CenterOffset = 0.4f, CenterSwitch = 0.6f;
  inline static float SkipGuideWaitTime = 20;
  inline static int SkipGuideMissClickTimes = 3;
  inline static float SettleDelayTime = 1;
  inline static float AutoMergeFlyTime = 0.5f, AutoMergeInterval = 0.3f;
  inline static float MonsterSpeechDuration = 2, BossSpeechDuration = 2, SpeechMinDuration = 1;
  inline static float MinCameraSize = 6;
  inline static float DropBoxSize = 0.5f, DropBoxSpeed = 0.01f;
  inline static std::string MergeEffectAnim = "cool;good;great;perfect";
  inline static glm::vec2 MonsterSpeechInterval{2, 5}, BossSpeechInterval{2, 5};  // shortest and longest wait

  // rewards for sharing, milliseconds
  inline static int ShareClaimDelay = 0, GameClubClaimDelay = 2000;

  // the dragon
  inline static int DragonDelayStart = 10;
  inline static float DragonInvalidDistance = 5;
  inline static float DragonBackSpeed = 0.1f, DragonBackSpeedRevive = 0.2f;

  // before a level: for each mode how many mode buffs may be chosen, and which there are
  inline static std::string LevelModeBuffPool = "1-40101|2-40101;40102;40103|3-40101;40102;40103;40104;40105";
  inline static int DefaultLockTowerMaxNum = 3;

  // stamina
  inline static int StaminaRecoverTime = 60;  // seconds for a point
  inline static int MaxStamina = 30;
  inline static int StaminaCostLevel = 5, StaminaCostPatrol = 5;
  inline static int StaminaBuyNumAd = 5, StaminaBuyNumDiamond = 5, StaminaDiamondCost = 5;
  inline static int DiamondRecoverTimesID = 24002, PatrolRewardTimesID = 24003;
  inline static int RecoverAdId = 2206;

  // ads and names
  inline static float AdButtonDisableTime = 2, AdMaskTime = 5;
  inline static int FreeRenameTimesId = 24006;
  inline static IntPair RenameCost{2, 100};  // prop and count
  inline static int NameLengthLimit = 12;

  inline static int FreshRandBuffAddWeight = 2000;

  FIELDS(VipExpPerAd, OfflineHour, OfflineDurationMax, EnemyCreateInterval, BattleRandDefenseOdds, Refresh_Weight,
         BattleDefaultBuilding, BattleDefaultRoad, BattleAddRoadWeight, BattleDecRoadWeight, BattleNeedRoadWeight0,
         BattleNeedRoadWeight1, BattleRefreshCost, BattleRefreshTimes, BattleAdGetCoin, BattleReviveCost, Lock_Ad_icon,
         NextMastLevel, GridAndAtkRangeScale, SettleStarRange, RefreshLineFree, AdLineId, RecommendTowerWeight,
         RecommendGuaranteeTimes, BossHpLevelFactor, BuildingDragOffset, SweepWeightRules, GuaranteeTriggerCount,
         GuaranteeBoxId, MonsterCrazyBuff, CenterOffset, CenterSwitch, SkipGuideWaitTime, SkipGuideMissClickTimes,
         SettleDelayTime, AutoMergeFlyTime, AutoMergeInterval, MonsterSpeechDuration, BossSpeechDuration,
         SpeechMinDuration, MinCameraSize, DropBoxSize, DropBoxSpeed, MergeEffectAnim, MonsterSpeechInterval,
         BossSpeechInterval, ShareClaimDelay, GameClubClaimDelay, DragonDelayStart, DragonInvalidDistance,
         DragonBackSpeed, DragonBackSpeedRevive, LevelModeBuffPool, DefaultLockTowerMaxNum, StaminaRecoverTime,
         MaxStamina, StaminaCostLevel, StaminaCostPatrol, StaminaBuyNumAd, StaminaBuyNumDiamond, StaminaDiamondCost,
         DiamondRecoverTimesID, PatrolRewardTimesID, RecoverAdId, AdButtonDisableTime, AdMaskTime, FreeRenameTimesId,
         RenameCost, NameLengthLimit, FreshRandBuffAddWeight)
};
