#include <gtest/gtest.h>

#include <glm/geometric.hpp>
#include <set>

#include "battle/board/BattleMap.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BuffBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "config/Levels.h"
#include "config/Skills.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"
#include "tests/battle/PlayedRun.h"
#include "tests/support/Content.h"

// Whatever slows or stops a guest, he is the same afterwards: as fast as before, and with all his tricks. No test here
// knows what they are: it compares him with one whom nobody held.
namespace {
constexpr int CAMP = 4, FROST = 5, WHIRL = 6, HOOK = 14;

// Each slow, stop, net, push and spell that the game has.
std::vector<int> Holds() {
  std::vector<int> holds;
  for (const BuffCfg& row : BuffConfig::GetList())
    if (row.BindType == EBindType::Monster && row.EffectType != EBuffEffectType::None &&
        row.EffectType != EBuffEffectType::Burn)
      holds.push_back(row.ID);
  return holds;
}

// A guest whom the test follows, also when he changes his face. Nobody else does anything but what it asks for.
class Visit {
 public:
  Visit(int level, int kind, const std::vector<int>& towers) : run(level) {
    PlayedRun::BeginWave();
    for (ActorBuilding* building : BattleManager::Actors().buildings.All()) building->SetCanDoSkill(false);
    for (int tower : towers) own = &PlayedRun::Build(tower);
    BattleManager::Home()->SetHp(1e12, 1e12);
    start = GetGridPos(BattleManager::Map().RoadPath()[0][2]);
    GlobalEvent::AddEvent<EGameEvent::BattleEnemyCreate>(_life, [this](ActorEnemyBase& enemy) {
      if (_id) deeds.insert(fmt::format("{} comes", enemy.CfgID()));
      if (!_id || !enemy.Cfg().ChangeOrder.empty()) _id = enemy.InsID();
    });
    BattleEvent::AddEvent<EBattleEvent::SkillStart>(_life, [this](DamageData& hit) {
      if (hit.AttackID == _id) deeds.insert(fmt::format("casts {}", hit.SkillID));
    });
    BattleManager::CreateEnemy(kind, start, {.ID = kind, .Line = 0});
    Guest()->SetHp(1e6, 1e6);
  }

  ActorEnemyBase* Guest() const { return static_cast<ActorEnemyBase*>(BattleManager::GetActor(_id)); }
  DamageData Hit(double damage) { return Guest()->OnHurt({.AttackID = own->InsID(), .Damage = damage}); }
  void Hold(int buff) {
    DamageData hit{.AttackID = own->InsID(), .TargetID = _id, .Damage = 1};
    Guest()->AddBuff(buff, &hit);
  }

  // Whoever cannot move stands, whatever mood he is in. Only the dizzy go on if they rage.
  void StopAndLetGo() {
    const double hp = Guest()->Hp();
    for (int hold : Holds()) {
      const bool rages = Guest()->AnimSpeed() > 1;
      Hold(hold);
      const BuffBase* buff = Guest()->GetBuff(hold);  // some keep it away
      const EBuffEffectType effect = buff && buff->Lasts() > 0 ? buff->EffectType() : EBuffEffectType::None;
      if ((effect == EBuffEffectType::Giddy && !rages) || effect == EBuffEffectType::Stop ||
          effect == EBuffEffectType::Freeze)
        EXPECT_EQ(Guest()->MoveSpeed(), 0) << Guest()->CfgID() << " under " << hold;
      Guest()->RemoveBuff(hold);
    }
    Guest()->SetHp(hp);
  }

  PlayedRun run;
  ActorTower* own = nullptr;
  glm::vec2 start{0, 0};
  std::set<std::string> deeds;

