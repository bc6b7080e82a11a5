#pragma once
#include <glm/vec2.hpp>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Event.h"

// What the parts of the game tell each other without knowing each other. Most events carry nothing: whoever hears
// one reads what he needs from its owner.
enum class EGameEvent {
  None = 0,

  // the application
  Update = 1,      // every frame before all components, also while the game starts
  LateUpdate = 2,  // every frame after all of them
  AppQuit = 3,
  AppPause = 4,  // to the background; nothing is told on the way back
  AppFocus = 5,  // gained; nothing is told when it is lost
  PopupClosed = 6,
  Interruption = 7,  // a call comes in, or is over
  Leave = 8,         // it shall end with this frame

  // what a player owns, and the calendar
  LanguageChange = 1001,
  PropChange = 1002,
  RedUpdate = 1003,
  DayChange = 1004,  // a second after midnight, when all counters are set back
  WeekChange = 1005,
  TimesChange = 1006,
  StaminaChanged = 1007,
  SoundChange = 1008,  // sounds or music were switched on or off

  // the battle, for those outside it
  BattleNew = 2001,      // a new run, not one that goes on
  BattleLoadMap = 2002,  // the board may be built
  BattleState = 2003,
  BattleHeroCreate = 2004,
  BattleExpChange = 2005,
  BattleCoinChange = 2006,
  BattleNoADChange = 2007,
  BattleAddBuff = 2008,
  BattleFloat = 2009,
  BattleHpBar = 2010,
  BattleHomeHurt = 2011,
  BattleWave = 2012,
  BattleWaveStart = 2013,  // its fight begins
  BattleWaveComplete = 2014,
  BattleBossWarn = 2015,
  BattleBuildingOperate = 2016,
  BattleBuildingNoValidGrid = 2017,
  BattleRefreshRandBuilding = 2018,  // other offers on the standby bar
  BattleNewRandBuilding = 2019,      // one more
  BattleUnlockBuilding = 2020,
  BattleNewBuilding = 2021,
  BattleDeleteBuilding = 2022,
  BattleChooseBuff = 2023,
  BattleRefreshRandBuff = 2024,  // other buffs to choose from
  BattleAddStarBuff = 2025,
  BattleSetFlag = 2026,
  BattleSpeedChange = 2027,
  BattleShowValidGrid = 2028,
  BattleShowValidState = 2029,
  BattleStandbyBuilding = 2030,
  BattleGridStateChange = 2031,
  BattleCameraUpdate = 2032,
  BattleDelayStart = 2033,
  BattleCollect = 2034,
  BattleEnemyCreate = 2035,
  BattleMerge = 2036,
  BattleSettle = 2037,
  BattleDrop = 2038,  // something was earned there; it is booked already
  BattleOver = 2039,  // nothing is left of the run: settled, left or given up

  // windows and everything around the battles
  WindowOpen = 3001,
  WindowClose = 3002,
  UpdateTalent = 3003,
  UpdateTopInfo = 3004,
  UpdateRedDot = 3005,
  RefreshDiscount = 3006,
  BuyShopGoods = 3007,
  BuyMonthCard = 3008,
  NoAdChange = 3009,
  TowerUnlock = 3010,
  TowerUpLevel = 3011,
  TowerCreate = 3012,
  TowerEquipOrRemove = 3013,
  TowerEquipReplace = 3014,
  TowerComposeSelece = 3015,
  HeroUpLevel = 3016,
  HeroUpStep = 3017,
  HeroUnlock = 3018,
  MainTab = 3019,
  LevelReceiveBox = 3020,
  PassWave = 3021,  // a battle brought its level forward, also if it is not won
  PassLevel = 3022,
  EnterLevel = 3023,
  SevenDaySign = 3024,
  OfflineReward = 3025,
  StartGuide = 3026,     // the tutorial has a step to show
  CurrGuideOver = 3027,  // the player did what it asked
  GuideGroupCompleted = 3028,
  FunctionUnlock = 3029,
  ActivityChange = 3030,
  ActivityGiftChange = 3031,
  VIPDataChanged = 3032,
  VIPLevelUp = 3033,
  AdWatched = 3034,  // every rewarded ad that succeeded, also one that a card or a free period replaced
  ModeChange = 3035,
  TowerRefresh = 3036,
  TowerRefreshLock = 3037,
  HeadChanged = 3038,
  FrameChanged = 3039,
  NameChanged = 3040,
  RankingDataRefreshed = 3041,
  RankingRewardStateChanged = 3042,
  PlayerRankingDataChanged = 3043,
  RankingRewardClaimed = 3044,
  BaseCultivateUpgrade = 3045,
  LimitGainChange = 3046,
  PassportChange = 3047,
  PassportUseChip = 3048,
  StorePaid = 3049,
  RewardBonus = 3050,
};
using GlobalEvent = EventBus<EGameEvent>;

