#include "config/Shop.h"

#include <filesystem>
#include <fstream>
#include <set>
#include <thread>

#include "config/ConstValue.h"
#include "engine/Store.h"
#include "player/ADManager.h"
#include "player/CollectModule.h"
#include "player/IAPManager.h"
#include "player/PurchaseModule.h"
#include "player/RedManager.h"
#include "player/ShopModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"
#include "player/VIPModule.h"
#include "services/actions/KorvoSDK.h"
#include "services/native/Codes.h"
#include "tests/player/PlayerTest.h"
#include "tests/support/FullDisk.h"

namespace {
using Rewards = std::vector<RewardShow>;
constexpr double DAY = 86400;

enum { GEMS = 4001, PASS = 5001, PASS_EVER = 5002, COINS = 3001, BARGAIN = 2001, CHEST = 1001 };
constexpr int IAP = 30, AD = 8, FREE = 5;

class Shop : public PlayerTest {
 protected:
  Shop() {
    TimesConfig::SetList({{.ID = FREE, .Times = 1, .Type = 1}});
    RewardedVideoConfig::SetList({{.id = AD}});
    ShopTabConfig::SetList({{.ShopType = {EShopType::Resource, EShopType::MonthCard}}});
    IapConfig::SetList({{.id = IAP, .usdPrice = 4.99}, {.id = IAP + 1}});
    PropPriceConfig::SetList({{.key = 1,
                               .ItemID = ARCHER_CHIP,
                               .GoodsNum = 10,
                               .BuyType = 1,
                               .Price = 1000,
                               .Discount = {600},
                               .DiscountWeight = {1}},
                              {.key = 2, .ItemID = SOAKER_CHIP, .GoodsNum = 10, .BuyType = 1, .Price = 1}});
    TowerUpLevelConfig::SetList({{.ID = 1, .Level = 2, .TowerInfoId = 1}});
    GoodsConfig::SetList({
        {.ID = COINS,
         .ShopType = EShopType::Resource,
         .GoodsType = {1},
         .GoodsNum = {200},
         .BuyType = {EBuyType::Free, EBuyType::Ad, EBuyType::Prop},
         .BuyID = {FREE, AD, 2},
         .BuyNum = {0, 0, 60}},
        {.ID = GEMS,
         .ShopType = EShopType::Diamond,
         .GoodsType = {2},
         .GoodsNum = {80},
         .ExtraType = {2},
         .ExtraNum = {80},
         .BuyType = {EBuyType::Iap},
         .BuyID = {IAP}},
        {.ID = PASS,
         .ShopType = EShopType::MonthCard,
         .GoodsType = {2},
         .GoodsNum = {200},
         .ExtraType = {2},
         .ExtraNum = {30},
         .BuyType = {EBuyType::Iap},
         .BuyID = {IAP},
         .Day = 10,
         .GainType = {EShopGainType::StaminaMax, EShopGainType::NoAdInDay},
         .GainValue = {10, 2}},
        {.ID = PASS_EVER,
         .ShopType = EShopType::MonthCard,
         .BuyType = {EBuyType::Iap},
         .BuyID = {IAP},
         .Day = -1,
         .GainType = {EShopGainType::NoAdForever, EShopGainType::NoAdInDay},
         .GainValue = {1, 1}},
        {.ID = BARGAIN, .ShopType = EShopType::Discount},
        {.ID = CHEST,
         .ShopType = EShopType::Box,
         .BuyType = {EBuyType::Free, EBuyType::Prop},
         .BuyID = {FREE, 2},
         .BuyNum = {0, 270},
         .BuyTimes = {1, 10},
         .AddExp = {1, 10}},
    });
  }
  static ShopModule& Module() { return ShopModule::Instance(); }
  Rewards Buy(int goods, int way = 0) {
    const auto bought = Module().Buy(goods, way);
    game.Run(.05f);
    return bought.Value();
  }
  static void Wait(double days) { TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + days * DAY); }
};

