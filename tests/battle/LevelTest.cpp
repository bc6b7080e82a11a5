#include <gtest/gtest.h>

#include <random>

#include "battle/AutoPlayer.h"
#include "battle/buildings/ActorBuilding.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "config/Heroes.h"
#include "config/Progress.h"
#include "config/Shop.h"
#include "config/Skills.h"
#include "engine/Engine.h"
#include "engine/ObjectPool.h"
#include "engine/Random.h"
#include "engine/Task.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "player/BagModule.h"
#include "player/BaseCultivateModule.h"
#include "player/CollectModule.h"
#include "player/LevelModes.h"
#include "player/LevelModule.h"
#include "player/PurchaseModule.h"
#include "player/TalentModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "tests/support/Content.h"
#include "tests/support/EditRun.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"

namespace {
constexpr int REVIVES = 22004;

// The first level as it is shipped, but without any buffs, played by somebody who takes no cards.
class Level : public testing::Test {
 protected:
  Level() {
    OpenTables();
    ConstValue::MonsterCrazyBuff = {1000, 0};
    BuffConfig::SetList({});
    auto skills = SkillConfig::GetList();
    for (SkillCfg& skill : skills) skill.BuffTrigger.clear();
    SkillConfig::SetList(std::move(skills));
    auto levels = RoleUpLevelConfig::GetList();
    for (RoleUpLevelCfg& level : levels) level.BuffId = {};
    RoleUpLevelConfig::SetList(std::move(levels));
    BattleManager::Init();
    while (TimesModule::UseTimes(REVIVES)) {
    }
    Start();
  }
  ~Level() override {
    BattleManager::Out();
    ConstValue::MonsterCrazyBuff = _patience;
  }

  static BattleModeBase& Mode() { return *BattleManager::BattleMode(); }
  static BattleModule& Run() { return BattleModule::Instance(); }

  void Start(int level = 1) {
    BattleManager::Start(EBattleType::Main, level);
    game.Run(.1f);
    UIManager::CloseWindow("UILevelPreviewWindow");
    game.Run(.3f);
  }
  // The game is killed, and the player goes on.
  void Kill() {
    game.Restart();
    BattleManager::Init();
    Start();
  }

  // Plays until that state, at most so many minutes.
  void Play(EBattleState until, int minutes, bool useTowers) {
    for (int frame = 0; frame < minutes * 3600 && BattleManager::State() != until; ++frame) {
      game.Run(1.f / 60);
      if (BattleManager::State() == EBattleState::RandBuff) TakeNoCard();
      if (UIManager::IsOpen("UIRevivePop")) BattleManager::Settle(false);  // no, thanks
      if (BattleManager::State() != EBattleState::Building) continue;
      if (useTowers) PlaceTowers();
      BattleManager::Continue();
    }
  }
  static void TakeNoCard() {
    std::vector<int> none;
    GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(none);
  }
  static void PlaceTowers() {
    for (ActorBuilding* offer :
         std::vector(BattleManager::Actors().buildings.All().begin(), BattleManager::Actors().buildings.All().end())) {
      if (!offer->InStandby() || offer->BuildingType() != EBuildingType::Tower) continue;
      const int cell = BattleManager::Map().GetDefaultIndex(offer->Cfg().Shape, false);
      if (cell < 0) continue;
      offer->SetDefaultGridIndex(cell, 0, EBuildingMove::None);
      BattleManager::UpdateMap();
    }
  }
  static void BeatAll() {
    Mode().waves.roads.clear();
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.Hittable(0)) enemy->OnHurt({.Damage = 1e9});
  }

  Game game;

 private:
  KeepTables<BuffConfig, MonsterConfig, RoleUpLevelConfig, SkillConfig> _keep;
  const IntPair _patience = ConstValue::MonsterCrazyBuff;
};

TEST_F(Level, IsLostWithoutTowers) {
  Play(EBattleState::Settle, 10, false);
  EXPECT_EQ(BattleManager::State(), EBattleState::Settle);
  EXPECT_EQ(BattleManager::Home()->Hp(), 0);
  EXPECT_LT(Mode().Wave(), 5) << "its cannons alone are not enough";
}

