#include <gtest/gtest.h>

#include <map>

#include "battle/board/BattleMap.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BuffBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/ActorWall.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "config/ConstValue.h"
#include "engine/Time.h"
#include "player/BagModule.h"
#include "player/CollectModule.h"
#include "player/TowerModule.h"
#include "tests/battle/PlayedRun.h"
#include "tests/support/Content.h"
#include "tests/support/KeepTables.h"

// What the player reads about towers and cards happens in a run that he began himself, and in its third wave as in the
// first. No test here knows what that is: it watches a tower for a while and compares that with what the tower did
// before, or with what another kind does.
namespace {
constexpr int LEVEL = 16, KINDS = 18, ARCHER = 1, SCHOLAR = 9;

// All that was seen of a tower and its helpers, and how much of it.
using Deeds = std::map<std::string, double>;

class Promises : public testing::Test {
 protected:
  Promises() {
    OpenTables();
    _kept.emplace();
  }

  // What happens now and then happens each time, so that nobody has to wait for it.
  static void EndChance() {
    auto buffs = BuffConfig::GetList();
    for (BuffCfg& buff : buffs) {
      buff.TriggerOdds = 100;
      Set(buff, EAttr::CriOdds, 10000);
    }
    BuffConfig::SetList(std::move(buffs));
    auto skills = SkillConfig::GetList();
    for (SkillCfg& skill : skills) Set(skill, EAttr::CriOdds, 0);  // each kind learns a few critical hits
    SkillConfig::SetList(std::move(skills));
  }
  static void TrainAll() {
    EndChance();
    BagModule::Instance().AddProp(BagModule::COIN, 100'000'000);
    for (int kind = 1; kind <= KINDS; ++kind) {
      TowerModule::Instance().UnlockTower(kind);
      for (int level = 1; level < 20; ++level) TowerModule::Instance().UpLevelTower(kind, false);
    }
  }
  // For one kind of towers, or one hero, or for all of them: -1.
  static std::vector<int> CardsFor(int kind, EBindType who = EBindType::Tower) {
    std::vector<int> cards;
    for (const RandBuffCfg& card : RandBuffConfig::GetList())
      if (const BuffCfg& buff = *BuffConfig::Get(card.ID); buff.BindType == who && buff.BindID == kind)
        cards.push_back(card.ID);
    return cards;
  }

  // For ten seconds all foes are unhurt, and for ten more they have that share of their health. They are the same ones
  // until the wave ends.
  Deeds Watch(PlayedRun& run, double health = 1) {
    Deeds deeds;
    const auto note = [&](const std::string& deed, double much) { deeds[deed] = std::max(deeds[deed], much); };
    Life watching;
    BattleEvent::AddEvent<EBattleEvent::DoSkill>(watching, [&](DamageData& hit) {
      const ActorBase* who = BattleManager::GetActor(hit.AttackID);
      if (who == BattleManager::Home()) return;
      ++deeds[fmt::format("casts of skill {}", hit.SkillID)];
      if (const auto* tower = dynamic_cast<const ActorTower*>(who)) note("reach", tower->AtkRange());
      if (const auto* helper = dynamic_cast<const ActorTowerSummonBase*>(who)) note("reach", helper->AtkRange());
    });
    BattleEvent::AddEvent<EBattleEvent::OnDamage>(watching, [&](DamageData& hit) {
      if (hit.AttackID == BattleManager::Home()->InsID()) return;
      if (hit.DamageType == EDamageType::SecKill) return note("foes sent home", 1);
      const double damage = hit.Damage + hit.DamageExtra;
      note(fmt::format("hits of skill {}, bullet {}", hit.SkillID, hit.BulletID), damage);
      note(hit.DamageType == EDamageType::Cri ? "critical hits" : "usual hits", damage);
    });
    for (double share : {1., health})
      for (int i = 0; i < 100; ++i) {
        PlaceFoes(share);
        run.game.Run(.1f / GameTime::Speed());
        if (_isInterrupted && i % 10 == 0) {
          BattleManager::BattleMode()->cards.Choose(0);
          run.game.Run(1);
        }
        if (BattleManager::State() == EBattleState::RandBuff) PlayedRun::Take({});
        for (const ActorEnemyBase* foe : BattleManager::Actors().enemies.All())
          for (const auto& buff : foe->GetAllBuff())
            if (buff->ID() != ConstValue::MonsterCrazyBuff.second)
              note(fmt::format("foes with buff {}", buff->ID()), 1);
      }
    std::erase_if(deeds, [](const auto& deed) { return deed.first.starts_with("casts") && deed.second <= FEW; });
    return deeds;
  }

