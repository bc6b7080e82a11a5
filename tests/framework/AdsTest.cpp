#include "config/ConstValue.h"
#include "config/Shop.h"
#include "framework/UIManager.h"
#include "player/ADManager.h"
#include "player/PurchaseModule.h"
#include "player/TimesModule.h"
#include "services/actions/FullScreenAds.h"
#include "start/GameManager.h"
#include "tests/player/PlayerTest.h"

namespace {
constexpr int LIMITED = 1, FREELY = 2, SHUT = 3, COUNTER = 5, CARD = 7;
constexpr double DAY = 86400;

class RewardedAds : public PlayerTest {
 protected:
  RewardedAds() {
    TimesConfig::SetList({{.ID = COUNTER, .Times = 2, .Type = 1}});
    RewardedVideoConfig::SetList({{.id = LIMITED, .limit = {COUNTER}}, {.id = FREELY}, {.id = SHUT, .isOpen = 0}});
    AddTemplate("UIUseNoAdCardPop", R"(<UIUseNoAdCardPop> <Node bind="goGeneral"/> <Node bind="goBattle"/>
      <Text bind="textNumGeneral"/> <Text bind="textNumBattle"/> </UIUseNoAdCardPop>)");
    AddTemplate("AdLoadingPop", R"(<AdLoadingPop> <KVUIAdLoading bind="loading"/> </AdLoadingPop>)");
    TimesModule::Instance();
    GlobalEvent::AddEvent<EGameEvent::AdWatched>(life, [this] { heard += "event "; });
  }
  // What comes of it: "+" for the reward, "-" for none.
  std::string Watch(int id) {
    ADManager::ShowRewardAd(
        id, [this] { heard += "+ "; }, [this] { heard += "- "; });
    return Run();
  }
  std::string Run(float seconds = Game::AD_COMES) {
    game.Run(seconds);
    return std::exchange(heard, {});
  }
  std::string heard;
};

TEST_F(RewardedAds, AreLimitedAndCounted) {
  EXPECT_EQ(Watch(LIMITED), "- ") << "there is none";
  EXPECT_EQ(TimesModule::GetTimes(COUNTER), 2);
  WatchAds();
  EXPECT_EQ(Watch(LIMITED), "+ event ");
  EXPECT_EQ(Watch(LIMITED), "+ event ");
  EXPECT_EQ(Watch(LIMITED), "- ") << "used up";
  EXPECT_EQ(Watch(FREELY), "+ event ");
  EXPECT_EQ(ADManager::AdCount(), 3);
  for (int id : {SHUT, 99}) {
    ExpectLog("ad id:");
    EXPECT_EQ(Watch(id), "- ");
  }
}

TEST_F(RewardedAds, ACardReplacesOne) {
  WatchAds();
  Give(CARD, 2);
  EXPECT_EQ(Watch(LIMITED), "");
  ASSERT_TRUE(UIManager::IsOpen("UIUseNoAdCardPop"));
  ADManager::UseNoAdCard();
  ADManager::UseNoAdCard();  // a second finger
  EXPECT_EQ(Run(), "+ event ");
  EXPECT_EQ(Has(CARD), 1);
  EXPECT_EQ(ADManager::AdCount(), 0);
  EXPECT_EQ(TimesModule::GetTimes(COUNTER), 1);

  Watch(FREELY);
  ADManager::DoShowAd();
  EXPECT_EQ(Run(), "+ event ");
  EXPECT_EQ(Has(CARD), 1);
  EXPECT_EQ(ADManager::AdCount(), 1);

  Watch(FREELY);
  EXPECT_EQ(Watch(FREELY), "- ") << "the first request; the window asks for the second";
  UIManager::CloseAll();
  EXPECT_EQ(Run(), "- ") << "neither card nor ad";
  ADManager::ShowRewardAd(
      FREELY, [this] { heard += "+ "; }, [this] { heard += "- "; });
  UIManager::CloseAll();
  EXPECT_EQ(Run(), "- ") << "nobody saw the question";

  Watch(FREELY);
  PurchaseModule::Instance().AddGain(std::vector{static_cast<int>(EShopGainType::NoAdInDay)}, std::vector{1});
  EXPECT_EQ(Run(), "+ event ") << "free of ads from now on";
  EXPECT_EQ(ADManager::AdCount(), 1);
  EXPECT_EQ(Has(CARD), 1);
}

// The phone shows the ad and puts the game aside: no frames, and a minute later both the answer and the time are there.
TEST_F(RewardedAds, MayPutTheGameAside) {
  std::function<void(bool)> end;
  Phone().showVideo = [&](const std::string&, auto answer) { end = std::move(answer); };
  Watch(FREELY);
  GameManager::Instance().OnApplicationPause(true);
  end(true);
  end(true);
  EXPECT_EQ(heard, "");
  GameManager::Instance().OnApplicationPause(false);
  EXPECT_EQ(Run(), "+ event ");
  EXPECT_EQ(Run(10), "");
  EXPECT_EQ(ADManager::AdCount(), 1);
}

// The day changes while an ad runs: it was asked for yesterday and takes one of today's.
TEST_F(RewardedAds, MayEndOnAnotherDay) {
  std::function<void(bool)> end;
  Phone().showVideo = [&](const std::string&, auto answer) { end = std::move(answer); };
  TimesModule::UseTimes(COUNTER);
  Watch(LIMITED);
  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + DAY);
  EXPECT_EQ(Run(3), "");
  EXPECT_EQ(TimesModule::GetTimes(COUNTER), 2);
  end(true);
  EXPECT_EQ(Run(), "+ event ");
  EXPECT_EQ(TimesModule::GetTimes(COUNTER), 1);
}

// While videos are loaded one may be late. Until it is clear whether one comes nobody touches anything else.
TEST_F(RewardedAds, MayBeLate) {
  Korvo::FullScreenAds::Instance().StartLoading();
  EXPECT_EQ(Watch(FREELY), "");
  EXPECT_EQ(Run(6.5f), "");
  EXPECT_TRUE(UIManager::IsOpen("AdLoadingPop"));
  EXPECT_EQ(Run(1), "- ");
  EXPECT_FALSE(UIManager::IsOpen("AdLoadingPop"));
}

TEST_F(RewardedAds, TheMaskGoesByItself) {
  ADManager::ShowAdLoading();
  Run(ConstValue::AdMaskTime - .2f);
  EXPECT_TRUE(UIManager::IsOpen("AdLoadingPop"));
  Run(.4f);
  EXPECT_FALSE(UIManager::IsOpen("AdLoadingPop"));

  WatchAds();
  ADManager::ShowAdLoading();
  Run(1);
  Watch(FREELY);
  EXPECT_FALSE(UIManager::IsOpen("AdLoadingPop"));
  ADManager::ShowAdLoading();
  Watch(FREELY);
  EXPECT_FALSE(UIManager::IsOpen("AdLoadingPop")) << "the answer came before it was there";
}
}  // namespace
