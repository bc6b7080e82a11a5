#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/flow/ComeAndGo.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/heroes/HeroStates.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "config/Levels.h"
#include "engine/ObjectPool.h"
#include "engine/Template.h"
#include "framework/GameEvents.h"
#include "player/CollectModule.h"
#include "tests/battle/Fight.h"
#include "tests/support/ExpectLog.h"

// Heroes, and enemies that do more than walk and bite.
namespace {
int Flying() {
  std::vector<BulletBase*> bullets;
  BattleRoot::Instance().EffectRoot->CollectBelow(bullets);
  return static_cast<int>(bullets.size());
}

// ---- heroes

class Heroes : public testing::Test {
 protected:
  // One of them guards a place two units away from the enemy.
  ActorHeroBase& Join(int id) {
    CollectModule::Instance().UnlockHero(id);
    BattleActors& actors = BattleManager::BattleMode()->actors;
    ComeAndGo::CreateHeroes();
    ActorHeroBase& hero = *actors.heroes.All().back();
    hero.Show(id, hero.InsID(), fight.enemy->WorldPos() - glm::vec2{2.5f, 0});
    return hero;
  }
  Fight fight;
};

TEST_F(Heroes, FightWhoComesNear) {
  for (int id : {1, 2, 3}) {
    SCOPED_TRACE(id);
    fight.enemy->SetHp(1000, 1000);
    ActorHeroBase& hero = Join(id);
    const glm::vec2 post = hero.WorldPos();
    fight.Run(4);
    EXPECT_GT(glm::distance(hero.WorldPos(), post), .1f) << "he went there";
    EXPECT_LT(glm::distance(hero.WorldPos(), fight.enemy->WorldPos()), hero.GetAttr(EAttr::AtkRange));
    EXPECT_LT(fight.enemy->Hp(), 1000);
    BattleManager::BattleMode()->actors.heroes.Clear();
  }
}

TEST_F(Heroes, StrikeWhoIsThereInPlaceOfWhomTheyMeant) {
  constexpr int SHOTS[] = {12011, 12021, 12031}, GONE = 1;
  for (int id : {1, 2, 3}) {
    SCOPED_TRACE(id);
    ActorHeroBase& hero = Join(id);
    hero.SetCanDoSkill(false);
    fight.enemy->SetHp(1000, 1000);
    fight.Run(1);
    hero.DoAttack({.AttackID = hero.InsID(),
                   .TargetID = GONE,
                   .BulletID = SHOTS[id - 1],
                   .Damage = 100,
                   .Pos = fight.enemy->WorldPos() + glm::vec2{0, 3}});
    fight.Run(1);
    EXPECT_LT(fight.enemy->Hp(), 1000);
    BattleManager::BattleMode()->actors.heroes.Clear();
  }
}

TEST_F(Heroes, HitTheSmallOnesOnAllSides) {
  constexpr int NIBBLE = 2101;
  ActorEnemyBase& enemy = fight.Meet(NIBBLE);
  enemy.SetHp(1e6, 1e6);
  enemy.SetPos({0, 2});
  Life still;
  enemy.Freeze(still);
  for (int id : {1, 2, 3})
    for (const glm::vec2 side : {glm::vec2{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}}) {
      SCOPED_TRACE(fmt::format("hero {} at {}, {}", id, side.x, side.y));
      ActorHeroBase& hero = Join(id);
      hero.Show(id, hero.InsID(), enemy.WorldPos() + side);
      int hits = 0;
      Life life;
      BattleEvent::AddEvent<EBattleEvent::OnDamage>(life,
                                                    [&](DamageData& hit) { hits += hit.AttackID == hero.InsID(); });
      fight.Run(4);
      EXPECT_GT(hits, 0);
      BattleManager::BattleMode()->actors.heroes.Clear();
    }
}

// Everybody hears what the battle holds for who comes, and he gets what is for such as him.
TEST_F(Heroes, GetWhatTheBattleHoldsForThem) {
  const int forHeroes = fight.Row(BuffCfg{.Actor = "BuffBase", .BindType = EBindType::Hero, .BindID = -1}),
            forTowers = fight.Row(BuffCfg{.Actor = "BuffBase", .BindType = EBindType::Tower, .BindID = -1}), none = -7;
  const Life life;
  std::vector<int> told;
  GlobalEvent::AddEvent<EGameEvent::BattleAddBuff>(life, [&told](int buff) { told.push_back(buff); });
  BattleManager::Buffs().standing = {forHeroes, forTowers, none};
  ExpectLog("CheckAndAddBuff not find buff config,id=-7");
  CollectModule::Instance().UnlockHero(1);
  ComeAndGo::CreateHeroes();
  const ActorHeroBase& hero = *BattleManager::Actors().heroes.All().back();
  EXPECT_TRUE(hero.GetBuff(forHeroes));
  EXPECT_FALSE(hero.GetBuff(forTowers));
  EXPECT_EQ(told, (std::vector{forHeroes, forTowers}));
}

TEST_F(Heroes, FollowTheJoystick) {
  ActorHeroBase& hero = Join(1);
  const glm::vec2 post = hero.WorldPos();
  hero.SetManualMoveDir({0, -1});
  fight.Run(1);
  EXPECT_LT(hero.WorldPos().y, post.y - 1);
  hero.SetManualMoveDir({0, 0});
  const glm::vec2 there = hero.WorldPos();
  fight.enemy->SetPos(there + glm::vec2{0, -20});  // out of sight
  fight.Run(2);
  EXPECT_LT(glm::distance(hero.WorldPos(), there), .01f) << "that is his post now";
}

TEST_F(Heroes, GoWhereAFingerCarriesThem) {
  ActorHeroBase& hero = Join(1);
  const glm::vec2 before = hero.WorldPos();
  for (int step = 1; step <= 3; ++step) hero.Move({0, -.1f * static_cast<float>(step)});
  EXPECT_NEAR(hero.WorldPos().y, before.y - .3f, 1e-4f);
  hero.EndDrag();
  hero.Move({0, -.1f});
  EXPECT_NEAR(hero.WorldPos().y, before.y - .4f, 1e-4f);
}

TEST_F(Heroes, StandWhileASkillPlays) {
  ActorHeroBase& hero = Join(1);
  const int skill = fight.Row(SkillCfg{.Actor = "SkillBase", .Anim = "walk", .AnimTime = 1000});
  const glm::vec2 before = hero.WorldPos();
  hero.SetSkillActive(*hero.AddSkill(skill));
  fight.Run(.9f);
  EXPECT_EQ(hero.WorldPos(), before);
  EXPECT_EQ(hero.GetCurAnim(), "walk");
  EXPECT_EQ(fight.enemy->Hp(), 1000);
  fight.Run(4);
  EXPECT_LT(fight.enemy->Hp(), 1000) << "he goes on";
}

// Whose attack goes on for two seconds.
class Channeler final : public ActorHeroBase {
 public:
  void Attack(const DamageData& hit) override { _machine.ForceGoto(EHeroState::Atk, {.hit = &hit, .duration = 2}); }

