#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/BuffBase.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/ActorWall.h"
#include "battle/field/RangeTrigger.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "config/Towers.h"
#include "engine/Sound.h"
#include "engine/Template.h"
#include "framework/AudioManager.h"
#include "tests/battle/Fight.h"
#include "tests/support/EditRun.h"

class TestHero final : public ActorHeroBase {
 public:
  ActorBase* GetTarget() override { return target; }
  void Attack(const DamageData& hit) override {
    DamageData done = hit;
    BattleEvent::DispatchEvent<EBattleEvent::DoAtk>(done);
  }
  void CreateSkills() override {}
  ActorBase* target = nullptr;
};
EXPORT_CLASS(TestHero)

namespace {
using Attrs = std::vector<std::pair<EAttr, int>>;
SkillCfg Kind(std::string actor, const Attrs& attrs = {}, std::vector<int> args = {}) {
  SkillCfg row{.Args = std::move(args)};
  row.Actor = std::move(actor);
  for (const auto& [type, value] : attrs) row.AttrTypes.push_back(type), row.AttrValues.push_back(value);
  return row;
}

void Aim(Fight& fight) {
  fight.tower->GetTarget();
  fight.Run(1);
}

// How often a skill begins.
struct Casts {
  explicit Casts(int skill) {
    BattleEvent::AddEvent<EBattleEvent::DoSkill>(_life, [this, skill](DamageData& hit) {
      if (hit.SkillID != skill) return;
      ++count;
      last = hit;
    });
  }
  int count = 0;
  DamageData last;

