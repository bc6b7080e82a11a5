#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/BuffBase.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/AreaBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "engine/Clips.h"
#include "engine/Template.h"
#include "framework/TimeHelper.h"
#include "tests/battle/Fight.h"

// What each kind of buff does. The tower has an attack of 100, the enemy 1000 health.
namespace {
constexpr ETriggerType OnAdd = ETriggerType::OnAdd, OnHit = ETriggerType::OnHit, OnHurt = ETriggerType::OnHurt;
using Attrs = std::vector<std::pair<EAttr, int>>;

BuffCfg Kind(std::string actor, ETriggerType trigger, const Attrs& attrs = {}, std::vector<int> args = {}) {
  BuffCfg row{.TriggerType = trigger, .Args = std::move(args)};
  row.Actor = std::move(actor);
  for (const auto& [type, value] : attrs) row.AttrTypes.push_back(type), row.AttrValues.push_back(value);
  return row;
}

// ---- hits of 100

struct HitCase {
  const char* what;
  BuffCfg row;
  double damage;
  double extra = 0;
  EDamageType type = EDamageType::Normal;
  float after = 0;  // seconds from the buff to the hit
};

TEST(BuffKinds, ChangeHits) {
  const EDamageType normal = EDamageType::Normal, missed = EDamageType::Miss;
  const HitCase CASES[] = {
      {"a quarter more", Kind("BuffDamage", OnHit, {{EAttr::AtkBonus, 2500}}), 125},
      {"a fifth less", Kind("BuffDamage", OnHurt, {{EAttr::AtkBonus, -2000}}), 80},
      {"only for a while", Kind("BuffDamage", OnHit, {{EAttr::AtkBonus, 2500}, {EAttr::Duration, 100}}), 100, 0, normal,
       1.1f},
      {"for three seconds", Kind("BuffDamageInTime", OnHit, {{EAttr::AtkBonus, 5000}, {EAttr::Duration, 300}}), 150, 0,
       normal, 2.9f},
      {"then a pause of five",
       Kind("BuffDamageInTime", OnHit, {{EAttr::AtkBonus, 5000}, {EAttr::Duration, 300}, {EAttr::CoolDown, 500}}), 100,
       0, normal, 7.9f},
      {"and again",
       Kind("BuffDamageInTime", OnHit, {{EAttr::AtkBonus, 5000}, {EAttr::Duration, 300}, {EAttr::CoolDown, 500}}), 150,
       0, normal, 8.2f},
      {"10, half of the tower's attack, a tenth of the enemy's health",
       Kind("BuffDamageAdd", OnHit, {{EAttr::Atk, 10}, {EAttr::AtkBonus, 5000}, {EAttr::DamageByMaxHp, 1000}}), 265},
      {"half of it extra, and a tenth of the health, at most 30",
       Kind("BuffDamageExtra", OnHit, {{EAttr::SplashDamage, 5000}, {EAttr::DamageByMaxHp, 1000}}, {30}), 100, 80},
      {"a miss", Kind("BuffDodge", OnHurt), 0, 0, missed},
      {"nothing can happen", Kind("BuffInvincible", OnHurt, {{EAttr::Duration, 100}}), 0, 0, EDamageType::Void},
      {"nothing could happen", Kind("BuffInvincible", OnHurt, {{EAttr::Duration, 100}}), 100, 0, normal, 1.1f},
      {"sent home", Kind("BuffSecKill", OnHit), 3000, 0, EDamageType::SecKill},
      {"not on guard yet",
       Kind("BuffSlowDefense", OnHurt, {{EAttr::CoolDown, 200}, {EAttr::Duration, 200}, {EAttr::AtkBonus, -7000}}), 100,
       0, normal, 1.9f},
      {"on guard",
       Kind("BuffSlowDefense", OnHurt, {{EAttr::CoolDown, 200}, {EAttr::Duration, 200}, {EAttr::AtkBonus, -7000}}), 30,
       0, normal, 2.2f},
  };
  for (const HitCase& c : CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    ActorBase* owner = fight.tower;
    if (c.row.TriggerType == OnHurt) owner = fight.enemy;
    owner->AddBuff(fight.Row(c.row));
    fight.Run(c.after);
    const DamageData hit = fight.Hit(100);
    EXPECT_DOUBLE_EQ(hit.Damage, c.damage);
    EXPECT_DOUBLE_EQ(hit.DamageExtra, c.extra);
    EXPECT_EQ(hit.DamageType, c.type);
  }
}

TEST(BuffKinds, GrowAsLongAsTheirTowerHits) {
  Fight fight;
  fight.enemy->SetHp(1e6, 1e6);
  fight.tower->AddBuff(fight.Row(Kind("BuffDamageAccInTime", OnHit, {{EAttr::AtkBonus, 300}})));
  double last = 0;
  for (int i = 0; i < 12; ++i, fight.Run(.5f)) last = fight.Hit(100).Damage;
  EXPECT_DOUBLE_EQ(last, 103);
  fight.Run(2);
  EXPECT_EQ(fight.Hit(100).Damage, 100);
}

// Not too strong for it, and not twice in five seconds.
TEST(BuffKinds, SendHomeWhoIsWeakEnough) {
  Fight fight;
  fight.tower->AddBuff(fight.Row(Kind("BuffSecKill", OnHit, {}, {0, 5000})));
  EXPECT_EQ(fight.Hit(100).Damage, 100);
  fight.tower->AddBuff(fight.Row(Kind("BuffSecKill", OnHit, {}, {1, 5000})));
  EXPECT_EQ(fight.Hit(100).Damage, 3000);
  fight.enemy = fight.AddEnemy({1, 1});
  EXPECT_EQ(fight.Hit(100).Damage, 100);
}

TEST(BuffKinds, GiveHitsOtherBulletsAndValues) {
  Fight fight;
  const int skill = fight.Row(SkillCfg{.Actor = {"SkillTower"}, .Bullet = 10011});
  const auto make = [&] { return fight.tower->GetSkill(skill, true)->CreateNoTargetDamage(); };
  BuffCfg data = Kind("BuffDamageData", ETriggerType::OnCreateDamage, {{EAttr::ChangeBullet, 10012}, {EAttr::Pass, 2}});
  data.TargetType = EBuffTargetType::Skill;
  data.TargetIDs = {skill + 1};
  fight.tower->AddBuff(fight.Row(data));
  EXPECT_EQ(make().BulletID, 10011);
  data.TargetIDs = {skill};
  fight.tower->AddBuff(fight.Row(data));
  EXPECT_EQ(make().BulletID, 10012);
  EXPECT_EQ(make().Attr->GetAttrInt(EAttr::Pass), 2);
  // In place of the values that a hit has, no new ones.
  fight.tower->AddBuff(
      fight.Row(Kind("BuffDamageDataReplace", ETriggerType::OnCreateDamage, {{EAttr::Pass, 5}, {EAttr::Radius, 100}})));
  EXPECT_EQ(make().Attr->GetAttrInt(EAttr::Pass), 5);
  EXPECT_EQ(make().Attr->GetAttr(EAttr::Radius), 0);
}

// ---- what goes on by itself. The enemy begins at so much health; a hit of 1 calls what waits for one.

struct TimeCase {
  const char* what;
  BuffCfg row;
  double health, expected;  // before, and after
  float seconds;
};

TEST(BuffKinds, HurtAndHealAsTimeGoesBy) {
  const Attrs burn{{EAttr::Duration, 300}, {EAttr::AtkSpeed, 100}, {EAttr::LongDamage, 5}};
  const Attrs heal{{EAttr::AtkSpeed, 200}, {EAttr::Heal, 1000}, {EAttr::HealByLose, 5000}};
  const TimeCase CASES[] = {
      {"bleeds 5 a second", Kind("BuffBleed", OnAdd, burn), 1000, 990, 2.1f},
      {"for three seconds, the last second included", Kind("BuffBleed", OnAdd, burn), 1000, 985, 9},
      {"burns like the tower's fire and a little more", Kind("BuffBurn", OnAdd, burn), 1000, 1000 - 3 * 45, 9},
      {"heals a tenth, and half of what it lost", Kind("BuffHeal", OnAdd, heal), 400, 800, .6f},
      {"heals once", Kind("BuffHealOnce", OnAdd, {{EAttr::Heal, 2000}}), 500, 700, 3},
      {"waits before it lies down",
       Kind("BuffHealInTime", OnHurt,
            {{EAttr::CoolDown, 200}, {EAttr::Duration, 100}, {EAttr::AtkSpeed, 100}, {EAttr::Heal, 1000}}),
       501, 500, 1.9f},
      {"lies down and heals",
       Kind("BuffHealInTime", OnHurt,
            {{EAttr::CoolDown, 200}, {EAttr::Duration, 100}, {EAttr::AtkSpeed, 100}, {EAttr::Heal, 1000}}),
       501, 600, 2.5f},
      {"healed, the rest a shield", Kind("BuffAddHpShield", OnAdd, {}, {2000, 1000}), 950, 1000, 0},
  };
  for (const TimeCase& c : CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    fight.tower->AddAttr(EAttr::LongDamage, 40, EAttrFrom::Self);
    fight.enemy->SetHp(c.health);
    const int id = fight.Row(c.row);
    DamageData cause{.AttackID = fight.tower->InsID(), .Damage = 500};
    fight.enemy->AddBuff(id, &cause);
    if (c.row.TriggerType == OnHurt) fight.enemy->OnHurt({.Damage = 1});
    fight.Run(c.seconds);
    EXPECT_DOUBLE_EQ(fight.enemy->Hp(), c.expected);
  }
}

// A tick is a hit of its own: one that misses does not end the burn, and neither guards nor shares count twice.
TEST(BuffKinds, BurnWithFreshHits) {
  Fight fight;
  fight.enemy->AddBuff(fight.Row(Kind("BuffDamage", OnHurt, {{EAttr::AtkBonus, -5000}})));
  fight.tower->AddBuff(fight.Row(Kind("BuffDamageExtra", OnHit, {{EAttr::DamageByMaxHp, 100}})));
  DamageData cause{.AttackID = fight.tower->InsID(), .Damage = 40, .DamageExtra = 10};
  fight.enemy->AddBuff(fight.Row(Kind("BuffBurn", OnAdd, {{EAttr::Duration, 400}, {EAttr::AtkSpeed, 100}})), &cause);
  fight.Run(5);
  EXPECT_EQ(fight.enemy->Hp(), 1000 - 4 * (20 + 10));
}

// Who burns already burns on, by the fiercer of two fires.
TEST(BuffKinds, BurnAsLongAsSomebodyFansTheFire) {
  Fight fight;
  BuffCfg row = Kind("BuffBurn", OnAdd, {{EAttr::Duration, 250}, {EAttr::AtkSpeed, 100}});
  row.MaxLayer = 1;
  const int burn = fight.Row(row);
  for (double damage : {10., 30., 20.}) {
    DamageData cause{.AttackID = fight.tower->InsID(), .Damage = damage};
    fight.enemy->AddBuff(burn, &cause);
    fight.Run(2);
  }
  fight.Run(2);
  EXPECT_EQ(fight.enemy->Hp(), 1000 - 2 * 10 - 4 * 30);
}

// The last tick falls on the very end, and the tower sets on fire whom it hits.
TEST(BuffKinds, BurnNoLongerThanTheyShould) {
  Fight fight;
  const int burn = fight.Row([] {
    BuffCfg row = Kind("BuffBurn", OnAdd, {{EAttr::Duration, 300}, {EAttr::AtkSpeed, 100}});
    row.MaxLayer = 1;
    return row;
  }());
  BuffCfg lights = Kind("BuffTriggerBuff", OnHit, {}, {burn});
  lights.TargetType = EBuffTargetType::Target;
  fight.tower->AddBuff(fight.Row(lights));
  fight.Hit(10);
  ASSERT_TRUE(fight.enemy->GetBuff(burn));
  fight.Run(3.2f);
  EXPECT_FALSE(fight.enemy->GetBuff(burn));
}

// ---- speed. Whatever comes together, nothing is left of it in the end.

TEST(BuffKinds, SlowAndStop) {
  Fight fight;
  const float usual = fight.enemy->AnimSpeed();
  const int slow = fight.Row(Kind("BuffSpeed", OnHurt, {{EAttr::SpeedBonus, -3000}, {EAttr::Duration, 200}}));
  const int stop = fight.Row(Kind("BuffStopMove", OnAdd, {{EAttr::StopMoveDuration, 100}}));
  const int guard = fight.Row(
      Kind("BuffSlowDefense", OnHurt, {{EAttr::CoolDown, 50}, {EAttr::Duration, 1000}, {EAttr::SpeedBonus, -9000}}));
  fight.enemy->AddBuff(slow);
  fight.Hit(1), fight.Hit(1);  // adds its slow each time
  EXPECT_NEAR(fight.enemy->AnimSpeed(), .4f, .001f);
  fight.enemy->AddBuff(guard);
  fight.enemy->AddBuff(stop);
  EXPECT_EQ(fight.enemy->MoveSpeed(), 0);
  fight.Run(.7f);
  EXPECT_EQ(fight.enemy->AnimSpeed(), 0);
  fight.Run(1.5f);
  EXPECT_FALSE(fight.enemy->GetBuff(slow));
  EXPECT_NEAR(fight.enemy->AnimSpeed(), .1f, .001f);
  fight.enemy->RemoveBuff(guard);
  EXPECT_NEAR(fight.enemy->AnimSpeed(), usual, .001f);
}

TEST(BuffKinds, GuardAsOftenAsTheirRowSays) {
  Fight fight;
  BuffCfg row =
      Kind("BuffSlowDefense", OnHurt, {{EAttr::CoolDown, 100}, {EAttr::Duration, 100}, {EAttr::AtkBonus, -7000}});
  row.TriggerTimes = 2;
  fight.enemy->AddBuff(fight.Row(row));
  for (const double hurts : {100, 30, 100, 30, 100, 100}) {
    fight.Run(.5f);
    EXPECT_EQ(fight.Hit(100).Damage, hurts);
    fight.Run(.52f);
  }
}

TEST(BuffKinds, RefuseOthers) {
  Fight fight;
  BuffCfg stubborn = Kind("BuffIgnoreControl", ETriggerType::Custom, {{EAttr::IgnoreControl, 5000}});
  stubborn.TargetIDs = {static_cast<int>(EBuffEffectType::Slow)};
  BuffCfg slow = Kind("BuffDuration", OnAdd), burn = slow;
  slow.EffectType = EBuffEffectType::Slow;
  burn.EffectType = EBuffEffectType::Burn;
  const int slowID = fight.Row(slow), burnID = fight.Row(burn);
  fight.enemy->AddBuff(fight.Row(stubborn));
  int refused = 0;
  for (int i = 0; i < 200; ++i) {
    refused += !fight.enemy->AddBuff(slowID);
    fight.enemy->RemoveBuff(slowID);
  }
  EXPECT_NEAR(refused, 100, 25);
  EXPECT_TRUE(fight.enemy->AddBuff(burnID));
}

// ---- others

TEST(BuffKinds, GiveNumbersToOthers) {
  struct {
    const char* what;
    EBuffTargetType target;
    std::vector<int> ids;
    int tower, skill, otherSkill;  // what they have afterwards
  } const CASES[] = {
      {"the tower", EBuffTargetType::Self, {}, 7, 0, 0},
      {"one skill", EBuffTargetType::Skill, {1}, 0, 7, 0},
      {"all skills", EBuffTargetType::Skill, {-1}, 0, 7, 7},
      {"a type of skills", EBuffTargetType::SkillType, {static_cast<int>(ESkillType::Ice)}, 0, 0, 7},
      {"all towers", EBuffTargetType::TowerOccupation, {-1}, 7, 0, 0},
      {"no towers", EBuffTargetType::TowerOccupation, {5}, 0, 0, 0},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    const int skill = fight.Row(SkillCfg{.Actor = {"SkillBase"}});
    const int ice = fight.Row(SkillCfg{.Types = {ESkillType::Ice}, .Actor = {"SkillBase"}});
    fight.tower->AddSkill(skill);
    fight.tower->AddSkill(ice);
    BuffCfg row = Kind("BuffAddAttr", OnAdd, {{EAttr::Count, 7}});
    row.TargetType = c.target;
    row.TargetIDs = c.ids;
    if (c.target == EBuffTargetType::Skill && c.ids[0] == 1) row.TargetIDs = {skill};
    fight.tower->AddBuff(fight.Row(row));
    EXPECT_EQ(fight.tower->GetAttrInt(EAttr::Count), c.tower);
    EXPECT_EQ(fight.tower->GetSkill(skill)->GetAttrInt(EAttr::Count), c.skill);
    EXPECT_EQ(fight.tower->GetSkill(ice)->GetAttrInt(EAttr::Count), c.otherSkill);
  }
}

// To those who come later as well.
TEST(BuffKinds, GiveNumbersToEveryTower) {
  Fight fight;
  for (const char* kind : {"BuffAddAttr", "BuffGlobal"}) {
    BuffCfg row = Kind(kind, OnAdd, {{EAttr::Count, 1}});
    row.TargetType = EBuffTargetType::TowerOccupation;
    row.TargetIDs = {-1};
    BattleManager::Home()->AddBuff(fight.Row(row));
  }
  EXPECT_EQ(fight.tower->GetAttrInt(EAttr::Count), 2);
  const ActorBuilding* next =
      BattleManager::BattleMode()->buildings.CreateBuilding({.id = fight.tower->CfgID(), .index = 30});
  EXPECT_EQ(next->GetAttrInt(EAttr::Count), 2);
}

// What lends takes back exactly what it gave, also if something has raised both.
TEST(BuffKinds, LendNumbersForAWhile) {
  Fight fight;
  BuffCfg row = Kind("BuffDurationAddAttr", OnHurt, {{EAttr::Atk, 4}, {EAttr::Duration, 100}});
  row.EffectType = EBuffEffectType::Burn;
  BuffCfg raises = Kind("BuffBase", OnAdd, {{EAttr::Atk, 6}});
  raises.TargetType = EBuffTargetType::BuffEffectType;
  raises.TargetIDs = {static_cast<int>(EBuffEffectType::Burn)};
  fight.enemy->AddBuff(fight.Row(raises));
  const int before = fight.enemy->GetAttrInt(EAttr::Atk, false);
  fight.enemy->AddBuff(fight.Row(row));
  const int second = fight.enemy->AddBuff(fight.Row(row))->ID();
  fight.Hit(1), fight.Hit(1);
  EXPECT_EQ(fight.enemy->GetAttrInt(EAttr::Atk, false), before + 40);
  fight.enemy->RemoveBuff(second);
  EXPECT_EQ(fight.enemy->GetAttrInt(EAttr::Atk, false), before + 20);
  fight.Run(1.1f);
  EXPECT_EQ(fight.enemy->GetAttrInt(EAttr::Atk, false), before);
}

TEST(BuffKinds, SpeedUpWhoIsInRange) {
  Fight fight;
  const int id = fight.Row(Kind("BuffAreaSpeed", ETriggerType::InRange, {{EAttr::SpeedBonus, 5000}}));
  fight.tower->AddBuff(id);
  const ActorEnemyBase* second = fight.AddEnemy({2, 2});
  const int tower = fight.tower->InsID();
  BattleEvent::DispatchEvent<EBattleEvent::EnterRange>(tower, fight.enemy->InsID());
  BattleEvent::DispatchEvent<EBattleEvent::EnterRange>(tower, second->InsID());
  EXPECT_FLOAT_EQ(fight.enemy->AnimSpeed(), 1.5f);
  BattleEvent::DispatchEvent<EBattleEvent::EnterRangeOut>(tower, fight.enemy->InsID());
  EXPECT_FLOAT_EQ(fight.enemy->AnimSpeed(), 1);
  EXPECT_FLOAT_EQ(second->AnimSpeed(), 1.5f);
  fight.tower->RemoveBuff(id);
  EXPECT_FLOAT_EQ(second->AnimSpeed(), 1);
}

// The enemy stands one unit away, a second one two cells further.
TEST(BuffKinds, WorkTheCellsAround) {
  Fight fight;
  fight.tower->AddAttr(EAttr::CircleRange, 1, EAttrFrom::Self);
  ActorEnemyBase* far = fight.AddEnemy(fight.tower->WorldPos() + glm::vec2{2.5f, 0});
  BuffCfg field = Kind("BuffAreaDamage", OnHurt, {{EAttr::AtkSpeed, 100}, {EAttr::DamageByMaxHp, 100}});
  fight.tower->AddBuff(fight.Row(field));
  fight.Run(2);
  EXPECT_EQ(fight.enemy->Hp(), 1000) << "nothing called it yet";
  field.TriggerType = OnAdd;
  fight.tower->AddBuff(fight.Row(field));
  const int mark = fight.Row(Kind("BuffDuration", OnAdd));
  fight.tower->AddBuff(fight.Row(Kind("BuffAreaTrigger", OnAdd, {{EAttr::AtkSpeed, 100}}, {mark})));
  fight.Run(2.1f);
  EXPECT_EQ(fight.enemy->Hp(), 980);
  EXPECT_EQ(far->Hp(), 1000);
  EXPECT_FALSE(fight.enemy->GetBuff(mark)) << "only half as far";
  fight.enemy->SetPos(fight.tower->WorldPos() + glm::vec2{.5f, 0});
  fight.Run(1);
  EXPECT_TRUE(fight.enemy->GetBuff(mark));
}

// Against a dragon the player builds in the fight.
TEST(BuffKinds, AreSeenAroundWhoIsPutDownInTheFight) {
  Fight fight;
  BuffCfg field = Kind("BuffAreaDamage", OnAdd, {{EAttr::AtkSpeed, 100}});
  field.Effect = "eff_thorns";
  fight.tower->AddBuff(fight.Row(field));
  const Object& thorns = *fight.tower->object->FindBelow("eff_thorns");
  const int cell = fight.tower->OffsetIndex();
  fight.tower->SetInStorage(true);
  EXPECT_FALSE(thorns.IsActiveSelf());
  fight.tower->SetDefaultGridIndex(cell, 0, EBuildingMove::Curve);
  BattleManager::UpdateMap();
  EXPECT_TRUE(thorns.IsActiveSelf());
}

TEST(BuffKinds, SplashOnTheirNeighbours) {
  Fight fight;
  const ActorEnemyBase* near = fight.AddEnemy(fight.enemy->WorldPos() + glm::vec2{.4f, 0});
  const ActorEnemyBase* far = fight.AddEnemy(fight.enemy->WorldPos() + glm::vec2{1.1f, 0});
  fight.tower->AddBuff(fight.Row(Kind("BuffDoSplash", OnHit, {{EAttr::SplashDamage, 3000}, {EAttr::Radius, 100}})));
  fight.Hit(5);
  EXPECT_EQ(near->Hp(), 1000);
  fight.Hit(100);
  EXPECT_EQ(near->Hp(), 970);
  EXPECT_EQ(far->Hp(), 1000);
  EXPECT_EQ(fight.enemy->Hp(), 1000 - 5 - 100 - 30);
}

// The place that hurts has numbers of its own; the hit stays as it was.
TEST(BuffKinds, LeaveAPlaceThatHurts) {
  Fight fight;
  AddTemplate("test_area", R"(<AreaBase Collider.radius=".5" Collider.watches="Enemy"/>)");
  BuffCfg row = Kind("BuffCreateArea", OnHit,
                     {{EAttr::Radius, 100}, {EAttr::Duration, 250}, {EAttr::AtkSpeed, 100}, {EAttr::Pass, 1}});
  row.Effect = "test_area";
  row.TriggerTimes = 1;
  fight.tower->AddBuff(fight.Row(row));
  EXPECT_EQ(fight.Hit(100).Attr->GetAttrInt(EAttr::Pass), 0);
  fight.Run(4);
  EXPECT_EQ(fight.enemy->Hp(), 1000 - 100 - 3 * 100) << "at once and two ticks";
}

TEST(Areas, LetGoWhomTheyAreTold) {
  Fight fight;
  AddTemplate("test_area", R"(<AreaBase Collider.radius=".5" Collider.watches="Enemy"/>)");
  DamageData hit{.Damage = 100};
  hit.Attr->AddAttr(EAttr::Duration, 1000, EAttrFrom::Skill);
  hit.Attr->AddAttr(EAttr::AtkSpeed, 100, EAttrFrom::Skill);
  BattleManager::CreateArea("test_area", fight.enemy->WorldPos(), hit);
  fight.Run(.5f);
  auto* area = BattleRoot::Instance().EffectRoot->GetBelow<AreaBase>();
  EXPECT_EQ(area->GetActor(fight.enemy->InsID()), fight.enemy);
  area->RemoveActor(fight.enemy->InsID());
  EXPECT_EQ(area->GetActor(fight.enemy->InsID()), nullptr);
  fight.Run(3);
  EXPECT_EQ(fight.enemy->Hp(), 900) << "only as he came in";
}

// ---- chains

TEST(BuffKinds, CallOthers) {
  struct {
    const char* what;
    BuffCfg row;
    EBuffTargetType target;
    int hits;
    bool tower, enemy, neighbour;  // who has the second buff afterwards
  } CASES[] = {
      {"to itself", Kind("BuffTriggerBuff", OnHit), EBuffTargetType::Self, 1, true, false, false},
      {"to the one it hit", Kind("BuffTriggerBuff", OnHit), EBuffTargetType::Target, 1, false, true, false},
      {"to all around", Kind("BuffTriggerBuff", OnHit, {{EAttr::Radius, 100}}), EBuffTargetType::Target, 1, false, true,
       true},
      {"not enough yet", Kind("BuffTriggerBuffByAccDamage", OnHit, {}, {250, 2000}), EBuffTargetType::Target, 2, false,
       false, false},
      {"when it adds up", Kind("BuffTriggerBuffByAccDamage", OnHit, {}, {250, 2000}), EBuffTargetType::Target, 3, false,
       true, false},
      {"by stage", Kind("BuffTriggerBuffByStage", OnHit, {{EAttr::Stage, 2}}, {0, 0}), EBuffTargetType::Target, 1,
       false, true, false},
      {"beyond the last stage", Kind("BuffTriggerBuffByStage", OnHit, {{EAttr::Stage, 3}}, {0, 0}),
       EBuffTargetType::Target, 1, false, false, false},
  };
  for (auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Fight fight;
    const ActorEnemyBase* neighbour = fight.AddEnemy(fight.enemy->WorldPos() + glm::vec2{.5f, 0});
    const int second = fight.Row(Kind("BuffDuration", OnAdd));
    c.row.TargetType = c.target;
    c.row.Args.push_back(second);
    fight.tower->AddBuff(fight.Row(c.row));
    for (int i = 0; i < c.hits; ++i) fight.Hit(100);
    EXPECT_EQ(fight.tower->GetBuff(second) != nullptr, c.tower);
    EXPECT_EQ(fight.enemy->GetBuff(second) != nullptr, c.enemy);
    EXPECT_EQ(neighbour->GetBuff(second) != nullptr, c.neighbour);
  }
}

// One at each of the nearest others; what is left over flies at the farthest.
TEST(BuffKinds, FireBullets) {
  Fight fight;
  BulletCfg arrow = *BulletConfig::Get(10011);
  arrow.ID = 0;
  const ActorEnemyBase* second = fight.AddEnemy(fight.enemy->WorldPos() + glm::vec2{0, 1});
  const ActorEnemyBase* third = fight.AddEnemy(fight.enemy->WorldPos() - glm::vec2{0, 1.5f});
  BuffCfg row =
      Kind("BuffTriggerBullet", OnHit, {{EAttr::Atk, 5}, {EAttr::Bullet, 3}, {EAttr::Style, 1}}, {fight.Row(arrow)});
  row.TriggerIDs = {77};  // its bullets belong to no skill, so they call no more
  fight.tower->AddBuff(fight.Row(row));
  fight.Hit(100, 77);
  fight.Run(1);
  EXPECT_EQ(second->Hp(), 995);
  EXPECT_EQ(third->Hp(), 990);
}

// A blow of a share of full health, which may be the last.
TEST(BuffKinds, StrikeTheirActor) {
  for (const int share : {3000, 10000}) {
    Fight fight;
    fight.enemy->AddBuff(
        fight.Row(Kind("BuffHurtAndGiddy", OnAdd, {{EAttr::DamageByMaxHp, share}, {EAttr::GiddyDuration, 100}})));
    EXPECT_EQ(fight.enemy->Hp(), share == 3000 ? 700 : 0);
    EXPECT_EQ(fight.enemy->IsShown(), share == 3000);
  }
}

// ---- getting up again

TEST(BuffKinds, GetUpAgainOnce) {
  Fight fight;
  const int enemies = static_cast<int>(BattleManager::Actors().enemies.All().size());
  fight.enemy->AddBuff(fight.Row(Kind("BuffRevive", ETriggerType::OnSelfDead, {{EAttr::Heal, 5000}})));
  const glm::vec2 pos = fight.enemy->WorldPos();
  fight.Hit(2000);
  EXPECT_EQ(BattleManager::Actors().enemies.All().size(), enemies - 1);
  fight.Run(.3f);
  ASSERT_EQ(BattleManager::Actors().enemies.All().size(), enemies);
  const ActorEnemyBase* revived = BattleManager::Actors().enemies.All().back();
  EXPECT_EQ(revived->Hp(), 500);
  EXPECT_NEAR(revived->WorldPos().x, pos.x, .1f);
}

TEST(BuffKinds, RoundUpAgainstSome) {
  for (const auto& [type, damage] : {std::pair{EEnemyType::Ground, 13.}, {EEnemyType::Fly, 12.5}}) {
    Fight fight;
    BuffCfg row = Kind("BuffDamageByEnemyType", OnHit);
    row.TargetType = EBuffTargetType::EnemyType;
    row.TargetIDs = {static_cast<int>(type)};
    fight.tower->AddBuff(fight.Row(row));
    EXPECT_EQ(fight.Hit(12.5).Damage, damage);
  }
}

TEST(BuffKinds, SaveALife) {
  Fight fight;
  BuffCfg row = Kind("BuffHealOnce", ETriggerType::OnWillDead, {{EAttr::Heal, 5000}});
  row.TriggerTimes = 1;
  fight.enemy->AddBuff(fight.Row(row));
  fight.enemy->SetHp(100);
  fight.Hit(100);  // just enough
  EXPECT_EQ(fight.enemy->Hp(), 2);
  fight.Run(.2f);
  EXPECT_EQ(fight.enemy->Hp(), 502);
  fight.Hit(5000);
  EXPECT_FALSE(fight.enemy->IsShown());
}

// ---- gains

TEST(BuffKinds, PayWhileTheyLive) {
  Fight fight;
  const auto coins = [] { return BattleModule::Instance().Data()->Coin; };
  const int before = coins();
  fight.tower->AddBuff(
      fight.Row(Kind("BuffAddProp", ETriggerType::Custom, {{EAttr::CoolDown, 200}}, {102, 3, 102, 1})));
  fight.tower->AddBuff(fight.Row(Kind("BuffAddProp", ETriggerType::Custom, {{EAttr::CoolDown, 200}}, {102})));
  fight.Run(4.5f);
  EXPECT_EQ(coins() - before, 8);
  fight.tower->SetInStorage(true);
  fight.Run(4);
  EXPECT_EQ(coins() - before, 16) << "also in the storage";
}

// ---- whoever is moved, held or changed is himself again in the end

TEST(BuffKinds, Push) {
  for (const char* kind : {"BuffBack", "BuffBackOffAttacker"}) {
    Fight fight;
    const glm::vec2 before = fight.enemy->WorldPos();
    // Its road leads away from the tower, to the right.
    fight.enemy->SetPath(std::array{before + glm::vec2{9, 0}}, false);
    const bool isAway = kind != std::string("BuffBack");
    DamageData hit{.AttackID = fight.tower->InsID()};
    const int id = fight.enemy->AddBuff(fight.Row(Kind(kind, OnAdd, {{EAttr::Back, 50}})), &hit)->ID();
    fight.Run(.3f);
    EXPECT_FALSE(fight.enemy->GetBuff(id));
    EXPECT_NEAR(fight.enemy->WorldPos().x, before.x + (isAway ? .5f : -.5f), .06f) << kind;
  }
}

TEST(BuffKinds, HoldAndLetGo) {
  struct {
    const char* kind;
    EAttr duration;
  } const CASES[] = {{"BuffGiddy", EAttr::GiddyDuration},
                     {"BuffWang", EAttr::StopMoveDuration},
                     {"BuffDianWang", EAttr::StopMoveDuration},
                     {"BuffChangeYang", EAttr::Duration}};
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.kind);
    Fight fight;
    const int slow = fight.enemy->AddBuff(fight.Row(Kind("BuffSpeed", OnAdd, {{EAttr::SpeedBonus, -5000}})))->ID();
    const int hold = fight.Row(Kind(c.kind, OnAdd, {{c.duration, 100}}));
    fight.enemy->ChangeEnemyType(EEnemyType::Fly);
    fight.enemy->AddBuff(hold);
    const int second = fight.enemy->AddBuff(fight.Row(Kind(c.kind, OnAdd, {{c.duration, 50}})))->ID();
    EXPECT_FALSE(fight.enemy->CanDoSkill() && fight.enemy->MoveSpeed() > 0);
    fight.Run(.7f);
    EXPECT_FALSE(fight.enemy->GetBuff(second));
    EXPECT_TRUE(fight.enemy->GetBuff(hold));
    if (c.duration == EAttr::Duration) EXPECT_FALSE(fight.enemy->CanDoSkill());
    fight.enemy->RemoveBuff(slow);
    fight.Run(.5f);
    EXPECT_FALSE(fight.enemy->GetBuff(hold));
    EXPECT_TRUE(fight.enemy->CanDoSkill());
    EXPECT_NEAR(fight.enemy->AnimSpeed(), 1, .001f);
    if (c.duration == EAttr::StopMoveDuration) EXPECT_EQ(fight.enemy->EnemyType(), EEnemyType::Ground);
  }
}