 protected:
  void CreateStateMachine() override { _machine.Begin<HeroStateIdle, HeroStateMove, HeroStateAtkPalsy>(*this); }
};
}  // namespace
EXPORT_CLASS(Channeler)
namespace {

TEST_F(Heroes, MayAttackForLonger) {
  static constexpr ClassEntry OWN[] = {Class<Channeler>};
  RegisterClasses(OWN);
  AddTemplate("test_hero", "<Channeler/>");
  auto& hero = *ObjectPool::Get<ActorHeroBase>("test_hero", BattleRoot::Instance().ActorRoot);
  hero.Show(1, BattleManager::Actors().heroes.NewID(), fight.enemy->WorldPos() - glm::vec2{.3f, 0});
  hero.SetCanDoSkill(false);
  fight.Run(.3f);  // he has seen him
  hero.Attack({.AttackID = hero.InsID(), .Damage = 100});
  fight.Run(.2f);
  EXPECT_EQ(fight.enemy->Hp(), 1000);
  fight.Run(2.2f);
  EXPECT_EQ(fight.enemy->Hp(), 900);
  EXPECT_TRUE(hero.InAtk());
  fight.Run(.3f);
  EXPECT_FALSE(hero.InAtk());
  hero.Hide();
}

// A pawn never leaves the road: who stopped for one on the grass would stand there for ever.
TEST(Enemies, FightUnitsOnTheRoadOnly) {
  for (const bool isOnRoad : {true, false}) {
    SCOPED_TRACE(isOnRoad);
    Fight fight;
    const CellList& road = BattleManager::Map().RoadPath()[0];
    const int pawn = BattleManager::CreateSummon(70400, BattleManager::Home()->InsID(), GetGridPos(road[2]));
    BattleManager::GetActor(pawn)->SetCanDoSkill(false);
    const int beside = isOnRoad ? road[1] : road[2] - 1;
    ASSERT_EQ(road.Contains(beside), isOnRoad);
    const int raider = BattleManager::CreateEnemy(2108, GetGridPos(beside), {.ID = 2108, .IsRaid = !isOnRoad});
    const glm::vec2 from = BattleManager::GetActor(raider)->WorldPos();
    fight.Run(4);
    const float gone = glm::distance(BattleManager::GetActor(raider)->WorldPos(), from);
    EXPECT_EQ(gone < 1, isOnRoad) << gone;
  }
}

// Only towers have a flag to go to.
TEST(Units, StayWhereTheHomeSendsThem) {
  Fight fight;
  const glm::vec2 place = GetGridPos(BattleManager::Map().RoadPath()[0][2]);
  const int pawn = BattleManager::CreateSummon(70400, BattleManager::Home()->InsID(), place);
  fight.Run(8);
  ASSERT_TRUE(BattleManager::GetActor(pawn));
  EXPECT_EQ(BattleManager::GetActor(pawn)->WorldPos(), place);
}

// ---- what enemies throw

struct ThrownCase {
  const char* res;
  int radius;           // of the skill, in hundredths
  bool hurtsNeighbour;  // .7 units beside the target
};
const ThrownCase THROWN_CASES[] = {
    {"bullet_sting", 0, false}, {"bullet_sting", 80, true}, {"bullet_stone", 0, false}, {"bullet_stone", 80, true}};

TEST(EnemyShots, HurtWhatStandsInTheWay) {
  for (const ThrownCase& c : THROWN_CASES) {
    SCOPED_TRACE(fmt::format("{} {}", c.res, c.radius));
    Fight fight;
    const auto stand = [](glm::vec2 pos) {  // whom the home sends stays where he is
      const int id = BattleManager::CreateSummon(70400, BattleManager::Home()->InsID(), pos);
      BattleManager::GetActor(id)->SetCanDoSkill(false);
      return BattleManager::GetActor(id);
    };
    const glm::vec2 pos = fight.enemy->WorldPos() + glm::vec2{0, -3};
    ActorBase *pawn = stand(pos), *beside = stand(pos + glm::vec2{0, .7f});
    const double full = pawn->Hp();
    const int skill = fight.Row(SkillCfg{.Actor = "SkillBase", .AttrTypes = {EAttr::Radius}, .AttrValues = {c.radius}});
    fight.enemy->AddSkill(skill);
    BattleManager::AddBullet(fight.Row(BulletCfg{.Res = c.res, .Speed = 600}), pawn->WorldPos() - glm::vec2{2, 0},
                             {1, 0},
                             {.AttackID = fight.enemy->InsID(),
                              .SkillID = skill,
                              .TargetID = pawn->InsID(),
                              .Damage = 100,
                              .Pos = pawn->WorldPos()});
    fight.Run(3);
    EXPECT_EQ(full - pawn->Hp(), 100);
    EXPECT_EQ(full - beside->Hp(), c.hurtsNeighbour ? 100 : 0);
    EXPECT_EQ(Flying(), 0);
  }
}

TEST(EnemyShots, ReachTheHomeFromWhereTheyStop) {
  for (int id : {2501, 2505, 2506, 2606}) {
    SCOPED_TRACE(id);
    Fight fight;
    const CellList& road = BattleManager::Map().RoadPath()[0];
    const int insID = BattleManager::CreateEnemy(id, GetGridPos(road[road.Count() - 4]), {.ID = id});
    BattleManager::GetActor(insID)->SetHp(1e9, 1e9);
    const double full = BattleManager::Home()->Hp();
    fight.Run(12);
    EXPECT_LT(BattleManager::Home()->Hp(), full - 10);
  }
}

TEST(EnemyShots, LieOnTheirTargetOrFlattenTowers) {
  Fight fight;
  AddTemplate("test_trap", R"(<BulletTrap Collider.radius=".4" Collider.watches="TowerSummon"/>)");
  AddTemplate("test_stamp", R"(<BulletDestroyTower Collider.radius="1.2" Collider.watches="Tower"/>)");
  const int id =
      BattleManager::CreateSummon(70400, BattleManager::Home()->InsID(), fight.enemy->WorldPos() + glm::vec2{0, -3});
  ActorBase* pawn = BattleManager::GetActor(id);
  pawn->SetCanDoSkill(false);
  const double full = pawn->Hp();
  const int skill = fight.Row(SkillCfg{.Actor = "SkillBase", .AttrTypes = {EAttr::AtkSpeed}, .AttrValues = {200}});
  fight.enemy->AddSkill(skill);
  const auto shoot = [&](const char* res, int target) {
    BattleManager::AddBullet(fight.Row(BulletCfg{.Res = res, .AnimPlayTime = 1200}), fight.enemy->WorldPos(), {1, 0},
                             {.AttackID = fight.enemy->InsID(), .SkillID = skill, .TargetID = target, .Damage = 10});
    fight.Run(2);
    EXPECT_EQ(Flying(), 0);
  };
  shoot("test_trap", id);
  EXPECT_NEAR(full - pawn->Hp(), 25, 5) << "twice a second";

  const int cell = fight.tower->OffsetIndex();
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(fight.tower->InsID());
  const int tower = fight.AddTower("tower_archer", cell)->InsID();
  shoot("test_stamp", tower);
  EXPECT_FALSE(BattleManager::GetActor(tower));
  EXPECT_EQ(BattleManager::Map().GetGridState(cell), GRID_EMPTY);
}

// ---- the whole army, with templates, clips, effects and tricks

TEST(Army, ComesUpTheRoadAndCanBeBeaten) {
  for (const MonsterCfg& row : std::vector(MonsterConfig::GetList())) {
    if (!row.MonsterInfoId || row.ID > 8000) continue;  // units, and the dragon
    SCOPED_TRACE(row.Res);
    Fight fight;
    BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(fight.enemy->InsID());
    const auto& enemies = BattleManager::Actors().enemies;
    const glm::vec2 hole = GetGridPos(BattleManager::Map().RoadPath()[0].Front());
    bool isIntroduced = false;
    Life test;
    BattleEvent::AddEvent<EBattleEvent::CreateMonster>(test, [&](ActorEnemyBase& enemy, bool) {
      isIntroduced = isIntroduced || BattleModule::Instance().MonsterAppearWave.Get().Contains(enemy.CfgID());
    });
    BattleManager::CreateEnemy(row.ID, hole, {.ID = row.ID, .Line = 0});
    EXPECT_TRUE(isIntroduced) << "also if only one comes";
    for (int i = 0; i < 600 && !enemies.Empty(); ++i) {
      fight.Run(.2f);
      for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.Hittable(0)) enemy->OnHurt({.Damage = 8});
    }
    EXPECT_TRUE(enemies.Empty());
  }
}

