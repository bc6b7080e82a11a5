#include <gtest/gtest.h>

#include "config/Activities.h"
#include "config/Heroes.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Shop.h"
#include "config/Towers.h"
#include "engine/Image.h"
#include "engine/Pointer.h"
#include "engine/ProgressBar.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ActivityModule.h"
#include "player/BagModule.h"
#include "player/ChallengeModule.h"
#include "player/CollectModule.h"
#include "player/LevelModule.h"
#include "player/LimitGainModule.h"
#include "player/RedManager.h"
#include "player/ShopModule.h"
#include "player/TimesModule.h"
#include "services/native/StandIn.h"
#include "start/modules.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"

class RewardsShowPop;
class ShopWindow;
class UIDailyGiftPop;
class UIDragonPop;
class UIFirstRechargePop;
class UIGameClubRewardPop;
class UILimitGainPop;
class UILimitGiftListPop;
class UILimitGiftPop;
class UIPassportPop;
class UISaveSoldierPop;

namespace {
// A player who has won ten levels, with a phone whose store sells.
class OfferWindows : public testing::Test {
 protected:
  OfferWindows() {
    OpenTables();
    StartPlayerModules();
    for (int level = 1; level <= 10; ++level) LevelModule::Instance().PassLevel(true, level, 1, 1, false);
    Korvo::StandIn::Instance().sell = [](int, const auto& answer) { answer(Korvo::EPaid::Yes); };
    UIManager::ClearWaitPop();
    game.Run(.1f);
  }
  template <class T, class... A>
  void Open(A... args) {
    UIManager::OpenPop<T>(args...);
    game.Run(1.5f);
  }
  // Two fingers in a hurry; then what was got is looked at and put away. The answer is how many Gems came.
  double TapTwice(std::string_view path) {
    const double before = BagModule::Instance().GetPropNum(BagModule::DIAMOND);
    Object* button = Scene::Find(path);
    EXPECT_TRUE(button) << path;
    if (!button) return -1;
    Pointer::Tap(*button);
    Pointer::Tap(*button);
    game.Run(1);
    UIManager::CloseWindow<RewardsShowPop>();
    game.Run(.5f);
    return BagModule::Instance().GetPropNum(BagModule::DIAMOND) - before;
  }
  static std::string Says(std::string_view path) {
    const Object* object = Scene::Find(path);
    const Text* text = object ? object->GetBelow<Text>() : nullptr;
    return text ? text->text : "";
  }
  static std::string In(const char* key) { return Util::GetLocalize(key); }