TEST_F(Level, IsWonWithThem) {
  std::vector<int> finished;
  Life life;
  GlobalEvent::AddEvent<EGameEvent::BattleWaveComplete>(life, [&](int, int wave) { finished.push_back(wave); });
  Play(EBattleState::Settle, 30, true);
  EXPECT_EQ(BattleManager::State(), EBattleState::Settle);
  EXPECT_GT(BattleManager::Home()->Hp(), 0);
  EXPECT_EQ(finished, (std::vector{1, 2, 3, 4, 5}));
  EXPECT_FALSE(Run().SettleReward().empty());
}

Task<> Draw() {
  while (true) {
    Engine::BuildDrawList();
    co_await NextFrame();
  }
}

// The same seed and the same deeds, drawn or not.
TEST_F(Level, GoesTheSameWayEachTime) {
  const auto play = [this] {
    Random::Seed(5);
    BattleManager::Out();
    Start();
    Play(EBattleState::Settle, 30, true);
    return std::tuple(Random::Rules().State(), Mode().BattleTime(), BattleManager::Home()->Hp(),
                      Run().Data()->DicDamage);
  };
  const auto first = play();
  Life shown;
  ::Start(shown, Draw());
  EXPECT_TRUE(play() == first);
}

// Muzzles move as towers breathe, each at another moment. That is not left to the chance that only decorates.
TEST_F(Level, ShotsBeginAtTheSamePlaceHoweverItLooks) {
  const auto muzzle = [this](std::uint64_t looks) {
    constexpr int SOAKER = 40201;
    BattleManager::Out();
    ObjectPool::ClearAll();
    Random::Looks().SetState(looks);
    Start();
    ActorBuilding* tower = Mode().buildings.CreateBuilding({.id = SOAKER, .index = 0});
    Engine::Frame();
    return tower->ShootPos();
  };
  EXPECT_EQ(muzzle(1), muzzle(2));
}

TEST_F(Level, AWaveEndsAMomentAfterItsLastEnemy) {
  int starts = 0;
  Life life;
  GlobalEvent::AddEvent<EGameEvent::BattleWaveStart>(life, [&] { ++starts; });
  BattleManager::Continue();
  BattleManager::Continue();
  EXPECT_EQ(starts, 1) << "after a double tap";
  game.Run(3);
  ASSERT_GT(BattleManager::Actors().enemies.All().size(), 1u);
  BattleManager::Actors().enemies.All()[0]->OnHurt({.Damage = 1e9});
  EXPECT_EQ(Run().Data()->KillMonster, 1);
  game.Run(1.5f);
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
  BeatAll();
  game.Run(.9f);
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
  game.Run(1.2f);
  EXPECT_EQ(BattleManager::State(), EBattleState::Building);
  EXPECT_EQ(Mode().Wave(), 2);
}

// Time stands still while the player looks at what he has won.
TEST_F(Level, NothingHangsInTheAirAfterAWin) {
  constexpr int ARCHER = 40101, SEER = 41601, NIBBLE = 2101;
  const auto shots = [] {
    std::vector<BulletBase*> all;
    BattleRoot::Instance().object->CollectBelow(all);
    return std::count_if(all.begin(), all.end(), [](const BulletBase* one) { return one->object->IsActive(); });
  };
  Mode().waves.roads.clear();
  glm::vec2 at{};
  for (int tower : {ARCHER, SEER}) {
    const int cell = BattleManager::Map().GetDefaultIndex(BuildingConfig::Get(tower)->Shape, false);
    at = BattleManager::Buildings().CreateBuilding({.id = tower, .index = cell})->WorldPos();
    BattleManager::UpdateMap();
  }
  BattleManager::Continue();
  const int foe = BattleManager::CreateEnemy(NIBBLE, at + glm::vec2{0, 1}, {.ID = NIBBLE, .Line = 0});
  BattleManager::GetActor(foe)->SetHp(1e9, 1e9);
  for (int frame = 0; frame < 600 && shots() < 2; ++frame) game.Run(1.f / 60);
  ASSERT_GE(shots(), 2) << "an arrow and a beam";
  BattleManager::Settle(true);
  game.Run(.1f);
  EXPECT_EQ(shots(), 0);
}

