#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "config/Shop.h"
#include "player/PlayerModule.h"
#include "player/RedManager.h"
#include "player/ShopModule.h"
#include "player/StaminaModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "start/modules.h"
#include "tests/player/PlayerTest.h"
#include "tests/support/Content.h"

namespace {
// ---- stamina

class Stamina : public PlayerTest {
 protected:
  static constexpr int PATROLS = 1, REFILLS = 2;
  Stamina() {
    ConstValue::PatrolRewardTimesID = PATROLS, ConstValue::DiamondRecoverTimesID = REFILLS;
    TimesConfig::SetList({{.ID = PATROLS, .Times = 1}, {.ID = REFILLS, .Times = 1}});
  }
  ~Stamina() override { ConstValue::PatrolRewardTimesID = 24003, ConstValue::DiamondRecoverTimesID = 24002; }
  static StaminaModule& Module() { return StaminaModule::Instance(); }
  static void Wait(double seconds) { TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + seconds); }
  const int most = ConstValue::MaxStamina, point = ConstValue::StaminaRecoverTime;
};

TEST_F(Stamina, ComesBackWithTime) {
  EXPECT_EQ(Module().CurrentStamina(), most) << "a new player is rested";
  EXPECT_TRUE(Module().ConsumeStamina(most));
  EXPECT_FALSE(Module().ConsumeStamina(1));
  Wait(2.5 * point);
  game.Run(1.1f);
  EXPECT_EQ(Module().CurrentStamina(), 2);
  EXPECT_NEAR(Module().GetNaturalRecoverRemainingTime(), point / 2, 2) << "the part of a point counts";

  game.Restart();  // closed for long
  Wait(2.5 * point + 1.0 * (most - 3) * point);
  EXPECT_EQ(Module().CurrentStamina(), most - 1);
  Wait(1000. * point);
  game.Run(1.1f);
  EXPECT_EQ(Module().CurrentStamina(), most);
  EXPECT_EQ(Module().GetNaturalRecoverRemainingTime(), 0);
  Wait(1000. * point);
  Module().ConsumeStamina(5);
  game.Run(1.1f);
  EXPECT_EQ(Module().CurrentStamina(), most - 5) << "the clock starts when something is missing";
  Life over;
  GameTime::Pause(over, "a battle that is over");
  Wait(5. * point);
  game.Run(1.1f);
  EXPECT_EQ(Module().CurrentStamina(), most) << "the phone lay on the table";
}

TEST_F(Stamina, DoesNotMindWhatTheClocksShow) {
  setenv("TZ", "Europe/Berlin", 1);
  tzset();
  TimeHelper::SyncTimeStamp(1806193800);  // 28 March 2027, 01:50: in ten minutes it is three o'clock
  Module().ConsumeStamina(most);
  Wait(15. * 60);
  game.Run(1.1f);
  EXPECT_EQ(Module().CurrentStamina(), std::min(most, 15 * 60 / point));

  Wait(1e8);  // a wrong clock, set right later
  Module().ConsumeStamina(Module().CurrentStamina());
  game.Run(1.1f);
  Module().ConsumeStamina(Module().CurrentStamina());
  Wait(-1e8);
  game.Run(1.1f);
  Wait(3. * point);
  game.Run(1.1f);
  EXPECT_EQ(Module().CurrentStamina(), 3);
}

TEST_F(Stamina, IsSpentAndBought) {
  EXPECT_TRUE(Module().ConsumeForLevel());
  EXPECT_TRUE(Module().ConsumeForPatrol());
  EXPECT_FALSE(Module().ConsumeForPatrol()) << "one a day";
  int left = most - ConstValue::StaminaCostLevel - ConstValue::StaminaCostPatrol;
  EXPECT_EQ(Module().CurrentStamina(), left);

  GetWayConfig::SetList({{.ID = 1, .PropID = {2}}});
  Module().RecoverByDiamond();
  game.Run(0.1f);
  EXPECT_EQ(opened, std::vector<std::string>{"UICostBox"});
  Give(2, 100);
  Module().RecoverByDiamond();
  Module().RecoverByDiamond();  // one refill a day
  EXPECT_EQ(Has(2), 100 - ConstValue::StaminaDiamondCost);
  EXPECT_EQ(Module().CurrentStamina(), left += ConstValue::StaminaBuyNumDiamond);

  RewardedVideoConfig::SetList({{.id = ConstValue::RecoverAdId}});
  Module().RecoverByAd();
  EXPECT_EQ(Module().CurrentStamina(), left) << "no ad is there";
  WatchAds();
  for (int i = 0; i < 10; ++i) {
    Module().RecoverByAd();
    game.Run(Game::AD_COMES);
  }
  EXPECT_EQ(Module().CurrentStamina(), left + 10 * ConstValue::StaminaBuyNumAd) << "above the maximum";
}

