#include "config/ConstValue.h"
#include "config/Heroes.h"
#include "config/Progress.h"
#include "config/Shop.h"
#include "engine/Screen.h"
#include "engine/ScrollView.h"
#include "engine/Text.h"
#include "framework/TimeHelper.h"
#include "framework/Util.h"
#include "player/ActivityModule.h"
#include "player/BagModule.h"
#include "player/CollectModule.h"
#include "player/Popups.h"
#include "player/PurchaseModule.h"
#include "player/RedManager.h"
#include "player/TalentModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"
#include "services/native/StandIn.h"
#include "tests/support/KeepTables.h"
#include "tests/ui/WindowTest.h"
#include "ui/parts/MainTab.h"

class BaseCultivateWindow;
class TalentDetailsPop;
class TalentWindow;
class UICollectWindow;
class UIHeroPop;
class UILevelOverviewPop;
class UITipsPop;
class UITowerPop;
class UIVipPop;

namespace {
class GrowthWindows : public WindowTest {
 protected:
  GrowthWindows() : WindowTest(9) {}
  void CloseRewards() {
    game.Run(3);
    UIManager::CloseWindow("RewardsShowPop");
    game.Run(.5f);
  }
  static double Has(int prop) { return BagModule::Instance().GetPropNum(prop); }

  Life life;
};

TEST_F(GrowthWindows, VipGivesWhatItsLevelsPromise) {
  EXPECT_FALSE(RedManager::Instance().GetRed(ERedType::VIP_DAILY_REWARD)) << "level 0 gives nothing";
  const std::string pop = "UIVipPop/Content/";
  Open<UIVipPop>();
  EXPECT_TRUE(IsSeen(pop + "packs/once/unlock")) << "what the first level brings";
  Tap(pop + "levels/row/level_0");
  for (const char* nothing : {"packs/once", "packs/daily"}) EXPECT_FALSE(IsSeen(pop + nothing));
  BagModule::Instance().AddProp(BagModule::VIP_EXP, 100);
  UIManager::ClearWaitPop();
  EXPECT_EQ(Scene::Find(pop + "progress/bar/num")->Get<Text>()->text, "40/170");

  Tap(pop + "levels/row/level_2");  // ahead
  EXPECT_TRUE(IsSeen(pop + "packs/once/unlock"));
  for (const char* claim : {"packs/once/btn_claim", "packs/daily/btn_claim"}) EXPECT_FALSE(IsSeen(pop + claim));
  Tap(pop + "levels/row/level_1");
  const double gems = Has(BagModule::DIAMOND), coins = Has(BagModule::COIN);
  Tap(pop + "packs/once/btn_claim");
  CloseRewards();
  Tap(pop + "packs/daily/btn_claim");
  CloseRewards();
  EXPECT_EQ(Has(BagModule::DIAMOND), gems + 20);
  EXPECT_GE(Has(BagModule::COIN), coins + 100);
  for (const char* claim : {"packs/once/claimed", "packs/daily/claimed"}) EXPECT_TRUE(IsSeen(pop + claim));
  EXPECT_FALSE(RedManager::Instance().GetRed(ERedType::VIP));

  // What comes while he looks on: a new level, and a new day.
  Tap(pop + "levels/row/level_2");
  BagModule::Instance().AddProp(BagModule::VIP_EXP, 150);
  UIManager::ClearWaitPop();
  Tap(pop + "packs/daily/btn_claim");
  CloseRewards();
  EXPECT_TRUE(IsSeen(pop + "packs/daily/claimed"));
  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + 24 * 3600);
  game.Run(2);
  EXPECT_TRUE(IsSeen(pop + "packs/daily/btn_claim"));
}

TEST_F(GrowthWindows, TheAlbumOpensTheBoxesOfALevelOrAll) {
  Open<UILevelOverviewPop>();
  const std::string pop = "UILevelOverviewPop/Content/", levels = pop + "scroll/chapters/chapter_0/album/levels/";
  EXPECT_FALSE(IsSeen(pop + "tabs")) << "there is one mode so far";
  EXPECT_TRUE(IsSeen(levels + "level_9"));
  EXPECT_FALSE(IsSeen(levels + "level_10"));
  EXPECT_TRUE(IsSeen(levels + "level_1/box"));
  Tap(levels + "level_1");
  CloseRewards();
  EXPECT_FALSE(IsSeen(levels + "level_1/box"));
  EXPECT_TRUE(IsSeen(levels + "level_0/box"));
  Tap(pop + "btn_claim");
  CloseRewards();
  EXPECT_FALSE(IsSeen(levels + "level_0/box"));
  EXPECT_FALSE(LevelModule::Instance().HasUnreceivedBox(ELevelMode::All));
  const double coins = Has(BagModule::COIN);
  Tap(pop + "btn_claim");
  EXPECT_EQ(Has(BagModule::COIN), coins);
}