 private:
  int _id = 0;
  Life _life;
};

std::set<std::string> Watch(int kind, bool isHeld) {
  constexpr int LEVEL = 16, PAWN = 70400, WHIRLWIND = 70600;
  Visit visit(LEVEL, kind, {CAMP});
  visit.own->SetCanDoSkill(false);
  const auto send = [&](int unit) {
    return BattleManager::GetActor(BattleManager::CreateSummon(unit, visit.own->InsID(), visit.Guest()->WorldPos()));
  };
  const auto watch = [&](float seconds, bool isFree) {
    for (float time = 0; time < seconds && visit.Guest(); time += .1f) {
      visit.deeds.insert(fmt::format("feels {} of 100", visit.Hit(100).Damage));
      visit.run.game.Run(.1f);
      const ActorEnemyBase* guest = visit.Guest();
      if (guest && guest->IsAway()) visit.deeds.insert("is away");
      if (guest && isFree) {
        visit.deeds.insert(fmt::format("goes at {:.1f}", guest->AnimSpeed()));
        visit.deeds.insert(guest->EnemyType() == EEnemyType::Fly ? "flies" : "walks");
      }
      if (guest && !isFree) visit.Guest()->SetPos(visit.start);
    }
  };

  if (isHeld) send(WHIRLWIND);
  for (int hold : Holds()) {  // each begins within the one before
    if (isHeld) visit.Hold(hold);
    watch(.5f, false);
  }
  watch(6, false);
  visit.Guest()->GoOn();
  for (bool meetsPawn : {false, true, true}) {
    visit.Hit(visit.Guest()->GetHpMax() * .25);
    if (ActorBase* pawn = meetsPawn ? send(PAWN) : nullptr) pawn->SetHp(1e9, 1e9);
    watch(4, true);
    if (isHeld) visit.StopAndLetGo();
  }
  for (int hold : Holds())
    if (isHeld) visit.Hold(hold);
  Random::Seed(1);  // with which a Scamp gets up again
  visit.Hit(1e9);
  visit.run.game.Run(.5f);
  if (visit.Guest()) visit.deeds.insert("holds out");
  return visit.deeds;
}

TEST(Holds, LeaveNoTrace) {
  OpenTables();
  for (const MonsterCfg& row : MonsterConfig::GetList()) {
    constexpr int BURSTS = 2107, COIL = 8001;  // she is gone when she meets a Pawn
    if (row.MonsterInfoId && row.ID != BURSTS && row.MonsterInfoId != COIL)
      EXPECT_EQ(Watch(row.ID, true), Watch(row.ID, false)) << row.ID;
  }
}

// Every spell, also at the faster speed and when the player looks at something else in between.
TEST(Holds, LastAndHurtAsMuchAtAnyPace) {
  constexpr int LEVEL = 16, NIBBLE = 2101;
  const auto feel = [](int spell, bool isFast) {
    Visit visit(LEVEL, NIBBLE, {CAMP});
    if (isFast) BattleManager::SetSpeed(1);
    const double begin = GameTime::Now(), health = visit.Guest()->Hp();
    visit.Hold(spell);
    while (visit.Guest()->GetBuff(spell) && GameTime::Now() < begin + 10) {
      visit.run.game.Run(.1f / GameTime::Speed());
      if (!isFast) continue;
      const Life window;
      GameTime::Pause(window, "window");
      visit.run.game.Run(.1f);
    }
    return std::pair(GameTime::Now() - begin, health - visit.Guest()->Hp());
  };
  OpenTables();
  for (const BuffCfg& row : BuffConfig::GetList()) {
    if (row.BindType != EBindType::Monster || row.EffectType == EBuffEffectType::None) continue;
    const auto [seconds, damage] = feel(row.ID, false);
    const auto [fastSeconds, fastDamage] = feel(row.ID, true);
    EXPECT_NEAR(fastSeconds, seconds, .11) << row.ID;
    EXPECT_NEAR(fastDamage, damage, damage * .01) << row.ID;
  }
}

// On a winding road the next bend may be one that he had still before him. And whom two Hooks drag is not torn to and
// fro.
TEST(Holds, BringNobodyFurther) {
  constexpr int LEVEL = 60, SHUFFLE = 2603, CORNER = 8;
  const auto timeTo = [](const std::vector<int>& towers) {
    Visit visit(LEVEL, SHUFFLE, towers);
    float time = 0, widest = 0;
    for (; visit.Guest()->PathLeft() > CORNER && time < 100; time += GameTime::FRAME) {
      const glm::vec2 before = visit.Guest()->WorldPos();
      visit.run.game.Run(GameTime::FRAME);
      widest = std::max(widest, glm::distance(before, visit.Guest()->WorldPos()));
    }
    EXPECT_LT(widest, .2f);
    return time;
  };
  const float usual = timeTo({});
  for (int kind : {FROST, WHIRL, HOOK}) EXPECT_GT(timeTo({kind, kind, kind, kind}), usual) << kind;
}
}  // namespace
