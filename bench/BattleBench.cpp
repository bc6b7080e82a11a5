#include <gtest/gtest.h>

#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "bench/Budget.h"
#include "config/ConstValue.h"
#include "config/Skills.h"
#include "engine/Collider.h"
#include "engine/Engine.h"
#include "engine/Font.h"
#include "engine/Pack.h"
#include "engine/Random.h"
#include "framework/GameEvents.h"
#include "framework/SettingModule.h"
#include "framework/UIManager.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"

namespace {
constexpr int ENEMIES = 300, TOWERS = 60, SHOTS = 300;
constexpr int ARROW = 10001, CHOICE = 104;
constexpr int CARDS = 5;                      // that every tower has, each listening to its hits
constexpr int GUARD = 900010, HEAL = 900011;  // that every enemy has

// Everybody fights, and nobody falls.
class Crowd : public testing::Test {
 protected:
  void Begin(int enemies, int towers) {
    OpenTables();
    ConstValue::MonsterCrazyBuff = {1000, 0};
    auto monsters = MonsterConfig::GetList();
    for (MonsterCfg& monster : monsters) monster.Buffs = {GUARD, HEAL}, monster.HP = 1e12, monster.Speed = 5;
    MonsterConfig::SetList(std::move(monsters));
    auto bullets = BulletConfig::GetList();
    for (BulletCfg& bullet : bullets) bullet.Speed = 100;
    BulletConfig::SetList(std::move(bullets));
    auto buffs = BuffConfig::GetList();
    for (int i = 0; i < CARDS; ++i)
      buffs.push_back({.ID = 900000 + i,
                       .Actor = "BuffDamageAdd",
                       .TriggerType = ETriggerType::OnHit,
                       .AttrTypes = {EAttr::Atk},
                       .AttrValues = {1}});
    buffs.push_back({.ID = GUARD,
                     .Actor = "BuffDamage",
                     .TriggerType = ETriggerType::OnHurt,
                     .AttrTypes = {EAttr::AtkBonus},
                     .AttrValues = {-1000}});
    buffs.push_back(
        {.ID = HEAL, .Actor = "BuffHeal", .AttrTypes = {EAttr::AtkSpeed, EAttr::Heal}, .AttrValues = {200, 1}});
    BuffConfig::SetList(std::move(buffs));

    BattleManager::Init();
    BattleManager::Start(EBattleType::Main, 1);
    game.Run(.3f);
    BattleManager::Continue();
    BattleModeBase& mode = *BattleManager::BattleMode();
    mode.waves.roads.clear();
    mode.buildings.Home()->SetHp(1e12, 1e12);
    for (int i = 0; i < towers; ++i) {
      // Mostly Archers, and some of all others that shoot.
      constexpr int KINDS[] = {40103, 40203, 40103, 40303, 40103, 40503, 40103, 40703, 40103, 41003, 40103, 41203};
      ActorBuilding* tower =
          mode.buildings.CreateBuilding({.id = KINDS[i % static_cast<int>(std::size(KINDS))], .index = 36 + i});
      tower->AddAttr(EAttr::AtkSpeed, 200, EAttrFrom::Buff);
      for (int card = 0; card < CARDS; ++card) tower->AddBuff(900000 + card);
    }
    const auto& road = mode.buildings.Map().RoadPath()[0];
    for (int i = 0; i < enemies; ++i) {
      const glm::vec2 aside = Random::Rules().InCircle(.3f);
      BattleManager::CreateEnemy(2101 + i % 6, GetGridPos(road[i % (road.Count() - 3)]) + aside, {});
    }
    game.Run(6);
  }
  ~Crowd() override { BattleManager::Out(); }
  Game game;