  // What was seen of them at first is seen again in the wave after this.
  void StaysAfter(PlayedRun& run, const Deeds& first, std::string_view moment, const std::function<void()>& play) {
    run.EndWave();
    play();
    PlayedRun::BeginWave();
    EXPECT_EQ(Changes(first, Watch(run)), "") << moment;
  }

  // He plays faster, and thinks about a card every second.
  void StaysAtAnyPace(PlayedRun& run, const Deeds& first) {
    _isInterrupted = true;
    StaysAfter(run, first, "at the faster speed, with pauses", [] { BattleManager::SetSpeed(1); });
    _isInterrupted = false;
  }

  // By more than a fifth.
  static std::string Changes(Deeds before, Deeds after) {
    std::string changes;
    for (const auto& [deed, much] : before) after.try_emplace(deed, 0);
    for (const auto& [deed, now] : after) {
      const double then = before[deed], most = std::max(then, now);
      if (std::min(then, now) == 0 || std::abs(now - then) > std::max(FEW, most * .2))
        changes += fmt::format("{}: {:.1f}, before {:.1f}\n", deed, now, then);
    }
    return changes;
  }

 private:
  static constexpr double FEW = 3;  // casts, which say nothing about the pace yet

  template <class Row>
  static void Set(Row& row, EAttr type, int value) {
    for (std::size_t i = 0; i < row.AttrTypes.size(); ++i)
      if (row.AttrTypes[i] == type) row.AttrValues[i] = value;
  }

  // On every field of the road somebody stands and somebody flies, whom nothing moves.
  void PlaceFoes(double health) {
    constexpr int NIBBLE = 2101, FLIT = 2104;
    constexpr double FULL = 5e4;
    const CellList& road = BattleManager::Map().RoadPath()[0];
    _foes.resize(static_cast<std::size_t>(road.Count()) * 2);
    for (std::size_t i = 0; i < _foes.size(); ++i) {
      const int id = i % 2 ? FLIT : NIBBLE;
      const glm::vec2 place = GetGridPos(road[static_cast<int>(i / 2)]);
      if (!_foes[i]) {
        _foes[i] = BattleManager::BattleMode()->waves.CreateEnemy(id, place, std::array{place}, {.ID = id});
        _foes[i]->RemoveAttr(EAttr::HpBonus);
        _foes[i]->SetCanDoSkill(false);
      }
      _foes[i]->SetPos(place);
      _foes[i]->SetHp(FULL * health, FULL);
    }
  }