TEST(BuffKinds, TwoNetsOnWhoFlies) {
  Fight fight;
  ActorEnemyBase& flyer = fight.Meet(2104);
  const Clips& look = *flyer.object->GetBelow<Clips>();
  flyer.AddBuff(fight.Row(Kind("BuffWang", OnAdd, {{EAttr::StopMoveDuration, 100}})));
  flyer.AddBuff(fight.Row(Kind("BuffDianWang", OnAdd, {{EAttr::StopMoveDuration, 200}})));
  fight.Run(1.5f);
  EXPECT_EQ(flyer.EnemyType(), EEnemyType::Ground);
  EXPECT_EQ(look.Current(), "daiji_zuabu2") << "he still struggles";
  fight.Run(1);
  EXPECT_EQ(flyer.EnemyType(), EEnemyType::Fly);
  EXPECT_NE(look.Current(), "daiji_zuabu2");
}

TEST(BuffKinds, ChangeIntoSomebodyElse) {
  Fight fight;
  const int other = 2102;
  BuffCfg row = Kind("BuffChange", ETriggerType::OnHpChange, {}, {other});
  row.Conditions = {50};
  fight.enemy->AddBuff(fight.Row(row));
  fight.Hit(450);
  EXPECT_TRUE(fight.enemy->IsShown());
  const int before = fight.enemy->InsID();
  fight.Hit(100);
  EXPECT_EQ(BattleManager::GetActor(before), nullptr);
  ASSERT_EQ(BattleManager::Actors().enemies.All().size(), 1u);
  EXPECT_EQ(BattleManager::Actors().enemies.All()[0]->CfgID(), other);
  EXPECT_EQ(BattleManager::Actors().enemies.All()[0]->Hp(), 450);
}

