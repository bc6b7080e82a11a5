#include <gtest/gtest.h>

#include "battle/run/BuffOffers.h"
#include "battle/run/BuildingOffers.h"
#include "battle/run/Settlement.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Skills.h"
#include "engine/Json.h"
#include "engine/Random.h"
#include "player/LevelModule.h"
#include "tests/battle/Buildings.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/KeepTables.h"

namespace {
// A board with one road, and a player who owns the kinds 1 to 5.
struct World final : RunWorld {
  const BattleMap& Map() const override { return map; }
  void SaveBoard(BattleData&) const override {}
  int CountBuildings(int kind) const override { return kind == 1 ? 2 : 0; }
  bool HeroesHaveSkill(int) const override { return false; }
  float HomeHealth() const override { return health; }
  float DragonProgress() const override { return 0; }
  bool IsTowerUnlocked(int kind) const override { return kind <= 5; }
  std::vector<int> UnlockedCards() const override { return unlocked; }
  std::vector<int> FreshCards() const override { return {}; }
  const GuideCfg* GuideStep() const override { return step; }

  BattleMap map = ReadLayout({.buildings = {{.id = 10101, .index = 93}, {.id = 20103, .index = 76}}}, TestBuildings());
  float health = 1;
  std::vector<int> unlocked;
  const GuideCfg* step = nullptr;
};

// Kinds 1 to 6 in qualities 1 to 3; quality 3 may be behind an ad. Enemy 2101 walks and fears kind 3, 2104 flies.
// The level has two waves, one of each.
class Run : public testing::Test {
 protected:
  Run() {
    std::vector<BuildingCfg> buildings = TestBuildings();
    std::erase_if(buildings, [](const BuildingCfg& row) { return row.ID >= 40000; });
    std::vector<TowerInfoCfg> towers;
    RandBuildingCfg pool{.ID = 1, .Type = 2},
        plain{.ID = 2, .Type = 1, .IDs = {40101, 40101, 40501}, .Weights = {1, 1, 1}};
    for (int kind = 1; kind <= 6; ++kind) {
      towers.push_back({.Key = kind, .TargetTypes = {EEnemyType::Ground}});
      for (int quality = 1; quality <= 3; ++quality) {
        buildings.push_back({.ID = 40000 + kind * 100 + quality,
                             .BuildingType = EBuildingType::Tower,
                             .Quality = quality,
                             .BindID = kind,
                             .AdUnlock = quality == 3,
                             .Shape = {{1000}}});
        pool.IDs.push_back(buildings.back().ID);
        pool.Weights.push_back(100);
      }
    }
    towers[4].TargetTypes = {EEnemyType::Fly};
    BuildingConfig::SetList(buildings);
    TowerInfoConfig::SetList(towers);
    RandBuildingConfig::SetList({pool,
                                 plain,
                                 {.ID = 200101, .Type = 2, .IDs = {20101, 20102}, .Weights = {100, 100}},
                                 {.ID = 3, .Type = 2, .IDs = {1, 2, 3, 4, 6}, .Weights = {1, 1, 1, 1, 9}}});
    MonsterConfig::SetList({{.ID = 2101, .RecommendTower = {3}}, {.ID = 2104}});
    WaveConfig::SetList({{.ID = 501, .Group_1 = "2101|5", .FirstRandBuilding = 2, .RandBuilding = 1, .RoadRate = 3000},
                         {.ID = 502, .Group_1 = "2104|5", .RandBuilding = 1}});
    LevelConfig::SetList({{.ID = 5, .WaveID = {501, 502}, .TowerNum = 3, .TowerRandPool = 3}});
    ConstValue::RecommendTowerWeight.clear();
    ConstValue::RecommendTowerWeight[1] = 60;
    ConstValue::BattleDecRoadWeight.clear();
    ConstValue::RecommendGuaranteeTimes = 2;
    Random::Seed(1);
  }
  ~Run() override {
    ConstValue::RecommendTowerWeight = _helps;
    ConstValue::RecommendGuaranteeTimes = _misses;
    ConstValue::BattleAddRoadWeight = _moreRoads;
    ConstValue::BattleDecRoadWeight = _fewerRoads;
  }
  static int Roads(const BuildingOffers::Offers& offers) {
    return static_cast<int>(std::count_if(offers.begin(), offers.end(), [](auto& o) { return o.ID < 30000; }));
  }
  void SetWave(auto change) {
    std::vector<WaveCfg> waves = WaveConfig::GetList();
    for (WaveCfg& wave : waves) change(wave);
    WaveConfig::SetList(waves);
  }

