#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/field/BattleLineArrow.h"
#include "battle/flow/BattleModeMain.h"
#include "battle/run/BattleModule.h"
#include "config/Skills.h"
#include "tests/support/Content.h"
#include "tests/support/EditRun.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"

namespace {
constexpr int SMALL = 2101, OTHER = 2102;

// The first level with a wave of our own, up to its building phase.
class Waves : public testing::Test {
 protected:
  void Begin(WaveCfg row, std::vector<RaidHoleData> raids = {}) {
    OpenTables();
    BuffConfig::SetList({});
    auto waves = WaveConfig::GetList();
    WaveCfg& first = *std::find_if(waves.begin(), waves.end(), [](const WaveCfg& wave) { return wave.ID == 101; });
    row.ID = first.ID;
    row.FirstRandBuilding = first.FirstRandBuilding;
    row.RandBuilding = first.RandBuilding;
    first = row;
    WaveConfig::SetList(std::move(waves));
    BattleManager::Init();
    BattleManager::Start(EBattleType::Main, 1);
    EditRun().MapData.raids = std::move(raids);
    game.Run(.3f);
  }
  ~Waves() override { BattleManager::Out(); }
  static BattleModule& Run() { return BattleModule::Instance(); }
  static BattleWaves& Queues() { return BattleManager::BattleMode()->waves; }
  static std::vector<int> Names(const BattleWaves::Queue& queue) {
    std::vector<int> names;
    for (const CreateMonsterInfo& info : queue) names.push_back(info.ID);
    return names;
  }

  Game game;
  KeepTables<BuffConfig, WaveConfig> keep;
};

TEST_F(Waves, AreBuiltOutOfTheirRow) {
  Begin({.Amplification = {50, 20},
         .DropBox = "1|5;2|3|103|9",
         .Group_1 = "2101|2",
         .Group_2 = "2102|1",
         .Coin = 7,
         .WaveExp = 30});
  // One road: both groups come on it.
  ASSERT_EQ(Queues().roads.size(), 1u);
  const BattleWaves::Queue& queue = Queues().roads[0];
  EXPECT_EQ(Names(queue), (std::vector{SMALL, SMALL, OTHER}));
  std::vector<RewardShow> boxes;
  for (const CreateMonsterInfo& info : queue) {
    EXPECT_EQ(info.Exp, 10);
    boxes.insert(boxes.end(), info.BoxReward.begin(), info.BoxReward.end());
  }
  std::sort(boxes.begin(), boxes.end(), [](const auto& a, const auto& b) { return a.ID < b.ID; });
  EXPECT_EQ(boxes, (std::vector<RewardShow>{{1, 5}, {2, 3}})) << "tickets of the run are in no box";
  EXPECT_EQ(Run().Data()->Coin, 7);

  BattleManager::Continue();
  game.Run(1.5f);
  ASSERT_EQ(BattleManager::Actors().enemies.All().size(), 2u) << "one a second";
  const ActorEnemyBase* enemy = BattleManager::Actors().enemies.All()[0];
  EXPECT_DOUBLE_EQ(enemy->Hp(), enemy->Cfg().HP * 1.5);
  EXPECT_FLOAT_EQ(enemy->GetDamage(), static_cast<float>(enemy->Cfg().Atk) * 1.2f);
}

TEST_F(Waves, RaidersComeBesideTheRoad) {
  Begin({.Raid = "2101|4|2102|1;2101|1", .RaidStart = "3|eff_raid", .Group_1 = "2102|1"}, {{60101, -3000, 3000}});
  ASSERT_EQ(Queues().raids.size(), 1u) << "there is one side hole";
  EXPECT_EQ(Queues().raids[0].size(), 5u);
  game.Run(.5f);
  const Camera& camera = *BattleRoot::Instance().sceneCamera;
  EXPECT_TRUE(Rect::Around(camera.object->position, camera.HalfView() * 2.f).Contains({-3, 3})) << "the player sees it";

  BattleManager::Continue();
  game.Run(1.5f);
  EXPECT_EQ(BattleManager::Actors().enemies.All().size(), 1u) << "raids begin at the third tick";
  game.Run(3);
  std::vector<ActorEnemyBase*> raiders;
  for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.All())
    if (enemy->IsRaid()) raiders.push_back(enemy);
  ASSERT_EQ(raiders.size(), 3u);
  // They keep to the left and right of their line, one after the other, and go straight to the home.
  const glm::vec2 hole{-3, 3}, way = BattleManager::Home()->WorldPos() - hole;
  float before = 0;
  for (const ActorEnemyBase* raider : raiders) {
    const glm::vec2 at = raider->WorldPos() - hole;
    const float side = way.x * at.y - way.y * at.x;
    EXPECT_LT(side * before, 0.01f);
    before = side;
  }
  // The arrow follows the last one until he is beaten.
  game.Run(2);
  const auto* arrow = BattleRoot::Instance().EffectRoot->GetBelow<BattleLineArrow>();
  ASSERT_NE(arrow, nullptr);
  EXPECT_EQ(arrow->line->Points()[0], BattleManager::Actors().enemies.All().back()->WorldPos());
  for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.Hittable(0)) enemy->OnHurt({.Damage = 1e9});
  game.Run(.1f);
  EXPECT_FALSE(arrow->object->IsActive());
}

struct SpeechCase {
  const char* what;
  const char* group;
  int speakers, speak;
  bool lastSpeaks;
};
const SpeechCase SPEECH_CASES[] = {{"nobody", "2101|5", 0, 0, false},
                                   {"some", "2101|5", 2, 2, false},
                                   {"all", "2101|2", 9, 2, true},
                                   {"a boss always", "2101|3;2110|1", 0, 1, true},
                                   {"the last boss", "2110|3", 0, 1, true}};

TEST_F(Waves, SomeSpeak) {
  OpenTables();
  for (const SpeechCase& c : SPEECH_CASES) {
    SCOPED_TRACE(c.what);
    BattleWaves::Queue queue{{.ID = OTHER}};  // another group came first
    GenerateGroup(c.group, 1, c.speakers, queue);
    EXPECT_EQ(std::count_if(queue.begin(), queue.end(), [](const auto& info) { return info.IfSpeech; }), c.speak);
    if (c.lastSpeaks) EXPECT_TRUE(queue.back().IfSpeech);
    EXPECT_EQ(queue.back().Line, 1);
  }
}
}  // namespace