  std::optional<KeepTables<BuffConfig, SkillConfig>> _kept;
  std::vector<Ref<ActorEnemyBase>> _foes;
  bool _isInterrupted = false;
};

// Trained, and with all cards of its kind twice.
TEST_F(Promises, TowersStayAsTheyWere) {
  for (int kind = 1; kind <= KINDS; ++kind) {
    PlayedRun run(LEVEL, TrainAll);
    PlayedRun::BeginWave();
    ActorTower& tower = PlayedRun::Build(kind, 2);
    PlayedRun::Build(ARCHER);  // whom a Beacon helps
    for (int i = 0; i < 2; ++i) PlayedRun::Take(CardsFor(kind));
    const Deeds first = Watch(run);
    SCOPED_TRACE(fmt::format("kind {}", kind));
    const auto staysAfter = [&](std::string_view moment, const std::function<void()>& play) {
      StaysAfter(run, first, moment, play);
    };

    EXPECT_EQ(Changes(first, Watch(run)), "") << "a while later";
    staysAfter("in the next wave", [] {});
    staysAfter("in the third wave", [] {});
    staysAfter("where it was put back", [&] {
      const int cell = tower.OffsetIndex();
      tower.BackToStandby();
      BattleManager::UpdateMap();
      tower.ChangeGridIndex(cell, 0);
      BattleManager::UpdateMap();
    });
    staysAfter("made of two", [&] {
      BattleManager::BattleMode()->actors.buildings.Remove(tower);
      const int one = PlayedRun::Build(kind).InsID(), other = PlayedRun::Build(kind).InsID();
      EXPECT_TRUE(BattleManager::BattleMode()->buildings.MergeTower(other, one, -1));
    });
    staysAfter("after a kill", [&] { run.Kill(); });
    StaysAtAnyPace(run, first);
  }
}

TEST_F(Promises, HeroesStayAsTheyWere) {
  constexpr int HEROES = 3;
  PlayedRun run(LEVEL, [] {
    EndChance();
    for (int hero = 1; hero <= HEROES; ++hero) {
      CollectModule::Instance().UnlockHero(hero);
      for (int level = 1; level < 20; ++level) CollectModule::Instance().UpLevelHero(hero);
    }
  });
  PlayedRun::BeginWave();
  for (int hero : {-1, 1, 2, HEROES}) PlayedRun::Take(CardsFor(hero, EBindType::Hero));
  const Deeds first = Watch(run);
  StaysAfter(run, first, "in the next wave", [] {});
  StaysAfter(run, first, "in the third wave", [] {});
  StaysAfter(run, first, "after a kill", [&] { run.Kill(); });
  StaysAtAnyPace(run, first);
}

TEST_F(Promises, CardsForEveryTowerDoForAllWhatTheyDoForAnArcher) {
  const auto watchAll = [&](const std::vector<int>& cards) {
    PlayedRun run(LEVEL, EndChance);
    PlayedRun::BeginWave();
    PlayedRun::Take(cards);
    for (int i = 0; i < 2; ++i) PlayedRun::Take(CardsFor(SCHOLAR));  // who has a helper then
    std::map<int, Deeds> deeds;
    for (int kind = 1; kind <= KINDS; ++kind) {
      ActorTower& tower = PlayedRun::Build(kind);
      deeds[kind] = Watch(run, .2);
      BattleManager::BattleMode()->actors.buildings.Remove(tower);
      BattleManager::BattleMode()->actors.enemies.Clear();
      run.game.Run(3);
    }
    return deeds;
  };
  auto without = watchAll({});
  for (int card : CardsFor(-1)) {
    auto with = watchAll({card});
    for (int kind = 1; kind <= KINDS; ++kind) {
      if (!without[kind].contains("usual hits")) continue;  // a Beacon only helps
      for (const auto& [deed, much] : with[ARCHER]) {
        SCOPED_TRACE(fmt::format("card {}, kind {}: {}", card, kind, deed));
        if (!without[ARCHER].contains(deed))
          EXPECT_TRUE(with[kind].contains(deed));
        else if (without[kind].contains(deed))
          EXPECT_NEAR(with[kind][deed] / without[kind][deed], much / without[ARCHER][deed], .07);
      }
    }
  }
}

TEST_F(Promises, CardsDoAsMuchInWhicheverOrderTheyCame) {
  constexpr int LUCKY_SHOT = 1020007;  // leaves nobody whom others could hit
  for (int kind = 1; kind <= KINDS; ++kind) {
    std::vector<int> cards = CardsFor(-1);
    std::erase(cards, LUCKY_SHOT);
    for (int card : CardsFor(kind)) cards.push_back(card);
    const auto watch = [&] {
      PlayedRun run(LEVEL, EndChance);
      PlayedRun::BeginWave();
      PlayedRun::Build(kind);
      PlayedRun::Take(cards);
      return Watch(run, .2);
    };
    const Deeds first = watch();
    std::reverse(cards.begin(), cards.end());
    EXPECT_EQ(Changes(first, watch()), "") << "kind " << kind;
  }
}

TEST_F(Promises, WhoAttacksFasterLeavesNoLessOnHisFoes) {
  constexpr int NIBBLE = 2101;
  const struct {
    int kind, faster, trick, leaves;
  } CASES[] = {{5, 1010502, 0, 1040501}, {10, 1011002, 1031004, 1041001}, {18, 1011802, 1031802, 1041801}};
  for (const auto& [kind, faster, trick, leaves] : CASES)
    for (int cards : {0, 1, 2}) {
      PlayedRun run(LEVEL, TrainAll);
      PlayedRun::BeginWave();
      const glm::vec2 place = PlayedRun::Build(kind).WorldPos() + glm::vec2{1, 0};
      if (trick) PlayedRun::Take({trick});
      for (int i = 0; i < cards; ++i) PlayedRun::Take({faster});
      const int id = BattleManager::CreateEnemy(NIBBLE, place, {.ID = NIBBLE});
      int left = 0;
      for (int i = 0; i < 400; ++i) {
        ActorBase& foe = *BattleManager::GetActor(id);
        foe.SetHp(1e6, 1e6);
        foe.SetPos(place);
        run.game.Run(.1f);
        left += foe.GetBuff(leaves) != nullptr;
      }
      EXPECT_GT(left, 360) << "kind " << kind << ", " << cards << " cards";
    }
}

// A Pawn who stops beside the road on his way there holds nobody.
TEST_F(Promises, PawnsHoldWhoeverComesByHoweverFarTheyReach) {
  constexpr int CAMP = 4, LONG_ARMS = 1020002, NIBBLE = 2101, GUESTS = 8;
  for (int arms : {0, 1, 2})
    for (int level : {5, 12, 24, 41}) {
      PlayedRun run(level);
      PlayedRun::BeginWave();
      for (int i = 0; i < arms; ++i) PlayedRun::Take({LONG_ARMS});
      PlayedRun::Build(CAMP, 3);
      std::vector<Ref<ActorEnemyBase>> guests;
      int arrived = 0;
      for (int i = 0; i < 600; ++i) {
        if (i % 10 == 0 && std::ssize(guests) < GUESTS) {
          const glm::vec2 start = GetGridPos(BattleManager::Map().RoadPath()[0][0]);
          const int id = BattleManager::CreateEnemy(NIBBLE, start, {.ID = NIBBLE, .Line = 0});
          guests.emplace_back(static_cast<ActorEnemyBase*>(BattleManager::GetActor(id)));
        }
        for (const auto& guest : guests) guest->SetHp(1e9, 1e9);
        for (ActorTowerSummonBase* pawn : BattleManager::Actors().summons.All()) pawn->SetHp(1e9, 1e9);
        run.game.Run(.1f);
      }
      for (const auto& guest : guests) arrived += guest->GetTarget() == BattleManager::Home();
      EXPECT_EQ(arrived, 0) << "level " << level << ", " << arms << " cards";
    }
}

// He stays on his road: they may see him already from another one that they only cross.
TEST_F(Promises, PawnsGoOnToTheRoadOfWhomTheySee) {
  constexpr int TWO_ROADS = 27, CAMP = 40403, PLACE = 69, FLAG = 49, LONG_ARMS = 1020002, NIBBLE = 2101;
  PlayedRun run(TWO_ROADS);
  PlayedRun::BeginWave();
  PlayedRun::Take({LONG_ARMS, LONG_ARMS});
  BattleManager::Buildings().CreateBuilding({.id = CAMP, .index = PLACE, .flagIndex = FLAG});
  BattleManager::UpdateMap();
  const int id = BattleManager::CreateEnemy(NIBBLE, GetGridPos(FLAG), {.ID = NIBBLE});
  auto& guest = static_cast<ActorEnemyBase&>(*BattleManager::GetActor(id));
  guest.SetHp(1e9, 1e9);
  guest.StopMove(guest.life);
  run.game.Run(10);
  ASSERT_FALSE(BattleManager::Actors().summons.All().empty());
  for (const ActorTowerSummonBase* pawn : BattleManager::Actors().summons.All()) EXPECT_TRUE(guest.MeetsOnRoad(*pawn));
}

// Also where no road comes near the middle.
TEST_F(Promises, ARampartIsInSomebodysWay) {
  constexpr int RAMPART = 103, SKILL = 13103, NIBBLE = 2101;
  for (int level : {LEVEL, 49}) {
    PlayedRun run(level, [] { TowerModule::Instance().UnlockTower(RAMPART); });
    PlayedRun::BeginWave();
    for (int cell : BattleManager::Map().RoadPath()[0])
      BattleManager::CreateEnemy(NIBBLE, GetGridPos(cell), {.ID = NIBBLE, .Line = 0});
    BattleEvent::DispatchEvent<EBattleEvent::DoSkillActive>(SKILL);
    const ActorWall& wall = *BattleManager::Actors().walls.All()[0];
    run.game.Run(3);
    EXPECT_LT(wall.Hp(), wall.GetHpMax()) << "level " << level;
  }
}

TEST_F(Promises, AShieldIsUsedUpOnce) {
  constexpr int WALLS = 3010101;  // a quarter of the home's health
  PlayedRun run(LEVEL);
  const auto shield = [] { return BattleManager::Home()->Shield(); };
  PlayedRun::BeginWave();
  PlayedRun::Take({WALLS});
  EXPECT_EQ(shield(), 250);
  BattleModule::Instance().SaveCache();
  run.Kill();
  EXPECT_EQ(shield(), 250) << "the wave begins anew";
  BattleManager::Home()->OnHurt({.Damage = 200});
  run.EndWave();
  run.Kill();
  EXPECT_EQ(shield(), 50);
}
}  // namespace