  World world;
  BattleData run{.Level = 5, .Wave = 1};
  BuildingOffers offers;

 private:
  const OrderedMap<int, int> _helps = ConstValue::RecommendTowerWeight, _fewerRoads = ConstValue::BattleDecRoadWeight;
  const int _misses = ConstValue::RecommendGuaranteeTimes;
  const IntPair _moreRoads = ConstValue::BattleAddRoadWeight;
  KeepTables<BuildingConfig, TowerInfoConfig, RandBuildingConfig, MonsterConfig, WaveConfig, LevelConfig,
             DragonLevelConfig, RandBuffConfig, BuffConfig, PropConfig>
      _keep;
};

TEST_F(Run, TheSameSeedAndTheSameDeedsGiveTheSameOffers) {
  auto play = [&] {
    Random::Seed(7);
    BattleData data{.Level = 5, .Wave = 2};
    BuildingOffers dealer;
    std::vector<BattleRandBuildingData> all;
    for (int i = 0; i < 20; ++i)
      for (const auto& offer : dealer.Deal(data, world, false)) all.push_back(offer);
    return all;
  };
  auto first = play();
  EXPECT_EQ(first, play());
  EXPECT_EQ(first.size(), 60u);
}

TEST_F(Run, DealsOnlyWhatThePlayerCanUse) {
  EXPECT_EQ(offers.Deal(run, world, true), (BuildingOffers::Offers{{40101}, {40101}, {40501}}));  // as the wave says

  run.Wave = 2;
  run.ListTower = {1, 2, 5, 6};  // 6 is not the player's
  offers.SetLevelMonsterTypes({EEnemyType::Ground});
  std::set<int> kinds;
  for (int i = 0; i < 100; ++i) {
    auto deal = offers.Deal(run, world, false);
    ASSERT_EQ(deal.size(), 3u);
    EXPECT_FALSE(deal[0] == deal[1] && deal[1] == deal[2]);
    EXPECT_LE(std::count_if(deal.begin(), deal.end(), [](auto& o) { return o.IsLock; }), 2);
    for (const auto& offer : deal)
      if (offer.ID > 40000) kinds.insert(offer.ID / 100 % 100);
  }
  EXPECT_EQ(kinds, (std::set{1, 2}));  // 5 only hits flyers

  ExpectLog("rand building config error, rand:77");
  SetWave([](WaveCfg& wave) { wave.RandBuilding = 77, wave.RoadRate = -10000; });
  EXPECT_EQ(offers.Deal(run, world, false), (BuildingOffers::Offers{{40101}, {40101}, {40101}}));
}

TEST_F(Run, OffersWhatHelpsAgainstTheWave) {
  auto helps = [](const BuildingOffers::Offers& deal) {
    return std::any_of(deal.begin(), deal.end(), [](auto& o) { return o.ID / 100 == 403; });
  };
  for (int i = 0; i < 20; ++i) {
    BuildingOffers fresh;
    EXPECT_TRUE(helps(fresh.Deal(run, world, false)));  // the first wave at once
  }
  EXPECT_TRUE(BuildingOffers::CheckIsRecommendBuilding(run, 40302));
  SetWave([](WaveCfg& wave) { wave.Group_1 = "2101|5"; });
  run.Wave = 2;
  int missed = 0;
  for (int i = 0; i < 200; ++i) {
    missed = helps(offers.Deal(run, world, false)) ? 0 : missed + 1;
    ASSERT_LE(missed, 2);
    EXPECT_EQ(run.RecommendMissingTimes, missed);
  }
}

TEST_F(Run, RoadsComeByTheWavesChanceAndWhenRoomIsShort) {
  run.Wave = 2;
  const struct {
    const char* what;
    int rate, freeCells, roads;
  } CASES[] = {{"never", 0, 0, 0},
               {"always: two, but no third", 20000, 0, 2},
               {"little room: one more, but no second", 0, 99, 1}};
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    SetWave([&](WaveCfg& wave) { wave.RoadRate = c.rate; });
    ConstValue::BattleAddRoadWeight = {c.freeCells, 20000};
    EXPECT_EQ(Roads(offers.Deal(run, world, false)), c.roads);
  }
  ConstValue::BattleDecRoadWeight[0] = -5000;
  ConstValue::BattleDecRoadWeight[4] = -30000;
  EXPECT_EQ(Roads(offers.Deal(run, world, false)), 0);
  EXPECT_EQ(BuildingOffers::GetRoadByAd(world.map) / 100, 201);
}