TEST_F(Shop, EachWayToPayGivesTheGoodsOnce) {
  TimesModule::Instance().Init();
  EXPECT_EQ(Module().GetWay(COINS), 0);
  EXPECT_EQ(Buy(COINS, 0), (Rewards{{1, 200}}));
  EXPECT_EQ(Module().GetWay(COINS), 2) << "the last one, if none can be used";
  EXPECT_EQ(Buy(COINS, 0), Rewards{}) << "no longer free today";
  EXPECT_EQ(Buy(COINS, 1), Rewards{}) << "no ad is there";
  Give(2, 100);
  EXPECT_EQ(Buy(COINS, 2), (Rewards{{1, 200}}));
  EXPECT_EQ(Buy(COINS, 2), Rewards{}) << "40 are too few";
  EXPECT_EQ(Buy(COINS, 7), Rewards{});
  ExpectLog("Goods表数据有误,goodsId: 99");
  EXPECT_EQ(Buy(99), Rewards{});
  EXPECT_EQ(Buy(GEMS), Rewards{}) << "there is no store";
  EXPECT_EQ(Has(1), 400);
  EXPECT_EQ(Has(2), 40);

  std::function<void(bool)> ad;
  Phone().showVideo = [&](const std::string&, std::function<void(bool)> answer) { ad = std::move(answer); };
  const auto bought = Module().Buy(COINS, 1);
  game.Run(Game::AD_COMES);
  EXPECT_FALSE(bought.IsSet());
  ad(true);
  game.Run(.05f);
  EXPECT_EQ(bought.Value(), (Rewards{{1, 200}}));
  EXPECT_EQ(ADManager::AdCount(), 1);
}

TEST_F(Shop, TheFirstPurchaseBringsMore) {
  OpenStore();
  EXPECT_EQ(Buy(GEMS), (Rewards{{2, 160}}));
  EXPECT_EQ(Buy(GEMS), (Rewards{{2, 80}}));
  EXPECT_EQ(IAPManager::GetPrice(IAP), "$4.99");
}

TEST_F(Shop, WhatWasPaidIsGrantedOnceWhateverHappens) {
  std::vector<std::string> finished;
  auto connect = [&] {
    Phone().sell = [](int, const auto&) {};  // answers later
    Phone().heard = [&](int code, const std::string& receipt) {
      if (code == Korvo::CODE_FINISH) finished.push_back(receipt);
    };
  };
  connect();
  const auto first = Module().Buy(GEMS);
  EXPECT_EQ(Buy(PASS), Rewards{}) << "one at a time";
  IAPManager::OnPurchase(IAP, EIAPResultType::Cancel);
  EXPECT_EQ(first.Value(), Rewards{});

  Module().Buy(GEMS);
  game.Run(0.1f);
  game.Restart();  // killed while the player pays
  connect();
  Module().Buy(GEMS);  // he tries once more, and sees that he has paid
  IAPManager::OnPurchase(IAP, EIAPResultType::Cancel);
  IAPManager::OnPurchase(IAP, EIAPResultType::Success, "a");
  EXPECT_EQ(Has(2), 160);
  EXPECT_TRUE(finished.empty()) << "not before it is saved";
  game.Run(0.1f);
  EXPECT_EQ(finished, std::vector<std::string>{"a"});
  game.Restart();  // but the store did not hear it
  connect();
  IAPManager::OnPurchase(IAP, EIAPResultType::Success, "a");
  EXPECT_EQ(Has(2), 160);
  game.Run(0.1f);
  EXPECT_EQ(finished.size(), 2u);
  ExpectLog("nothing is sold for it");
  IAPManager::OnPurchase(99, EIAPResultType::Success, "b");
}

