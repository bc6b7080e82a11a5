#include <gtest/gtest.h>

#include "battle/core/BattleManager.h"
#include "battle/flow/BattleModeBase.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Shop.h"
#include "engine/Button.h"
#include "engine/Pointer.h"
#include "engine/Text.h"
#include "framework/CrossWindow.h"
#include "framework/SettingModule.h"
#include "framework/TimeHelper.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ActivityModule.h"
#include "player/BagModule.h"
#include "player/LevelModes.h"
#include "player/LevelModule.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"
#include "player/ShopModule.h"
#include "player/TimesModule.h"
#include "player/UnlockManager.h"
#include "start/modules.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"
#include "ui/parts/MainTab.h"

class RewardsShowPop;
class UIBoxResultPop;
class UIChallenge;
class UIExchangeBox;
class UIMainWindow;
class UIOfflineRewardPop;
class UIRevivePop;
class UIStaminaChargePop;
class UITowerPop;

namespace {
// The menu of a player who has won the first level with three stars and opened nothing yet.
class Menu {
 public:
  Menu() {
    OpenTables();
    ConstValue::MaxStamina = 30;
    ConstValue::StaminaCostLevel = ConstValue::StaminaDiamondCost = ConstValue::StaminaBuyNumDiamond = 5;
    StartPlayerModules();
    BattleManager::Init();
    LevelModule::Instance().PassLevel(true, 1, 5, 3);
    ActivityModule::Instance().UpdateActivityProgress(ActivityModule::SAVE_SOLDIER, 2);  // he has seen how far he came
    UIManager::ClearWaitPop();
    UIManager::OpenWindow<UIMainWindow>();
    Run(.5f);
  }
  ~Menu() { BattleManager::Out(); }

  void Run(float seconds) { _game.Run(seconds); }

  static Object* Find(std::string_view path) {
    Object* found = Scene::Find(path);
    EXPECT_TRUE(found) << path;
    return found;
  }
  // False if something else lies there.
  static bool Tap(std::string_view path) { return Pointer::Tap(*Find(path)); }
  void DoubleTap(std::string_view path, float pause) {
    const glm::vec2 place = PlaceOf(path);
    Touch(0, place);
    Run(pause);
    Touch(0, place);
  }
  // Two fingers at once.
  static void TapBoth(std::string_view first, std::string_view second) {
    const glm::vec2 places[] = {PlaceOf(first), PlaceOf(second)};
    for (int finger : {0, 1}) Pointer::Press(finger, places[finger]);
    for (int finger : {0, 1}) Pointer::Release(finger, places[finger]);
  }
  static glm::vec2 PlaceOf(std::string_view path) { return Pointer::PlaceOf(*Find(path)).value_or(glm::vec2{0, 0}); }
  static void Touch(int finger, glm::vec2 place) {
    Pointer::Press(finger, place);
    Pointer::Release(finger, place);
  }

  void GoToShop(EShopType type) {
    GlobalEvent::DispatchEvent<EGameEvent::MainTab>(EMainTab::Shop, static_cast<int>(type));
    Run(1);
  }

  static double Has(int prop) { return BagModule::Instance().GetPropNum(prop); }

  // The windows that are open, from back to front, each once.
  static std::string Windows() {
    std::string all;
    for (EWindowLayer layer : {EWindowLayer::Base, EWindowLayer::Normal, EWindowLayer::Popup})
      for (const Object* child : UIManager::Layer(layer)->Children())
        if (const WindowBase* window = child->Get<WindowBase>(); window && window->State() == EWindowState::Show)
          all += (all.empty() ? "" : " ") + window->WindowName();
    return all;
  }

