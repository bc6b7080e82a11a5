// How strong somebody is who never pays and never watches an ad, against what the levels expect of him:
//   build/release/growth           a line for each level
//   build/release/growth 3         with so many battles a day, instead of five
// He plays by the game's own rules and tables: takes whatever is free, opens chests for his Gems, and always learns
// what costs least. The dragon and bargains are left out, so he is rather too weak than too strong. Ends with 1
// if a level takes him too many battles: then the tables have a wall.
#include <cstdio>

#include "balance/Model.h"
#include "battle/run/Settlement.h"
#include "config/Activities.h"
#include "config/ConfigLoader.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Shop.h"
#include "config/Towers.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Pack.h"
#include "engine/Random.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "player/ActivityModule.h"
#include "player/AttrManager.h"
#include "player/Attribute.h"
#include "player/AutoLearn.h"
#include "player/BagModule.h"
#include "player/BaseCultivateModule.h"
#include "player/CollectModule.h"
#include "player/LevelModule.h"
#include "player/OfflineRewardModule.h"
#include "player/PassportModule.h"
#include "player/RewardManager.h"
#include "player/ShopModule.h"
#include "player/SignModule.h"
#include "player/TalentModule.h"
#include "player/TowerModule.h"
#include "start/GameManager.h"
#include "start/modules.h"

namespace {
constexpr int MOST_BATTLES = 3;  // until a level is won

void RunSeconds(int seconds) {
  for (int frame = 0; frame < seconds * 60; ++frame) Engine::Frame();
}

// Damage in a second, critical hits included, at a level of the tower and with what else he has learned.
double DamageOf(TowerData tower, int level, const Attribute& learned) {
  constexpr float CRITICAL = 1.5f;
  tower.Level = level;
  TowerModule::Attributes own = TowerModule::GetTowerAttr(tower);
  const float critical = own[EAttr::CriOdds] + learned.GetAttr(EAttr::CriOdds);
  return own[EAttr::Atk] * (1 + learned.GetAttr(EAttr::AtkBonus)) * own[EAttr::AtkSpeed] *
         (1 + learned.GetAttr(EAttr::AtkSpeedBonus)) * (1 + critical * (CRITICAL - 1));
}

// How much more his towers do than without any training: the mean of the kinds that a run may offer.
double Strength() {
  Attribute learned;
  AttrManager::AddAdditionalAttr(learned, ETalentTarget::Tower);
  double sum = 0;
  int kinds = 0;
  for (const TowerData* tower : TowerModule::Instance().TowerList()) {
    const double before = DamageOf(*tower, 1, {});
    if (!tower->Unlock || tower->TowerType != ETowerType::Tower || before <= 0) continue;
    sum += DamageOf(*tower, tower->Level, learned) / before;
    ++kinds;
  }
  return sum / std::max(1, kinds);
}

template <class T, class F>
double MeanLevel(const std::vector<const T*>& all, F counts) {
  double sum = 0;
  int count = 0;
  for (const T* one : all)
    if (counts(*one)) sum += one->Level, ++count;
  return sum / std::max(1, count);
}

// What he has, and in brackets what the arena's player has there.
void Print(int level, int day, int battles, double strength) {
  const Balance::Means means = Balance::MeansAt(level);
  const auto mean = [](ETowerType type) {
    return MeanLevel(TowerModule::Instance().TowerList(),
                     [type](const TowerData& tower) { return tower.Unlock && tower.TowerType == type; });
  };
  const double heroes =
      MeanLevel(CollectModule::Instance().HeroList(), [](const HeroData& hero) { return hero.IsUnlock; });
  std::printf("%5d | %3d | %7d | %8.2f (%.2f) | %6.1f (%2d) | %6.1f (%2d) | %7d (%3d) | %4d (%2d) | %6.1f (%2d)\n",
              level, day, battles, strength, Balance::Power(level), mean(ETowerType::Tower), means.towers,
              mean(ETowerType::Skill), means.skills, TalentModule::Instance().CurTalentId() - 1, means.talents,
              BaseCultivateModule::Instance().CurLevel(), means.base, heroes, means.heroes);
}

// ---- an evening

void TakeWhatIsFree() {
  OfflineRewardModule::Instance().GetReward();
  SignModule::Instance().SevenDaySign(false);
  ShopModule& shop = ShopModule::Instance();
  for (const GoodsCfg& row : GoodsConfig::GetList())
    for (std::size_t way = 0; way < row.BuyType.size(); ++way)
      if (row.BuyType[way] == EBuyType::Free && shop.IsLeft(row.ID, static_cast<int>(way)))
        shop.Buy(row.ID, static_cast<int>(way));
  ActivityModule& activities = ActivityModule::Instance();
  for (const ActivityGiftCfg& row : ActivityGiftConfig::GetList())
    if (row.CostType == EActivityCost::Free &&
        (row.Type == ActivityModule::DAILY_GIFT || row.Type == ActivityModule::SAVE_SOLDIER) &&
        activities.GetGiftStatus(row.ID) == ERewardStatus::CanGet)
      activities.GetActivityGiftReward(row.ID);
  for (int season : PassportModule::Instance().GetOpenPassportList()) PassportModule::Instance().GetAllReward(season);
  LevelModule::Instance().ReceiveAllBox();
}

// His Gems go into chests, ten at a time.
void OpenChests() {
  for (const GoodsCfg* row : ShopModule::GetGoodsList(EShopType::Box))
    for (std::size_t way = 0; way < row->BuyType.size(); ++way) {
      const Price price = ShopModule::Instance().GetPrice(row->ID, static_cast<int>(way));
      while (price.type == EBuyType::Prop && BagModule::Instance().IsEnough(price.id, price.count))
        ShopModule::Instance().Buy(row->ID, static_cast<int>(way));
    }
}

// How often he wins there: as often as planned if he is as strong as the level expects. What every bit less costs came
// out of battles of players who never grew.
double Chance(int level, double strength) {
  constexpr double COSTS = 2.2;
  return std::clamp(Balance::Wins(level) * .01 - COSTS * (1 - strength / Balance::Power(level)), 0., 1.);
}

// There is no luck in it: chances add up until they are a win.
bool Fight() {
  constexpr double LAST_WAVE = .7;  // of battles that are lost
  static double chances = 0;
  LevelModule& levels = LevelModule::Instance();
  const int level = levels.CurrLevel();
  const int waves = static_cast<int>(LevelConfig::Get(level)->WaveID.size());
  chances += Chance(level, Strength());
  const bool isWin = chances >= 1;
  if (isWin) chances -= 1;
  const int topWave = levels.GetLevelData(level).TopWave;
  const BattleData run{.Level = level, .Wave = static_cast<int>(waves * LAST_WAVE)};
  const Settlement result = SettleLevel(run, isWin, isWin ? .6 : 0, topWave);
  RewardManager::GetReward(result.rewards, false);
  levels.PassLevel(isWin, level, result.wave, result.stars, false);
  levels.ReceiveAllBox();
  return isWin;
}
}  // namespace