 private:
  Life _life;
};

// ---- towers

struct PaceCase {
  const char* what;
  SkillCfg row;
  int attackSpeed;  // of the tower, a hundredth
  bool hasTarget;
  int casts;  // in ten seconds
};

TEST(Skills, KeepTheirPace) {
  const PaceCase CASES[] = {
      {"as fast as the tower", Kind("SkillTower", {{EAttr::CoolDown, 50}}), 100, true, 10},
      {"as fast as it gets ready", Kind("SkillTower", {{EAttr::CoolDown, 50}}), 400, true, 20},
      {"only at somebody", Kind("SkillTower"), 100, false, 0},
      {"whether somebody is there or not", Kind("SkillTowerNoTarget", {{EAttr::CoolDown, 200}}), 100, false, 5},
      {"sends out units", Kind("SkillTowerSummoner", {{EAttr::CoolDown, 300}, {EAttr::SummonNumber, 2}}), 100, true, 4},
  };
  for (const PaceCase& c : CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    fight.enemy->SetHp(1e9, 1e9);
    if (!c.hasTarget) BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(fight.enemy->InsID());
    fight.tower->SetAttr(EAttr::AtkSpeed, c.attackSpeed, EAttrFrom::Self);
    Aim(fight);
    const int skill = fight.Row(c.row);
    const Casts casts(skill);
    fight.tower->AddSkill(skill);
    fight.Run(10);
    EXPECT_NEAR(casts.count, c.casts, 1);
  }
}

TEST(Skills, CanBeCalledOff) {
  Fight fight;
  Aim(fight);
  const int skill = fight.Row(Kind("SkillTower"));
  const Casts casts(skill);
  int refused = 0;
  Life test;
  BattleEvent::AddEvent<EBattleEvent::SkillStart>(test, [&](DamageData& hit) { hit.Interrupted = ++refused <= 3; });
  fight.tower->AddSkill(skill);
  fight.Run(.07f);  // it tries again in every frame
  EXPECT_EQ(casts.count, 1);
  EXPECT_EQ(refused, 4);
}

TEST(Skills, MakeHits) {
  struct {
    const char* what;
    SkillCfg row;
    Attrs tower;
    double damage;
    EDamageType type;
  } const CASES[] = {
      {"the tower's attack, its own on top", {.Ratio = 50, .AttrTypes = {EAttr::Atk}, .AttrValues = {7}}, {}, 57, {}},
      {"never nothing", {.Ratio = 0}, {}, 1, {}},
      {"critical", {}, {{EAttr::CriOdds, 10000}}, 150, EDamageType::Cri},
      {"very critical", {}, {{EAttr::CriOdds, 10000}, {EAttr::CriDamage, 25000}}, 250, EDamageType::Cri},
      {"hardly critical", {}, {{EAttr::CriOdds, 10000}, {EAttr::CriDamage, 8000}}, 100, {}},
      {"a share of the target's health", {}, {{EAttr::DamageByMaxHp, 700}}, 70, {}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    for (const auto& [type, value] : c.tower) fight.tower->AddAttr(type, value, EAttrFrom::Self);
    Aim(fight);
    SkillCfg row = c.row;
    row.Actor = "SkillBase";
    const std::optional<DamageData> hit = fight.tower->AddSkill(fight.Row(row))->CreateDamage();
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->Damage, c.damage);
    EXPECT_EQ(hit->DamageType, c.type);
    EXPECT_EQ(hit->TargetID, fight.enemy->InsID());
  }
}

// A unit strikes as fast as it is, whatever its skill can do.
TEST(Skills, OfUnitsKeepTheirPace) {
  Fight fight;
  constexpr int PAWN = 70400;
  ActorBase& pawn =
      *BattleManager::GetActor(BattleManager::CreateSummon(PAWN, fight.tower->InsID(), fight.tower->WorldPos()));
  const SkillBase* skill = pawn.AddSkill(fight.Row(Kind("SkillTowerSummon", {{EAttr::AtkSpeed, 300}})));
  EXPECT_FLOAT_EQ(skill->CdMax(), 1 / pawn.GetAttr(EAttr::AtkSpeed));
}

// Pawns first, from the second stage on a single knight.
TEST(Skills, SendOutOtherUnitsByStage) {
  Fight fight;
  SkillCfg row = Kind("SkillTowerWS", {{EAttr::SummonNumber, 2}}, {0, 70401});
  row.Bullet = 70400;
  Aim(fight);
  SkillBase* skill = fight.tower->AddSkill(fight.Row(row));
  struct {
    int unit, number;
  } const STAGES[] = {{70400, 2}, {70401, 1}, {70400, 2}};
  for (const auto& stage : STAGES) {
    const DamageData hit = *skill->CreateDamage();
    EXPECT_EQ(hit.BulletID, stage.unit);
    EXPECT_EQ(hit.Attr->GetAttrInt(EAttr::SummonNumber), stage.number);
    fight.tower->AddAttr(EAttr::Stage, 1, EAttrFrom::Buff);
  }
}

// ---- those that gather first

// Bullets of the test do nothing but exist.
int Shots() {
  int shots = 0;
  for (const Object* object : BattleRoot::Instance().EffectRoot->Children()) shots += object->Name() == "test_shot";
  return shots;
}
int ShotRow(Fight& fight) {
  AddTemplate("test_shot", "<BulletBase/>");
  BulletCfg row;
  row.Res = "test_shot";
  return fight.Row(row);
}

TEST(Skills, GatherAndLetGo) {
  struct {
    const char* what;
    SkillCfg row;
    int hits, shots;  // hits a second apart by skill 77, and what flies afterwards
  } const CASES[] = {
      {"not enough hits", Kind("SkillTowerDJ_1", {{EAttr::Count, 3}}, {77}), 2, 0},
      {"a shot after three", Kind("SkillTowerDJ_1", {{EAttr::Count, 3}}, {77}), 3, 1},
      {"hits of other skills don't count", Kind("SkillTowerDJ_1", {{EAttr::Count, 3}}, {78}), 5, 0},
      {"four beams every five seconds", Kind("SkillTowerGL_1", {{EAttr::CoolDown, 500}, {EAttr::Bullet, 4}}), 6, 4},
      {"two shots at each of two", Kind("SkillTowerWRJ_2", {{EAttr::CoolDown, 400}, {EAttr::Bullet, 1}}), 6, 4},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    fight.enemy->SetHp(1e6, 1e6);
    Aim(fight);
    SkillCfg row = c.row;
    row.Bullet = ShotRow(fight);
    fight.tower->AddSkill(fight.Row(row));
    for (int i = 0; i < c.hits; ++i) {
      fight.Hit(1, 77);
      fight.Run(1.1f);
    }
    EXPECT_EQ(Shots(), c.shots);
  }
}

// Every second cast calls lightning on three others, one after the other.
TEST(Skills, StrikeWhereverTheyAre) {
  Fight fight;
  Aim(fight);
  for (int i = 0; i < 4; ++i) fight.AddEnemy({static_cast<float>(i), 4});
  SkillCfg row = Kind("SkillTowerDJ_2", {{EAttr::Count, 2}, {EAttr::Bullet, 2}}, {77});
  row.Bullet = ShotRow(fight);
  fight.tower->AddSkill(fight.Row(row));
  const auto cast = [] {
    DamageData hit{.SkillID = 77};
    BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(hit);
  };
  cast();
  fight.Run(1.5f);
  EXPECT_EQ(Shots(), 0);
  cast();
  fight.Run(.85f);
  EXPECT_EQ(Shots(), 1);
  fight.Run(1);
  EXPECT_EQ(Shots(), 3);
  // A tower that goes takes what it began along.
  cast(), cast();
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(fight.tower->InsID());
  fight.Run(2);
  EXPECT_EQ(Shots(), 3);
}

// ---- heroes

TEST(Skills, OfHeroes) {
  Fight fight;
  fight.enemy->SetHp(1e6, 1e6);
  Object* object = Scene::Make("hero");
  TestHero& hero = *static_cast<TestHero*>(object->Add(ClassOf<TestHero>()));
  hero.Show(1, 10001, {0, 0});
  BattleManager::BattleMode()->actors.heroes.Add(hero);
  hero.target = fight.enemy;
  hero.RemoveAttr(Attribute(hero.Attr()));
  hero.AddAttr(EAttr::AtkSpeed, 100, EAttrFrom::Self);

  const int attack = fight.Row(Kind("SkillHero"));
  SkillCfg third = Kind("SkillHeroMY"), lucky = Kind("SkillPassiveHero", {{EAttr::CoolDown, 1000}});
  third.TriggerOdds = 3;
  lucky.TriggerOdds = 100;
  lucky.BuffTrigger = {fight.Row(BuffCfg{.Actor = "BuffBase"})};
  const int special = fight.Row(third);
  hero.AddSkill(attack);
  hero.AddSkill(special);
  hero.AddSkill(fight.Row(lucky));
  const Casts attacks(attack), specials(special);
  fight.Run(2);
  EXPECT_EQ(attacks.count, 0) << "he is still on his way";
  hero.AddAttr(EAttr::AtkRange, 9000, EAttrFrom::Self);
  fight.Run(9.1f);
  EXPECT_NEAR(attacks.count, 9, 1);
  EXPECT_EQ(specials.count, attacks.count / 3);

  for (int i = 0; i < 3; ++i) fight.enemy->OnHurt({.AttackID = hero.InsID(), .Damage = 10});
  ASSERT_TRUE(hero.GetBuff(lucky.BuffTrigger[0]));
  EXPECT_EQ(hero.GetBuff(lucky.BuffTrigger[0])->Layer(), 1) << "he rests in between";
}

// ---- a range, here of the tower: whom it can hit and who is alive

TEST(Ranges, TellWhoComesAndGoes) {
  Fight fight;
  AddTemplate("test_range", R"(<RangeTrigger Collider.radius="1.5" Collider.watches="Enemy"/>)");
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(fight.enemy->InsID());
  std::string told;
  Life test;
  BattleEvent::AddEvent<EBattleEvent::EnterRange>(test, [&](int owner, int) {
    EXPECT_EQ(owner, fight.tower->InsID());
    told += "+";
  });
  BattleEvent::AddEvent<EBattleEvent::EnterRangeOut>(test, [&] { told += "-"; });
  const auto* range = Instantiate("test_range", fight.tower->object)->Get<RangeTrigger>();
  const glm::vec2 near = fight.tower->WorldPos() + glm::vec2{1, 0}, far = near + glm::vec2{3, 0};
  const auto present = [&] { return range->Targets().Count(); };

  ActorEnemyBase* enemy = fight.AddEnemy(far);
  fight.Run(.1f);
  EXPECT_EQ(told, "");
  enemy->SetPos(near);
  fight.Run(.1f);
  EXPECT_EQ(told, "+");
  enemy->SetPos(far);
  fight.Run(.1f);
  EXPECT_EQ(told, "+-");
  enemy->SetPos(near);
  fight.Run(.1f);
  EXPECT_EQ(present(), 1);
  enemy->OnHurt({.Damage = 1e6});
  fight.Run(.1f);
  EXPECT_EQ(told, "+-+") << "who falls does not leave";
  EXPECT_EQ(present(), 0);

  // Who rises out of reach leaves, and comes back when he is down again.
  told.clear();
  enemy = fight.AddEnemy(near);
  for (const EEnemyType type : {EEnemyType::Ground, EEnemyType::Invalid, EEnemyType::Ground}) {
    enemy->ChangeEnemyType(type);
    fight.Run(.1f);
    EXPECT_EQ(present(), type == EEnemyType::Ground);
  }
  EXPECT_EQ(told, "+-+");
}

// ---- a Beacon lends what it has, and takes back exactly that.
TEST(Skills, LendToTheTowersAround) {
  Fight fight;
  auto& buildings = BattleManager::BattleMode()->buildings;
  const auto tower = [&](int cell) {
    return static_cast<ActorTower*>(buildings.CreateBuilding({.id = fight.tower->CfgID(), .index = cell}));
  };
  ActorTower *beacon = tower(40), *near = tower(41), *far = tower(42);
  near->AddAttr(EAttr::Count, 5, EAttrFrom::Talent);
  beacon->AddAttr(EAttr::Count, 5, EAttrFrom::Talent);
  beacon->AddAttr(EAttr::CircleRange, 1, EAttrFrom::Self);
  beacon->AddSkill(fight.Row(Kind("SkillTowerAroundBuff")));
  EXPECT_EQ(near->GetAttrInt(EAttr::Count), 10);
  EXPECT_EQ(near->GetAttrInt(EAttr::CircleRange), 0);
  EXPECT_EQ(far->GetAttrInt(EAttr::Count), 0);
  beacon->AddAttr(EAttr::Count, 2, EAttrFrom::Buff);
  EXPECT_EQ(near->GetAttrInt(EAttr::Count), 12);
  beacon->AddAttr(EAttr::CircleRange, 1, EAttrFrom::Self);
  EXPECT_EQ(far->GetAttrInt(EAttr::Count), 7);
  BattleManager::BattleMode()->SetState(EBattleState::Building);
  EXPECT_EQ(near->GetAttrInt(EAttr::Count), 5);
  BattleManager::BattleMode()->SetState(EBattleState::Battle);
  EXPECT_EQ(near->GetAttrInt(EAttr::Count), 12);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(beacon->InsID());
  EXPECT_EQ(near->GetAttrInt(EAttr::Count), 5);
  EXPECT_EQ(far->GetAttrInt(EAttr::Count), 0);
}

// He gathers for five seconds. Before they are over the player may choose a card, or put somebody else beside the
// Beacon and take him away again.
TEST(Skills, LendToAScholarWithoutDisturbingHim) {
  constexpr int BEACON = 41501, SCHOLAR = 40901, ARCHER = 40101, PLACE = 41, FAR = 60;
  Fight fight;
  BattleModeBase& mode = *BattleManager::BattleMode();
  mode.buildings.CreateBuilding({.id = BEACON, .index = PLACE - 1});
  const int scholar = mode.buildings.CreateBuilding({.id = SCHOLAR, .index = PLACE})->InsID();
  ActorBuilding* archer = mode.buildings.CreateBuilding({.id = ARCHER, .index = FAR});
  int times = 0;
  Life test;
  BattleEvent::AddEvent<EBattleEvent::DoSkill>(test, [&](DamageData& hit) { times += hit.AttackID == scholar; });
  for (int second = 0; second < 21; ++second) {
    fight.Run(1);
    mode.SetState(EBattleState::RandBuff);
    mode.SetState(EBattleState::Battle);
    archer->ChangeGridIndex(second % 2 ? FAR : PLACE - 2, 0);
    BattleManager::UpdateMap();
  }
  EXPECT_EQ(times, 5);
}

// Towers can be moved in a fight. Who comes or goes is noticed when it goes on after a card; the Beacon itself begins
// where it is put down.
TEST(Skills, LendInAFight) {
  constexpr int BEACON = 41501, ARCHER = 40101, NEAR = 41, FAR = 60;
  Fight fight;
  BattleModeBase& mode = *BattleManager::BattleMode();
  ActorBuilding* archer = mode.buildings.CreateBuilding({.id = ARCHER, .index = NEAR});
  auto* beacon = static_cast<ActorTower*>(mode.buildings.CreateStandbyBuilding(BEACON, -1));
  const auto speed = [&] {
    BattleManager::UpdateMap();
    return archer->GetAttr(EAttr::AtkSpeed);
  };
  const float alone = speed();
  beacon->SetDefaultGridIndex(NEAR - 1, 0, EBuildingMove::None);
  const float helped = speed();
  EXPECT_GT(helped, alone);
  for (int cell : {FAR, NEAR}) {
    archer->ChangeGridIndex(cell, 0);
    EXPECT_EQ(speed(), cell == FAR ? helped : alone);
    mode.SetState(EBattleState::RandBuff);
    mode.SetState(EBattleState::Battle);
    EXPECT_EQ(speed(), cell == FAR ? alone : helped);
  }
  beacon->SetInStorage(true);
  EXPECT_EQ(speed(), alone);
}

TEST(Skills, GiveAttributesAndBuffs) {
  Fight fight;
  fight.tower->AddSkill(fight.Row(Kind("SkillAddAttr", {{EAttr::Count, 3}})));
  EXPECT_EQ(fight.tower->GetAttrInt(EAttr::Count), 3);
  const int buff = fight.Row(BuffCfg{.Actor = "BuffBase"});
  SkillCfg row = Kind("SkillAddBuff", {{EAttr::CoolDown, 300}});
  row.BuffTrigger = {buff};
  row.BuffTarget = {ESkillBuffAddType::Self};
  fight.tower->AddSkill(fight.Row(row));
  fight.Run(2.9f);
  EXPECT_FALSE(fight.tower->GetBuff(buff));
  fight.Run(3.3f);
  ASSERT_TRUE(fight.tower->GetBuff(buff));
  EXPECT_EQ(fight.tower->GetBuff(buff)->Layer(), 2);
  row.AttrTypes.clear();
  row.BuffTrigger = {fight.Row(BuffCfg{.Actor = "BuffBase"})};
  fight.tower->AddSkill(fight.Row(row));
  fight.Run(5);
  fight.tower->ClearCD();  // as the next wave does
  fight.Run(5);
  EXPECT_EQ(fight.tower->GetBuff(row.BuffTrigger[0])->Layer(), 1) << "without a pace once";
}

// ---- enemies

// At the gate, with the home in reach.
ActorEnemyBase* AtTheGate(Fight& fight, int skill) {
  const CellList& road = BattleManager::Map().RoadPath()[0];
  ActorEnemyBase* enemy = fight.AddEnemy(GetGridPos(road.Back()));
  const_cast<MonsterCfg&>(enemy->Cfg()).Distance = 200;
  enemy->Show(enemy->CfgID(), enemy->InsID(), enemy->WorldPos());
  enemy->AddSkill(skill);
  return enemy;
}

TEST(Skills, BiteWhoeverStopsThem) {
  Fight fight;
  const double health = BattleManager::Home()->Hp();
  AtTheGate(fight, fight.Row(Kind("SkillEnemy", {{EAttr::CoolDown, 27}})));
  fight.Run(5);
  EXPECT_NEAR(health - BattleManager::Home()->Hp(), 5 * 10, 15);
}

// A beam from the enemy to whom it strikes, each its own; gone with the enemy.
TEST(Skills, StrikeWithABeam) {
  Fight fight;
  AddTemplate("test_beam", R"(<Node Collider.size=".2 2"/>)");
  SkillCfg row = Kind("SkillLaser", {{EAttr::CoolDown, 27}});
  row.Effect = "test_beam";
  const int skill = fight.Row(row);
  const auto beams = [] {
    std::vector<Object*> found;
    for (Object* object : BattleRoot::Instance().EffectRoot->Children())
      if (object->Name() == "test_beam") found.push_back(object);
    return found;
  };
  ActorEnemyBase* first = AtTheGate(fight, skill);
  AtTheGate(fight, skill);
  fight.Run(2);
  ASSERT_EQ(beams().size(), 2u);
  const float length = glm::distance(first->ShootPos(), BattleManager::Home()->WorldPos());
  EXPECT_NEAR(beams()[0]->scale.y, length / 2, .01f);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(first->InsID());
  EXPECT_EQ(beams().size(), 1u);
}

TEST(Skills, BurstAtTheFirstTheyReach) {
  Fight fight;
  const double health = BattleManager::Home()->Hp();
  const int skill = fight.Row(Kind("SkillGw_10", {{EAttr::Radius, 200}}));
  fight.enemy->AddSkill(skill);  // nobody is near
  const int insID = AtTheGate(fight, skill)->InsID();
  fight.Run(1);
  EXPECT_EQ(BattleManager::GetActor(insID), nullptr);
  EXPECT_EQ(health - BattleManager::Home()->Hp(), 10);
  EXPECT_TRUE(fight.enemy->IsShown());
}

TEST(Skills, LeaveOthersBehind) {
  Fight fight;
  SkillCfg row = Kind("SkillGw_09", {{EAttr::SummonNumber, 3}});
  row.Enemy = 2103;
  fight.enemy->AddSkill(fight.Row(row));
  const glm::vec2 pos = fight.enemy->WorldPos();
  fight.Hit(1e6);
  ASSERT_EQ(BattleManager::Actors().enemies.All().size(), 3u);
  for (const ActorEnemyBase* enemy : BattleManager::Actors().enemies.All()) {
    EXPECT_EQ(enemy->CfgID(), 2103);
    EXPECT_LT(glm::distance(enemy->WorldPos(), pos), .16f);
  }
}

// Onto the road beside the first tower in reach; what stands around there is gone.
TEST(Skills, LeapOnce) {
  Fight fight;
  const CellList& road = BattleManager::Map().RoadPath()[0];
  auto& buildings = BattleManager::BattleMode()->buildings;
  const int landing = road[road.Count() / 2];
  const ActorBuilding* near = buildings.CreateBuilding({.id = fight.tower->CfgID(), .index = landing + 1});
  const int victim = near->InsID();
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(fight.tower->InsID());
  ActorEnemyBase* boss = fight.AddEnemy(GetGridPos(road[0]));
  SkillCfg row = Kind("SkillBoss_06", {{EAttr::AtkRange, 2000}});
  row.AtkTime = row.AnimTime = 2000;
  boss->AddSkill(fight.Row(row));
  fight.Run(1.9f);
  EXPECT_TRUE(BattleManager::GetActor(victim));
  fight.Run(.3f);
  EXPECT_FALSE(BattleManager::GetActor(victim));
  EXPECT_EQ(BattleManager::Map().GetGridState(landing + 1), GRID_EMPTY);
  EXPECT_LT(glm::distance(boss->WorldPos(), GetGridPos(landing + 1)), 1.f);
  const int second = buildings.CreateBuilding({.id = near->CfgID(), .index = landing + 1})->InsID();
  fight.Run(3);
  EXPECT_TRUE(BattleManager::GetActor(second)) << "only once";
  EXPECT_EQ(boss->State(), EEnemyState::Move);
}

// ---- the home's laser: a card gives it to the second cannon, and it takes the place of a shot.
TEST(Skills, SweepABeam) {
  Fight fight;
  ActorHome& home = *BattleManager::Buildings().Home();
  SkillCfg row = Kind("SkillHomeLaser", {}, {13001, 100, 6000, 200, 0});
  BulletCfg beam = *BulletConfig::Get(ShotRow(fight));
  beam.ID = 0;
  beam.Speed = 400;
  row.Bullet = fight.Row(beam);
  const int skill = fight.Row(row);
  BuffCfg card{.Actor = "BuffAddSkill", .BindType = EBindType::Home, .BindID = 2, .Args = {skill}};
  home.AddBuff(fight.Row(card));
  ActorHomeTowerDouble* cannon = home.DoubleTower();
  ASSERT_TRUE(cannon->GetSkill(skill));
  EXPECT_FALSE(home.homeTowers[0]->GetSkill(skill));
  home.homeTowers[0]->AddSkill(13001);

  int sweeps = 0, frames = 0;
  bool before = false;
  fight.AddEnemy(GetGridPos(BattleManager::Map().RoadPath()[0].Back()))->SetHp(1e6, 1e6);
  const Casts casts(skill);
  for (int frame = 0; frame < 600; ++frame, fight.Run(1.f / 60)) {
    const bool is = cannon->IsScanning();
    sweeps += is && !std::exchange(before, is);
    before = is;
    frames += is;
  }
  EXPECT_EQ(sweeps, 2) << "in ten seconds";
  EXPECT_NEAR(frames, 2 * 60, 4) << "four units at four a second";
  EXPECT_EQ(casts.count, 2);
}

// ---- the Keeper's own

TEST(Skills, OfTheKeeper) {
  struct {
    const char* kind;
    Attrs attrs;
    int strikes;  // of 60 and 4 % of full health
    const char* effect = "eff_comet";
  } const CASES[] = {
      {"SkillZDZY", {{EAttr::Atk, 60}, {EAttr::DamageByMaxHp, 400}, {EAttr::Radius, 2000}, {EAttr::Duration, 250}}, 3},
      {"SkillBSZL",
       {{EAttr::Atk, 60}, {EAttr::DamageByMaxHp, 400}, {EAttr::AtkRange, 2000}, {EAttr::Duration, 500}},
       4},
      {"SkillZDZY", {{EAttr::Atk, 60}, {EAttr::Radius, 10}, {EAttr::Duration, 250}}, 0},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.kind);
    Fight fight;
    ActorHome& home = *BattleManager::Buildings().Home();
    Attrs attrs = c.attrs;
    attrs.push_back({EAttr::CoolDown, 3000});
    SkillCfg row = Kind(c.kind, attrs);
    row.Effect = c.effect;
    const int id = fight.Row(row);
    home.AddSkill(id);
    BattleEvent::DispatchEvent<EBattleEvent::DoSkillActive>(id);
    fight.Run(8);
    EXPECT_EQ(1000 - fight.enemy->Hp(), c.strikes * 100);
    EXPECT_NEAR(EditRun().ActiveSkillCD[id], 22, .1f);
  }
}