TEST_F(Level, AWaveThatIsTakenAwayIsOver) {
  BattleManager::Continue();
  game.Run(2.5f);
  ASSERT_FALSE(Mode().actors.enemies.Empty());
  ASSERT_FALSE(Mode().waves.IsEmpty());
  Mode().waves.ClearWave();
  EXPECT_TRUE(Mode().IsCleared());
  game.Run(1.2f);
  EXPECT_EQ(BattleManager::State(), EBattleState::Building);
  EXPECT_EQ(Mode().Wave(), 2);
  EXPECT_EQ(Run().Data()->KillMonster, 0);
}

TEST_F(Level, AFallenHomeMayRise) {
  BattleManager::Continue();
  game.Run(3);
  const auto enemies = BattleManager::Actors().enemies.All().size();
  int falls = 0;
  Life life;
  BattleEvent::AddEvent<EBattleEvent::OnDead>(life, [&] { ++falls; });
  BattleManager::Home()->OnHurt({.Damage = 1e9});
  BattleManager::Home()->OnHurt({.Damage = 1e9});
  EXPECT_EQ(falls, 1);
  EXPECT_EQ(BattleManager::State(), EBattleState::HomeDead);
  game.Run(1);
  EXPECT_TRUE(GameTime::IsPaused());

  BattleManager::Revive();
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
  EXPECT_FALSE(GameTime::IsPaused());
  EXPECT_EQ(BattleManager::Home()->HpPercent(), 1);
  EXPECT_EQ(BattleManager::Actors().enemies.All().size(), enemies);
  game.Run(3);
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle) << "the loss was called off";
}

// What is placed while the player builds is kept, and nothing is there twice or missing.
TEST_F(Level, KeepsWhatWasBuilt) {
  const auto count = [] {
    std::map<std::string, int> all;
    for (const ActorBuilding* b : BattleManager::Actors().buildings.All())
      ++all[fmt::format("{} {}", b->CfgID(), b->InStandby() ? -1 : b->OffsetIndex())];
    return all;
  };
  const auto offered = count();
  PlaceTowers();
  game.Run(.1f);
  const auto built = count();
  EXPECT_NE(built, offered);
  Kill();
  EXPECT_EQ(count(), built);
}

// Where a killed game goes on, by what it was doing.
TEST_F(Level, GoesOnAfterAKill) {
  PlaceTowers();
  BattleManager::Continue();
  const auto standing = Run().Data()->MapData.buildings;
  game.Run(5);
  BeatAll();
  game.Run(3);
  ASSERT_EQ(Mode().Wave(), 2);
  const int coin = Run().Data()->Coin;
  const auto offers = Run().Data()->ListRandBuilding;

  const struct {
    EBattleState saved, resumed;
  } CASES[] = {{EBattleState::Building, EBattleState::Building},
               {EBattleState::Battle, EBattleState::Battle},
               {EBattleState::RandBuff, EBattleState::Battle},
               {EBattleState::HomeDead, EBattleState::Building}};
  for (const auto& c : CASES) {
    SCOPED_TRACE(static_cast<int>(c.saved));
    EditRun().Exp = 0;
    Run().SetState(c.saved);
    Kill();
    EXPECT_EQ(BattleManager::State(), c.resumed);
    EXPECT_EQ(Mode().Wave(), 2);
    EXPECT_EQ(Run().Data()->Coin, coin) << "a wave pays once";
    EXPECT_EQ(Run().Data()->MapData.buildings, standing);
    EXPECT_EQ(Run().Data()->ListRandBuilding, offers);
    EXPECT_FALSE(Mode().waves.IsEmpty());
    EXPECT_EQ(BattleManager::Home()->HpPercent(), 1);
  }

  Run().SetState(EBattleState::Settle);
  Kill();
  EXPECT_EQ(BattleManager::BattleMode(), nullptr) << "an ended run is over";
}

