#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "battle/AutoPlayer.h"
#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/flow/BattleModeDragon.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "config/ConstValue.h"
#include "config/Skills.h"
#include "engine/Button.h"
#include "engine/Pointer.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "framework/WindowBase.h"
#include "player/BagModule.h"
#include "player/ChallengeModule.h"
#include "player/LevelModule.h"
#include "player/TimesModule.h"
#include "start/modules.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"

namespace {
constexpr int HEAD = 8001, BALL = 8002, GEMS = 2, PIECES = 4;
constexpr float EPSILON = 1e-3f;

// Coil's first road with a dragon of our own, from the start of the countdown.
class DragonBattle : public testing::Test {
 protected:
  void Begin(int balls) {
    OpenTables();
    StartPlayerModules();
    auto levels = DragonLevelConfig::GetList();
    DragonLevelCfg& row = levels.front();
    row.SegmentGroup_1.assign(static_cast<std::size_t>(balls) + 1, BALL);
    row.SegmentGroup_1[0] = HEAD;
    row.SegmentAdd_1.assign(row.SegmentGroup_1.size(), 0);
    row.SegmentReward_1.assign(row.SegmentGroup_1.size(), "");
    row.SegmentReward_1[1] = "2|5";
    row.SegmentBox_1.assign(row.SegmentGroup_1.size(), -1);
    row.SegmentExp = 0;
    if (hasTwoRoads) {
      row.Map = "dragon_6";
      row.SegmentGroup_2 = row.SegmentGroup_1;
      row.SegmentBox_2 = row.SegmentBox_1;
    }
    DragonLevelConfig::SetList(std::move(levels));
    BattleManager::Init();
    GlobalEvent::AddEvent<EGameEvent::BattleSettle>(life, [this](EBattleType, int, bool isWin) {
      ++ends;
      isWon = isWin;
    });
    BattleManager::Start(EBattleType::Dragon, 1);
    game.Run(2.1f);
  }
  // Until all are out, and nobody shoots.
  void ComeOut(int balls) {
    Begin(balls);
    Mode().buildings.Home()->SetCanDoSkill(false);
    for (ActorHomeTower* cannon : Mode().buildings.Home()->homeTowers) cannon->SetEnabled(false);
    for (int i = 0; i < 600 && (Mode().CreatedEnemyCount() <= balls || Balls().back()->Progress() < .05f); ++i)
      game.Run(.1f);
  }
  ~DragonBattle() override { BattleManager::Out(); }

  static BattleModeDragon& Mode() { return dynamic_cast<BattleModeDragon&>(*BattleManager::BattleMode()); }
  static std::vector<ActorEnemyDragon*> Balls() {
    std::vector<ActorEnemyDragon*> balls;
    for (ActorEnemyBase* enemy : Mode().actors.enemies.All())
      if (auto* piece = dynamic_cast<ActorEnemyDragon*>(enemy);
          piece && piece->IsMain() && !dynamic_cast<ActorEnemyDragonHead*>(piece))
        balls.push_back(piece);
    return balls;
  }
  static ActorEnemyDragonHead* Head() {
    for (ActorEnemyBase* enemy : Mode().actors.enemies.All())
      if (auto* head = dynamic_cast<ActorEnemyDragonHead*>(enemy)) return head;
    return nullptr;
  }
  static void Open(ActorEnemyDragon& ball) { ball.OnHurt({.Damage = 1e9}); }
  // On the free cell that is nearest to the place.
  static ActorTower& Build(int id, glm::vec2 place) {
    const CellList free = Mode().buildings.Map().GetGridIndexByState(GRID_EMPTY);
    const int cell = *std::min_element(free.begin(), free.end(), [place](int a, int b) {
      return glm::distance(GetGridPos(a), place) < glm::distance(GetGridPos(b), place);
    });
    return dynamic_cast<ActorTower&>(*Mode().buildings.CreateBuilding({.id = id, .index = cell}));
  }