  Game game;
};

TEST_F(OfferWindows, GiveWhatIsFreeOnceADayAlsoIfMidnightPasses) {
  const std::string BUTTON = "UIDailyGiftPop/Content/scroll/groups/sort_0/gift_0/btn_buy";
  Open<UIDailyGiftPop>();
  EXPECT_EQ(TapTwice(BUTTON), 10);
  EXPECT_EQ(Says(BUTTON + "/price"), In("Claimed"));
  EXPECT_EQ(TapTwice(BUTTON), 0);
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  EXPECT_EQ(TapTwice(BUTTON), 10);
}

// Fern's chips, Kindling and boxes of Shards.
TEST_F(OfferWindows, SellNothingToGrowToWhoIsFullyGrown) {
  const KeepTables<BaseUpgradeConfig, RoleUpLevelConfig, TowerUpLevelConfig> keep;
  CollectModule::Instance().UnlockHero(1);
  Open<UIDailyGiftPop>(3);
  const auto shown = [] {
    return std::ranges::count_if(Scene::Find("UIDailyGiftPop/Content/scroll/groups")->Children(), &Object::IsActive);
  };
  EXPECT_EQ(shown(), 4);
  BaseUpgradeConfig::SetList({});
  RoleUpLevelConfig::SetList({});
  GlobalEvent::DispatchEvent<EGameEvent::ActivityChange>(ActivityModule::DAILY_GIFT);
  EXPECT_EQ(shown(), 2);
  TowerUpLevelConfig::SetList({});
  GlobalEvent::DispatchEvent<EGameEvent::ActivityChange>(ActivityModule::DAILY_GIFT);
  EXPECT_EQ(shown(), 1);
}

TEST_F(OfferWindows, SellAPassOnceAndThenLetItBeClaimed) {
  const std::string OFFER = "UIPassportPop/Content/window/offer/";
  Open<UIPassportPop>();
  EXPECT_EQ(TapTwice(OFFER + "pass/btn_buy"), 200);
  EXPECT_FALSE(Scene::Find(OFFER + "pass")->IsActive());
  EXPECT_EQ(TapTwice(OFFER + "btn_all"), 15) << "two steps are reached";
  EXPECT_EQ(TapTwice(OFFER + "btn_all"), 0);
}

// Who has shards of one kind only gets more of the others, but not of one alone.
TEST_F(OfferWindows, MixWhatAHundredChestsBring) {
  constexpr int GEMS = 2, SHARDS = 1001, CHEST = 1001, HUNDRED = 3;
  BagModule::Instance().AddProp(GEMS, 2400);
  BagModule::Instance().AddProp(SHARDS, 50);
  int all = 0, most = 0;
  for (const RewardShow& shards : MergeRewardShow(ShopModule::Instance().BuyGoods(CHEST, HUNDRED))) {
    all += shards.Num;
    most = std::max(most, shards.Num);
  }
  EXPECT_GE(all, 600);
  EXPECT_LT(most, all / 2);
}

// Tickets stand in for ads.
TEST_F(OfferWindows, BringNoTicketsToWhoBuysThatHeSeesNoAds) {
  for (const GoodsCfg& row : GoodsConfig::GetList())
    if (std::ranges::count(row.GainType, EShopGainType::NoAdForever) > 0)
      for (const auto& props : {row.GoodsType, row.ExtraType})
        EXPECT_EQ(std::ranges::count(props, int{BagModule::NO_AD_CARD}), 0) << row.ID;
}

TEST_F(OfferWindows, SellNoTicketsToWhoNeverSeesAds) {
  constexpr int PASS_FOR_GOOD = 5002;
  const auto isRed = [] { return RedManager::Instance().GetRed(ERedType::SHOP_AD_TICKET); };
  UIManager::OpenWindow<ShopWindow>(EWindowLayer::Base, 0, static_cast<int>(EShopType::Ticket));
  game.Run(1);
  const Object* shelf = Scene::Find("ShopWindow/root/scroll/content/ticket");
  EXPECT_TRUE(shelf->IsActive());
  EXPECT_TRUE(isRed()) << "one is free each day";
  ShopModule::Instance().BuyGoods(PASS_FOR_GOOD);
  game.Run(1);
  EXPECT_FALSE(shelf->IsActive());
  EXPECT_FALSE(isRed());
  EXPECT_FALSE(ShopModule::IsOfUse(BagModule::NO_AD_CARD)) << "nor among the bargains";
}

// It is still growing into its place.
TEST_F(OfferWindows, KeepTheSizeOfACardThatIsTappedAtOnce) {
  UIManager::OpenWindow<ShopWindow>(EWindowLayer::Base, 0, static_cast<int>(EShopType::Resource));
  game.Run(.45f);
  const Object& last = *Scene::Find("ShopWindow/root/scroll/content/resource/items/item_2");
  EXPECT_NE(last.scale.x, 1);
  EXPECT_TRUE(Pointer::Tap(*last.Find("btn_buy")));
  game.Run(1);
  EXPECT_EQ(last.scale.x, 1);
}

TEST_F(OfferWindows, WobbleForTheDragonAsLongAsHeMayBeVisited) {
  ChallengeModule::Instance().PassLevel(EChallengeType::Dragon, 1);
  Open<UIDragonPop>();
  const Object* visit = Scene::Find("UIDragonPop/Content/buttons/btn_clean");
  const int counter = RewardedVideoConfig::Get(ChallengeConfig::Get(EChallengeType::Dragon)->CleanAd)->limit;
  do {
    EXPECT_EQ(visit->grey, 0);
  } while (TimesModule::UseTimes(counter) && TimesModule::GetTimes(counter) > 0);
  EXPECT_EQ(visit->grey, 1);
}

TEST_F(OfferWindows, CountABoostUpToItsHighestLevel) {
  constexpr int COCOA = 1, HIGHEST = 5;
  LimitGainModule& boosts = LimitGainModule::Instance();
  Open<UILimitGainPop>();
  const auto* bar = Scene::Find("UILimitGainPop/Content/boost_1/progress")->Get<ProgressBar>();
  const auto use = [&boosts] { boosts.AddGain(COCOA); };
  use();
  EXPECT_EQ(bar->object->GetBelow<Text>()->text, "1/3");
  while (boosts.GetGainData(COCOA).level < HIGHEST) use();
  EXPECT_EQ(bar->object->GetBelow<Text>()->text, "");
  EXPECT_EQ(bar->value, 1);
}

TEST_F(OfferWindows, GiveOneOfTheFirstGiftsADay) {
  const std::string BUTTON = "UIFirstRechargePop/Content/btn_buy";
  Open<UIFirstRechargePop>();
  EXPECT_EQ(TapTwice(BUTTON), 100);
  Open<UIFirstRechargePop>();
  EXPECT_EQ(Says(BUTTON + "/price"), In("Claimed"));
  EXPECT_EQ(TapTwice(BUTTON), 0);
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  EXPECT_EQ(Says(BUTTON + "/price"), In("Draw_Down"));
  EXPECT_EQ(TapTwice(BUTTON), 60);
}

TEST_F(OfferWindows, SayHowManySharesAreMissing) {
  constexpr int GIFT = 5201;
  const KeepTables<ActivityGiftConfig> keep;
  std::vector<ActivityGiftCfg> gifts(ActivityGiftConfig::GetList().begin(), ActivityGiftConfig::GetList().end());
  for (ActivityGiftCfg& row : gifts)
    if (row.ID == GIFT) row.CostType = EActivityCost::Share, row.CostValue = "2", row.Reward = "2;20";
  ActivityGiftConfig::SetList(gifts);
  Open<UIDailyGiftPop>(3, 1);
  const std::string BUTTON = "UIDailyGiftPop/Content/scroll/groups/sort_0/gift_0/btn_buy";
  EXPECT_EQ(Says(BUTTON + "/price"), In("btn_share"));
  Pointer::Tap(*Scene::Find(BUTTON));
  game.Run(.5f);
  EXPECT_EQ(Says(BUTTON + "/corner/times"), "1/2");
  EXPECT_EQ(TapTwice(BUTTON), 40) << "one share is used for each";
}

TEST_F(OfferWindows, CloseAtMidnightAlsoIfThePhoneSlept) {
  ActivityModule::Instance().OfferUntilMidnight(6001);
  Open<UILimitGiftListPop>();
  Open<UILimitGiftPop>(6001);
  EXPECT_TRUE(UIManager::IsOpen<UILimitGiftListPop>() && UIManager::IsOpen<UILimitGiftPop>());
  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + 24 * 3600);
  game.Run(3);
  EXPECT_FALSE(UIManager::IsOpen<UILimitGiftListPop>() || UIManager::IsOpen<UILimitGiftPop>());
}