TEST(Skills, RaiseAWallAndGuardTheHome) {
  Fight fight;
  AddTemplate("wall", "<ActorWall/>");
  ActorHome& home = *BattleManager::Buildings().Home();
  const int wall = fight.Row(Kind("SkillJGJQ", {{EAttr::Hp, 400}, {EAttr::Duration, 200}}));
  const int guard = fight.Row(Kind("SkillSSFY", {{EAttr::Heal, 500}, {EAttr::Duration, 370}}));
  home.AddSkill(wall);
  home.AddSkill(guard);
  BattleEvent::DispatchEvent<EBattleEvent::DoSkillActive>(wall);
  ASSERT_EQ(BattleManager::BattleMode()->actors.walls.All().size(), 1u);
  EXPECT_EQ(BattleManager::BattleMode()->actors.walls.All()[0]->Hp(), 400);
  fight.Run(2.1f);
  EXPECT_TRUE(BattleManager::BattleMode()->actors.walls.Empty());

  const double full = home.GetHpMax();
  home.SetHp(full / 2);
  BattleEvent::DispatchEvent<EBattleEvent::DoSkillActive>(guard);
  home.OnHurt({.Damage = 100});
  fight.Run(2.9f);
  home.OnHurt({.Damage = 100});
  fight.Run(1);
  EXPECT_NEAR(home.Hp(), full * .7, .1);  // at once, and after 1, 2 and 3 seconds
  home.OnHurt({.Damage = 100});
  EXPECT_NEAR(home.Hp(), full * .7 - 100, .1);
}