TEST_F(Run, RepeatsAMergedBuildingOnce) {
  BuildingOffers::OnMergeNewBuilding(run, 40202);
  EXPECT_TRUE(run.NextMustBuildingIds.empty());  // only what is merged to quality 3
  BuildingOffers::OnMergeNewBuilding(run, 40203);
  BuildingOffers::OnMergeNewBuilding(run, 40203);
  EXPECT_EQ(run.NextMustBuildingIds, std::vector{40203});
  SetWave([](WaveCfg& wave) { wave.MustBuildingRate = 20000; });
  run.Wave = 2;
  EXPECT_EQ(offers.Deal(run, world, false)[0].ID, 40203);
  EXPECT_TRUE(run.NextMustBuildingIds.empty());
}

TEST_F(Run, TheRosterKeepsLockedPlaces) {
  offers.RefreshTower(run, world);
  ASSERT_EQ(run.ListTower.size(), 3u);
  EXPECT_EQ((std::set<int>(run.ListTower.begin(), run.ListTower.end()).size()), 3u);
  run.ListTowerLock = {1};
  std::vector<int> before = run.ListTower;
  offers.RefreshTower(run, world);
  EXPECT_EQ(run.ListTower[1], before[1]);
  EXPECT_NE(run.ListTower[0], before[0]);  // the fourth kind takes the first open place
}

// Cards 1 to 4 are for towers, 11 to 14 for the home.
class CardOffers : public Run {
 protected:
  CardOffers() {
    std::vector<RandBuffCfg> cards;
    for (int id : {1, 2, 3, 4, 11, 12, 13, 14})
      cards.push_back({.ID = id, .Quality = id % 10, .UseType = id / 10, .AutoEquip = id % 10 < 4});
    RandBuffConfig::SetList(cards);
  }
  void Change(int id, auto change) {
    std::vector<RandBuffCfg> cards = RandBuffConfig::GetList();
    for (RandBuffCfg& card : cards)
      if (card.ID == id) change(card);
    RandBuffConfig::SetList(cards);
  }
  BuffOffers cards;
};

TEST_F(CardOffers, KeepTheirConditions) {
  const struct {
    const char* what;
    int type, condition, number;
    bool holds;
  } CASES[] = {
      {"two Archers stand", 1, 1, 2, true},
      {"three Archers do not", 1, 1, 3, false},
      {"no hero has the skill", 3, 12012, 0, false},
      {"card 2 was taken", 4, 2, 1, true},
      {"but not twice", 4, 2, 2, false},
      {"the home lost a quarter", 5, 0, 2500, true},
      {"not half", 5, 0, 5000, false},
      {"whatever else", 9, 1, 1, true},
  };
  run.ListChooseBuff = {2};
  world.health = 0.7f;
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Change(1, [&](RandBuffCfg& card) {
      card.ConditionType = {2, c.type}, card.Condition = {0, c.condition}, card.ConditionNum = {0, c.number};
    });
    EXPECT_EQ(BuffOffers::CheckBuffCondition(run, world, 1), c.holds);
  }
  EXPECT_FALSE(BuffOffers::CheckBuffCondition(run, world, 2));  // as often as it may be taken
}

TEST_F(CardOffers, AreThreeDifferentOnes) {
  std::set<int> seen;
  for (int i = 0; i < 200; ++i) {
    cards.RefreshRandBuff(run, world, true, 0);
    EXPECT_EQ((std::set<int>(run.ListRandBuff.begin(), run.ListRandBuff.end()).size()), 3u);
    seen.insert(run.ListRandBuff.begin(), run.ListRandBuff.end());
  }
  EXPECT_EQ(seen, (std::set{1, 2, 3, 11, 12, 13}));
  world.unlocked = {4};
  for (int i = 0; i < 50; ++i) {
    cards.RefreshRandBuff(run, world, true, 0);
    seen.insert(run.ListRandBuff.begin(), run.ListRandBuff.end());
  }
  EXPECT_TRUE(seen.contains(4));

  cards.RefreshRandBuff(run, world, true, 3);  // all of defence
  for (int id : run.ListRandBuff) EXPECT_GT(id, 10);
  cards.RefreshRandBuff(run, world, true, 0);
  for (int i = 0; i < 7; ++i) cards.RefreshRandBuff(run, world, false, 0);
  for (int id : run.ListRandBuff) EXPECT_GT(id, 10);  // a third of them at first, a tenth more with each refresh

  run.ListChooseBuff = {1, 2, 3, 4, 11, 12};
  cards.RefreshRandBuff(run, world, true, 0);
  EXPECT_EQ(run.ListRandBuff, (std::vector{13, 13, 13}));
  run.ListChooseBuff.push_back(13);
  ExpectLog("rand no buff !!!");
  cards.RefreshRandBuff(run, world, true, 0);
  EXPECT_TRUE(run.ListRandBuff.empty());
}

