#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/flow/BattleWaves.h"
#include "battle/flow/ComeAndGo.h"
#include "battle/towers/ActorTower.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "tests/battle/Fight.h"

namespace {
// ---- towers

TEST(Tower, AimsBeforeItShoots) {
  Fight fight;
  const int skill = fight.Row(SkillCfg{.Actor = "SkillTower", .AnimTime = 300, .AtkTime = 100});
  fight.tower->AddSkill(skill);
  int frames = 0;
  for (; fight.enemy->HpPercent() == 1 && frames < 100; ++frames) fight.Run(1.f / 60);
  EXPECT_GT(frames, 20) << "it turned a tenth of the way in each frame, and struck after 0.1 s";
  EXPECT_LT(frames, 60);
  EXPECT_EQ(fight.enemy->Hp(), 900);
}

// A cast of several shots takes as long as one, and one that is cut short delivers all.
TEST(Tower, DeliversWhatItOwes) {
  Fight fight;
  const int skill = fight.Row(SkillCfg{
      .Actor = "SkillBase", .AnimTime = 500, .AtkTime = 200, .AttrTypes = {EAttr::Continue}, .AttrValues = {2}});
  fight.tower->AddSkill(skill);
  fight.Run(.5f);
  for (int i = 0; i < 60; ++i) {  // so that it has its target
    fight.tower->GetTarget();
    fight.Run(1.f / 60);
  }
  const DamageData hit{.AttackID = fight.tower->InsID(), .SkillID = skill, .Continue = 2, .Damage = 10};
  fight.tower->Attack(hit);
  fight.Run(.6f);
  EXPECT_EQ(fight.enemy->Hp(), 970);
  fight.tower->Attack(hit);
  fight.tower->SetDefaultState();
  EXPECT_EQ(fight.enemy->Hp(), 940);
}

TEST(Tower, FiresAFan) {
  Fight fight;
  AddTemplate("test_bullet", "<BulletBase/>");
  const int bullet = fight.Row(BulletCfg{.Res = "test_bullet", .Speed = 100});
  for (int more : {0, 1, 2}) {
    SCOPED_TRACE(more);
    fight.tower->SetAttr(EAttr::Bullet, more, EAttrFrom::Buff);
    fight.tower->DoAttack({.TargetID = fight.enemy->InsID(), .BulletID = bullet, .Damage = 1});
    const auto& flying = BattleRoot::Instance().EffectRoot->Children();
    ASSERT_EQ(static_cast<int>(flying.size()), more + 1);
    for (int i = 0; i <= more; ++i)
      EXPECT_NEAR(flying[static_cast<std::size_t>(i)]->rotation - flying[0]->rotation, 15 * i, .01f);
    ComeAndGo::ClearShots();
  }
}

// ---- bullets

class Bullet : public testing::Test {
 protected:
  Bullet() {
    AddTemplate("test_bullet", R"(<BulletBase Collider.radius=".1" Collider.watches="Enemy"/>)");
    row = fight.Row(BulletCfg{.Res = "test_bullet", .Speed = 400});
    BattleEvent::AddEvent<EBattleEvent::OnBulletHide>(fight.enemy->life, [this] { ++hidden; });
  }
  void Fire(int target, int pass = 0) {
    BattleManager::AddBullet(row, fight.enemy->WorldPos() - glm::vec2{1, 0}, {1, 0},
                             {.TargetID = target, .Pass = pass, .Damage = 100});
  }
  int row, hidden = 0;
  Fight fight;
};

TEST_F(Bullet, HitsItsTargetWhenItPassesHim) {
  ActorEnemyBase* inTheWay = fight.AddEnemy(fight.enemy->WorldPos() - glm::vec2{.5f, 0});
  Fire(fight.enemy->InsID());
  fight.Run(.1f);
  fight.enemy->SetPos(fight.enemy->WorldPos() + glm::vec2{0, .5f});  // aside
  fight.Run(.3f);
  EXPECT_EQ(fight.enemy->Hp(), 900);
  EXPECT_EQ(inTheWay->Hp(), 1000);
  EXPECT_EQ(hidden, 1);
}

TEST_F(Bullet, GoesThroughAsManyAsItMay) {
  std::vector<ActorEnemyBase*> row{fight.enemy};
  for (int i = 1; i < 4; ++i) row.push_back(fight.AddEnemy(fight.enemy->WorldPos() + glm::vec2{.5f * i, 0}));
  Fire(0, 2);
  fight.Run(1);
  for (int i = 0; i < 4; ++i) EXPECT_EQ(row[static_cast<std::size_t>(i)]->Hp(), i < 3 ? 900 : 1000) << i;
  EXPECT_EQ(hidden, 1);
}

TEST_F(Bullet, GoesOnWithoutItsTarget) {
  ActorEnemyBase* target = fight.AddEnemy(fight.enemy->WorldPos() - glm::vec2{.3f, 0});
  Fire(target->InsID());
  fight.Run(.05f);
  target->OnHurt({.Damage = 1e9});
  fight.Run(.4f);
  EXPECT_EQ(fight.enemy->Hp(), 900);
}

TEST_F(Bullet, EndsAtTheEdgeAndStandsStillInAPause) {
  BattleManager::AddBullet(row, {0, 0}, {0, 1}, {.Damage = 1});
  Life pause;
  GameTime::Pause(pause, "test");
  fight.Run(5);
  EXPECT_EQ(hidden, 0);
  pause.End();
  fight.Run(3);
  EXPECT_EQ(hidden, 1);
}

// ---- enemies

TEST(Enemy, WalksTheRoadAndTurns) {
  Fight fight;
  const CellList& road = BattleManager::Map().RoadPath()[0];
  int turns = 0, corners = 0;
  Life life;
  for (int i = 1; i + 1 < road.Count(); ++i) corners += road[i] - road[i - 1] != road[i + 1] - road[i];
  CreateMonsterInfo info{.ID = 2101, .Line = 0};
  const int id = BattleManager::CreateEnemy(2101, GetGridPos(road[0]), info);
  const auto* enemy = static_cast<ActorEnemyBase*>(BattleManager::GetActor(id));
  BattleEvent::AddEvent<EBattleEvent::OnCross>(life, [&](int who) { turns += who == id; });
  float furthest = 0;
  for (int i = 0; i < 1500 && BattleManager::Home()->HpPercent() == 1; ++i) {
    fight.Run(1.f / 60);
    float off = 9;
    for (int cell : road) off = std::min(off, glm::distance(GetGridPos(cell), enemy->WorldPos()));
    furthest = std::max(furthest, off);
  }
  EXPECT_LT(BattleManager::Home()->HpPercent(), 1) << "it arrived and strikes";
  EXPECT_LT(furthest, .5f) << "it kept to the road";
  EXPECT_EQ(turns, corners);
}

TEST(Enemy, KeepsItsShareOfHealth) {
  Fight fight;
  fight.Hit(500);
  fight.enemy->AddAttr(EAttr::HpBonus, 10000, EAttrFrom::Buff);
  EXPECT_EQ(fight.enemy->GetHpMax(), 2000);
  EXPECT_EQ(fight.enemy->Hp(), 1000);
}
}  // namespace