// Hidden for a second, then a pause of three; twice.
TEST(BuffKinds, Dive) {
  Fight fight;
  BuffCfg row = Kind("BuffFlashInTime", OnHurt, {{EAttr::Duration, 100}, {EAttr::CoolDown, 300}, {EAttr::Grid, 1}});
  row.TriggerTimes = 2;
  const int id = fight.enemy->AddBuff(fight.Row(row))->ID();
  const auto hurts = [&] { return fight.Hit(10).DamageType != EDamageType::NotWork; };
  EXPECT_FALSE(hurts());
  EXPECT_EQ(fight.enemy->AnimSpeed(), 0);
  fight.Run(.5f);
  EXPECT_FALSE(hurts());
  fight.Run(1);
  EXPECT_TRUE(hurts());
  EXPECT_EQ(fight.enemy->AnimSpeed(), 1);
  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() - 3600);  // the phone's clock was wrong
  fight.Run(4);
  EXPECT_FALSE(hurts());
  fight.Run(1.1f);
  EXPECT_FALSE(fight.enemy->GetBuff(id));
  EXPECT_TRUE(hurts());
}

TEST(BuffKinds, CallForHelp) {
  Fight fight;
  BuffCfg row = Kind("BuffSummonInTime", ETriggerType::Custom,
                     {{EAttr::CoolDown, 200}, {EAttr::Duration, 100}, {EAttr::SummonNumber, 3}}, {2101});
  row.TriggerTimes = 1;
  const int id = fight.enemy->AddBuff(fight.Row(row))->ID();
  const auto count = [] { return BattleManager::Actors().enemies.All().size(); };
  fight.Run(1.9f);
  EXPECT_EQ(count(), 1u);
  fight.Run(.2f);
  EXPECT_EQ(fight.enemy->AnimSpeed(), 0);
  EXPECT_EQ(count(), 2u);
  fight.Run(.5f);
  EXPECT_EQ(count(), 4u);
  fight.Run(5);
  EXPECT_EQ(count(), 4u);
  EXPECT_EQ(fight.enemy->AnimSpeed(), 1);
  EXPECT_FALSE(fight.enemy->GetBuff(id));
}