// ---- what events carry
class ActorBuilding;
class ActorEnemyBase;
struct DamageData;
struct IapOrder;
struct RankingData;
struct RankingRewardCfg;
struct RewardShow;
struct TowerData;
enum class EBattleType;
enum class EBuildingOperate;
enum class EDamageType;
enum class ELevelMode;
enum class EMainTab;
enum class ERedType;
enum class ETowerType;

// clang-format off: one line an event
template <>
struct Event<EGameEvent::PopupClosed> {
  using Handler = void(std::string_view window);
};
template <>
struct Event<EGameEvent::Interruption> {
  using Handler = void(bool isOn);
};
template <>
struct Event<EGameEvent::PropChange> {
  using Handler = void(std::span<const int> props);
};
template <>
struct Event<EGameEvent::RedUpdate> {
  using Handler = void(ERedType type);
};
template <>
struct Event<EGameEvent::TimesChange> {
  using Handler = void(int times);
};

template <>
struct Event<EGameEvent::BattleHeroCreate> {
  using Handler = void(int role);
};
template <>
struct Event<EGameEvent::BattleAddBuff> {
  using Handler = void(int buff);
};
template <>
struct Event<EGameEvent::BattleFloat> {
  using Handler = void(std::string_view text, EDamageType type, glm::vec2 screen);
};
template <>
struct Event<EGameEvent::BattleHpBar> {
  using Handler = void(int actor);
};
template <>
struct Event<EGameEvent::BattleHomeHurt> {
  using Handler = void(const DamageData& hit);
};
template <>
struct Event<EGameEvent::BattleWave> {
  using Handler = void(bool isRevive, bool isResumed);
};
template <>
struct Event<EGameEvent::BattleWaveComplete> {
  using Handler = void(int level, int wave);
};
template <>
struct Event<EGameEvent::BattleBossWarn> {
  using Handler = void(int monster);
};
template <>
struct Event<EGameEvent::BattleBuildingOperate> {
  using Handler = void(EBuildingOperate operate);
};
template <>
struct Event<EGameEvent::BattleNewRandBuilding> {
  using Handler = void(int building);
};
template <>
struct Event<EGameEvent::BattleUnlockBuilding> {
  using Handler = void(int actor);
};
template <>
struct Event<EGameEvent::BattleNewBuilding> {
  using Handler = void(ActorBuilding& building);
};
template <>
struct Event<EGameEvent::BattleDeleteBuilding> {
  using Handler = void(ActorBuilding& building);
};
// The battle takes those that are used up at once out of the list.
template <>
struct Event<EGameEvent::BattleChooseBuff> {
  using Handler = void(std::vector<int>& buffs);
};
template <>
struct Event<EGameEvent::BattleAddStarBuff> {
  using Handler = void(int buff);
};
// Marks the cells under a building; without cells all marks go.
template <>
struct Event<EGameEvent::BattleShowValidState> {
  using Handler = void(std::span<const int> cells, bool isValid);
};
template <>
struct Event<EGameEvent::BattleStandbyBuilding> {
  using Handler = void(ActorBuilding& building);
};
template <>
struct Event<EGameEvent::BattleDelayStart> {
  using Handler = void(int secondsLeft);
};
template <>
struct Event<EGameEvent::BattleEnemyCreate> {
  using Handler = void(ActorEnemyBase& enemy);
};
template <>
struct Event<EGameEvent::BattleMerge> {
  using Handler = void(int merged, int from, int to);
};
template <>
struct Event<EGameEvent::BattleSettle> {
  using Handler = void(EBattleType type, int level, bool isWin);
};