TEST_F(Run, PaysForTheWavesThatWereFinished) {
  PropConfig::SetList({{.ID = 1}, {.ID = 2001}});
  SetWave([](WaveCfg& wave) {
    wave.SettleType = {1}, wave.SettleValue = {wave.ID == 501 ? 10 : 20};
    wave.FirstRewardType = {2001, 1}, wave.FirstRewardNum = {1, 5};
  });
  run.Wave = 2;
  Settlement lost = SettleLevel(run, false, 0, 1);
  EXPECT_EQ(lost.wave, 1);
  EXPECT_EQ(lost.rewards, (std::vector<RewardShow>{{1, 10}}));
  EXPECT_EQ(SettleLevel(run, true, 1, 1).rewards, (std::vector<RewardShow>{{1, 30}, {2001, 2}}));  // the first win
  EXPECT_EQ(SettleLevel(run, true, 1, 2).rewards, (std::vector<RewardShow>{{1, 20}}));
  for (auto [health, stars] : {std::pair{1., 3}, {.991, 3}, {.99, 2}, {.495, 2}, {.49, 1}, {.004, 1}})
    EXPECT_EQ(SettleLevel(run, true, health, 2).stars, stars) << health;
  run.Wave = 1;
  EXPECT_TRUE(SettleLevel(run, false, 0, 0).rewards.empty());
}

TEST_F(Run, ADragonPaysWhatWasCollected) {
  DragonLevelConfig::SetList({{.Id = 5, .ProgressReward = "0;50;901|50;100;902", .WinReward = "1;5;2;3|1;7"}});
  run.Type = EBattleType::Dragon;
  run.DicCollect[1] = 4;
  Settlement lost = SettleDragon(run, false, 0.5);
  EXPECT_EQ(lost.rewards, (std::vector<RewardShow>{{1, 4}}));
  EXPECT_EQ(lost.box, 901);
  EXPECT_EQ(SettleDragon(run, false, 0.501).box, 902);
  EXPECT_EQ(SettleDragon(run, false, 0).box, 0);
  EXPECT_EQ(SettleDragon(run, true, 1).rewards, (std::vector<RewardShow>{{1, 16}, {2, 3}}));
}

TEST_F(Run, IsOneTextWithItsMembersInOrder) {
  run.DicDamage[12] = 1500;
  run.ListRandBuilding = {{40101, true}};
  std::string text = ToJson(run);
  EXPECT_TRUE(text.starts_with(R"({"Type":0,"Level":5,"Wave":1,"WaveBox":0,"Coin":0,"NoADCard":0,"ChooseCount":0,)"))
      << text;
  const std::string newest = R"(,"WasOnBoard":false)";
  const std::size_t offer = text.find(R"("ListRandBuilding":[{"ID":40101,"IsLock":true)" + newest +
                                      R"(}],"DicDamage":{"12":1500.0},"NextMust)");
  ASSERT_NE(offer, text.npos);
  EXPECT_EQ(ToJson(*FromJson<BattleData>(text)), text);
  std::string older = text;
  older.erase(older.find(newest), newest.size());
  EXPECT_EQ(ToJson(*FromJson<BattleData>(older)), text);
}

// Offers and windows name nobody against a guest whose helpers all open later.
TEST(Guests, AreMetByATowerThatIsOpen) {
  for (int level = 2; level <= LevelModule::CHAPTER * 6; ++level) {
    const auto isOpen = [=](int kind) {
      const TowerInfoCfg* tower = TowerInfoConfig::Get(kind);
      const UnLockCfg* row = tower ? UnLockConfig::Get(tower->Unlock) : nullptr;
      return row && (row->UnlockType == EUnlockType::None || row->Condition < level);
    };
    for (int guest : LevelModule::GetCurrLevelMonsterList(level))
      if (const auto& helpers = MonsterConfig::Get(guest)->RecommendTower; !helpers.empty())
        EXPECT_TRUE(std::any_of(helpers.begin(), helpers.end(), isOpen)) << guest << " in level " << level;
  }
}
}  // namespace