TEST(BuffKinds, SendBackToTheBeginning) {
  Fight fight;
  BuffCfg row = Kind("BuffTransport", OnHurt, {}, {0, 3000});
  row.TargetType = EBuffTargetType::Self;
  const int id = fight.Row(row);
  fight.enemy->AddBuff(id);
  const glm::vec2 before = fight.enemy->WorldPos();
  fight.Hit(1);
  fight.Run(2.1f);
  EXPECT_EQ(fight.enemy->WorldPos(), before) << "no wave sent it";

  const CellList& road = BattleManager::Map().RoadPath()[0];
  const glm::vec2 end = GetGridPos(road.Back());
  ActorEnemyBase* walker =
      BattleManager::BattleMode()->waves.CreateEnemy(fight.enemy->CfgID(), end, std::array{end}, {.ID = 1, .Line = 0});
  walker->AddBuff(id);
  walker->OnHurt({.Damage = 1});
  fight.Run(2.1f);
  EXPECT_LT(glm::distance(walker->WorldPos(), GetGridPos(road[1])), .8f);
  EXPECT_GT(walker->PathLeft(), 3);

  row.Args = {0};  // without a pause
  walker->AddBuff(fight.Row(row));
  walker->OnHurt({.Damage = 1});
  fight.Run(.8f);
  EXPECT_EQ(walker->object->scale.y, 0);
  walker->OnHurt({.Damage = 1});  // by somebody who aimed before
  fight.Run(2.1f);
  EXPECT_EQ(walker->object->scale.y, walker->FullSize());
}