// What the player sees while he builds does not depend on how he came there.
TEST_F(Level, LooksTheSameAfterAKill) {
  LevelModule::Instance().PassLevel(true, 1, 5, 3);
  CollectModule::Instance().UnlockHero(1);
  BattleManager::Out();
  Start(2);
  const auto look = [] { return Mode().actors.heroes.All()[0]->object->alpha; };
  EXPECT_EQ(look(), .5f) << "he hides nothing";
  game.Restart();
  BattleManager::Init();
  Start(2);
  ASSERT_EQ(BattleManager::State(), EBattleState::Building);
  EXPECT_EQ(look(), .5f);
}

TEST_F(Level, AKillTakesNoShieldThatTheHomeBeganWith) {
  OpenTables();
  constexpr int SNUG_WALLS = 40103, LEVEL = LevelModule::MODE + 1;
  LevelModes::Instance().SaveLevelModeData(ELevelMode::Hero, {SNUG_WALLS});
  BattleManager::Out();
  Start(LEVEL);
  const double shield = BattleManager::Home()->Shield();
  EXPECT_GT(shield, 0);
  game.Restart();
  BattleManager::Init();
  Start(LEVEL);
  EXPECT_EQ(BattleManager::Home()->Shield(), shield);
}

TEST_F(Level, TheMenuShowsTheModeInWhichHeWentOn) {
  OpenTables();
  for (int level = 1; level <= 20; ++level) LevelModule::Instance().PassLevel(true, level, 1, 1, false);
  BattleManager::Out();
  Start(LevelModule::MODE + 1);
  game.Restart();
  BattleManager::Init();
  EXPECT_EQ(LevelModes::Instance().CurMode(), ELevelMode::Normal);
  BattleManager::Recover();
  EXPECT_EQ(LevelModes::Instance().CurMode(), ELevelMode::Hero);
}

// Somebody plays, and the game is killed again and again while he does.
TEST_F(Level, AKillAtAnyMomentLosesAndDoublesNothing) {
  std::mt19937 moments(5);
  int latest = 0;
  for (int kill = 0; kill < 40; ++kill) {
    {
      Life player;
      ::Start(player, AutoPlay(0, {.cards = AutoStyle::None}));
      game.Run(static_cast<float>(moments() % 3000) / 60);
    }
    if (BattleManager::State() >= EBattleState::HomeDead) {  // once more from the start
      BattleManager::Out();
      Start();
      continue;
    }
    const BattleData before = *Run().Data();
    const double wallet = BagModule::Instance().GetPropNum(1);
    SCOPED_TRACE(fmt::format("kill {} in wave {}, state {}", kill, before.Wave, static_cast<int>(before.State)));
    Kill();
    const BattleData& after = *Run().Data();
    EXPECT_EQ(after.Wave, before.Wave);
    EXPECT_EQ(after.Coin, before.Coin);
    EXPECT_EQ(after.Storage, before.Storage);
    EXPECT_EQ(after.ListRandBuilding, before.ListRandBuilding);
    EXPECT_EQ(after.MapData.buildings, before.MapData.buildings);
    EXPECT_EQ(BagModule::Instance().GetPropNum(1), wallet);
    latest = std::max(latest, after.Wave);
  }
  EXPECT_GT(latest, 2);
}

TEST_F(Level, AFullBarOffersCards) {
  BattleManager::Continue();
  Run().AddExp(11);
  EXPECT_EQ(BattleManager::State(), EBattleState::RandBuff);
  EXPECT_EQ(Run().Data()->ListRandBuff.size(), 3u);
  game.Run(1);
  EXPECT_TRUE(GameTime::IsPaused());
  BattleManager::DropReward(RunProp::CHOICE, 1, {0, 0}, 1);  // one more choice, which waits for this one
  TakeNoCard();
  EXPECT_EQ(BattleManager::State(), EBattleState::RandBuff);
  TakeNoCard();
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
  EXPECT_FALSE(GameTime::IsPaused());
}

