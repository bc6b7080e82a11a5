#include <random>

#include "config/Activities.h"
#include "config/Props.h"
#include "config/Shop.h"
#include "player/ActivityModule.h"
#include "player/BagModule.h"
#include "player/BaseCultivateModule.h"
#include "player/OfflineRewardModule.h"
#include "player/PassportModule.h"
#include "player/PurchaseModule.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"
#include "player/ShopModule.h"
#include "player/SignModule.h"
#include "player/StaminaModule.h"
#include "player/TalentModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/VIPModule.h"
#include "tests/ui/WindowTest.h"

namespace {
constexpr int GEMS = BagModule::DIAMOND, CHEST = 1001;

// What a player reads in the menus, for all rows of their tables.
class MenuPromises : public WindowTest {
 protected:
  MenuPromises() : WindowTest(0) { UIManager::HoldPops(life); }

  static void Win(int last) {
    for (int level = LevelModule::Instance().CurrLevel(); level <= last; ++level)
      LevelModule::Instance().PassLevel(true, level, 5, 3, false);
  }
  void PassMidnight() {
    TimeHelper::SyncTimeStamp(TimeHelper::GetZeroTimeStamp() - 1);
    game.Run(4);
  }
  // The system ends the game and time goes on.
  void Kill() {
    const double now = TimeHelper::GetTimeStamp();
    game.Restart();
    TimeHelper::SyncTimeStamp(now);
    StartPlayerModules();
    UIManager::HoldPops(life);
    game.Run(.1f);
  }