TEST_F(GrowthWindows, TheAlbumShowsWhatWasWonInTheModeBefore) {
  auto unlocks = std::vector<UnLockCfg>(UnLockConfig::GetList().begin(), UnLockConfig::GetList().end());
  for (UnLockCfg& row : unlocks)
    if (row.ID == UnlockManager::LEVEL_MODES) row.Condition = 1;
  UnLockConfig::SetList(unlocks);
  std::vector<int> ways;
  GlobalEvent::AddEvent<EGameEvent::MainTab>(life, [&ways](EMainTab, int level) { ways.push_back(level); });

  Open<UILevelOverviewPop>();
  const std::string pop = "UILevelOverviewPop/Content/", levels = pop + "scroll/chapters/chapter_0/album/levels/";
  Tap(pop + "tabs/mode_2");
  EXPECT_TRUE(IsSeen(pop + "nothing"));
  EXPECT_EQ(Scene::Find(pop + "nothing/text")->Get<Text>()->text, "First win level 1 (Hero).");
  EXPECT_FALSE(IsSeen(pop + "scroll"));
  Tap(pop + "btn_go");
  EXPECT_EQ(ways, std::vector<int>());
  LevelModule::Instance().PassLevel(true, 10009, 5, 3, false);
  Tap(pop + "tabs/mode_1");
  EXPECT_TRUE(IsSeen(levels + "level_8"));
  EXPECT_FALSE(IsSeen(levels + "level_9")) << "the tenth is still to be won";
  Tap(levels + "level_8");  // he is at it already
  CloseRewards();
  EXPECT_FALSE(IsSeen(levels + "level_8/box"));
  Tap(pop + "btn_go");
  EXPECT_EQ(ways, std::vector<int>{10009}) << "the newest one";
  Open<UILevelOverviewPop>();
  Tap(pop + "tabs/mode_1");
  Tap(levels + "level_3");
  Tap(pop + "btn_go");
  EXPECT_EQ(ways, (std::vector<int>{10009, 10004}));
}

TEST_F(GrowthWindows, TheHomeTellsWhatItCanDoInBattle) {
  constexpr int WOOD = 13;
  BagModule::Instance().AddProp(WOOD, 100);
  BagModule::Instance().AddProp(BagModule::COIN, 1000);
  Open<BaseCultivateWindow>();
  const auto line = [](int i) {
    return Scene::Find(fmt::format("BaseCultivateWindow/root/sums/attributes/attribute_{}/value", i))
        ->Get<Text>()
        ->text;
  };
  EXPECT_EQ(line(0), "1000 <color=gain>+60</color>");
  EXPECT_EQ(line(1), "10");
  Tap("BaseCultivateWindow/root/actions/btn_upgrade");
  EXPECT_EQ(line(0), "1060");
  EXPECT_EQ(line(1), "10 <color=gain>+0.8</color>");
}

TEST_F(GrowthWindows, TheHomePromisesNoTicketToWhoSeesNoAds) {
  const auto second = [this] {
    Open<BaseCultivateWindow>();
    const std::string text = Scene::Find("BaseCultivateWindow/root/list/Content/level_1/desc")->Get<Text>()->text;
    UIManager::CloseWindow<BaseCultivateWindow>();
    return text;
  };
  EXPECT_EQ(second(), Util::GetLocalize("base_desc_6"));
  const int gain[] = {static_cast<int>(EShopGainType::NoAdForever)}, once[] = {1};
  PurchaseModule::Instance().AddGain(gain, once);
  EXPECT_EQ(second(), Util::GetLocalize("base_desc_8"));
}

TEST_F(GrowthWindows, WhoWantsToIsNotAskedAgainForWoodToday) {
  Open<BaseCultivateWindow>();
  const auto isAsked = [this] {
    Tap("BaseCultivateWindow/root/actions/btn_upgrade");
    return UIManager::IsOpen("UICostBox");
  };
  for (const bool skips : {true, false, true}) {
    EXPECT_TRUE(isAsked());
    Tap("UICostBox/Content/skip");
    if (!skips) Tap("UICostBox/Content/skip");
    UIManager::CloseWindow("UICostBox");
    game.Run(.5f);
    if (!skips) continue;
    EXPECT_FALSE(isAsked());
    TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + 24 * 3600);
  }
}