  Game game;
  Life life;
  int ends = 0;
  bool isWon = false, hasTwoRoads = false;
  KeepTables<DragonLevelConfig> keep;
};

TEST_F(DragonBattle, ComesAfterACountdownBallByBall) {
  std::vector<int> seconds;
  GlobalEvent::AddEvent<EGameEvent::BattleDelayStart>(life, [&](int left) { seconds.push_back(left); });
  Begin(5);
  EXPECT_EQ(BattleManager::State(), EBattleState::Wait);
  EXPECT_EQ(Mode().Strength()[EAttr::Hp], 300) << "which the player reads about him";
  EXPECT_EQ(TimesModule::GetTimes(ChallengeConfig::Get(EChallengeType::Dragon)->ChallengeTimes), 1) << "of two";
  game.Run(10.2f);
  EXPECT_EQ(seconds, (std::vector{10, 9, 8, 7, 6, 5, 4, 3, 2, 1, 0}));
  ASSERT_TRUE(Head());
  game.Run(8);
  const auto balls = Balls();
  ASSERT_EQ(balls.size(), 5u);
  EXPECT_EQ(Mode().actors.enemies.All().size(), 1u + 5 * PIECES);
  // One behind the other, as long as they are, and the head in front.
  const float length = Head()->PathLength();
  float place = Head()->Progress() - Head()->UseProgress();
  for (const ActorEnemyDragon* ball : balls) {
    EXPECT_NEAR(ball->Progress(), place, EPSILON);
    place -= PIECES * ActorEnemyDragon::Space / length;
  }
  EXPECT_FALSE(Head()->CanHit(0));
  EXPECT_EQ(Head()->OnHurt({.Damage = 1e9}).Damage, 1e9);
  EXPECT_EQ(Mode().actors.enemies.Hittable(0).Count(), 5) << "an area hurts a ball once";
}

TEST_F(DragonBattle, FeelsAHitOnAnyPieceOnce) {
  ComeOut(2);
  ActorEnemyDragon& ball = *Balls().back();
  const auto all = Mode().actors.enemies.All();
  ball.SetHp(1000, 1000);
  const double before = ball.Hp();
  all.back()->OnHurt({.Damage = 7});  // its last piece
  EXPECT_EQ(ball.Hp(), before - 7);
  EXPECT_EQ(all.back()->GetHpMax(), 1000) << "of which some hits take a share";
  ball.AddBuff(4010101);
  EXPECT_TRUE(Head()->GetBuff(4010101)) << "what makes one ball faster makes all of him faster";
  constexpr int SHEEP = 1040701;
  EXPECT_TRUE(ball.AddBuff(SHEEP));
  EXPECT_FALSE(Head()->GetBuff(SHEEP)) << "but he keeps his face";
}

// By as much and for as long as the tower has learned.
TEST_F(DragonBattle, IsAsSlowAsTheBallThatWasHit) {
  ComeOut(2);
  constexpr int FROST = 40501, COLDER = 1030502, LONGER = 1010503, COLD = 1040501;
  ActorTower& frost = Build(FROST, {0, 0});
  frost.SetCanDoSkill(false);
  for (int card : {COLDER, LONGER}) frost.AddBuff(card);
  DamageData hit{.AttackID = frost.InsID()};
  Balls().back()->AddBuff(COLD, &hit);
  EXPECT_NEAR(Head()->AnimSpeed(), .55f, EPSILON);
  game.Run(4);
  EXPECT_NEAR(Head()->AnimSpeed(), .55f, EPSILON);
  game.Run(2);
  EXPECT_EQ(Head()->AnimSpeed(), 1);
}

// Hooks that know the trick keep him dizzy all the way, so he could be held off for good if it worked at the gate.
TEST_F(DragonBattle, IsNeverDizzyNearTheHome) {
  ComeOut(2);
  constexpr int DIZZY = 1041401;
  const auto timesDizzy = [this] {
    int times = 0;
    for (int i = 0; i < 20; ++i) {
      Balls().back()->AddBuff(DIZZY);
      times += Head()->AnimSpeed() == 0;
      game.Run(1.1f);
    }
    return times;
  };
  EXPECT_EQ(timesDizzy(), 20);
  Head()->SetProgress(1 - 4 / Head()->PathLength(), false);
  game.Run(.1f);
  EXPECT_EQ(timesDizzy(), 0);
}

// However many whirlwinds hold him: he is so long that they would stop him for good. Backwards the last pieces of his
// balls come into them first.
TEST_F(DragonBattle, IsHeldByWhirlwindsOnce) {
  ComeOut(6);
  constexpr int WHIRL = 40601;
  for (ActorEnemyDragon* ball : Balls()) ball->SetHp(1e6, 1e6);
  const glm::vec2 place = Balls()[2]->WorldPos();
  for (int i = 0; i < 2; ++i) Build(WHIRL, place).SetFlag(GetGridIndexByPos(place));
  const auto winds = [] { return Mode().actors.summons.All(); };
  while (winds().size() < 2) game.Run(.1f);
  game.Run(.1f);
  EXPECT_NEAR(Head()->AnimSpeed(), .6f, EPSILON);

  std::map<std::pair<int, int>, double> last;
  BattleEvent::AddEvent<EBattleEvent::OnDamage>(life, [&](const DamageData& hit) {
    const double before = std::exchange(last[{hit.AttackID, hit.TargetID}], GameTime::Now());
    EXPECT_LT(before, GameTime::Now()) << "twice at once";
  });
  Head()->GotoBack(Head()->Progress() - .05f, .012f);
  game.Run(4);
  EXPECT_FALSE(last.empty());
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(winds()[0]->InsID());
  EXPECT_NEAR(Head()->AnimSpeed(), .6f, EPSILON);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(winds()[0]->InsID());
  EXPECT_EQ(Head()->AnimSpeed(), 1);
}

TEST_F(DragonBattle, IsHeldOnceByAllOfAKind) {
  ComeOut(2);
  ActorEnemyDragon &first = *Balls().front(), &last = *Balls().back();
  auto hero = first.Hold(-.2f), other = last.Hold(-.2f), wind = last.Hold(-.4f);
  EXPECT_NEAR(Head()->AnimSpeed(), .4f, EPSILON);
  hero.reset();
  EXPECT_NEAR(Head()->AnimSpeed(), .4f, EPSILON);
  other.reset();
  EXPECT_NEAR(Head()->AnimSpeed(), .6f, EPSILON);
}

// What flies through everybody meets all four pieces of a ball.
TEST_F(DragonBattle, FeelsAShotOnceOnItsWay) {
  ComeOut(3);
  constexpr int GREAT_ARROW = 10012, HEROS_SHOT = 12031;
  for (int bullet : {GREAT_ARROW, HEROS_SHOT}) {
    SCOPED_TRACE(bullet);
    const auto balls = Balls();
    std::vector<double> before;
    for (const ActorEnemyDragon* ball : balls) before.push_back(ball->Hp());
    const glm::vec2 way = glm::normalize(balls[0]->WorldPos() - balls[1]->WorldPos());
    BattleManager::AddBullet(bullet, balls[1]->WorldPos() - way, way,
                             {.AttackID = Mode().buildings.Home()->InsID(), .Damage = 7});
    game.Run(1);
    int hit = 0;
    for (std::size_t i = 0; i < balls.size(); ++i) {
      const double lost = before[i] - balls[i]->Hp();
      EXPECT_TRUE(lost == 0 || lost == 7) << lost;
      hit += lost > 0;
    }
    EXPECT_GT(hit, 1);
  }
}

// Some areas know who is there by touch, and all four pieces of a ball touch them.
TEST_F(DragonBattle, FeelsAnAreaOnce) {
  ComeOut(3);
  Head()->Freeze(life);
  constexpr int STORM = 41101, CRACK = 71901;
  const auto balls = Balls();
  for (ActorEnemyDragon* ball : balls) ball->SetHp(1000, 1000);

  ActorTower& storm = Build(STORM, balls[1]->WorldPos());
  storm.SetCanDoSkill(false);
  game.Run(.1f);
  storm.Attack({.AttackID = storm.InsID(), .Damage = 7});
  EXPECT_EQ(balls[1]->Hp(), 993);

  auto attr = std::make_shared<Attribute>();
  attr->AddAttr(EAttr::Duration, 300, EAttrFrom::Buff);
  BattleManager::CreateArea("area_lava", balls[1]->WorldPos(), {.Damage = 7, .Attr = attr});
  game.Run(.1f);
  EXPECT_EQ(balls[1]->Hp(), 986);

  std::map<int, int> burns;
  ActorHome& home = *Mode().buildings.Home();
  home.SetCanDoSkill(true);
  const glm::vec2 way = balls[1]->WorldPos() - home.WorldPos();
  home.DoubleTower()->Scan(glm::normalize(way), glm::length(way), 2.5f, 3);
  const int crack = BattleManager::CreateSummon(CRACK, home.InsID(), balls[1]->WorldPos());
  BattleEvent::AddEvent<EBattleEvent::OnDamage>(life, [&](const DamageData& hit) {
    if (hit.AttackID == crack) ++burns[hit.TargetID];
  });
  game.Run(3.5f);
  EXPECT_FALSE(burns.empty());
  for (const auto& [ball, times] : burns) EXPECT_EQ(times, 1) << ball;
}

// The player builds while he comes.
TEST_F(DragonBattle, FeelsNoTowerInThePlayersHand) {
  ComeOut(6);
  Head()->Freeze(life);
  for (ActorEnemyDragon* ball : Balls()) ball->SetHp(1e6, 1e6);
  for (const TowerInfoCfg& kind : TowerInfoConfig::GetList()) {
    if (kind.Type != ETowerType::Tower) continue;
    SCOPED_TRACE(kind.Key);
    ActorTower& tower = Build(TowerBuilding(kind.Key, 1), Balls()[2]->WorldPos());
    tower.SetStar(4);
    game.Run(5);
    tower.Select(EBuildingSelectState::Move);
    game.Run(4);  // its last shots land, and lava cools
    const double before = Head()->GetLeftHP();
    game.Run(3);
    EXPECT_EQ(Head()->GetLeftHP(), before);
    Mode().actors.buildings.Remove(tower);
  }
}

TEST_F(DragonBattle, ClosesUpWhenABallIsGone) {
  ComeOut(5);
  const auto balls = Balls();
  const float head = Head()->Progress(), last = balls[4]->Progress();
  const double gone = Mode().GetHPProgress();
  Open(*balls[2]);
  EXPECT_NEAR(Mode().GetHPProgress(), gone + .2, 1e-6);
  while (Head()->State() != EEnemyState::Back) game.Run(.02f);
  while (Head()->State() == EEnemyState::Back) game.Run(.02f);
  EXPECT_NEAR(Head()->Progress(), head - PIECES * ActorEnemyDragon::Space / Head()->PathLength(), .01f);
  EXPECT_NEAR(balls[4]->Progress(), last, .01f);
  const float now = Head()->Progress();
  game.Run(.5f);
  EXPECT_GT(Head()->Progress(), now);
}

TEST_F(DragonBattle, DoesNotBeginDuringACall) {
  Begin(3);
  GlobalEvent::DispatchEvent<EGameEvent::Interruption>(true);
  game.Run(20);
  EXPECT_EQ(BattleManager::State(), EBattleState::Wait);
  GlobalEvent::DispatchEvent<EGameEvent::Interruption>(false);
  game.Run(11);
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
}

TEST_F(DragonBattle, WaitsWhileAWindowHidesHim) {
  ComeOut(2);
  for (const char* window :
       {"UIPausePop", "UIBuySpeedUpPop", "UILimitGainPop", "UILevelPreviewPop", "UIUseNoAdCardPop"}) {
    SCOPED_TRACE(window);
    UIManager::OpenWindowWithOrder(window, EWindowLayer::Popup);
    game.Run(.5f);
    const float place = Head()->Progress();
    game.Run(.5f);
    EXPECT_EQ(Head()->Progress(), place);
    UIManager::CloseWindow(window);
    game.Run(.5f);
    EXPECT_GT(Head()->Progress(), place);
  }
}

// The player has no buttons for them, and levels are weighed by who plays for him.
TEST_F(DragonBattle, NobodyCastsTheKeepersSkills) {
  OpenTables();
  for (int level = 1; level < 9; ++level) LevelModule::Instance().PassLevel(true, level, 1, 1, false);
  ComeOut(6);
  ASSERT_TRUE(Mode().buildings.Home()->ActorBase::GetSkill(13101));
  BattleEvent::AddEvent<EBattleEvent::DoSkillActive>(life, [] { ADD_FAILURE(); });
  Start(life, AutoPlay(0, {}));
  game.Run(5);
}

// There are no waves here, so what comes after each would never come.
TEST_F(DragonBattle, OffersNoCardThatWaitsForWaves) {
  Begin(1);
  for (int i = 0; i < 200; ++i) {
    BattleModule::Instance().RefreshRandBuff(true, 0);
    for (int card : BattleModule::Instance().Data()->ListRandBuff)
      ASSERT_NE(BuffConfig::Get(card)->TriggerType, ETriggerType::OnWaveComplete) << card;
  }
}

TEST_F(DragonBattle, GoesOnWhenTheOtherRoadIsClean) {
  hasTwoRoads = true;
  ComeOut(3);
  game.Run(8);
  ASSERT_EQ(Balls().size(), 6u);
  for (ActorEnemyDragon* ball : Balls())
    if (ball->CreateInfo().Line == 0) Open(*ball);
  game.Run(3);
  ASSERT_EQ(Balls().size(), 3u);
  EXPECT_EQ(ends, 0);
  const float place = Head()->Progress();
  game.Run(1);
  EXPECT_GT(Head()->Progress(), place);
  for (ActorEnemyDragon* ball : Balls()) Open(*ball);
  game.Run(3);
  EXPECT_TRUE(isWon);
}

TEST_F(DragonBattle, GrowsAnotherHeadWhileOthersStillComeOut) {
  Begin(12);
  while (Balls().size() < 4) game.Run(.1f);
  const float front = Balls().front()->Progress();
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(Head()->InsID());
  EXPECT_FALSE(Head());
  game.Run(.05f);
  ASSERT_TRUE(Head());
  EXPECT_GE(Head()->Progress(), front);
  for (int i = 0; i < 600 && ends == 0; ++i) {
    for (ActorEnemyDragon* ball : Balls())
      if (ball->IsAlive()) Open(*ball);
    game.Run(.1f);
  }
  EXPECT_TRUE(isWon);
}

TEST_F(DragonBattle, BacksOffWhenTheHomeIsRevivedWithHimAtTheGate) {
  ComeOut(8);
  while (Head()->Progress() < .999f) game.Run(.1f);
  ActorHome& home = *Mode().buildings.Home();
  home.OnHurt({.Damage = 1e9});
  EXPECT_EQ(BattleManager::State(), EBattleState::HomeDead);
  game.Run(3);
  BattleManager::Revive();
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
  while (Head()->State() == EEnemyState::Back) game.Run(.02f);
  const float back = Head()->UseProgress() + 5 * ActorEnemyDragon::Space *
                                                 static_cast<float>(DragonLevelConfig::Get(1)->ReviveBack) /
                                                 Head()->PathLength();
  EXPECT_NEAR(Head()->Progress(), back, .02f);
  EXPECT_EQ(home.Hp(), home.GetHpMax());
  EXPECT_EQ(ends, 0);
}

// Also the first of its kind, whose counter comes with it.
TEST_F(DragonBattle, WhatABallCarriedFliesToItsCounter) {
  ComeOut(2);
  Open(*Balls().front());
  const Object* counter = Scene::Find("DragonView/collected")->Find("collect_0");
  ASSERT_TRUE(counter);
  glm::vec2 arrived{0, 0};
  const auto isFlying = [&arrived] {
    for (const Object* one : UIManager::Layer(EWindowLayer::Base)->Children())
      if (one->Name() == "DropFlyView") return arrived = one->WorldPosition(), true;
    return false;
  };
  while (isFlying()) game.Run(.017f);
  EXPECT_LT(glm::distance(arrived, counter->WorldPosition()), 40) << arrived.x << " " << arrived.y;
}

TEST_F(DragonBattle, PaysWhatWasCollectedAfterAKill) {
  ComeOut(4);
  Open(*Balls().front());
  game.Run(.1f);
  const double before = BagModule::Instance().GetPropNum(GEMS);
  for (int start = 0; start < 2; ++start) {
    game.Restart();
    StartPlayerModules();
    game.Run(.1f);
    EXPECT_EQ(BagModule::Instance().GetPropNum(GEMS), before + 5) << "once";
    EXPECT_FALSE(BattleModule::Instance().Data()) << "nobody goes on with him";
  }
}

// Cards may come at any moment of this fight.
TEST_F(DragonBattle, PraiseForAMergeLiesBelowTheCards) {
  ComeOut(2);
  const auto build = [](int cell) { return Mode().buildings.CreateBuilding({.id = 40101, .index = cell})->InsID(); };
  Mode().buildings.MergeTower(build(40), build(50));
  BattleManager::DropReward(RunProp::CHOICE, 1, {0, 0}, 1);
  game.Run(.1f);
  const WindowBase* cards = UIManager::GetOpenedWindow("UIChooseBuffPop");
  ASSERT_TRUE(cards);
  EXPECT_LT(Scene::Find("eff_lj_zimu_0")->order, cards->CurOrder());
}

// He tramples one of two towers while they merge by themselves, or while the player brings one to the other.
TEST_F(DragonBattle, AMergeEndsWithItsTower) {
  OpenTables();
  for (int level = 1; level < 9; ++level) LevelModule::Instance().PassLevel(true, level, 1, 1, false);
  ComeOut(2);
  Mode().buildings.ClearStandby();
  constexpr int ARCHER = 40101;
  const auto build = [](int cell) {
    return static_cast<ActorTower*>(Mode().buildings.CreateBuilding({.id = ARCHER, .index = cell}));
  };
  const auto count = [] {
    int towers = 0;
    for (ActorBuilding* one : Mode().actors.buildings.All()) towers += one->CfgID() == ARCHER && one->InBattle();
    return towers;
  };
  for (const bool takesFirst : {true, false}) {
    SCOPED_TRACE(takesFirst);
    BattleModule::Instance().AutoMerging.Set(true);
    ActorTower *one = build(40), *other = build(50);
    game.Run(ConstValue::AutoMergeInterval + ConstValue::AutoMergeFlyTime / 2);
    ASSERT_EQ(count(), 2) << "it is on its way";
    DamageData blow{.TargetID = (takesFirst ? one : other)->InsID()};
    (takesFirst ? one : other)->OnDead(blow);
    game.Run(1);
    EXPECT_EQ(count(), 1);
    BattleModule::Instance().AutoMerging.Set(false);

    // The other one, in the player's hand.
    ActorTower* left = takesFirst ? other : one;
    left->Select(EBuildingSelectState::Move);
    left->Move({.3f, 0});
    DamageData last{.TargetID = left->InsID()};
    left->OnDead(last);
    game.Run(.2f);
    EXPECT_EQ(count(), 0);
  }
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
}

TEST_F(DragonBattle, EndsOnceWhenTheLastBallsFallWithTheHome) {
  ComeOut(2);
  for (ActorEnemyDragon* ball : Balls()) Open(*ball);
  Mode().buildings.Home()->OnHurt({.Damage = 1e9});
  game.Run(1.5f);
  EXPECT_EQ(ends, 0) << "he may still revive";
  BattleManager::Settle(false);
  BattleManager::Settle(true);
  game.Run(3);
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(isWon);
  EXPECT_EQ(ChallengeModule::Instance().GetChallengeData(EChallengeType::Dragon).Level, 1);
  int gems = 0;
  for (const RewardShow& reward : BattleModule::Instance().SettleReward())
    if (reward.ID == GEMS) gems += reward.Num;
  EXPECT_EQ(gems, 5) << "what was collected, once, and nothing for winning";
}

// The same, but the home holds.
TEST_F(DragonBattle, IsWonOnceWhenTheLastBallsFallTogether) {
  ComeOut(2);
  for (ActorEnemyDragon* ball : Balls()) Open(*ball);
  EXPECT_DOUBLE_EQ(Mode().GetHPProgress(), 1);
  game.Run(2);
  Scene::Find("btn_pause")->Get<Button>()->Click();
  EXPECT_FALSE(UIManager::IsOpen("UIPausePop")) << "nobody leaves without what it brought";
  game.Run(2);
  EXPECT_EQ(ends, 1);
  EXPECT_TRUE(isWon);
  EXPECT_EQ(ChallengeModule::Instance().GetChallengeData(EChallengeType::Dragon).Level, 2);
}
}  // namespace