  Life life;
};

// All that the card lists is there as soon as it is paid, comes on so many days, and is gone when the pass has ended.
TEST_F(MenuPromises, APassBringsWhatItListsForAsLongAsItSays) {
  using enum EShopGainType;
  const auto limits = [] {
    std::map<EShopGainType, int> all;
    all[StaminaMax] = StaminaModule::MaxStamina();
    all[OfflineMaxHours] = OfflineRewardModule::Instance().GetOfflineMaxHours();
    all[NoAdForever] = PurchaseModule::Instance().InNoADForever();
    for (const TimesCfg& row : TimesConfig::GetList())
      if (row.GainType != None) all[row.GainType] = TimesModule::GetTimes(row.ID);
    return all;
  };
  ShopModule& shop = ShopModule::Instance();
  for (const GoodsCfg* pass : ShopModule::GetGoodsList(EShopType::MonthCard)) {
    SCOPED_TRACE(pass->ID);
    const auto before = limits();
    auto promised = before;
    for (std::size_t i = 0; i < pass->GainType.size(); ++i) promised[pass->GainType[i]] += pass->GainValue[i];
    double gems = BagModule::Instance().GetPropNum(GEMS) + pass->GoodsNum.front();
    shop.BuyGoods(pass->ID);
    EXPECT_EQ(limits(), promised);

    const int days = pass->Day > 0 ? int{pass->Day} : 40;
    for (int day = 0; day < days; ++day) {
      EXPECT_FALSE(shop.CanBuy(pass->ID)) << day;
      shop.ReceiveGoods(pass->ID);
      gems += pass->ExtraNum.front();
      PassMidnight();
      EXPECT_EQ(limits(), promised) << day;
    }
    EXPECT_EQ(BagModule::Instance().GetPropNum(GEMS), gems);
    EXPECT_EQ(shop.CanBuy(pass->ID), pass->Day > 0);
    PassMidnight();
    EXPECT_EQ(limits(), pass->Day > 0 ? before : promised);
  }
}

// Chests favour the kind of which the player has collected least, and their chances say so.
TEST_F(MenuPromises, AChestHoldsWhatItsChancesSay) {
  std::map<int, double> said, got;
  for (const int won : {3, 10, 19}) {
    Win(won);
    for (int i = 0; i < 1000; ++i) {
      for (const auto& [quality, chance] : ShopModule::GetChances(ShopModule::Instance().CurLevel()))
        said[quality] += chance;
      for (const RewardShow& drawn : ShopModule::Instance().BuyGoods(CHEST)) ++got[PropConfig::Get(drawn.ID)->Quality];
    }
  }
  EXPECT_GE(said.size(), 4u);
  for (const auto& [quality, times] : said) EXPECT_NEAR(got[quality], times, 90) << quality;
}

// "There is more in chests": in those that he can open now, or from the level on that the sentence names.
TEST_F(MenuPromises, ChestsHoldWhatTheyAreRecommendedFor) {
  const auto firstLevel = [](int prop) {
    for (const RewardBoxCfg& box : RewardBoxConfig::GetList())
      if (box.Type == 1 && std::ranges::count(box.Ids, prop)) return int{box.Level};
    return 0;
  };
  for (const GetWayCfg& way : GetWayConfig::GetList())
    for (int prop : way.PropID) {
      if (way.Desc == "way_chest") EXPECT_EQ(firstLevel(prop), 1) << prop;
      if (way.Desc == "way_better_chest") EXPECT_EQ(firstLevel(prop), 3) << prop;
    }
}

// "150%" beside a price is what the same would cost one by one, in Gems and in money.
TEST_F(MenuPromises, NoPriceBoastsOfMoreThanTheShopAsksForTheSame) {
  std::map<int, double> prices{{GEMS, 1}};  // the lowest, in Gems
  const auto note = [&prices](int prop, int count, double gems) {
    const double each = gems / count;
    if (const auto [known, isNew] = prices.emplace(prop, each); !isNew) known->second = std::min(known->second, each);
  };
  double cents = 0;  // for a Gem, in the smallest pack
  for (const GoodsCfg& row : GoodsConfig::GetList())
    for (std::size_t way = 0; way < row.BuyType.size() && !row.GoodsType.empty(); ++way) {
      if (row.BuyType[way] == EBuyType::Prop) note(row.GoodsType[0], row.GoodsNum[0], row.BuyNum[way]);
      if (row.BuyType[way] == EBuyType::Iap && row.GoodsType[0] == GEMS && row.ShopType == EShopType::Diamond)
        cents = std::max(cents, double(IapConfig::Get(row.BuyID[way])->usdCentPrice) / row.GoodsNum[0]);
    }
  for (const PropPriceCfg& row : PropPriceConfig::GetList())
    if (row.BuyType == GEMS) note(row.ItemID, row.GoodsNum, row.Price);
  for (const ActivityGiftCfg& row : ActivityGiftConfig::GetList())
    if (const auto price = ActivityModule::PriceOf(row.ID); price.type == EBuyType::Prop)
      if (const auto gifts = row.Reward.Pairs(); gifts.size() == 1) note(gifts[0].first, gifts[0].second, price.count);

  const auto worth = [&](const std::vector<IntPair>& rewards) {
    double sum = 0;
    for (const auto& [prop, count] : rewards) sum += prices[prop] * count * cents;
    return sum;
  };
  const auto check = [](int id, int boast, double value, int iap) {
    EXPECT_LE(boast, value / IapConfig::Get(iap)->usdCentPrice * 100) << id;
  };
  for (const ActivityGiftCfg& row : ActivityGiftConfig::GetList()) {
    const Price price = ActivityModule::PriceOf(row.ID);
    if (row.Discount < 1 || price.type != EBuyType::Iap || row.GoodsID > 0) continue;
    double value = row.RewardType == ActivityModule::BUNDLE ? 0 : worth(row.Reward.Pairs());
    if (row.RewardType == ActivityModule::BUNDLE)
      for (int part : row.Reward.Numbers()) value += IapConfig::Get(ActivityModule::PriceOf(part).id)->usdCentPrice;
    check(row.ID, row.Discount, value, price.id);
  }
  for (const PassportCfg& row : PassportConfig::GetList()) {
    double value = worth(row.Reward.Pairs());
    for (const PassportItemCfg& step : PassportItemConfig::GetList())
      if (step.Type == row.ID) value += worth(step.RewardSenior.Pairs());
    check(row.ID, row.Discount, value, row.IAP);
  }
}

// Also for who tells his phone again and again that he is on the other side of the earth, where it is tomorrow.
TEST_F(MenuPromises, WhatIsThereOnceADayIsNotThereTwice) {
  Win(20);
  RewardManager::GetReward({{BagModule::VIP_EXP, 500}}, false);
  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + 5 * 3600);
  int chests = 0, stamps = 0, crowns = 0;
  for (int i = 0; i < 10; ++i) {
    setenv("TZ", i % 2 ? "Asia/Tokyo" : "America/Los_Angeles", 1);
    tzset();
    Kill();
    game.Run(3);
    chests += !ShopModule::Instance().Buy(CHEST).Value().empty();
    stamps += !SignModule::Instance().IsSigned(SignModule::Instance().SevenDaySignNum());
    SignModule::Instance().SevenDaySign(false);
    crowns += VIPModule::Instance().ClaimDailyReward();
  }
  EXPECT_EQ((std::array{chests, stamps, crowns}), (std::array{2, 2, 2})) << "today's and tomorrow's";
}