TEST_F(GrowthWindows, TheCollectionLeadsToWhoCanGrow) {
  constexpr int EMBER = 1018, AZURE = 1202;  // their shards
  for (int level = 10; level <= 30; ++level) LevelModule::Instance().PassLevel(true, level, 5, 3, false);
  UIManager::ClearWaitPop();
  const std::string scroll = "UICollectWindow/root/scroll", cards = scroll + "/content/";
  const auto framed = [&] {
    std::string all;
    for (const char* kind : {"heroes", "towers"})
      for (const Object* card : Scene::Find(cards + kind)->Children())
        if (card->IsActive() && card->Find("next")->IsActive()) all += card->Find("name")->Get<Text>()->text + " ";
    return all;
  };
  const auto depth = [&] { return Scene::Find(scroll)->Get<ScrollView>()->Offset().y; };
  Open<UICollectWindow>();
  EXPECT_EQ(framed(), "");
  EXPECT_EQ(depth(), 0);

  BagModule::Instance().AddProp(EMBER, 50);
  BagModule::Instance().AddProp(BagModule::COIN, 1000);
  Open<UICollectWindow>();
  EXPECT_EQ(framed(), "Ember ");
  EXPECT_GT(depth(), 100) << "he stands far below";

  BagModule::Instance().AddProp(AZURE, 50);
  BagModule::Instance().UseProp(BagModule::COIN, 1'000'000);
  Open<UICollectWindow>();
  EXPECT_EQ(framed(), "Azure ") << "he lacks nothing but Coins";
  EXPECT_LT(depth(), 100);
}

TEST_F(GrowthWindows, ANextLevelSaysWhatItAdds) {
  for (int level = 10; level <= 40; ++level) LevelModule::Instance().PassLevel(true, level, 5, 3, false);
  UIManager::ClearWaitPop();
  const auto check = [](const std::string& pop, int whose) {
    std::string gains;
    for (const Object* line : Scene::Find(pop + "/Content/details/attributes")->Children())
      if (const std::string& value = line->Find("value")->Get<Text>()->text; line->IsActive())
        gains += value.substr(std::min(value.size(), value.find('+')));
    EXPECT_NE(gains, "") << pop << whose;
    for (const char* nothing : {"+0<", "+0%<"}) EXPECT_EQ(gains.find(nothing), gains.npos) << pop << whose;
  };
  for (const TowerData* tower : TowerModule::Instance().TowerList()) {
    if (!TowerModule::GetTowerUpLevelCfg(*tower)) continue;  // the home
    Open<UITowerPop>(tower->TowerId);
    check("UITowerPop", tower->TowerId);
  }
  for (const HeroData* hero : CollectModule::Instance().HeroList()) {
    CollectModule::Instance().UnlockHero(hero->ID);
    Open<UIHeroPop>(hero->ID);
    check("UIHeroPop", hero->ID);
  }
}

TEST_F(GrowthWindows, WhoSwapsForWhatATalentCostsCanPay) {
  BagModule::Instance().AddProp(BagModule::DIAMOND, 100);
  BagModule::Instance().UseProp(BagModule::COIN, 1'000'000);
  Open<TalentWindow>();
  const std::string button = "TalentWindow/root/actions/btn_upgrade";
  Tap(button);
  Tap("UIExchangeBox/Content/btn_exchange");
  CloseRewards();
  EXPECT_EQ(Scene::Find(button)->grey, 0);
  Tap(button);
  EXPECT_EQ(Scene::Find(button)->grey, 1) << "the next one costs more";
}

TEST_F(GrowthWindows, TheCardsOfHeroesSayInTheSameWordsWhenTheyJoin) {
  Open<UICollectWindow>();
  std::vector<std::string> when;
  for (const Object* card : Scene::Find("UICollectWindow/root/scroll/content/heroes")->Children())
    if (card->IsActive()) when.push_back(card->Find("mask/when")->Get<Text>()->text);
  EXPECT_EQ(when, (std::vector<std::string>{"Opens after level 10", "Opens after level 20", "Opens after level 30"}));
}

TEST_F(GrowthWindows, ABubbleIsWholeWhereverItPoints) {
  for (const glm::vec2 at : {glm::vec2{0, 0}, {300, 480}, {-300, 600}, {0, -600}}) {
    Open<UITipsPop>(TipsData{.Title = "Inside", .ListReward = {{BagModule::COIN, 10}}}, at);
    const Object& bubble = *Scene::Find("UITipsPop/bubble");
    const glm::vec2 end = glm::abs(bubble.Middle()) + bubble.Size() / 2.f, edge = Screen::Size() / 2.f;
    EXPECT_TRUE(end.x <= edge.x && end.y <= edge.y) << "at " << at.x << ", " << at.y;
    EXPECT_FALSE(bubble.Contains(at)) << "it hides what it tells of";
    UIManager::CloseWindow("UITipsPop");
  }
}