 private:
  Game _game;
};

constexpr const char* MENU = "UILevelWindow UIMainWindow";
constexpr glm::vec2 DARK{360, 20};  // beside every popup
const std::string TABS = "UIMainWindow/root/tabs/", LEVEL = "UILevelWindow/root/level/",
                  SHOP = "ShopWindow/root/scroll/content/", START = "UILevelWindow/root/actions/btn_start",
                  TOWER = "UICollectWindow/root/scroll/content/towers/tower_0";

// Whatever fingers do by mistake: everything is given and paid once, one tab is shown, and nothing covers the menu.
TEST(Menus, ForgiveClumsyFingers) {
  const struct {
    const char* what;
    void (*act)(Menu& menu);
    int coins, gems, energy;
    const char* windows;
  } CASES[] = {
      {"a box, twice",
       [](Menu& menu) {
         menu.Tap(LEVEL + "btn_left");
         menu.Run(.1f);
         menu.DoubleTap(LEVEL + "box_1", .05f);
       },
       60, 40, 30, "UILevelWindow UIMainWindow RewardsShowPop"},
      {"a box and a tab",
       [](Menu& menu) {
         menu.Tap(LEVEL + "btn_left");
         menu.Run(.1f);
         menu.TapBoth(LEVEL + "box_1", TABS + "tab_1");
       },
       60, 40, 30, "UICollectWindow UIMainWindow RewardsShowPop"},
      {"Start, twice", [](Menu& menu) { menu.DoubleTap(START, .05f); }, 0, 0, 25,
       "UIBattleWindow UILevelPreviewWindow"},
      {"Start and a tab", [](Menu& menu) { menu.TapBoth(START, TABS + "tab_1"); }, 0, 0, 25,
       "UIBattleWindow UILevelPreviewWindow"},
      {"a tab and Start", [](Menu& menu) { menu.TapBoth(TABS + "tab_1", START); }, 0, 0, 30,
       "UICollectWindow UIMainWindow"},
      {"tabs before they have arrived",
       [](Menu& menu) {
         for (const char* tab : {"tab_1", "tab_2", "tab_1", "tab_2", "tab_1"}) {
           menu.Tap(TABS + tab);
           menu.Run(.05f);
         }
       },
       0, 0, 30, "UICollectWindow UIMainWindow"},
      {"two tabs with two fingers", [](Menu& menu) { menu.TapBoth(TABS + "tab_1", TABS + "tab_3"); }, 0, 0, 30,
       "UICollectWindow UIMainWindow"},
      {"a swap, twice",
       [](Menu& menu) {
         BagModule::Instance().AddProp(BagModule::DIAMOND, 40);
         UIManager::OpenPop<UIExchangeBox>(1, 3);
         menu.Run(.5f);
         menu.DoubleTap("UIExchangeBox/Content/btn_exchange", .05f);
       },
       30, 37, 30, "UILevelWindow UIMainWindow RewardsShowPop"},
      {"Energy with two fingers on one button",
       [](Menu& menu) {
         BagModule::Instance().AddProp(BagModule::DIAMOND, 40);
         UIManager::OpenPop<UIStaminaChargePop>();
         menu.Run(.5f);
         menu.TapBoth("UIStaminaChargePop/Content/diamond/btn_buy", "UIStaminaChargePop/Content/diamond/btn_buy");
       },
       0, 35, 35, "UILevelWindow UIMainWindow UIStaminaChargePop RewardsShowPop"},
      {"a bag of Coins with two fingers",
       [](Menu& menu) {
         BagModule::Instance().AddProp(BagModule::DIAMOND, 160);
         menu.GoToShop(EShopType::Resource);
         menu.TapBoth(SHOP + "resource/items/item_1/btn_buy", SHOP + "resource/items/item_1/btn_buy");
       },
       600, 100, 30, "ShopWindow UIMainWindow RewardsShowPop"},
      {"a free pinch of Gems, twice",
       [](Menu& menu) {
         menu.GoToShop(EShopType::Diamond);
         menu.DoubleTap(SHOP + "diamond/item_0/btn_buy", .05f);
       },
       0, 10, 30, "ShopWindow UIMainWindow RewardsShowPop"},
      {"a bag of Coins without Gems",
       [](Menu& menu) {
         menu.GoToShop(EShopType::Resource);
         menu.Tap(SHOP + "resource/items/item_1/btn_buy");
       },
       0, 0, 30, "ShopWindow UIMainWindow UICostBox"},
      {"a patrol without Energy",
       [](Menu& menu) {
         BagModule::Instance().UseProp(BagModule::STAMINA, 30);
         UIManager::OpenPop<UIOfflineRewardPop>();
         menu.Run(.5f);
         menu.Tap("UIOfflineRewardPop/Content/btn_stamina");
       },
       0, 0, 0, "UILevelWindow UIMainWindow UIOfflineRewardPop UIStaminaChargePop"},
      {"a patrol in place of Start, for who has just come back",
       [](Menu& menu) {
         UIManager::OpenPop<UIOfflineRewardPop>();
         menu.Run(.25f);
         menu.Tap("UIOfflineRewardPop/Content/btn_stamina");
       },
       0, 0, 30, "UILevelWindow UIMainWindow UIOfflineRewardPop"},
      {"a reward that is tapped away before it is read",
       [](Menu& menu) {
         menu.Tap(LEVEL + "btn_left");
         menu.Run(.1f);
         menu.Tap(LEVEL + "box_1");
         for (int i = 0; i < 5; ++i) {
           menu.Run(.1f);
           menu.Touch(0, DARK);
         }
       },
       60, 40, 30, "UILevelWindow UIMainWindow RewardsShowPop"},
      {"a window that is wanted again while it closes",
       [](Menu& menu) {
         menu.Tap(TABS + "tab_1");
         menu.Run(.5f);
         menu.Tap(TOWER);
         menu.Run(.5f);
         menu.Touch(0, DARK);
         menu.Run(.05f);
         UIManager::OpenPop<UITowerPop>(2);
         menu.Run(.5f);
         EXPECT_TRUE(menu.Tap("UITowerPop/Content/ribbon"));
       },
       0, 0, 30, "UICollectWindow UIMainWindow UITowerPop"},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Menu menu;
    c.act(menu);
    menu.Run(1);
    EXPECT_EQ(Menu::Has(BagModule::COIN), c.coins);
    EXPECT_EQ(Menu::Has(BagModule::DIAMOND), c.gems);
    EXPECT_EQ(Menu::Has(BagModule::STAMINA), c.energy);
    EXPECT_EQ(Menu::Windows(), c.windows);
  }
}

// Somebody looks at a window when the day ends.
TEST(Menus, GoOnAtMidnight) {
  Menu menu;
  const int counter = ConstValue::DiamondRecoverTimesID;
  while (TimesModule::UseTimes(counter)) {
  }
  UIManager::OpenPop<UIStaminaChargePop>();
  menu.Run(.5f);
  const Button& buy = *Menu::Find("UIStaminaChargePop/Content/diamond/btn_buy")->Get<Button>();
  EXPECT_FALSE(buy.interactable);
  TimeHelper::SyncTimeStamp(TimeHelper::GetZeroTimeStamp() + 1);
  menu.Run(2);
  EXPECT_TRUE(buy.interactable);
  EXPECT_EQ(Menu::Windows(), "UILevelWindow UIMainWindow UIStaminaChargePop");
}

// What was claimed flies to its counter, which counts it once it is there. Nothing waits for that; the counter lies in
// front of a window that comes meanwhile.
TEST(Menus, ShowHowRewardsArrive) {
  for (const bool isLast : {true, false}) {
    SCOPED_TRACE(isLast ? "alone" : "with a window behind them");
    Menu menu;
    const Object& counter = *Menu::Find("UIMainWindow/root/resource_bar/props/coin");
    const Text& number = *counter.Find("num")->Get<Text>();
    const auto isInFront = [&] { return Pointer::Under(*Pointer::PlaceOf(counter)) == &counter; };
    BagModule::Instance().AddProp(BagModule::COIN, 40);
    RewardManager::GetReward({{BagModule::COIN, 500}});
    if (!isLast) UIManager::PushPop<UIOfflineRewardPop>(1, true);
    menu.Run(2);
    Menu::Touch(0, DARK);
    menu.Run(.4f);
    EXPECT_EQ(Menu::Has(BagModule::COIN), 540) << "a kill takes nothing";
    EXPECT_EQ(number.text, "40");
    EXPECT_EQ(UIManager::IsOpen<UIOfflineRewardPop>(), !isLast);
    menu.Run(.3f);
    EXPECT_TRUE(isInFront());
    EXPECT_GT(std::atoi(number.text.c_str()), 40);
    EXPECT_LT(std::atoi(number.text.c_str()), 540);
    menu.Run(1.2f);
    EXPECT_EQ(number.text, "540");
    EXPECT_EQ(isInFront(), isLast);
  }
}

// A VIP level adds Coins to Coins.
TEST(Menus, TellInOneSumWhatArrives) {
  Menu menu;
  BagModule::Instance().AddProp(BagModule::COIN, 236);
  RewardManager::ShowReward({{BagModule::COIN, 200}}, {{BagModule::COIN, 36}});
  menu.Run(2);
  Menu::Touch(0, DARK);
  menu.Run(.8f);
  EXPECT_EQ(Scene::Find("FloatNumber/number/text")->Get<Text>()->text, "+236");
  menu.Run(1);
  EXPECT_EQ(Menu::Find("UIMainWindow/root/resource_bar/props/coin/num")->Get<Text>()->text, "236");
}

// Who comes from a battle has not seen the menu yet when he is told what he got.
TEST(Menus, BeginNoPartyBehindTheWall) {
  Menu menu;
  UIManager::Cross().Show();
  RewardManager::GetReward({{BagModule::COIN, 500}});
  menu.Run(1);
  EXPECT_FALSE(Scene::Find("eff_rewards"));
  EXPECT_EQ(Menu::Find("RewardsShowPop/root/rewards/reward_0")->scale.x, 0);
  UIManager::Cross().Hide(1);
  menu.Run(.7f);
  EXPECT_TRUE(Scene::Find("eff_rewards"));
  EXPECT_EQ(Menu::Find("RewardsShowPop/root/rewards/reward_0")->scale.x, 1);
  const Object& bringer = *Menu::Find("RewardsShowPop/root/place/character");
  EXPECT_LT(bringer.position.x, -50) << "he hops to his place";
  menu.Run(1);
  EXPECT_EQ(bringer.position, (glm::vec2{0, 0}));
}

// Two purchases may be delivered at once, as after a start without a word from the store the last time.
TEST(Menus, ShowOneRewardAfterTheOther) {
  Menu menu;
  const auto shown = [] { return Menu::Find("RewardsShowPop/root/rewards/reward_0")->GetBelow<Text>()->text; };
  for (int count : {100, 200, 300}) RewardManager::GetReward({{BagModule::COIN, count}});
  menu.Run(2);
  for (const char* count : {"x100", "x200", "x300"}) {
    EXPECT_EQ(shown(), count);
    Menu::Touch(0, DARK);
    menu.Run(4);
  }
  EXPECT_EQ(Menu::Windows(), MENU);
}

// Who has claimed a lot at once and taps soon still sees the last of it.
TEST(Menus, CloseNoRewardsBeforeAllWereShown) {
  Menu menu;
  for (const int count : {3, 12}) {
    SCOPED_TRACE(count);
    std::vector<RewardShow> rewards;
    for (int i = 0; i < count; ++i) rewards.push_back({1001 + i, 5});
    RewardManager::ShowReward(rewards);
    menu.Run(1.2f);
    Menu::Touch(0, DARK);
    EXPECT_EQ(UIManager::IsOpen<RewardsShowPop>(), count == 12);
    if (count == 12) Menu::Touch(0, DARK);  // twice in a hurry
    menu.Run(.5f);
    EXPECT_EQ(Menu::Find(fmt::format("RewardsShowPop/root/rewards/reward_{}", count - 1))->scale.x, 1);
    Menu::Touch(0, DARK);
    EXPECT_FALSE(UIManager::IsOpen<RewardsShowPop>());
    menu.Run(2);
  }
}

// Who is in a hurry still sees what his chests held.
TEST(Menus, CloseNoChestBeforeItWasOpen) {
  Menu menu;
  const std::vector<RewardShow> rewards(6, {BagModule::COIN, 500});
  for (const float patience : {.2f, .9f, 1.2f}) {
    SCOPED_TRACE(patience);
    UIManager::OpenPop<UIBoxResultPop>(1001, rewards);
    menu.Run(patience);
    for (int twice = 0; twice < 2; ++twice) Menu::Touch(0, DARK);
    menu.Run(.7f);
    EXPECT_EQ(Menu::Find("UIBoxResultPop/root/Content/rewards/item_5")->scale.x, 1);
    EXPECT_TRUE(UIManager::IsOpen<UIBoxResultPop>());
    Menu::Touch(0, DARK);
    EXPECT_FALSE(UIManager::IsOpen<UIBoxResultPop>());
    menu.Run(2);
  }
}

// The "+" at a counter leads to where there is more. What is free is given once a day, also to who stays there.
TEST(Menus, LeadToTheShop) {
  Menu menu;
  TimeHelper::SyncTimeStamp(TimeHelper::GetZeroTimeStamp() - 30);
  menu.Run(3);
  EXPECT_TRUE(Menu::Tap("UIMainWindow/root/resource_bar/props/diamond"));
  menu.Run(1);
  EXPECT_EQ(Menu::Windows(), "ShopWindow UIMainWindow");
  const std::string free = SHOP + "diamond/item_0/btn_buy";
  for (int day = 1; day <= 2; ++day) {
    EXPECT_EQ(Menu::Find(free)->grey, 0);
    EXPECT_TRUE(Menu::Tap(free));
    menu.Run(2);
    Menu::Touch(0, DARK);
    menu.Run(1);
    EXPECT_TRUE(Menu::Tap(free));
    menu.Run(1);
    EXPECT_EQ(Menu::Has(BagModule::DIAMOND), 10 * day);
    EXPECT_EQ(Menu::Find(free)->grey, 1);
    menu.Run(25);
  }
  EXPECT_TRUE(Menu::Tap("UIMainWindow/root/resource_bar/props/coin"));
  menu.Run(1);
  EXPECT_TRUE(Menu::Find(SHOP + "resource")->IsActive());
  EXPECT_FALSE(Menu::Find(SHOP + "diamond")->IsActive());
}

// A change of language is seen at once, also in the numbers.
TEST(Menus, SpeakTheLanguageThatWasChosenLast) {
  Menu menu;
  for (int prop : {BagModule::COIN, BagModule::DIAMOND}) BagModule::Instance().AddProp(prop, 12'600);
  const auto read = [] {
    std::vector<Text*> texts;
    UIManager::Instance().object->CollectBelow(texts);
    std::string all;
    for (const Text* text : texts)
      if (text->IsRunning()) all += text->object->Path() + ": " + text->text + "\n";
    return all;
  };
  for (const ELanguageType language : {ELanguageType::German, ELanguageType::Japanese}) {
    SettingModule::Instance().SetLanguage(language);
    menu.Run(.5f);
    const std::string changed = read();
    UIManager::CloseAll();
    UIManager::OpenWindow<UIMainWindow>();
    menu.Run(.5f);
    EXPECT_EQ(changed, read());
  }
}

// Two thumbs on both answers: once the battle is lost nobody is asked for Gems any more, which would bring nothing.
TEST(Menus, TakeNoGemsForABattleThatIsLost) {
  Menu menu;
  BagModule::Instance().AddProp(BagModule::DIAMOND, 500);
  BattleManager::Start(EBattleType::Main, 2);
  menu.Run(1);
  UIManager::OpenPop<UIRevivePop>();
  menu.Run(1);
  Menu::TapBoth("UIRevivePop/Content/btn_revive", "UIRevivePop/Content/btn_skip");
  menu.Run(3);
  EXPECT_EQ(Menu::Windows(), "UIBattleWindow UILevelPreviewWindow UISettlePop");
}

// Who comes back finds what gathered and the day's gift, each behind its sign. That is given once.
TEST(Menus, WelcomeWhoComesBack) {
  Menu menu;
  const auto leave = [&menu](double hours) {
    TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + hours * 3600);
    menu.Run(2);
  };
  TimeHelper::SyncTimeStamp(TimeHelper::GetZeroTimeStamp() + 3600);
  menu.Run(2);
  const std::string sign = "UISevenDaySignPop/Content/buttons/";
  const auto tap = [&menu](const std::string& path) {
    EXPECT_TRUE(Menu::Tap(path)) << path;
    menu.Run(2);
  };
  leave(3);
  EXPECT_EQ(Menu::Windows(), MENU);
  EXPECT_TRUE(RedManager::Instance().GetRed(ERedType::OFFLINEREWARD));
  tap("UILevelWindow/root/actions/btn_offline");
  EXPECT_EQ(Menu::Windows(), std::string(MENU) + " UIOfflineRewardPop");
  Menu::Touch(0, DARK);
  menu.Run(1);
  tap(LEVEL + "left/btn_sign");
  menu.DoubleTap(sign + "btn_sign", .05f);
  menu.Run(2);
  Menu::Touch(0, DARK);
  menu.Run(1);
  EXPECT_EQ(Menu::Has(BagModule::COIN), 200);
  EXPECT_FALSE(Menu::Find(sign + "btn_sign_ad")->Get<Button>()->interactable);
  leave(24);  // the window is still open
  tap(sign + "btn_sign");
  EXPECT_EQ(Menu::Has(BagModule::DIAMOND), 20);
}

TEST(Menus, OpenWhatLiesBesideTheLevel) {
  Menu menu;
  const auto reopen = [&menu] {
    UIManager::OpenWindow<UIMainWindow>();
    menu.Run(1);
  };
  EXPECT_EQ(UnlockManager::GetUnlockByLevel(8), std::vector{int{UnlockManager::DRAGON}});
  ActivityModule::Instance().UpdateActivityProgress(ActivityModule::SAVE_SOLDIER, 1);
  reopen();
  EXPECT_EQ(Menu::Windows(), std::string(MENU) + " UISaveSoldierPop") << "comes by itself after each level";
  Menu::Touch(0, DARK);
  menu.Run(.28f);
  EXPECT_NEAR(Menu::Find("UISaveSoldierPop/Content")->WorldPosition().x,
              Menu::Find(LEVEL + "left/activity_0")->WorldPosition().x, 50)
      << "and goes where it will be found";
  menu.Run(.3f);
  EXPECT_TRUE(Menu::Tap(LEVEL + "left/activity_0"));
  menu.Run(.5f);
  EXPECT_EQ(Menu::Windows(), std::string(MENU) + " UISaveSoldierPop");
  Menu::Touch(0, DARK);
  menu.Run(.5f);

  EXPECT_TRUE(Menu::Tap(LEVEL + "right/btn_ranking"));
  menu.Run(1);
  EXPECT_EQ(Menu::Windows(), std::string(MENU) + " UIRanking") << "there is no service to wait for";
}

// Midnight, or the first moment after a night away.
TEST(Menus, SellNoBargainThatHasJustComeUnderTheFinger) {
  Menu menu;
  for (int prop : {BagModule::COIN, BagModule::DIAMOND}) BagModule::Instance().AddProp(prop, 1e6);
  menu.GoToShop(EShopType::Discount);
  ShopModule& shop = ShopModule::Instance();
  const int goods = ShopModule::GetGoodsList(EShopType::Discount)[1]->ID;
  const auto offer = [&] { return *shop.EveryDayShopDic().Find(goods); };
  for (const int before = offer().PriceId; offer().PriceId == before;)
    GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  menu.Run(.1f);
  const auto tap = [&] {
    EXPECT_TRUE(Menu::Tap(SHOP + "discount/items/item_1/btn_buy"));
    menu.Run(.5f);
  };
  tap();
  EXPECT_TRUE(shop.CanBuy(goods));
  tap();
  EXPECT_FALSE(shop.CanBuy(goods));
}

// The dragon may be visited each day, and a look at him is enough; chests shine until they are opened. The tab in front
// has no dot of its own.
TEST(Menus, ShineOnceForWhatWaits) {
  Menu menu;
  for (int level = 2; level <= 12; ++level) LevelModule::Instance().PassLevel(true, level, 1, 1, false);
  UIManager::ClearWaitPop();
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  menu.Run(.5f);
  const auto shines = [](std::string_view red) { return Menu::Find(red)->alpha > 0; };
  const auto dragon = "UILevelWindow/root/level/right/btn_challenge/red";
  const auto levels = "UILevelWindow/root/level/right/btn_overview/red";
  EXPECT_TRUE(shines(dragon) && shines(levels));
  EXPECT_FALSE(shines("UIMainWindow/root/tabs/tab_2/red"));
  UIManager::OpenPop<UIChallenge>();
  menu.Run(.5f);
  EXPECT_FALSE(shines(dragon));
  EXPECT_TRUE(shines(levels));
}

// VIP levels that are reached in a battle, or just before one, are told once, and afterwards.
TEST(Menus, TellAfterABattleWhatRoseInIt) {
  Menu menu;
  for (int level = 2; level < 10; ++level) LevelModule::Instance().PassLevel(true, level, 10, 3);
  ActivityModule::Instance().UpdateActivityProgress(ActivityModule::SAVE_SOLDIER, 10);
  UIManager::ClearWaitPop();
  BagModule::Instance().AddProp(BagModule::VIP_EXP, 60);
  BattleManager::Start(EBattleType::Main, 1);
  menu.Run(1);
  BagModule::Instance().AddProp(BagModule::VIP_EXP, 1000);
  menu.Run(1);
  EXPECT_FALSE(UIManager::IsOpen("UIVipUpgradePop"));
  BattleManager::Out();
  menu.Run(1);
  EXPECT_EQ(Menu::Windows(), std::string(MENU) + " UIVipUpgradePop");
  Menu::Touch(0, DARK);
  menu.Run(1);
  EXPECT_EQ(Menu::Windows(), MENU);
}

// A mode is chosen with OK and only then. Its levels wait until they were won before, and who takes less help than he
// may is told so once.
TEST(Menus, LeadToHarderLevels) {
  Menu menu;
  const KeepTables<UnLockConfig> keep;
  auto rows = std::vector<UnLockCfg>(UnLockConfig::GetList().begin(), UnLockConfig::GetList().end());
  for (UnLockCfg& row : rows)
    if (row.ID == UnlockManager::LEVEL_MODES) row.UnlockType = EUnlockType::None;
  UnLockConfig::SetList(rows);
  const std::string pop = "UILevelModePop/Content/", mode = "UILevelWindow/root/actions/btn_mode";
  const auto tap = [&menu](const std::string& path) {
    EXPECT_TRUE(Menu::Tap(path)) << path;
    menu.Run(.6f);
  };

  tap(mode);
  tap(pop + "btn_right");
  Menu::Touch(0, DARK);
  menu.Run(.5f);
  EXPECT_EQ(LevelModes::Instance().CurMode(), ELevelMode::Normal);

  tap(mode);
  tap(pop + "btn_right");
  for (const char* buff : {"buff_0", "buff_1", "buff_2"}) tap(pop + "buffs/" + buff);
  tap(pop + "btn_ok");
  EXPECT_EQ(LevelModes::Instance().CurMode(), ELevelMode::Hero);
  EXPECT_EQ(LevelModes::Instance().GetLevelModeData(ELevelMode::Hero).SelectBuff, (std::vector{40101, 40102}));

  // He goes on where he was, in either mode.
  const auto isAt = [](std::string_view number) {
    return std::string_view(Menu::Find(LEVEL + "title")->Get<Text>()->text).starts_with(number);
  };
  EXPECT_TRUE(isAt("1.")) << "level 2 was never won";
  tap(TABS + "tab_1");
  tap(TABS + "tab_2");
  EXPECT_TRUE(isAt("1."));
  LevelModes::Instance().SaveLevelModeData(ELevelMode::Normal, {40101});
  EXPECT_TRUE(isAt("2."));

  LevelModes::Instance().SaveLevelModeData(ELevelMode::Hero, {40102});
  tap(LEVEL + "btn_right");
  tap(START);
  EXPECT_EQ(Menu::Windows(), MENU) << "level 2 was never won";
  tap(LEVEL + "btn_left");
  tap(START);
  EXPECT_EQ(Menu::Windows(), MENU) << "he could take more help";
  EXPECT_EQ(Menu::Has(BagModule::STAMINA), 30);
  tap(START);
  ASSERT_TRUE(BattleManager::BattleMode());
  EXPECT_EQ(BattleManager::BattleMode()->LevelID(), 10001);
}

// Who has won every level of a mode is told which modes are left, and led there.
TEST(Menus, SayWhichModesAreLeft) {
  Menu menu;
  const std::string sign = "UILevelWindow/root/actions/unlock_preview";
  int won = 0;
  for (ELevelMode mode : LevelModule::MODES) {
    for (const LevelCfg* row : LevelModule::GetModeLevel(mode))
      LevelModule::Instance().PassLevel(true, row->ID, 1, 1, false);
    UIManager::ClearWaitPop();
    EXPECT_EQ(Menu::Find(sign + "/tips")->Get<Text>()->text,
              Util::GetLocalize(fmt::format("levels_all_won_{}", ++won)));
  }
  EXPECT_TRUE(Menu::Tap(sign));
  menu.Run(.5f);
  EXPECT_EQ(Menu::Windows(), std::string(MENU) + " UILevelModePop");
}
}  // namespace