 private:
  KeepTables<MonsterConfig, BulletConfig, BuffConfig> _keep;
};

// The last minutes of a long level.
TEST_F(Crowd, LateBattle) {
  Begin(ENEMIES, TOWERS);
  EXPECT_EQ(std::size(BattleManager::Actors().enemies.All()), ENEMIES);
  int hits = 0;
  Life life;
  BattleEvent::AddEvent<EBattleEvent::OnDamage>(life, [&] { ++hits; });
  game.Run(1);
  EXPECT_GT(hits, 100);
  life.End();
  game.Run(20);  // until as many of everything were there at once as will ever be
  EXPECT_GT(std::ssize(BattleRoot::Instance().EffectRoot->Children()), SHOTS);
  const double rules = Milliseconds(Engine::Frame), drawing = Milliseconds([] { Engine::BuildDrawList(); });
  TimeBudget("late_battle_rules", rules, 1000. / 60 / 60);  // 60 times as fast as the player sees it
  TimeBudget("late_battle", rules + drawing, 1);
  TimeBudget("late_battle_99_of_100", MillisecondsOf99([] { Engine::Frame(), Engine::BuildDrawList(); }), 1.5);
  CountBudget("late_battle_memory", Allocations([this] { game.Run(1); }) / 60, "allocations", 50);
  CountBudget("late_battle_drawing_memory", Allocations([] { Engine::BuildDrawList(); }), "allocations", 0);
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
}

// What happens hundreds of times a second asks for no memory once there was as much of it before.
TEST_F(Crowd, SearchesAndBullets) {
  Begin(ENEMIES, 0);
  const std::span<ActorEnemyBase* const> enemies = BattleManager::Actors().enemies.All();
  constexpr EActorType KINDS[] = {EActorType::TowerSummon, EActorType::Wall, EActorType::Building, EActorType::Enemy};
  std::size_t found = 0;
  const auto search = [&] {
    for (int i = 0; i < TOWERS; ++i) {
      const glm::vec2 at = enemies[static_cast<std::size_t>(i)]->WorldPos();
      found += BattleManager::Actors().enemies.Nearest(at, 3, 0) != nullptr;
      found += BattleManager::GetNearestTarget(at, 3, 0, KINDS) != nullptr;
      found += static_cast<std::size_t>(BattleManager::Actors().enemies.InArea(at, 2, 0).Count());
      found += static_cast<std::size_t>(BattleManager::GetAreaTarget(at, 2, 0, KINDS, {}).Count());
      found += Collisions::In({.at = at, .radius = 1}).size();
    }
  };
  CountBudget("searches_memory", Allocations(search), "allocations", 0);
  EXPECT_GT(found, 1000);

  int hits = 0;
  Life life;
  BattleEvent::AddEvent<EBattleEvent::OnDamage>(life, [&] { ++hits; });
  const auto shoot = [&] {
    for (int i = 0; i < SHOTS; ++i) {
      ActorEnemyBase& enemy = *enemies[static_cast<std::size_t>(i)];
      BattleManager::AddBullet(ARROW, enemy.BodyPos() - glm::vec2{1, 0}, {1, 0}, {.Damage = 1});
    }
    game.Run(3);
  };
  for (ActorEnemyBase* enemy : enemies) enemy->OnHurt({.Damage = 1});  // now each has his bar
  for (int i = 0; i < 3; ++i) shoot();
  CountBudget("bullets_memory", Allocations(shoot), "allocations", 0);
  EXPECT_GE(hits, SHOTS);
}

// A window with texts that were never seen opens over the largest crowd.
TEST_F(Crowd, CardChoice) {
  Begin(ENEMIES, TOWERS);
  SettingModule::Instance().SetLanguage(ELanguageType::Chinese);  // has the most letters
  const auto frame = [] {
    Engine::Frame();
    Engine::BuildDrawList();
    int first = 0, count = 0;
    Fonts::Page(first, count, Fonts::A_FRAME);
  };
  CountBudget("battle_draw_calls", DrawCalls(), "calls", 2);
  double best = INFINITY;
  for (int round = 0; round < 5; ++round) {
    ASSERT_TRUE(Fonts::Load(GamePack()));
    for (int i = 0; i < 60; ++i) frame();
    BattleManager::DropReward(CHOICE, 1, {360, 640}, 1);
    double worst = 0;
    for (int i = 0; i < 60; ++i) worst = std::max(worst, Once(frame));
    EXPECT_TRUE(UIManager::IsOpen("UIChooseBuffPop"));
    if (round == 0) CountBudget("battle_window_draw_calls", DrawCalls(), "calls", 4);
    best = std::min(best, worst);
    std::vector<int> chosen{BattleModule::Instance().Data()->ListRandBuff.front()};
    GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(chosen);
    UIManager::CloseWindow("UIChooseBuffPop");
    game.Run(1);
  }
  TimeBudget("card_choice_worst_frame", best, 4);
}

// By rules alone 500 times as fast as the player sees it.
TEST_F(Crowd, OrdinaryWave) {
  Begin(15, 10);
  constexpr double FRAME = 1000. / 60;
  TimeBudget("ordinary_wave_rules", Milliseconds(Engine::Frame), FRAME / 500);
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
}
}  // namespace