// The answer to an ad may come when the wave has begun.
TEST_F(Level, ARoadForAnAdWaitsForTheNextDeal) {
  BattleManager::Continue();
  Run().AdGetRandLine();
  Kill();
  ASSERT_EQ(BattleManager::State(), EBattleState::Battle);
  const int dealt = Run().Data()->RefreshRoadTimes;
  BeatAll();
  game.Run(3);
  ASSERT_EQ(BattleManager::State(), EBattleState::Building);
  const auto all = BattleManager::Actors().buildings.All();
  const auto roads = std::count_if(all.begin(), all.end(), [](const ActorBuilding* building) {
    return building->InStandby() && building->BuildingType() == EBuildingType::Road;
  });
  EXPECT_EQ(roads, Run().Data()->RefreshRoadTimes - dealt + 1);
}

// What is earned between two waves must not cost the player his building phase.
TEST_F(Level, CardsWaitForTheNextFight) {
  Life life;
  GlobalEvent::AddEvent<EGameEvent::BattleWave>(life, [](bool, bool) {
    Run().AddExp(11);
    BattleManager::DropReward(RunProp::CHOICE, 1, {0, 0}, 1);
  });
  BattleManager::Continue();
  BeatAll();
  game.Run(3);
  EXPECT_EQ(BattleManager::State(), EBattleState::Building);
  BattleManager::Continue();
  EXPECT_EQ(BattleManager::State(), EBattleState::RandBuff);
  TakeNoCard();
  EXPECT_EQ(BattleManager::State(), EBattleState::RandBuff);
  TakeNoCard();
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
}

TEST_F(Level, ACardFromABoxOutlivesAKill) {
  BattleManager::Continue();
  BattleManager::DropReward(RunProp::CHOICE, 1, {0, 0}, 1);
  ASSERT_EQ(BattleManager::State(), EBattleState::RandBuff);
  Kill();
  EXPECT_EQ(BattleManager::State(), EBattleState::RandBuff);
  TakeNoCard();
  ASSERT_EQ(BattleManager::State(), EBattleState::Battle);
  BeatAll();
  game.Run(3);
  ASSERT_EQ(BattleManager::State(), EBattleState::Building);
  BattleManager::DropReward(RunProp::CHOICE, 1, {0, 0}, 1);
  Kill();
  EXPECT_EQ(BattleManager::State(), EBattleState::Building);
  BattleManager::Continue();
  EXPECT_EQ(BattleManager::State(), EBattleState::RandBuff);
  TakeNoCard();
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle) << "and no more of them";
}

// Content that is missing is told and left behind.
TEST_F(Level, GoesOnWithoutWhatIsMissing) {
  CreateMonsterInfo nobody{.ID = 7, .Line = 0}, shapeless{.ID = 2101, .Line = 0};
  auto monsters = MonsterConfig::GetList();
  for (MonsterCfg& monster : monsters) monster.Res = "no_such_thing";
  MonsterConfig::SetList(std::move(monsters));
  Mode().waves.roads.clear();
  Mode().waves.roads[0] = {nobody, shapeless};
  Mode().waves.roads[9] = {nobody};  // there is no such road
  ExpectLog("there is no monster 7");
  ExpectLog("no_such_thing");
  BattleManager::Continue();
  game.Run(5);
  EXPECT_EQ(Mode().Wave(), 2);
}

// From then on it is his until midnight.
TEST_F(Level, BeginsFastForWhoHasWatchedAllAdsForIt) {
  const int uses = RewardedVideoConfig::Get(static_cast<int>(EAd::BattleSpeed))->limit;
  for (const int speed : {0, 1}) {
    BattleManager::Out();
    Start();
    EXPECT_EQ(BattleManager::SpeedIndex(), speed);
    while (TimesModule::UseTimes(uses)) {
    }
  }
}