// ---- the player

class Profile : public PlayerTest {
 protected:
  Profile() {
    HeadConfig::SetList({{.ID = 0}, {.ID = 1, .UnlockID = CLOSED}});
    HeadFrameConfig::SetList({{.ID = 0}, {.ID = 1, .UnlockID = CLOSED}, {.ID = 2, .UnlockID = OPEN}});
  }
  static PlayerModule& Module() { return PlayerModule::Instance(); }
};

TEST_F(Profile, TakesItsNameFromTheServices) {
  EXPECT_EQ(Module().ID(), "");
  Phone().userId = "abcdefg23456";
  EXPECT_EQ(Module().ID(), "abcdefg23456");
  EXPECT_EQ(Module().Name(), "Player23456");
  Module().ChangeName("Ann");
  game.Run(0.1f);
  game.Restart();
  Phone().userId = "xyz";
  EXPECT_EQ(Module().ID(), "xyz");
  EXPECT_EQ(Module().Name(), "Ann");
}

TEST_F(Profile, MarksNewHeadsAndFrames) {
  auto red = [] {
    std::string red;
    for (ERedType type :
         {ERedType::PROFILE, ERedType::HEAD, ERedType::HEAD_0 + 1, ERedType::FRAME, ERedType::FRAME_0 + 1})
      red += RedManager::Instance().GetRed(type) ? '1' : '0';
    return red;
  };
  Module().ChangeHead(1);
  Module().ChangeFrame(2);
  EXPECT_EQ(Module().HeadId(), 0);
  EXPECT_EQ(Module().FrameId(), 2);
  EXPECT_EQ(red(), "00000");
  GlobalEvent::DispatchEvent<EGameEvent::FunctionUnlock>(CLOSED);
  EXPECT_EQ(red(), "11111");
  Module().OnHeadSelected(1);
  EXPECT_EQ(red(), "10011");
  Module().OnFrameSelected(1);
  EXPECT_EQ(red(), "00000");
}

// ---- all together

TEST(PlayerModules, StartWithTheRealTables) {
  Game game;
  OpenTables();
  AddTemplate("RewardsShowPop", "<WindowBase/>");
  StartPlayerModules();
  game.Run(2);
  EXPECT_EQ(StaminaModule::CurrentStamina(), ConstValue::MaxStamina);
  EXPECT_TRUE(TowerModule::Instance().IsTowerUnlock(1));
  EXPECT_TRUE(RedManager::Instance().GetRed(ERedType::SHOP)) << "something is free each day";
  const auto offers = ShopModule::Instance().EveryDayShopDic().size();
  EXPECT_EQ(offers, ShopModule::GetGoodsList(EShopType::Discount).size());
  for (const TimesCfg& row : TimesConfig::GetList()) EXPECT_EQ(TimesModule::GetTimes(row.ID), row.Times) << row.ID;

  BattleModule::Instance().AddSettleReward({{1, 50}});
  for (int start = 0; start < 2; ++start) {  // the second has nothing left to pay
    game.Run(0.1f);
    game.Restart();
    StartPlayerModules();
    EXPECT_EQ(StaminaModule::CurrentStamina(), ConstValue::MaxStamina);
    EXPECT_EQ(BagModule::Instance().GetPropNum(1), 50);
  }
  ForgetTemplates();
  ClearTables();
}
}  // namespace