// Whatever the player does, and in whatever order: a new start, which looks at everything, changes no red dot.
TEST_F(MenuPromises, RedDotsAreRightWithoutANewStart) {
  const std::vector<std::function<void()>> DEEDS{
      [] { Win(LevelModule::Instance().CurrLevel()); },
      [this] { PassMidnight(); },
      [] {
        for (int prop : {1, GEMS, 11, 13, 1001}) RewardManager::GetReward({{prop, 90}}, false);
      },
      [] { BagModule::Instance().UseProp(1, 100'000); },
      [] {
        for (const GoodsCfg& row : GoodsConfig::GetList())
          if (ShopModule::Instance().GetPrice(row.ID).type == EBuyType::Free) ShopModule::Instance().Buy(row.ID);
      },
      [] { ShopModule::Instance().BuyGoods(5001); },
      [] { ShopModule::Instance().ReceiveGoods(5001); },
      [] { SignModule::Instance().SevenDaySign(false); },
      [] { OfflineRewardModule::Instance().GetReward(); },
      [] { LevelModule::Instance().ReceiveAllBox(); },
      [] { VIPModule::Instance().ClaimDailyReward(); },
      [] { VIPModule::Instance().ClaimOnceReward(VIPModule::Instance().CurLevel()); },
      [] { PassportModule::Instance().GetAllReward(1); },
      [] { PassportModule::Instance().ActivePassport(1); },
      [] { ActivityModule::Instance().BuyAllActivityGift(ActivityModule::SAVE_SOLDIER); },
      [] { ActivityModule::Instance().GetActivityGiftReward(5001); },
      [] { TimesModule::UseTimes(26010); },
      [] {
        if (TalentModule::Instance().CanUnlock(TalentModule::Instance().CurTalentId(), true))
          TalentModule::Instance().UnLock(TalentModule::Instance().CurTalentId());
      },
      [] {
        if (BaseCultivateModule::Instance().CanUpgrade()) BaseCultivateModule::Instance().Upgrade();
      },
  };
  const auto dots = [] {
    std::string all;
    for (const EnumMember& type : EnumMembers<ERedType>())
      if (RedManager::Instance().GetRed(static_cast<ERedType>(type.value))) all += fmt::format("{} ", type.name);
    return all;
  };
  std::mt19937 dice(1);
  for (int i = 0; i < 600; ++i) {
    const std::size_t deed = dice() % DEEDS.size();
    DEEDS[deed]();
    game.Run(.1f);
    const std::string before = dots();
    Kill();
    ASSERT_EQ(dots(), before) << "after deed " << deed << " in level " << LevelModule::Instance().CurrLevel();
  }
}
}  // namespace
