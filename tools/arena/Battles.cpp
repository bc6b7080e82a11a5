#include "arena/Battles.h"

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <map>
#include <thread>

#include "balance/Dragon.h"
#include "balance/Model.h"
#include "battle/buildings/ActorBuilding.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "config/Levels.h"
#include "config/Props.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "player/BagModule.h"
#include "player/BaseCultivateModule.h"
#include "player/CollectModule.h"
#include "player/LevelModule.h"
#include "player/TalentModule.h"
#include "player/TowerModule.h"
#include "start/GameManager.h"
#include "start/modules.h"

namespace Arena {
namespace {
bool hasComplained = false;

// He wins all levels before this one.
void Arrive(int level) {
  constexpr int FERN = 1;
  for (int before = 1; before < level && LevelConfig::Get(before); ++before)
    LevelModule::Instance().PassLevel(true, before, 1, 1, false);
  if (level > Balance::CHAPTER) CollectModule::Instance().UnlockHero(FERN);
}

// He buys what somebody who never paid has by then.
void Grow(int level) {
  constexpr int ENOUGH = 1000000;
  for (const PropCfg& prop : PropConfig::GetList())
    if (prop.ID < 1300 && !RunProp::Is(prop.ID)) BagModule::Instance().AddProp(prop.ID, ENOUGH);
  const Balance::Means means = Balance::MeansAt(level);
  TowerModule& towers = TowerModule::Instance();
  for (const TowerData* tower : towers.TowerList())
    while (tower->Unlock && tower->Level < (tower->TowerType == ETowerType::Skill ? means.skills : means.towers) &&
           towers.GetTowerUpLevel(*tower, false) > 0)
      towers.UpLevelTower(tower->TowerId, false);
  for (int hero : CollectModule::Instance().GetUnlockHero())
    for (int from = 1; from < means.heroes; ++from) CollectModule::Instance().UpLevelHero(hero);
  for (int i = 0; i < means.talents; ++i) TalentModule::Instance().UnLock(TalentModule::Instance().CurTalentId());
  for (int i = 0; i < means.base; ++i) BaseCultivateModule::Instance().Upgrade();
}

void Raise(double strength) {
  if (strength == 1) return;
  const auto raise = [=](int& percentMore) {
    percentMore = static_cast<int>(std::lround((100 + percentMore) * strength - 100));
  };
  std::vector<WaveCfg> waves = WaveConfig::GetList();
  for (WaveCfg& wave : waves)
    if (!wave.Amplification.empty()) raise(wave.Amplification[0]);
  WaveConfig::SetList(std::move(waves));
  std::vector<DragonLevelCfg> dragons = DragonLevelConfig::GetList();
  for (DragonLevelCfg& dragon : dragons)
    for (std::vector<int>* balls : {&dragon.SegmentAdd_1, &dragon.SegmentAdd_2}) std::ranges::for_each(*balls, raise);
  DragonLevelConfig::SetList(std::move(dragons));
}

void Watch(Report& report) {
  GlobalEvent::AddEvent<EGameEvent::BattleChooseBuff>(Life::Forever(), [&report](std::vector<int>& taken) {
    const std::vector<int>& offered = BattleModule::Instance().Data()->ListRandBuff;
    if (report.count == Report::MOST || taken.size() != 1 || offered.size() != 3) return;
    report.choices[static_cast<std::size_t>(report.count++)] = {{offered[0], offered[1], offered[2]}, taken[0]};
  });
}

void TellEnd(Report& report, double began) {
  report.minutes = static_cast<float>((GameTime::Now() - began) / 60);
  report.wave = BattleModule::Instance().Data()->Wave;
  for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (building->BuildingType() == EBuildingType::Tower && building->InBattle())
      ++report.towers[static_cast<std::size_t>(building->Cfg().BindID % Report::KINDS)];
  for (const auto& [kind, damage] : BattleModule::Instance().Data()->DicDamage)
    report.damage[static_cast<std::size_t>(kind % Report::KINDS)] = damage;
}

// While only one foe is left, the player has nothing to do but to wait.
void TimeLastFoe(Report& report, float& alone) {
  const bool isAlone = BattleManager::State() == EBattleState::Battle && BattleManager::BattleMode()->waves.IsEmpty() &&
                       BattleManager::Actors().enemies.All().size() == 1;
  alone = isAlone ? alone + GameTime::Delta() : 0;
  report.lastFoe = std::max(report.lastFoe, alone);
}

// Who is left of a battle that does not end.
void TellRest(const Stage& stage, std::uint64_t seed) {
  std::string rest;
  for (const ActorEnemyBase* enemy : BattleManager::Actors().enemies.All())
    rest += fmt::format(" {} at {:.1f},{:.1f} with {:.0f} %", enemy->CfgID(), enemy->WorldPos().x, enemy->WorldPos().y,
                        100 * enemy->HpPercent());
  std::fprintf(stderr, "level %d with seed %d hangs in wave %d, state %d:%s\n", stage.level, static_cast<int>(seed),
               BattleModule::Instance().Data()->Wave, static_cast<int>(BattleManager::State()), rest.c_str());
}

Outcome Fight(const Stage& stage, const Style& style, std::uint64_t seed, Report& report) {
  Log::Listen([](Log::Level line, std::string_view text) {
    if (line != Log::Level::Info && !std::exchange(hasComplained, true))
      std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
    return false;
  });
  TimeHelper::Init();
  StartPlayerModules();
  BattleManager::Init();
  GameManager::Instance().SetInit(true);
  const int here =
      stage.type == EBattleType::Main ? LevelModule::NumberOf(stage.level) : Balance::LevelOfDragon(stage.level);
  const int reached = stage.reached ? stage.reached : here;
  Arrive(reached);
  if (style.grows) Grow(reached);
  UIManager::ClearWaitPop();  // he knows what has opened
  Raise(stage.strength);
  Random::Seed(seed + 1000 * static_cast<std::uint64_t>(stage.level));  // or all levels would offer the same
  Watch(report);
  report.home = 1;
  BattleManager::Start(stage.type, stage.level);
  AutoStyle play = style.play;
  play.power = style.grows ? static_cast<float>(Balance::Power(reached) / Balance::MeansAt(reached).Power()) : 1;
  const double began = GameTime::Now();
  Start(Life::Forever(), AutoPlay(0, play));
  constexpr int MINUTES = 60;
  float alone = 0;
  for (int frame = 0; frame < MINUTES * 3600; ++frame) {
    Engine::Frame();
    TimeLastFoe(report, alone);
    if (const ActorBase* home = BattleManager::Home()) report.home = std::min(report.home, home->HpPercent());
    if (BattleManager::State() != EBattleState::Settle) continue;
    TellEnd(report, began);
    if (hasComplained) return Complained;
    return BattleManager::Home() && BattleManager::Home()->IsAlive() ? Won : Lost;
  }
  TellRest(stage, seed);
  return Hung;
}
}  // namespace

Battles::Battles(const Stage& stage, const Style& style, int number)
    : _count(static_cast<std::size_t>(number)),
      _reports(static_cast<Report*>(
          mmap(nullptr, _count * sizeof(Report), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))) {
  std::map<pid_t, std::size_t> running;
  std::size_t begun = 0;
  const std::size_t most =
      stage.atOnce > 0 ? static_cast<std::size_t>(stage.atOnce) : std::max(1u, std::thread::hardware_concurrency());
  while (begun < _count || !running.empty()) {
    while (begun < _count && running.size() < most) {
      const pid_t child = fork();
      if (child == 0) {
        _reports[begun].outcome = Fight(stage, style, stage.seed + begun, _reports[begun]);
        _exit(0);
      }
      running[child] = begun++;
    }
    int status = 0;
    const auto ended = running.find(wait(&status));
    if (ended == running.end()) continue;
    if (!WIFEXITED(status) || WEXITSTATUS(status) != 0) _reports[ended->second].outcome = Crashed;
    running.erase(ended);
  }
  if (Failures())
    std::fprintf(stderr, "level %d, %s: %d hung, %d crashed, %d complained\n", stage.level, style.name.c_str(),
                 Count(Hung), Count(Crashed), Count(Complained));
}
Battles::~Battles() { munmap(_reports, _count * sizeof(Report)); }

int Battles::Count(Outcome what) const {
  return static_cast<int>(std::count_if(Reports().begin(), Reports().end(),
                                        [what](const Report& report) { return report.outcome == what; }));
}

int InHundred(double part, double all) { return all > 0 ? static_cast<int>(std::lround(100 * part / all)) : 0; }
}  // namespace Arena