TEST_F(Level, LeavesNothingBehind) {
  BattleManager::Out();
  game.Run(.1f);
  const std::size_t tasks = Tasks::Count();  // of the menu and the player's modules
  Start();
  BattleManager::SetSpeed(1);
  BattleManager::Continue();
  game.Run(3);
  const Ref<ActorEnemyBase> enemy = BattleManager::Actors().enemies.All()[0];
  BattleManager::Out();
  EXPECT_EQ(GameTime::Scale(), 1);
  EXPECT_EQ(Run().Data(), nullptr);
  EXPECT_FALSE(enemy);
  game.Run(.1f);
  EXPECT_LE(Tasks::Count(), tasks);
  const BattleRoot& root = BattleRoot::Instance();
  for (const Object* place : {root.ActorRoot.target, root.BuildingRoot.target, root.EffectRoot.target})
    EXPECT_TRUE(place->Children().empty());

  // Nobody listens any more, and every question has an answer.
  GlobalEvent::DispatchEvent<EGameEvent::BattleRefreshRandBuilding>();
  GlobalEvent::DispatchEvent<EGameEvent::BattleExpChange>();
  TakeNoCard();
  DamageData hit;
  BattleEvent::DispatchEvent<EBattleEvent::OnDead>(hit);
  EXPECT_EQ(BattleManager::Actors().enemies.Nearest({0, 0}, 100, 0), nullptr);
  EXPECT_TRUE(BattleManager::Actors().enemies.Hittable(0).Empty());
  EXPECT_EQ(BattleManager::Home(), nullptr);
  BattleManager::Continue();
  BattleManager::Out();

  Start();
  EXPECT_EQ(BattleManager::State(), EBattleState::Building);
  EXPECT_EQ(Mode().Wave(), 1);
}

TEST_F(Level, VipsLockMoreKinds) {
  EXPECT_EQ(Run().LockTowerMaxNum(), ConstValue::DefaultLockTowerMaxNum);
  BattleManager::Out();
  for (int level = 1; level < 10; ++level) LevelModule::Instance().PassLevel(true, level, 10, 3);
  BagModule::Instance().AddProp(BagModule::VIP_EXP, 1100);
  Start();
  EXPECT_EQ(Run().LockTowerMaxNum(), ConstValue::DefaultLockTowerMaxNum + 1);
}

// Whatever the player trains is stronger in his next fight.
TEST_F(Level, TrainingReachesTheFight) {
  for (int level = 1; level < 10; ++level) LevelModule::Instance().PassLevel(true, level, 10, 3);
  for (int prop : {1, 13, 1001, 1201}) BagModule::Instance().AddProp(prop, 100'000);
  CollectModule::Instance().UnlockHero(1);
  const auto tower = [] {
    for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
      if (building->BuildingType() == EBuildingType::Tower && building->Cfg().BindID == 1) return building;
    return static_cast<const ActorBuilding*>(nullptr);
  };
  const struct {
    const char* what;
    std::function<void()> train;
    std::function<double()> strength;
  } CASES[] = {
      {"a level of a tower", [] { TowerModule::Instance().UpLevelTower(1, false); },
       [&] { return tower()->GetAttr(EAttr::Atk); }},
      {"a level of a hero", [] { CollectModule::Instance().UpLevelHero(1); },
       [] { return Mode().actors.heroes.All()[0]->GetAttr(EAttr::Atk); }},
      {"a talent of the towers", [] { TalentModule::Instance().UnLock(TalentModule::Instance().CurTalentId()); },
       [&] { return tower()->GetAttr(EAttr::AtkSpeed); }},
      {"a talent of the home", [] { TalentModule::Instance().UnLock(TalentModule::Instance().CurTalentId()); },
       [] { return BattleManager::Home()->Hp(); }},
      {"the first talent that pays in Pennies",
       [] {
         for (int talent = 3; talent <= 5; ++talent) TalentModule::Instance().UnLock(talent);
       },
       [] { return Run().Data()->Coin; }},
      {"a level of the home", [] { BaseCultivateModule::Instance().Upgrade(); },
       [] { return BattleManager::Home()->Hp(); }},
  };
  const auto restart = [&] {
    BattleManager::Out();
    Start();
    ASSERT_TRUE(tower());
  };
  restart();
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    const double before = c.strength();
    c.train();
    restart();
    EXPECT_GT(c.strength(), before);
  }
}

