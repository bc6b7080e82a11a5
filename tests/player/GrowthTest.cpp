#include "config/Skills.h"
#include "player/AttrManager.h"
#include "player/Attribute.h"
#include "player/BaseCultivateModule.h"
#include "player/CollectModule.h"
#include "player/LevelModule.h"
#include "player/RedManager.h"
#include "player/TalentModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"
#include "tests/player/PlayerTest.h"

namespace {
class Growth : public PlayerTest {
 protected:
  Growth() {
    AttributeConfig::SetList({{.ID = EAttr::Atk, .Divide = 100, .BonusID = EAttr::AtkBonus},
                              {.ID = EAttr::Hp, .IsInt = true},
                              {.ID = EAttr::AtkBonus, .Divide = 10000, .IsPercent = true}});
  }
  static bool IsRed(ERedType type) { return RedManager::Instance().GetRed(type); }
};

// ---- towers and heroes

// Level 2 costs 100 coins and 2 chips, level 3 as many coins and 4 chips.
TEST_F(Growth, TowersGrowAsFarAsTheBagPays) {
  TowerInfoConfig::SetList({{.Key = 1, .Unlock = OPEN, .AttrTypes = {EAttr::Atk}, .AttrValues = {2000}}});
  TowerUpLevelConfig::SetList({{.ID = 1,
                                .Level = 2,
                                .TowerInfoId = 1,
                                .AttributeType = {EAttr::Atk, EAttr::Hp},
                                .AttributeParameter = {150, 10},
                                .NeedItemType = {1, ARCHER_CHIP},
                                .NeedItemNum = {100, 2}},
                               {.ID = 2,
                                .Level = 3,
                                .TowerInfoId = 1,
                                .AttributeType = {EAttr::Atk},
                                .AttributeParameter = {50},
                                .NeedItemType = {1, ARCHER_CHIP},
                                .NeedItemNum = {100, 4}}});
  const struct {
    const char* what;
    int coins, chips;
    bool isMax;
    int level, coinsLeft, chipsLeft;
  } CASES[] = {
      {"too few chips", 500, 1, true, 1, 500, 1},
      {"too few coins", 99, 9, false, 1, 99, 9},
      {"one", 100, 2, false, 2, 0, 0},
      {"one at a time", 500, 9, false, 2, 400, 7},
      {"only one is paid", 150, 9, true, 2, 50, 7},
      {"both together", 200, 6, true, 3, 0, 0},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    const Game fresh;
    Give(1, c.coins);
    Give(ARCHER_CHIP, c.chips);
    CollectModule::Instance();
    TowerModule& towers = TowerModule::Instance();
    const TowerData& archer = *towers.GetTowerDataByConfigID(1);
    EXPECT_EQ(towers.GetTowerUpLevel(archer, c.isMax), c.level - 1);
    EXPECT_EQ(IsRed(ERedType::COLLECT), c.level > 1);
    if (c.level == 1) ExpectLog("id为1的塔升级条件不满足");
    towers.UpLevelTower(1, c.isMax);
    EXPECT_EQ(archer.Level, c.level);
    EXPECT_EQ(Has(1), c.coinsLeft);
    EXPECT_EQ(Has(ARCHER_CHIP), c.chipsLeft);
    const TowerUpLevelCfg* next = TowerModule::GetTowerUpLevelCfg(archer);
    EXPECT_EQ(next ? int(next->Level) : 0, c.level < 3 ? c.level + 1 : 0);
    const auto attributes = TowerModule::GetTowerAttr(archer);
    EXPECT_EQ(*attributes.Find(EAttr::Atk), c.level == 1 ? 20 : c.level == 2 ? 21.5f : 22);
    EXPECT_FALSE(attributes.Contains(EAttr::Hp)) << "the tower has none that could grow";
  }
}

TEST_F(Growth, StarsBringBuffs) {
  TowerInfoConfig::SetList({{.Key = 1, .StarUpBuff = {0, 5001, 0, 5002}}});
  const auto buffs = TowerModule::GetStarBuff(1);
  EXPECT_EQ(buffs.size(), 2u);
  EXPECT_EQ(*buffs.Find(2), 5001);
  EXPECT_EQ(*buffs.Find(4), 5002);
}

TEST_F(Growth, ATowerOrHeroOfALaterVersionGetsItsRecord) {
  EXPECT_EQ(TowerModule::Instance().TowerList().size(), 2u);
  EXPECT_EQ(CollectModule::Instance().HeroList().size(), 1u);
  game.Run(0.1f);
  game.Restart();
  TowerInfoConfig::SetList({{.Key = 1, .Unlock = OPEN}, {.Key = 2, .Unlock = CLOSED}, {.Key = 3, .Unlock = OPEN}});
  RoleConfig::SetList({{.ID = 1, .Unlock = CLOSED}, {.ID = 2, .Unlock = OPEN}});
  EXPECT_EQ(TowerModule::Instance().TowerList().size(), 3u);
  EXPECT_TRUE(TowerModule::Instance().IsTowerUnlock(3));
  EXPECT_EQ(CollectModule::Instance().GetUnlockHero(), std::vector{2});
}

TEST_F(Growth, RecordsThatAreDamagedAreMadeAnew) {
  CloudDataStorage::SetString("TowerModule.TowerList", R"([null,{"TowerId":2,"Level":4,"Unlock":true}])");
  CloudDataStorage::SetString("CollectModule.HeroDic", R"({"1":null,"7":null})");
  CloudDataStorage::SetString("LevelModule.DicLevelData", R"({"1":{"ID":1,"Star":3,"BoxStatus":[1]},"2":7})");
  game.Run(0.1f);
  game.Restart();
  EXPECT_EQ(TowerModule::Instance().GetTowerDataByConfigID(2)->Level, 4);
  EXPECT_TRUE(TowerModule::Instance().IsTowerUnlock(1));
  EXPECT_FALSE(TowerModule::Instance().GetTowerUpRed());
  EXPECT_EQ(CollectModule::Instance().GetHeroData(1)->Level, 1);
  EXPECT_TRUE(CollectModule::Instance().GetUnlockHero().empty());
  ExpectLog("LevelModule.DicLevelData does not fit");
  LevelModule::Instance().PassLevel(true, 1, 5, 3);
  EXPECT_EQ(LevelModule::Instance().GetLevelData(1).BoxStatus.size(), 3u);
}

TEST_F(Growth, HeroesGrowOneLevelAtATime) {
  RoleConfig::SetList({{.ID = 1, .Unlock = CLOSED, .BaseAttrType = {EAttr::Atk}, .BaseAttrValue = {1000}}});
  RoleUpLevelConfig::SetList({{.ID = 1, .Level = 1, .RoleId = 1, .BaseAttrType = {EAttr::Atk}, .BaseAttrValue = {9}},
                              {.ID = 2,
                               .Level = 2,
                               .RoleId = 1,
                               .BaseAttrType = {EAttr::Atk, EAttr::Hp},
                               .BaseAttrValue = {500, 7},
                               .CostType = {1, FERN_CHIP},
                               .CostValue = {100, 5}},
                              {.ID = 3, .Level = 3, .RoleId = 1, .CostType = {1, FERN_CHIP}, .CostValue = {100, 5}}});
  CollectModule& heroes = CollectModule::Instance();
  const HeroData& fern = *heroes.GetHeroData(1);
  Give(1, 150);
  Give(FERN_CHIP, 10);
  EXPECT_EQ(heroes.GetHeroUpLevel(fern, true), 0) << "who has not joined does not grow";
  heroes.UnlockHero(1);
  EXPECT_EQ(heroes.GetHeroUpLevel(fern, true), 1);
  EXPECT_EQ(heroes.GetHeroUpLevel(fern, true, 1), 2);
  EXPECT_TRUE(IsRed(ERedType::COLLECT));
  heroes.UpLevelHero(1);
  EXPECT_EQ(fern.Level, 2);
  EXPECT_EQ(Has(1), 50);
  EXPECT_FALSE(IsRed(ERedType::COLLECT));
  EXPECT_EQ(*heroes.GetHeroAttr(fern).Find(EAttr::Atk), 15);
  EXPECT_EQ(*heroes.GetHeroAttr(fern).Find(EAttr::Hp), 7);
  ExpectLog("材料id为：1不足");
  heroes.UpLevelHero(1);
  EXPECT_EQ(fern.Level, 2);
  Give(1, 50);
  heroes.UpLevelHero(1);
  heroes.UpLevelHero(1);
  EXPECT_EQ(fern.Level, 3);
  EXPECT_TRUE(heroes.GetRoleUpLevelCost(fern).empty());
  game.Run(0.1f);
  game.Restart();
  EXPECT_EQ(CollectModule::Instance().GetHeroData(1)->Level, 3);
}

// ---- talents and the base

std::vector<TalentCfg> Chain(int count) {
  std::vector<TalentCfg> rows;
  for (int id = 1001; id < 1001 + count; ++id)
    rows.push_back({.ID = id,
                    .TargetType = {ETalentTarget::Tower},
                    .AttriType = {EAttr::Atk},
                    .AttriValue = {id - 1000},
                    .CostType = {1, 1},
                    .CostValue = {60, 40}});
  return rows;
}

TEST_F(Growth, TalentsAreBoughtInTheirOrder) {
  UnLockConfig::SetList({{.ID = UnlockManager::TALENT}});
  TalentConfig::SetList(Chain(2));
  Give(1, 250);
  TalentModule* talents = &TalentModule::Instance();
  EXPECT_EQ(talents->CurTalentId(), 1001);
  EXPECT_TRUE(IsRed(ERedType::TALENT));
  int called = 0;
  talents->UnLock(1002, [&] { ++called; });
  EXPECT_EQ(called, 0);
  game.Run(0.1f);
  EXPECT_EQ(opened, std::vector<std::string>{"UIFloatTips"});
  talents->UnLock(1001, [&] { ++called; });
  talents->UnLock(1002);
  talents->UnLock(1002);
  EXPECT_EQ(called, 1);
  EXPECT_EQ(Has(1), 50);
  EXPECT_EQ(talents->CurTalentId(), 1002);
  EXPECT_FALSE(IsRed(ERedType::TALENT));
  EXPECT_EQ(*talents->GetTalentAttr(ETalentTarget::Tower).Find(EAttr::Atk), 3);
  EXPECT_TRUE(talents->GetTalentAttr(ETalentTarget::Home).empty());

  game.Run(0.1f);
  game.Restart();
  TalentConfig::SetList(Chain(3));  // the next version has more
  talents = &TalentModule::Instance();
  EXPECT_EQ(talents->CurTalentId(), 1003);
  EXPECT_EQ(talents->MaxTalentID(), 1003);
  talents->UnLock(1003);
  EXPECT_FALSE(talents->IsUnlocked(1003)) << "50 coins are too few";
}

TEST_F(Growth, TheBaseGrowsLevelByLevel) {
  BaseUpgradeConfig::SetList(
      {{.ID = 5, .Attr = {EAttr::Atk}, .Value = {5}, .RandBuffID = {71, 72}, .CostID = {1}, .CostNum = {100}},
       {.ID = 9,
        .Attr = {EAttr::Atk},
        .Value = {5},
        .BuffID = {61},
        .RandBuffID = {72},
        .CostID = {1},
        .CostNum = {100}}});
  BaseCultivateModule& base = BaseCultivateModule::Instance();
  Give(1, 250);
  EXPECT_FALSE(base.Upgrade()) << "still closed";
  UnLockConfig::SetList({{.ID = UnlockManager::BASE_UPGRADE}});
  EXPECT_TRUE(base.GetTotalAttributes().empty());
  EXPECT_TRUE(base.Upgrade());
  EXPECT_EQ(base.CurLevel(), 5);
  EXPECT_EQ(base.GetNextLevel(), 9);
  EXPECT_TRUE(base.Upgrade());
  EXPECT_EQ(Has(1), 50);
  EXPECT_EQ(*base.GetTotalAttributes().Find(EAttr::Atk), 10);
  EXPECT_EQ(base.GetUnlockedBuffIds(), std::vector{61});
  EXPECT_EQ(base.GetUnlockedRandBuffIds(), (std::vector{71, 72, 72}));
  EXPECT_EQ(base.FreshRandBuffList(), (std::vector{71, 72}));
  GlobalEvent::DispatchEvent<EGameEvent::BattleOver>();
  EXPECT_TRUE(base.FreshRandBuffList().empty());
  EXPECT_EQ(base.GetNextLevel(), 0);
  ExpectLog("no next level available");
  EXPECT_FALSE(base.Upgrade());

  BaseUpgradeConfig::SetList({{.ID = 5, .CostID = {1}, .CostNum = {1}}});
  ExpectLog("Current level 9 not found");
  EXPECT_EQ(base.GetNextLevel(), 0) << "its level is gone, and nothing is bought twice";
}

// ---- attributes

TEST_F(Growth, ProgressReachesThoseWhoFight) {
  UnLockConfig::SetList({{.ID = UnlockManager::BASE_UPGRADE}});
  TalentConfig::SetList({{.ID = 1,
                          .TargetType = {ETalentTarget::Home, ETalentTarget::Tower},
                          .AttriType = {EAttr::Atk},
                          .AttriValue = {200}}});
  BaseUpgradeConfig::SetList({{.ID = 1, .Attr = {EAttr::Hp}, .Value = {30}}});
  TalentModule::Instance().UnLock(1);
  BaseCultivateModule::Instance().Upgrade();
  Attribute home, tower, hero;
  AttrManager::AddAdditionalAttr(home, ETalentTarget::Home);
  AttrManager::AddAdditionalAttr(tower, ETalentTarget::Tower);
  AttrManager::AddAdditionalAttr(hero, ETalentTarget::Hero);
  EXPECT_EQ(home.GetAttr(EAttr::Atk), 2);
  EXPECT_EQ(home.GetAttr(EAttr::Hp), 30);
  EXPECT_EQ(tower.ListAttr().size(), 1u);
  EXPECT_TRUE(hero.ListAttr().empty());
}

TEST_F(Growth, AttributesReadAsNumbers) {
  const struct {
    int divide;
    bool isPercent;
    int value;
    const char* text;
  } CASES[] = {{100, false, 1250, "12.5"},   {100, false, 1200, "12"}, {100, false, 1234, "12.34"},
               {10000, true, 1250, "12.5%"}, {10000, true, 700, "7%"}, {1000, false, 1234, "1.23"}};
  for (const auto& c : CASES)
    EXPECT_EQ(AttrManager::GetConfigAttrString({.Divide = c.divide, .IsPercent = c.isPercent}, c.value), c.text);
  EXPECT_EQ(AttrManager::GetConfigAttrString({.Divide = 100, .IsInt = true}, 1250), "1250");

  AttrManager::Attributes attributes;
  attributes[EAttr::AtkBonus] = 0.25f;
  AttrManager::MergeBonusAttr(attributes);
  EXPECT_EQ(attributes.size(), 1u);
  attributes[EAttr::Atk] = 100;
  AttrManager::MergeBonusAttr(attributes);
  EXPECT_EQ(attributes.size(), 1u);
  EXPECT_EQ(*attributes.Find(EAttr::Atk), 125);
}
}  // namespace