TEST(Skills, OfEnemiesAndOfTheKeeperAreHeard) {
  constexpr int COMET = 13101;
  Fight fight;
  Sound::ListenOnly();
  const auto isHeard = [] {
    std::vector<float> heard(Sound::RATE * 2);
    Sound::Mix(heard);
    return std::any_of(heard.begin(), heard.end(), [](float wave) { return std::abs(wave) > .01f; });
  };
  while (isHeard()) AudioManager::StopMusic();

  SkillCfg cast = Kind("SkillJGJQ", {}), bite = Kind("SkillEnemy", {{EAttr::CoolDown, 27}});
  cast.Audio = bite.Audio = COMET;
  BattleManager::Home()->AddSkill(fight.Row(cast))->DoSkill();
  EXPECT_TRUE(isHeard());
  while (isHeard()) {
  }
  const int id = fight.Row(bite);
  fight.enemy->AddSkill(id)->DoSkill();
  EXPECT_FALSE(isHeard()) << "there is nobody to bite";
  AtTheGate(fight, id);
  fight.Run(5);
  EXPECT_TRUE(isHeard());
  Sound::Close();
}

// What is heard for as long as it lasts stands still in a pause and ends with the battle, whoever makes it.
TEST(Skills, AndUnitsAreSilentWithTheBattle) {
  Fight fight;
  Sound::ListenOnly();
  const auto isHeardAfter = [&](float seconds) {
    std::vector<float> heard(Sound::RATE / 30);
    for (float time = 0; time < seconds; time += 1.f / 60) {
      fight.Run(1.f / 60);
      AudioManager::StopMusic();
      Sound::Mix(heard);
    }
    return std::any_of(heard.begin(), heard.end(), [](float wave) { return std::abs(wave) > .001f; });
  };
  constexpr float ALL_OTHERS = 4;  // seconds after which what is heard once is over
  for (const MonsterCfg& row : MonsterConfig::GetList())
    if (row.ID / 1000 == 70) BattleManager::CreateSummon(row.ID, fight.tower->InsID(), fight.enemy->WorldPos());
  for (int skill : {13101, 13102, 13103, 13104}) {
    BattleManager::Home()->AddSkill(skill);
    BattleManager::Home()->GetSkill(skill)->DoSkill();
  }
  EXPECT_TRUE(isHeardAfter(1));
  Life pause;
  GameTime::Pause(pause, "test");
  EXPECT_FALSE(isHeardAfter(ALL_OTHERS));
  pause.End();
  EXPECT_TRUE(isHeardAfter(.5f));
  BattleManager::Out();
  EXPECT_FALSE(isHeardAfter(ALL_OTHERS));
  Sound::Close();
}

// A run that goes on knows how long they still rest.
TEST(Skills, RestThroughARestart) {
  Fight fight;
  const int id = fight.Row(Kind("SkillBSZL", {{EAttr::CoolDown, 3000}}));
  EditRun().ActiveSkillCD[id] = 12.5f;
  EXPECT_FLOAT_EQ(BattleManager::Home()->AddSkill(id)->CdTime(), 12.5f);
}
}  // namespace