// The store forgets a purchase that is finished. What the player paid for has to be safe by then.
class Finishing : public Shop {
 protected:
  Finishing() {
    OpenStore();
    Phone().heard = [this](int code, const std::string&) { finished += code == Korvo::CODE_FINISH; };
    EXPECT_EQ(GameStore().Open(folder), "");
  }
  ~Finishing() override {
    GameStore().Close();
    std::filesystem::remove_all(folder);
  }
  void WaitUntilFinished() {  // for the disk, which knows no frames
    for (int i = 0; i < 1000 && !finished; ++i) {
      game.Run(.1f);
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    game.Run(1);
    EXPECT_EQ(finished, 1);
  }
  const std::string folder = testing::TempDir() + "shop";
  int finished = 0;
};

TEST_F(Finishing, WaitsUntilAFullDiskHasRoom) {
  {
    FullDisk disk(100);
    ExpectLog("saving failed");
    EXPECT_EQ(Buy(GEMS), (Rewards{{2, 160}}));
    game.Run(3);
    EXPECT_EQ(finished, 0);
  }
  WaitUntilFinished();
}

TEST_F(Finishing, ComesAfterACopyInCaseTheFileIsDamaged) {
  Buy(GEMS);
  WaitUntilFinished();
  GameStore().Close();
  std::ofstream(folder + "/values") << std::string(5000, 'x');
  ExpectLog("damaged");
  ExpectLog("come from the copy");
  ASSERT_EQ(GameStore().Open(folder), "");
  game.Restart();
  EXPECT_EQ(Has(2), 160);
}

TEST_F(Shop, WhoLosesHisGameWhileHePaysGetsWhatHePaidFor) {
  OpenStore();
  Module();
  IAPManager::OnPurchase(IAP, EIAPResultType::Success, "a");
  IAPManager::OnPurchase(IAP, EIAPResultType::Success, "a");
  EXPECT_EQ(Has(2), 160);
}

TEST_F(Shop, AStoreThatNeverAnswersBlocksNobody) {
  std::vector<std::function<void(Korvo::EPaid)>> sales;
  Phone().sell = [&](int, auto answer) { sales.push_back(std::move(answer)); };
  const auto first = Module().Buy(GEMS);
  game.Run(6);
  const auto second = Module().Buy(GEMS);
  EXPECT_EQ(first.Value(), Rewards{});
  sales[1](Korvo::EPaid::Yes);
  sales[0](Korvo::EPaid::Yes);  // it was paid after all
  game.Run(.1f);
  EXPECT_EQ(second.Value(), (Rewards{{2, 160}}));
  EXPECT_EQ(Has(2), 240);
}

// Killed while the store's answer is on its way.
TEST_F(Shop, WhatWasPaidWaitsForTheNextStart) {
  OpenStore();
  Module().Buy(GEMS);
  GameStore().Commit();
  game.Restart();
  game.Run(1);
  EXPECT_EQ(Has(2), 0) << "nobody can take it yet";
  Module();
  IAPManager::Instance();
  game.Run(.1f);
  EXPECT_EQ(Has(2), 160);
  game.Restart();
  IAPManager::Instance();
  game.Run(.1f);
  EXPECT_EQ(Has(2), 160);
  EXPECT_EQ(Korvo::KorvoSDK::UserTimesIap(), 1);
}

// An update took the row away while the store took its time, and the next one brings it back.
TEST_F(Shop, WhatWasPaidWaitsForItsRow) {
  Phone().sell = [](int, const auto&) {};
  Module().Buy(GEMS);
  const std::vector<GoodsCfg> rows(GoodsConfig::GetList().begin(), GoodsConfig::GetList().end());
  GoodsConfig::SetList({});
  ExpectLog("its row 4001 is gone");
  IAPManager::OnPurchase(IAP, EIAPResultType::Success, "a");
  GoodsConfig::SetList(rows);
  for (int i = 0; i < 2; ++i) IAPManager::OnPurchase(IAP, EIAPResultType::Success, "a");
  EXPECT_EQ(Has(2), 160);
}

TEST_F(Shop, APassRunsToTheEndOfADay) {  // it is noon
  OpenStore();
  const double midnight = TimeHelper::GetZeroTimeStamp();
  auto end = [] { return static_cast<double>(PurchaseModule::Instance().GetGoodsData(PASS).EndTime); };
  EXPECT_EQ(PurchaseModule::Instance().GetGainValue(EShopGainType::StaminaMax), 0);
  EXPECT_EQ(Buy(PASS), (Rewards{{2, 200}}));
  EXPECT_EQ(end(), midnight + 10 * DAY);
  EXPECT_EQ(PurchaseModule::Instance().GetGainValue(EShopGainType::StaminaMax), 10);
  EXPECT_TRUE(PurchaseModule::Instance().InNoAD());

  // Each day brings something.
  EXPECT_TRUE(RedManager::Instance().GetRed(ERedType::SHOP_MONTH_CARD));
  Module().ReceiveGoods(PASS);
  Module().ReceiveGoods(PASS);
  EXPECT_EQ(Has(2), 230);
  EXPECT_FALSE(RedManager::Instance().GetRed(ERedType::SHOP_MONTH_CARD));
  Wait(0.5);
  Module().ReceiveGoods(PASS);
  EXPECT_EQ(Has(2), 260);

  Wait(2);
  EXPECT_FALSE(PurchaseModule::Instance().InNoAD());
  EXPECT_FALSE(Module().CanBuy(PASS));
  EXPECT_EQ(Buy(PASS), Rewards{}) << "refused before it is paid";
  Module().UpdateRed();
  EXPECT_TRUE(RedManager::Instance().GetRed(ERedType::SHOP_MONTH_CARD));
  Wait(7.5);
  Module().UpdateRed();
  EXPECT_FALSE(RedManager::Instance().GetRed(ERedType::SHOP_MONTH_CARD)) << "its last day is for sale, not for gifts";
  EXPECT_TRUE(Module().CanBuy(PASS));
  Buy(PASS);
  EXPECT_EQ(end(), midnight + 20 * DAY);
  Module().BuyGoods(PASS);  // paid all the same: nothing is lost
  EXPECT_EQ(end(), midnight + 30 * DAY);
  Wait(31);
  EXPECT_EQ(PurchaseModule::Instance().GetGainValue(EShopGainType::StaminaMax), 0);
  const double gems = Has(2);
  Module().ReceiveGoods(PASS);
  EXPECT_EQ(Has(2), gems);
}

TEST_F(Shop, APassForGoodNeverEnds) {
  OpenStore();
  Buy(PASS_EVER);
  Wait(5000);
  EXPECT_TRUE(Module().CanReceive(PASS_EVER));
  EXPECT_FALSE(Module().CanBuy(PASS_EVER));
  EXPECT_EQ(PurchaseModule::Instance().GetGainValue(EShopGainType::NoAdForever), 1);
}

TEST_F(Shop, APassForgivesAClockThatWasAhead) {
  OpenStore();
  Buy(PASS);
  Wait(5);
  Module().ReceiveGoods(PASS);
  Wait(-5);
  EXPECT_TRUE(Module().CanReceive(PASS));
  Module().ReceiveGoods(PASS);
  EXPECT_FALSE(Module().CanReceive(PASS));
}

TEST_F(Shop, AdsStopForDaysOrForGood) {
  EXPECT_FALSE(PurchaseModule::Instance().InNoAD());
  PurchaseModule::Instance().AddGain(std::vector{1, 4, 8}, std::vector{2, 5, 1});
  EXPECT_EQ(PurchaseModule::Instance().GetGainValue(EShopGainType::StaminaMax), 5);
  Wait(2.4);
  EXPECT_TRUE(PurchaseModule::Instance().InNoAD());
  PurchaseModule::Instance().AddGain(std::vector{1}, std::vector{1});
  Wait(1);
  EXPECT_TRUE(PurchaseModule::Instance().InNoAD());
  Wait(1);
  EXPECT_FALSE(PurchaseModule::Instance().InNoAD());
  OpenStore();
  Buy(PASS_EVER);
  EXPECT_TRUE(PurchaseModule::Instance().InNoADForever());
  PurchaseModule::Instance().AddGain(std::vector{1}, std::vector{1});
  EXPECT_TRUE(PurchaseModule::Instance().InNoADForever());
  EXPECT_FALSE(Module().CanBuy(PASS_EVER));
  PurchaseModule::Instance().AddGain(std::vector{7}, std::vector{1});
  EXPECT_TRUE(PurchaseModule::Instance().InNoInterstitialADForever());

  int watched = 0;  // nothing is shown, and it counts all the same
  GlobalEvent::AddEvent<EGameEvent::AdWatched>(life, [&] { ++watched; });
  EXPECT_EQ(Buy(COINS, 1), (Rewards{{1, 200}}));
  EXPECT_EQ(watched, 1);
  EXPECT_EQ(ADManager::AdCount(), 0);
}

TEST_F(Shop, ABargainIsSoldOnce) {
  const EveryDayShop offer = *Module().EveryDayShopDic().Find(BARGAIN);
  EXPECT_EQ(offer.PropId, ARCHER_CHIP) << "the other tower is still closed";
  EXPECT_EQ(offer.Price, 400);
  Give(1, 399);
  EXPECT_EQ(Buy(BARGAIN), Rewards{});
  EXPECT_EQ(Has(1), 399);
  Give(1, 601);
  EXPECT_EQ(Buy(BARGAIN), (Rewards{{ARCHER_CHIP, 10}}));
  EXPECT_EQ(Buy(BARGAIN), Rewards{});
  EXPECT_EQ(Has(1), 600);
  EXPECT_EQ(PurchaseModule::Instance().GetGoodsData(BARGAIN).Count, 1);
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  EXPECT_TRUE(Module().CanBuy(BARGAIN));
}

TEST_F(Shop, BargainsHaveNothingForWhoIsFullyGrown) {
  PropPriceConfig::SetList({{.key = 1, .ItemID = ARCHER_CHIP, .BuyType = 1}, {.key = 2, .ItemID = 2, .BuyType = 1}});
  const auto seen = [] {
    std::set<int> props;
    for (int day = 0; day < 20; ++day) {
      GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
      props.insert(Module().EveryDayShopDic().Find(BARGAIN)->PropId);
    }
    return props;
  };
  EXPECT_EQ(seen(), (std::set{2, ARCHER_CHIP}));
  TowerModule::Instance().UpLevelTower(1, false);
  EXPECT_EQ(seen(), std::set{2});
}

// ---- the toy chest

class Chest : public Shop {
 protected:
  Chest() {
    RewardBoxConfig::SetList(
        {{.id = 1,
          .Type = 1,
          .Level = 1,
          .UpCost = 15,
          .Ids = {ARCHER_CHIP},
          .probability = {1},
          .rewardnum = {2},
          .ExtraType = {1},
          .ExtraNum = {5}},
         {.id = 2, .Type = 1, .Level = 2, .UpCost = 12, .Ids = {ARCHER_CHIP}, .probability = {1}, .rewardnum = {3}},
         {.id = ConstValue::GuaranteeBoxId, .Ids = {FERN_CHIP}, .probability = {1}, .rewardnum = {1}}});
    Give(2, 10'000);
  }
};

TEST_F(Chest, GetsBetterByBuying) {
  const struct {
    Rewards rewards;
    int level, exp;
  } STEPS[] = {
      {{{ARCHER_CHIP, 20}, {1, 50}}, 1, 10}, {{{ARCHER_CHIP, 20}, {1, 50}}, 2, 5}, {{{ARCHER_CHIP, 30}}, 2, 12}};
  for (const auto& s : STEPS) {
    EXPECT_EQ(Buy(CHEST, 1), s.rewards);
    EXPECT_EQ(Module().CurLevel(), s.level);
    EXPECT_EQ(Module().CurExp(), s.exp);
  }
  game.Run(0.1f);
  EXPECT_TRUE(opened.empty()) << "who bought it shows it";
}

TEST_F(Chest, BringsAHeroAtTheLatestByTheFifthTime) {
  CollectModule::Instance().UnlockHero(1);
  BagModule::Instance().UseProp(2, 10'000);
  for (int i = 0; i < 9; ++i) EXPECT_EQ(Buy(CHEST, 1), Rewards{}) << "tapping alone does not count";
  Give(2, 10'000);
  for (int i = 1; i <= 2 * ConstValue::GuaranteeTriggerCount; ++i) {
    const Rewards rewards = Buy(CHEST, 1);
    EXPECT_EQ(rewards[0].ID == FERN_CHIP, i % ConstValue::GuaranteeTriggerCount == 0) << i;
  }
}

TEST_F(Chest, ThatIsMissingCostsNothing) {
  RewardBoxConfig::SetList({});
  ExpectLog("根据等级获取普通宝箱id失败");
  EXPECT_EQ(Buy(CHEST, 1), Rewards{});
  EXPECT_EQ(Has(2), 10'000);
}

TEST_F(Chest, EvensOutTheTowers) {
  TowerInfoConfig::SetList({{.Key = 1, .Unlock = OPEN}, {.Key = 2, .Unlock = OPEN}, {.Key = 3, .Unlock = OPEN}});
  std::vector<PropCfg> props = PropConfig::GetList();
  props.push_back({.ID = 1003, .ItemID = 3, .RewardType = ERewardType::Tower});  // never in this chest, and he has none
  PropConfig::SetList(props);
  RewardBoxConfig::SetList({{.id = 1,
                             .Type = 1,
                             .Level = 1,
                             .UpCost = 1000,
                             .Ids = {ARCHER_CHIP, SOAKER_CHIP},
                             .probability = {100, 1},
                             .rewardnum = {1, 1}}});
  ConstValue::SweepWeightRules = {{0, 10, 100}, {10, -1, 5000}};
  TowerUpLevelConfig::SetList(
      {{.ID = 1, .Level = 2, .TowerInfoId = 1, .NeedItemType = {ARCHER_CHIP}, .NeedItemNum = {50}}});
  Give(ARCHER_CHIP, 50);
  for (const char* where : {"in the bag", "in a level"}) {
    const double before = Has(SOAKER_CHIP);
    Module().Buy(CHEST, 1);
    EXPECT_GT(Has(SOAKER_CHIP), before + 5) << "far behind those " << where << ", it comes much more often";
    if (before == 0) TowerModule::Instance().UpLevelTower(1, false);
  }
}

// ---- VIP

class Vip : public PlayerTest {
 protected:
  Vip() {
    UnLockConfig::SetList({{.ID = UnlockManager::VIP, .UnlockType = EUnlockType::Hero, .Condition = 1}, {.ID = OPEN}});
    RewardedVideoConfig::SetList({{.id = AD}});
    VIPConfig::SetList({{.Level = 0, .DailyRewards = "1|1"},
                        {.Level = 1, .Exp = 100, .Rewards = "1|10", .DailyRewards = "1|100", .Privilege = {1, 2, 3}},
                        {.Level = 2, .Exp = 200, .Rewards = "1|1000", .RewardsAd = AD, .DailyRewards = "2|5"}});
    VipPrivilegeConfig::SetList(
        {{.ID = 1, .Type = 2, .EffectID = 2, .Value = 10, .Divide = 100},
         {.ID = 2, .Type = 2, .EffectID = 7, .Value = 3},
         {.ID = 3, .Type = 1, .EffectID = 1, .TargetType = {ETalentTarget::Tower}, .Value = 50}});
  }
  static VIPModule& Module() { return VIPModule::Instance(); }
  static void Open() {
    CollectModule::Instance().UnlockHero(1), GlobalEvent::DispatchEvent<EGameEvent::FunctionUnlock>(501);
  }
};

TEST_F(Vip, GrowsWithExperienceAndNeverFalls) {
  Give(11, 99);
  EXPECT_EQ(Module().CurLevel(), 0);
  Open();
  const struct {
    int add, level, total;
  } STEPS[] = {{0, 0, 0}, {1, 1, 100}, {199, 1, 100}, {1, 2, 300}, {5000, 2, 300}};
  for (const auto& s : STEPS) {
    Give(11, s.add);
    EXPECT_EQ(Module().CurLevel(), s.level);
    EXPECT_EQ(Module().GetCurLevelTotalExp(), s.total);
  }
  EXPECT_EQ(Module().GetNextLevelTotalExp(), 300);
  BagModule::Instance().UseProp(11, 5000);
  EXPECT_EQ(Module().CurLevel(), 2);
}

TEST_F(Vip, AdsCountAlsoThoseOfBefore) {
  WatchAds();
  Module();
  const auto watch = [this] {
    ADManager::ShowRewardAd(AD, {});
    game.Run(Game::AD_COMES);
  };
  for (int i = 0; i < 3; ++i) watch();
  EXPECT_EQ(Has(11), 0);
  Open();
  EXPECT_EQ(Has(11), 3 * ConstValue::VipExpPerAd);
  Open();
  watch();
  EXPECT_EQ(Has(11), 4 * ConstValue::VipExpPerAd);
}

TEST_F(Vip, AddsToRewardsAndTowers) {
  const Rewards rewards = {{1, 55}, {2, 55}, {7, 1}};
  Give(11, 100);
  EXPECT_TRUE(Module().CalcAdditionalProps(rewards).empty());
  Open();
  EXPECT_EQ(Module().CalcAdditionalProps(rewards), (Rewards{{2, 6}, {7, 3}}));
  EXPECT_EQ(*Module().CalcAdditionalAttrs(ETalentTarget::Tower).Find(EAttr::Atk), 50);
  EXPECT_TRUE(Module().CalcAdditionalAttrs(ETalentTarget::Home).empty());
  EXPECT_EQ(VIPModule::GetVipNumText("vip_", 12),
            R"(<voffset=0.5em><sprite name="vip_1"><sprite name="vip_2"></voffset>)");
}

TEST_F(Vip, PaysEachLevelOnceAndOneRewardADay) {
  Open();
  EXPECT_FALSE(Module().ClaimOnceReward(1).Value()) << "not reached";
  EXPECT_TRUE(Module().ClaimDailyReward());
  EXPECT_FALSE(Module().ClaimDailyReward());
  Give(11, 100);
  EXPECT_TRUE(Module().ClaimDailyReward()) << "that of the new level";
  EXPECT_EQ(Has(1), 101);
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  EXPECT_FALSE(Module().ClaimDailyReward()) << "the same date";
  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + DAY);
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  EXPECT_TRUE(Module().ClaimDailyReward());
  EXPECT_EQ(Has(1), 201);

  EXPECT_TRUE(Module().ClaimOnceReward(1).Value());
  EXPECT_FALSE(Module().ClaimOnceReward(1).Value());
  EXPECT_EQ(Has(1), 211);

  Give(11, 200);
  EXPECT_FALSE(Module().ClaimOnceReward(2).Value()) << "no ad is there";
  std::vector<std::function<void(bool)>> ads;
  Phone().showVideo = [&](const std::string&, std::function<void(bool)> answer) { ads.push_back(std::move(answer)); };
  const auto first = Module().ClaimOnceReward(2), second = Module().ClaimOnceReward(2);
  game.Run(Game::AD_COMES);
  for (const auto& ad : ads) ad(true);
  game.Run(.05f);
  EXPECT_TRUE(first.Value());
  EXPECT_FALSE(second.Value());
  EXPECT_EQ(Has(1), 1211);
}

TEST_F(Vip, MarksLevelsUntilTheyAreSeenAndTaken) {
  auto isRed = [](int level) { return RedManager::Instance().GetRed(ERedType::VIP_LEVEL_0 + level); };
  Give(11, 300);
  Module();
  Open();
  EXPECT_TRUE(isRed(1));
  EXPECT_TRUE(isRed(2));
  Module().OnLevelSelected(1);
  Module().OnLevelSelected(2);
  EXPECT_TRUE(isRed(1)) << "its reward is still there";
  EXPECT_FALSE(isRed(2)) << "its reward costs an ad";
  Module().ClaimOnceReward(1);
  EXPECT_FALSE(isRed(1));
}
}  // namespace
