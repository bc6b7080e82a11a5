/*
 * Checks how props come into the player's bag and leave it: spending, prices, exchange, ways to
 * get more, heroes and boxes. Typically a test fills the config tables it needs with SetList,
 * gives props, calls BagModule or RewardManager, and compares the balance from Has or what a
 * GlobalEvent listener was told. A log line is announced with ExpectLog before the call that
 * writes it. Windows are looked for in opened after game.Run has let some time pass.
 */
#include "config/Shop.h"
#include "framework/UIManager.h"
#include "player/BagModule.h"
#include "player/CollectModule.h"
#include "player/RewardManager.h"
#include "player/UnlockManager.h"
#include "tests/player/PlayerTest.h"

// Named only as a template argument below, so a declaration is enough. It stands outside the
// unnamed namespace, where it would be a different class.
class UIUnlockPop;

namespace {
using Rewards = std::vector<RewardShow>;
using Names = std::vector<std::string>;

class Bag : public PlayerTest {
 protected:
  static BagModule& Module() { return BagModule::Instance(); }
  // Ids and counts are paired by position: {1, 2} with {50, 6} means 50 of prop 1 and 6 of prop 2.
  static BagModule::Costs Costs(std::vector<int> ids, std::vector<int> counts) {
    return BagModule::ToCosts(ids, counts);
  }
};

TEST_F(Bag, HoldsAndSpendsByTheKindOfProp) {
  for (int prop : {1, 2, 7, ARCHER_CHIP}) {
    SCOPED_TRACE(prop);
    Give(prop, 10);
    Module().UseProp(prop, 4);
    EXPECT_EQ(Has(prop), 6);
  }
  Module().UseProp(ARCHER_CHIP, 10);  // more than there are
  EXPECT_EQ(Has(ARCHER_CHIP), 0);
  // The chips asked for are counted, not those that were there: 4 in the loop and 10 here, though
  // only 6 were left.
  EXPECT_EQ(Module().UseChipNum(), 14);
  Give(7, 2'000'000'000);
  Give(7, 2'000'000'000);
  // 6 and twice 2'000'000'000 do not fit an int, so the count stops at the largest one instead of
  // wrapping round.
  EXPECT_EQ(Has(7), 2'147'483'647);

  ExpectLog("没有id为：77的道具");
  Give(77, 5);
  ExpectLog("添加道具的数量是负的");
  Give(1, -5);
  game.Run(0.1f);
  game.Restart();
  // Still 6, so the negative gift took nothing away, and the counts have outlived the restart.
  EXPECT_EQ(Has(1), 6);
  EXPECT_EQ(Has(7), 2'147'483'647);
  EXPECT_EQ(Module().UseChipNum(), 14);
}

TEST_F(Bag, PaysAPriceWhollyOrNotAtAll) {
  Give(1, 100);
  Give(2, 5);
  int told = 0;
  // Adds up props, not events: the refused prices leave it at 0, and the one paid with two props
  // brings it to 2.
  GlobalEvent::AddEvent<EGameEvent::PropChange>(life, [&](std::span<const int> props) { told += int(props.size()); });
  EXPECT_FALSE(Module().UseProp(Costs({1, 2}, {50, 6})));
  // Either line alone is covered by the 100 there are, but together they ask for 120, so lines of
  // one prop must be summed before the check.
  EXPECT_FALSE(Module().UseProp(Costs({1, 1}, {60, 60}))) << "the same prop twice";
  EXPECT_EQ(told, 0);
  EXPECT_EQ(Has(1), 100);
  EXPECT_TRUE(Module().UseProp(Costs({1, 2}, {50, 5})));
  EXPECT_EQ(told, 2);
  EXPECT_EQ(Has(1), 50);
  EXPECT_EQ(Has(2), 0);
  ExpectLog("材料id为：2不足");
  EXPECT_FALSE(Module().GetPropIsEnough(Costs({1, 2}, {50, 1})));

  const std::vector prices = {Costs({1}, {20}), Costs({1}, {20}), Costs({1, 2}, {5, 1}), Costs({1}, {1})};
  // With 50 of prop 1 and none of prop 2, the first two prices fit and the third does not.
  // Counting ends there, although the fourth would be affordable.
  EXPECT_EQ(Module().GetPayable(prices).count, 2);
  EXPECT_EQ(Module().GetPayable(prices).costs, Costs({1}, {40}));
  // Once the lack of prop 2 no longer matters, all four fit: 20 + 20 + 5 + 1 = 46 of 50.
  EXPECT_EQ(Module().GetPayable(prices, 2).count, 4);
}

TEST_F(Bag, ExchangesAndShowsTheWay) {
  ExchangeConfig::SetList({{.ID = 3, .FromType = 2, .FromValue = 10, .ToType = 1, .ToValue = 100}});
  Give(2, 25);
  // Three times 10 is more than the 25 held, so nothing is exchanged, not even the two rounds that
  // could be paid.
  RewardManager::Exchange(3, 3);
  EXPECT_EQ(Has(2), 25);
  RewardManager::Exchange(3, 2);
  EXPECT_EQ(Has(2), 5);
  EXPECT_EQ(Has(1), 200);
  EXPECT_EQ(Module().GetExchangeCfgByTarget(1)->ID, 3);
  EXPECT_FALSE(Module().GetExchangeCfgByTarget(2));

  GetWayConfig::SetList({{.ID = 1, .PropID = {1, 2}, .CloseLayer = {-2, 3}, .EventType = "MainTab", .Args = {0, 4}},
                         {.ID = 2, .PropID = {2}, .Window = "UICostBox"},
                         {.ID = 3, .EventType = "OfflineReward"},
                         {.ID = 4, .EventType = "OfflineReward", .Args = {1}},
                         {.ID = 5, .EventType = "PropChange", .Args = {1}}});
  EXPECT_EQ(Module().GetWayByPropID(2), (std::vector{1, 2}));
  std::pair<int, int> tab;
  // The Args of way 1, {0, 4}, arrive here as the tab and its detail.
  GlobalEvent::AddEvent<EGameEvent::MainTab>(life, [&](EMainTab to, int detail) { tab = {int(to), detail}; });
  UIManager::OpenWindowWithOrder("UIUnlockPop", EWindowLayer::Popup);
  game.Run(0.1f);
  Module().GotoWay(1);
  EXPECT_EQ(tab, std::pair(0, 4));
  EXPECT_FALSE(UIManager::IsOpen("UIUnlockPop")) << "nothing stays between him and the way";
  int told = 0;
  GlobalEvent::AddEvent<EGameEvent::OfflineReward>(life, [&] { ++told; });
  Module().GotoWay(3);
  EXPECT_EQ(told, 1);
  // OfflineReward is listened to without arguments, so a number does not fit it; PropChange
  // carries a span, which Args cannot express.
  for (int way : {4, 5}) {  // with a number that it does not carry, and with what no table can say
    ExpectLog(fmt::format("way {} leads nowhere", way));
    Module().GotoWay(way);
  }
  EXPECT_EQ(told, 1);
  // Emptied first, so that back() can only be a window opened by way 2.
  opened.clear();
  Module().GotoWay(2);
  game.Run(0.1f);
  EXPECT_EQ(opened.back(), "UICostBox");
}

// ---- rewards

TEST_F(Bag, AHeroJoinsOnceAndFurtherCopiesArePaid) {
  // chips is what the bag holds afterwards, granted what GetReward returns. Every copy beyond the
  // first is worth 10 chips: three copies give the hero and 20. Chips from several lines are
  // merged, so 1 of their own and 10 for a second copy make 11.
  const struct {
    const char* what;
    bool isOwned;
    Rewards rewards;
    int chips;
    Rewards granted;
  } CASES[] = {
      {"the first", false, {{FERN, 1}}, 0, {{FERN, 1}}},
      {"three at once", false, {{FERN, 3}}, 20, {{FERN, 1}, {FERN_CHIP, 20}}},
      {"two lines and chips", false, {{FERN, 1}, {FERN_CHIP, 1}, {FERN, 1}}, 11, {{FERN, 1}, {FERN_CHIP, 11}}},
      {"two of one whom he has", true, {{FERN, 1}, {FERN, 1}}, 20, {{FERN_CHIP, 20}}},
      {"none", false, {{FERN, 0}}, 0, {}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    // A new game for each case, or the hero unlocked by one would already be owned in the next.
    const Game fresh;
    if (c.isOwned) CollectModule::Instance().UnlockHero(1);
    EXPECT_EQ(RewardManager::GetReward(c.rewards), c.granted);
    EXPECT_EQ(CollectModule::Instance().IsHeroUnlock(1), c.isOwned || c.granted.size() > 0);
    EXPECT_EQ(Has(FERN_CHIP), c.chips);
    EXPECT_EQ(Has(FERN), 0) << "a hero is never held";
  }
}

TEST_F(Bag, ANewHeroIsAnnounced) {
  UnlockManager::Instance();
  int unlocked = 0;
  GlobalEvent::AddEvent<EGameEvent::FunctionUnlock>(life, [&](int id) { unlocked = id; });
  RewardManager::GetReward({{FERN, 1}}, false);
  EXPECT_EQ(unlocked, CLOSED);
  EXPECT_TRUE(UIManager::HasPushPop<UIUnlockPop>());
}

TEST_F(Bag, RewardsReadShortInLogs) {
  SerializeList<RewardShow> waiting("Waiting");
  waiting.Add(Rewards{{1, 500}, {FERN, 1}});
  // The list's name comes first, then id:count pairs parted by commas; 1301 is the number behind
  // FERN.
  EXPECT_EQ(waiting.ToString(), "Waiting:1:500,1301:1");
}

TEST_F(Bag, BoxesAreOpenedButNotThoseInside) {
  // The box holds itself, so opening what comes out would never end. Three boxes with two each
  // leave 6 unopened in the bag.
  RewardBoxConfig::SetList({{.id = 5, .Ids = {BOX}, .probability = {1}, .rewardnum = {2}}});
  EXPECT_EQ(RewardManager::GetReward({{BOX, 3}, {1, 5}}), (Rewards{{1, 5}, {BOX, 6}}));
  EXPECT_EQ(Has(BOX), 6);
  game.Run(0.1f);
  EXPECT_EQ(opened, Names{"RewardsShowPop"});
  EXPECT_TRUE(RewardManager::GetBoxReward(99).empty());
}

TEST_F(Bag, BoxesHoldNothingForThoseWhomThePlayerLacks) {
  const RewardBoxCfg box{
      .id = 5, .Ids = {FERN_CHIP, SOAKER_CHIP, ARCHER_CHIP}, .probability = {90, 90, 1}, .rewardnum = {1, 1, 4}};
  RewardBoxConfig::SetList({box});
  // Neither owner of the two heavy entries is there, so the archer's chips come every time despite
  // their weight of 1.
  for (int i = 0; i < 20; ++i) EXPECT_EQ(RewardManager::GetBoxReward(5), (Rewards{{ARCHER_CHIP, 4}}));
  CollectModule::Instance().UnlockHero(1);
  int heroChips = 0;
  for (int i = 0; i < 100; ++i) heroChips += RewardManager::GetBoxReward(5)[0].ID == FERN_CHIP;
  // Hero 1 now brings 90 against 1, about 99 draws in 100; the other 90 must stay out, or the
  // share would fall to about half. The bound leaves room for chance.
  EXPECT_GT(heroChips, 80);
  heroChips = 0;
  // The 100'000 given for the archer's chips outweighs the 90, so a hero chip is expected in fewer
  // than one of 1000 draws.
  for (int i = 0; i < 100; ++i) heroChips += RewardManager::GetBoxReward(5, ARCHER_CHIP, 100'000)[0].ID == FERN_CHIP;
  EXPECT_LT(heroChips, 5);
}
}  // namespace