TEST_F(GrowthWindows, AHeroMayComeForAds) {
  constexpr int HERO = 2, AD = 9001;
  const KeepTables<UnLockConfig, RewardedVideoConfig, TimesConfig> keep;
  std::vector<UnLockCfg> unlocks(UnLockConfig::GetList().begin(), UnLockConfig::GetList().end());
  for (UnLockCfg& row : unlocks)
    if (row.ID == RoleConfig::Get(HERO)->Unlock) row.UnlockType = EUnlockType::Ad, row.Condition = AD;
  UnLockConfig::SetList(unlocks);
  RewardedVideoConfig::SetList({{.id = AD, .limit = AD}});
  TimesConfig::SetList({{.ID = AD, .Times = 2}});
  TimesModule::ResetTimes(AD);
  Korvo::StandIn::Instance().showVideo = [](const std::string&, const auto& answer) { answer(true); };

  UIManager::OpenWindow<UICollectWindow>();
  game.Run(.5f);
  const std::string button = "UICollectWindow/root/scroll/content/heroes/hero_2/btn_ad";
  EXPECT_EQ(Scene::Find(button + "/label")->Get<Text>()->text, "0/2");
  Tap(button);
  game.Run(Game::AD_COMES);
  EXPECT_EQ(Scene::Find(button + "/label")->Get<Text>()->text, "1/2");
  EXPECT_FALSE(CollectModule::Instance().IsHeroUnlock(HERO));
  game.Run(ConstValue::AdButtonDisableTime);
  Tap(button);
  game.Run(Game::AD_COMES);
  EXPECT_TRUE(CollectModule::Instance().IsHeroUnlock(HERO));
  EXPECT_FALSE(IsSeen(button));
}

TEST_F(GrowthWindows, AHeroMayComeWithTheWelcomeGift) {
  constexpr int HERO = 2, AS_REWARD = 1302, GIFTS[] = {1001, 1002, 1003};
  const KeepTables<UnLockConfig> keep;
  std::vector<UnLockCfg> unlocks(UnLockConfig::GetList().begin(), UnLockConfig::GetList().end());
  for (UnLockCfg& row : unlocks)
    if (row.ID == RoleConfig::Get(HERO)->Unlock) row.UnlockType = EUnlockType::UseProp, row.Condition = AS_REWARD;
  UnLockConfig::SetList(unlocks);
  std::vector<EMainTab> tabs;
  GlobalEvent::AddEvent<EGameEvent::MainTab>(life, [&tabs](EMainTab tab, int) { tabs.push_back(tab); });

  UIManager::OpenWindow<UICollectWindow>();
  game.Run(.5f);
  const std::string button = "UICollectWindow/root/scroll/content/heroes/hero_2/btn_goto";
  Tap(button);
  game.Run(.5f);
  EXPECT_EQ(tabs, std::vector{EMainTab::Level});
  EXPECT_TRUE(UIManager::IsOpen("UIFirstRechargePop"));
  for (int gift : GIFTS) ActivityModule::Instance().GetActivityGiftReward(gift);
  UIManager::CloseAll();
  UIManager::OpenWindow<UICollectWindow>();
  game.Run(.5f);
  EXPECT_FALSE(IsSeen(button)) << "there is nothing more to be had";
}

TEST_F(GrowthWindows, ATalentIsLearnedOnceAndInTurn) {
  TalentModule& talents = TalentModule::Instance();
  const int first = talents.CurTalentId();
  BagModule::Instance().AddProp(BagModule::COIN, 100000);
  Open<TalentDetailsPop>(first + 1);
  Tap("TalentDetailsPop/Content/unlock/btn_unlock");
  EXPECT_EQ(talents.CurTalentId(), first) << "one after the other";
  Open<TalentDetailsPop>(first);
  Tap("TalentDetailsPop/Content/unlock/btn_unlock");
  EXPECT_TRUE(talents.IsUnlocked(first));
  EXPECT_FALSE(UIManager::IsOpen<TalentDetailsPop>());
  Open<TalentDetailsPop>(first);
  EXPECT_TRUE(IsSeen("TalentDetailsPop/Content/done"));
  EXPECT_FALSE(IsSeen("TalentDetailsPop/Content/unlock"));
}
}  // namespace