TEST_F(OfferWindows, GiveSomethingForAVisit) {
  const std::string CLUB = "UIGameClubRewardPop/Content/";
  Open<UIGameClubRewardPop>();
  EXPECT_EQ(TapTwice(CLUB + "btn_goto"), 0);
  game.Run(3);
  EXPECT_EQ(TapTwice(CLUB + "btn_get"), 50);
  EXPECT_FALSE(Scene::Find(CLUB + "btn_get")->IsActive() || Scene::Find(CLUB + "btn_goto")->IsActive());
}

// Who closes the window while Teddy walks sees him walk again, and everybody on the road gives once.
TEST_F(OfferWindows, LeadTeddyToWhoIsStuck) {
  const auto progress = [] {
    return ActivityModule::Instance().GetActivityData(ActivityModule::SAVE_SOLDIER).Progress;
  };
  UIManager::OpenPop<UISaveSoldierPop>();
  game.Run(.1f);
  const Object& teddy = *Scene::Find("UISaveSoldierPop/Content/view/current");
  const glm::vec2 start = teddy.position;
  game.Run(.9f);
  EXPECT_NE(teddy.position, start);
  UIManager::CloseWindow<UISaveSoldierPop>();
  game.Run(8);
  EXPECT_EQ(progress(), 0);
  UIManager::OpenPop<UISaveSoldierPop>();
  game.Run(.1f);
  EXPECT_EQ(teddy.position, start);
  game.Run(.4f);
  std::vector<Image*> pictures;
  Scene::Find("UISaveSoldierPop")->CollectBelow(pictures);
  EXPECT_TRUE(std::ranges::any_of(pictures, [](const Image* picture) {
    return picture->object->Name() == "skill" && picture->IsRunning();
  })) << "somebody waits where a skill of the Keeper opens";
  game.Run(1);  // even ten stones take no longer
  EXPECT_EQ(progress(), 11) << "the last level of this version counts as well";
  EXPECT_EQ(TapTwice("UISaveSoldierPop/Content/btn_get"), 100);
  EXPECT_FALSE(Scene::Find("UISaveSoldierPop/Content/btn_get")->IsActive());
}
}  // namespace