// ---- the Moon

TEST(Moon, HasOneHealthAndThreeFaces) {
  Fight fight;
  const glm::vec2 pos = fight.enemy->WorldPos();
  const auto moon = [&]() -> ActorEnemyBase* {
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.All())
      if (!enemy->Cfg().ChangeOrder.empty()) return enemy;
    return nullptr;
  };
  BattleManager::CreateEnemy(2607, pos, {.ID = 2607});
  ASSERT_TRUE(moon());
  const double full = moon()->GetHpMax();
  EXPECT_EQ(full, 400);
  for (int face : {2607, 2657, 2658}) {
    ASSERT_TRUE(moon());
    EXPECT_EQ(moon()->CfgID(), face);
    EXPECT_EQ(moon()->GetHpMax(), full);
    moon()->Giddy(.5f);
    EXPECT_EQ(moon()->State(), EEnemyState::Giddy);
    fight.Run(1);
    EXPECT_NE(moon()->State(), EEnemyState::Giddy);
    const double left = moon()->Hp();
    moon()->OnHurt({.Damage = face == 2607 ? 250. : 140.});
    if (moon()) EXPECT_LT(moon()->Hp(), left);
  }
  EXPECT_FALSE(moon()) << "and she ends up smiling";

  BattleManager::CreateEnemy(2607, pos, {.ID = 2607});
  moon()->OnHurt({.Damage = 460});  // 276 behind her veil
  ASSERT_TRUE(moon());
  EXPECT_EQ(moon()->CfgID(), 2658) << "one blow past both limits";
}
}  // namespace