// ---- the home

TEST(BuffKinds, RageAfterARevival) {
  Fight fight;
  ActorBase& home = *BattleManager::Home();
  BuffCfg row = Kind("BuffHomeInvincible", OnAdd,
                     {{EAttr::Duration, 500}, {EAttr::Atk, 50}, {EAttr::DamageByMaxHp, 2000}, {EAttr::CriOdds, 1000}});
  const float odds = home.GetAttr(EAttr::CriOdds);
  const int id = home.AddBuff(fight.Row(row))->ID();
  const double health = home.Hp();
  home.OnHurt({.Damage = 100, .DamageExtra = 100});
  EXPECT_EQ(home.Hp(), health);
  fight.Run(.9f);
  EXPECT_EQ(fight.enemy->Hp(), 1000);
  fight.Run(.2f);
  const int more = WaveConfig::Get(101)->ReviveAttack;
  EXPECT_EQ(fight.enemy->Hp(), 1000 - 200 - 50 * (100 + more) / 100);
  fight.Run(4);
  EXPECT_FALSE(home.GetBuff(id));
  EXPECT_NEAR(home.GetAttr(EAttr::CriOdds), odds + .1f, .001f);
  home.OnHurt({.Damage = 100});
  EXPECT_EQ(home.Hp(), health - 100);
}

TEST(BuffKinds, BoostForTheTimeThatIsLeft) {
  Fight fight;
  const int id = fight.Row(Kind("BuffLimitGain", OnAdd, {{EAttr::Count, 1}}));
  const auto boosts = [&] { return fight.tower->GetAttrInt(EAttr::Count); };
  BattleManager::SetSpeed(1);  // faster, which makes it no shorter
  fight.tower->AddBuff(id, nullptr, 2);
  fight.Run(.5f);
  fight.tower->AddBuff(id, nullptr, 4);  // the player watched another ad
  EXPECT_EQ(boosts(), 1);
  fight.Run(2.9f);
  EXPECT_EQ(boosts(), 1);
  fight.Run(1.2f);
  EXPECT_EQ(boosts(), 0);
}
}  // namespace