// The home may know their cards long before they come. And nobody needs a Ticket who sees no ads.
TEST_F(Level, CardsWaitForTheirHeroes) {
  const KeepTables<BaseUpgradeConfig> keep;
  for (int level = 1; level < 6; ++level) LevelModule::Instance().PassLevel(true, level, 10, 3);
  BuffConfig::SetList({{.ID = 71, .BindType = EBindType::Hero},
                       {.ID = 72, .BindType = EBindType::Hero, .BindID = 2},
                       {.ID = 73},
                       {.ID = 74, .Actor = "BuffAddProp", .Args = {RunProp::TICKETS, 1}}});
  BaseUpgradeConfig::SetList({{.ID = 1, .RandBuffID = {71, 72, 73, 74}}});
  ASSERT_TRUE(BaseCultivateModule::Instance().Upgrade());
  EXPECT_EQ(Mode().UnlockedCards(), (std::vector{73, 74}));
  PurchaseModule::Instance().AddGain(std::array{static_cast<int>(EShopGainType::NoAdInDay)}, std::array{1});
  EXPECT_EQ(Mode().UnlockedCards(), std::vector{73});
  CollectModule::Instance().UnlockHero(1);
  EXPECT_EQ(Mode().UnlockedCards(), (std::vector{71, 73}));
  CollectModule::Instance().UnlockHero(2);
  EXPECT_EQ(Mode().UnlockedCards(), (std::vector{71, 72, 73}));
}

// On every board they see who strikes the home, whichever gate he came to.
TEST_F(Level, HeroesGuardAllGates) {
  constexpr int NIBBLE = 2101;
  for (int hero : {1, 2, 3}) CollectModule::Instance().UnlockHero(hero);
  for (int level = 1; level <= 60; ++level) {
    BattleManager::Out();
    Start(level);
    Mode().waves.roads.clear();
    BattleManager::Continue();
    for (const CellList& road : BattleManager::Map().RoadPath()) {
      SCOPED_TRACE(fmt::format("level {}, from cell {}", level, road.Front()));
      const int foe = BattleManager::CreateEnemy(NIBBLE, GetGridPos(road.Back()), {.ID = NIBBLE, .Line = 0});
      static_cast<ActorEnemyBase*>(BattleManager::GetActor(foe))->SetHp(1e9, 1e9);
      game.Run(1);
      for (ActorHeroBase* hero : Mode().actors.heroes.All()) {
        const ActorBase* target = hero->GetTarget();
        EXPECT_TRUE(target && target->InsID() == foe) << "hero " << hero->CfgID();
      }
      BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(foe);
    }
  }
}

TEST_F(Level, IsPlayedOnceAFrame) {
  BattleManager::Init();  // the start was repeated
  const Life life;
  int steps = 0;
  BattleEvent::AddEvent<EBattleEvent::Update>(life, [&] { ++steps; });
  game.Run(1);
  EXPECT_EQ(steps, 60);
}

TEST_F(Level, StartsOnlyOneBattle) {
  BattleModeBase* mode = &Mode();
  BattleManager::Start(EBattleType::Main, 2);
  EXPECT_EQ(BattleManager::BattleMode(), mode);
  EXPECT_EQ(Run().Data()->Level, 1);
  BattleManager::Out();
  ExpectLog("load config failed");
  ExpectLog("has no board");
  BattleManager::Start(EBattleType::Main, 9999);
  EXPECT_EQ(BattleManager::BattleMode(), nullptr);
}
}  // namespace