int main(int count, char** arguments) {
  const int battles = count > 1 ? std::max(1, std::atoi(arguments[1])) : 5;
  const std::string program = arguments[0];
  if (std::string problem = GamePack().Open(program.substr(0, program.rfind('/') + 1) + "hearthwall.pack");
      !problem.empty())
    return std::fprintf(stderr, "%s\n", problem.c_str()), 1;
  Log::SetEnabled(false);
  Engine::LoadContent();
  GameManager::Instance();
  ConfigLoader::Instance().Load();
  while (ConfigLoader::Instance().GetProgress() < 1) Engine::Frame();
  constexpr double MONDAY_EVENING = 1799092800;
  TimeHelper::SyncTimeStamp(MONDAY_EVENING);
  Random::Seed(1);
  StartPlayerModules();

  std::printf(
      "level | day | battles | strength        | towers      | skills      | talents       | home      | heroes\n");
  const int last = LevelModule::GetModeLevel(ELevelMode::Normal).back()->ID;
  for (int day = 1, tries = 0;; ++day) {
    TakeWhatIsFree();
    for (int battle = 0; battle < battles; ++battle) {
      OpenChests();
      AutoLearn();
      const int level = LevelModule::Instance().CurrLevel();
      const double strength = Strength();
      if (++tries > MOST_BATTLES) return std::printf("Level %d is a wall: %.2f strong.\n", level, strength), 1;
      if (!Fight()) continue;
      Print(level, day, std::exchange(tries, 0), strength);
      if (level == last) return 0;
    }
    UIManager::CloseAll();
    TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + TimeHelper::DAY);
    RunSeconds(3);  // the calendar notices it
  }
}