template <>
struct Event<EGameEvent::BattleDrop> {
  using Handler = void(int prop, int num, int mostIcons, glm::vec2 screen);
};
template <>
struct Event<EGameEvent::BattleCoinChange> {
  using Handler = void(int add);
};

template <>
struct Event<EGameEvent::WindowOpen> {
  using Handler = void(std::string_view window);
};
template <>
struct Event<EGameEvent::WindowClose> {
  using Handler = void(std::string_view window);
};
template <>
struct Event<EGameEvent::UpdateTalent> {
  using Handler = void(int talent);
};
template <>
struct Event<EGameEvent::BuyShopGoods> {
  using Handler = void(int goods, bool isBought);
};
template <>
struct Event<EGameEvent::BuyMonthCard> {
  using Handler = void(int goods);
};
template <>
struct Event<EGameEvent::TowerUnlock> {
  using Handler = void(int tower);
};
template <>
struct Event<EGameEvent::TowerUpLevel> {
  using Handler = void(ETowerType type);
};
template <>
struct Event<EGameEvent::TowerComposeSelece> {
  using Handler = void(std::span<const TowerData* const> selected);
};
template <>
struct Event<EGameEvent::HeroUpLevel> {
  using Handler = void(int hero);
};
template <>
struct Event<EGameEvent::HeroUnlock> {
  using Handler = void(int hero);
};
// Detail: an EShopType for the shop, a level for the levels, otherwise 0.
template <>
struct Event<EGameEvent::MainTab> {
  using Handler = void(EMainTab tab, int detail);
};
template <>
struct Event<EGameEvent::PassWave> {
  using Handler = void(int level);
};
template <>
struct Event<EGameEvent::PassLevel> {
  using Handler = void(int level);
};
template <>
struct Event<EGameEvent::EnterLevel> {
  using Handler = void(int level);
};
template <>
struct Event<EGameEvent::SevenDaySign> {
  using Handler = void(int day);
};
template <>
struct Event<EGameEvent::GuideGroupCompleted> {
  using Handler = void(int group);
};
template <>
struct Event<EGameEvent::FunctionUnlock> {
  using Handler = void(int unlock);
};
template <>
struct Event<EGameEvent::ActivityChange> {
  using Handler = void(int activity);
};
template <>
struct Event<EGameEvent::VIPLevelUp> {
  using Handler = void(int level);
};
template <>
struct Event<EGameEvent::AdWatched> {
  using Handler = void(int ad);
};
template <>
struct Event<EGameEvent::HeadChanged> {
  using Handler = void(int head);
};
template <>
struct Event<EGameEvent::FrameChanged> {
  using Handler = void(int frame);
};
template <>
struct Event<EGameEvent::NameChanged> {
  using Handler = void(const std::string& name);
};
template <>
struct Event<EGameEvent::RankingDataRefreshed> {
  using Handler = void(ELevelMode mode);
};
template <>
struct Event<EGameEvent::RankingRewardStateChanged> {
  using Handler = void(ELevelMode mode, bool canClaim);
};
template <>
struct Event<EGameEvent::PlayerRankingDataChanged> {
  using Handler = void(ELevelMode mode, const RankingData& row);
};
template <>
struct Event<EGameEvent::RankingRewardClaimed> {
  using Handler = void(ELevelMode mode, const RankingRewardCfg& reward);
};
template <>
struct Event<EGameEvent::BaseCultivateUpgrade> {
  using Handler = void(int level);
};
// Whoever sells it says how it is given.
template <>
struct Event<EGameEvent::StorePaid> {
  using Handler = void(const IapOrder& order, std::function<std::vector<RewardShow>()>& give);
};
// What the player gets on top.
template <>
struct Event<EGameEvent::RewardBonus> {
  using Handler = void(const std::vector<RewardShow>& rewards, std::vector<RewardShow>& bonus);
};
// clang-format on
