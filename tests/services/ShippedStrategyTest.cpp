// The strategy that comes with the game, and what takes its place.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/Json.h"
#include "engine/Pack.h"
#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/Cipher.h"
#include "services/strategy/KVDTesting.h"
#include "services/strategy/KVOAutoCheckout.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"
#include "tests/support/HeardByDevice.h"

namespace {
using namespace Korvo;

constexpr int MINUTE = 60, DAY = 86'400;

class ShippedStrategy : public testing::Test, protected HeardByDevice {
 protected:
  ShippedStrategy() {
    Listen();
    // Reads now at each call, so a test moves the device's time by changing that member. It
    // already has its value here, as members are set before this body runs.
    KVUTime::Instance().deviceClock = [this] { return now; };
    StandIn::Instance().isDebug = true;
    KVUTime::Instance().SetDebug(true);
    KorvoSDK::Init({});
    KVUTime::Instance().SetDebug(true);
    StandIn::Instance().showInterstitial = [this](const std::string&, const auto& answer) {
      ++ads;
      answer(true);
    };
  }
  // As the game does it when it starts.
  void Read() {
    // Throws away the strategy of an earlier call, so a test can change the pack or the online
    // config and read again.
    strategy.emplace();
    strategy->Init();
  }
  static KVDUserData& My() { return KVDUserData::GetInstance(); }
  // The level is one past the highest won, read anew in each round: from a new profile, ten rounds
  // win levels 1 to 10.
  void Play(int levels) {
    for (int i = 0; i < levels; ++i) {
      KVDEvent::Instance().onLvStart(My().u_lv_max + 1, "main", "1");
      KVDEvent::Instance().onLvComplete();
    }
    game.Run(5);  // and all that follows from it
  }
  // The days move only the clock. The half hour goes through Pass, so the ad stamps age by 30
  // minutes, however many days go by.
  void Sleep(int days) {
    now += days * DAY;
    Pass(30 * MINUTE);
  }
  // Besides the clock, the two gap stamps go back by the same span in milliseconds: Pass(960)
  // takes 960,000 from each. The product is an int, so seconds must not exceed 2,147,483, a little
  // under 25 days.
  void Pass(int seconds) {
    now += seconds;
    for (std::int64_t* last : {&My().USER_I_GAP_NGS, &My().USER_I_GAP_VIDEO}) *last -= seconds * 1000;
  }
  // Asking may show an ad, which then counts towards the gap and the daily number for later
  // questions. The order of calls in a test therefore matters.
  bool HasAd(const char* place) {
    const int before = ads;
    KorvoSDK::AdNgsShow(place, {});
    game.Run(2);
    return ads > before;
  }

  // Declared first, so it is built before now and strategy and outlives both.
  Game game;
  std::int64_t now = *KVUTime::GetUTCTimeByDate("2027-03-10 18:20:00");
  // Empty until Read, so a test can prepare the pack and the online config first.
  std::optional<KVOPStrategy> strategy;
  int ads = 0;
};

TEST_F(ShippedStrategy, ShowsFewAdsAtGoodMoments) {
  OpenContent();
  Read();
  Play(12);
  EXPECT_FALSE(HasAd("n_lvComplete")) << "his first evening is his own";
  Sleep(2);
  // These are asked before the place that does show an ad, so no gap after an earlier ad can be
  // the reason for their silence.
  for (const char* place : {"n_waveComplete", "n_lvFail", "launch", "resume"}) EXPECT_FALSE(HasAd(place)) << place;
  EXPECT_TRUE(HasAd("n_lvComplete"));
  EXPECT_FALSE(HasAd("n_lvComplete"));
  // The questions fall at 18:50, 19:06 and 19:22 of one day. The gap has passed each time, so only
  // the daily number can stop the third.
  Pass(16 * MINUTE);
  EXPECT_TRUE(HasAd("n_lvComplete"));
  Pass(16 * MINUTE);
  EXPECT_FALSE(HasAd("n_lvComplete")) << "two a day are enough";
  // A new day, so that yesterday's two ads cannot be the reason for the next refusal.
  Sleep(1);
  My().u_iap_times = 1;
  EXPECT_FALSE(HasAd("n_lvComplete")) << "who has paid is left alone";
}

// The studio begins a test from afar: who is new joins, half of them play without ads between levels.
TEST_F(ShippedStrategy, LetsTheStudioTestWithoutAnUpdate) {
  OpenContent();
  Read();
  Play(1);
  EXPECT_TRUE(My().m_ABTestTagList.empty());
  // Switched on after the first level, so the empty list above shows that nobody joins before the
  // studio says so.
  StandIn::Instance().onlineConfig["test_ads"] = "1";
  Play(11);
  ASSERT_EQ(My().m_ABTestTagList.size(), 1u);
  Sleep(2);
  for (const char* group : {"no_ads", "few_ads"}) {
    // Overwrites the group he has drawn, so both are tried whatever the draw was. The one without
    // ads goes first and leaves no gap behind for the other.
    My().m_ABTestTagList.front().value = group;
    EXPECT_EQ(HasAd("n_lvComplete"), group == std::string("few_ads"));
  }
}

TEST_F(ShippedStrategy, AsksForAnOpinionAfterTwoWinsAndNotAgain) {
  OpenContent();
  Read();
  // Shows whatever it gets, so a question that comes once is used up for the next call.
  const auto asks = [] {
    std::vector<KVOPSItem> items = KorvoSDK::OPSPopMainList();
    for (KVOPSItem& item : items) item.ActionShow();
    return items.size();
  };
  Play(3);
  EXPECT_EQ(asks(), 0u) << "he hardly knows it";
  // A loss at level 4 breaks the row of wins. The next two single wins bring him to one and then
  // two in a row.
  KVDEvent::Instance().onLvStart(4, "main", "1");
  KVDEvent::Instance().onLvFailed();
  Play(1);
  EXPECT_EQ(asks(), 0u) << "he has just lost";
  Play(1);
  // Set and taken back within the same moment, so the ad is the only difference between this
  // refusal and the question that follows.
  My().today_ad_ngs_times = 1;
  EXPECT_EQ(asks(), 0u) << "an ad has stopped him today";
  My().today_ad_ngs_times = 0;
  EXPECT_EQ(asks(), 1u);
  EXPECT_EQ(asks(), 0u);
  Sleep(7);
  EXPECT_EQ(asks(), 0u);
  Sleep(30);
  EXPECT_EQ(asks(), 0u) << "he has only just come";
  Play(1);
  EXPECT_EQ(asks(), 1u) << "he has not answered";
  KorvoSDK::SetTagByActionShowOver("rate");
  Sleep(60);
  EXPECT_EQ(asks(), 0u);
}

TEST_F(ShippedStrategy, MarksWhatCampaignsAreJudgedBy) {
  OpenContent();
  Read();
  Play(10);
  EXPECT_EQ(Said(CODE_ATTRIBUTION_EVENT), (std::vector<std::string>{"level_5", "level_10"}));
  for (const char* product : {"gems_1", "gems_2"}) {
    KVDEvent::Instance().onStoreClick(product);
    KVDEvent::Instance().onStoreSuccess();
  }
  game.Run(5);
  // Said uses up all that was heard, whatever its code. The copy is put back so that the same
  // messages can be read for a second code.
  const auto heard = said;
  EXPECT_EQ(Said(CODE_ATTRIBUTION_EVENT), std::vector<std::string>{"first_purchase"});
  said = heard;
  EXPECT_EQ(Said(CODE_ATTRIBUTION_CUSTOM), (std::vector<std::string>{R"({"product":"gems_1","token":"purchase"})",
                                                                     R"({"product":"gems_2","token":"purchase"})"}));
  // Nothing was played on the days between, so the marks of the second and the eighth day are both
  // still due and come together.
  now += 8 * DAY;
  My().u_day_gap = 8;
  KVDEvent::Instance().onLvStart(7, "main", "2");
  game.Run(5);
  EXPECT_EQ(Said(CODE_ATTRIBUTION_EVENT), (std::vector<std::string>{"second_day", "eighth_day"}));
  EXPECT_EQ(My().u_tag_list, "came_back");
}

// The texts in the first argument of each call of that function.
void CollectPlaces(const std::string& code, const std::string& function, std::set<std::string>& places) {
  for (std::size_t at = 0; (at = code.find(function + "(", at)) != code.npos;) {
    // The first argument ends at the first comma or semicolon. If there is neither, end is npos
    // and the search stops at the end of the code.
    const std::size_t end = code.find_first_of(",;", at);
    for (std::size_t quote; (quote = code.find('"', at)) < end;) {
      at = code.find('"', quote + 1) + 1;
      // With quotes at 10 and 15, at is 16 and the length 16 - 10 - 2 = 4, the text between them.
      places.insert(code.substr(quote + 1, at - quote - 2));
    }
    at = std::min(end, code.size());
  }
}

// Whatever the game asks for, by name or by a row of its tables, has a row in the strategy.
TEST_F(ShippedStrategy, KnowsEachPlaceOfTheGame) {
  OpenContent();
  Read();
  // The search finds only quoted text, so the places named by constants are put in by hand.
  std::set<std::string> places = {KVOPSItem::LAUNCH, KVOPSItem::RESUME, "main_1"};
  // The path is relative: the test must run from the folder that holds src, or the iterator
  // throws.
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    if (!entry.is_regular_file()) continue;
    std::ifstream in(entry.path());
    const std::string code{std::istreambuf_iterator<char>(in), {}};
    for (const char* function : {"AdNgsShow", "AdVideoShow", "AdBannerShow", "AdNativeShow", "ShowInterstitialAd",
                                 "ShowAd", "OPSGetItem", "GetOPSItem", "SetOPSItemActivate"})
      CollectPlaces(code, function, places);
  }
  // Guards against a search that finds nothing, which would let the loop below pass. With three
  // given, at least nine must come from the sources.
  EXPECT_GE(places.size(), 12u);
  for (const std::string& place : places) EXPECT_TRUE(strategy->GetOPSNodeByName(place)) << place;
  EXPECT_TRUE(KVOAutoCheckout::Check(strategy->Model()).empty());
}

// ---- damage and malice

std::string Document(const char* version) {
  // Plain JSON with a single node. The pack wants it encrypted, the online config wants it as it
  // is.
  return ToJson(KVOPStrategyModel{.OPSNODE = {{.NODE = "menu"}}, .VERSION = {{version, "Game", ""}}});
}

TEST_F(ShippedStrategy, OneThatNobodyCanReadIsNone) {
  const std::string good = Encrypt(Document("7"), KVOPStrategy::Key());
  // The damage goes from the outside in: no text, cut text, a wrong key, broken JSON, then JSON of
  // the wrong shape. The good one comes last and shows that the same steps work.
  const struct {
    std::string text;
    const char* said;
  } CASES[] = {{"", "is missing"},
               {"no base64", "is damaged"},
               {good.substr(0, good.size() / 2), "is damaged"},
               {good.substr(0, good.size() - 4), "is damaged"},
               {Encrypt(Document("7"), "another key"), "is damaged"},
               {Encrypt("[1,2", KVOPStrategy::Key()), "is damaged"},
               {Encrypt(R"({"OPSNODE":{"NODE":7}})", KVOPStrategy::Key()), "is damaged"},
               {good, nullptr}};
  const std::string path = testing::TempDir() + "hearthwall_strategy.pack";
  for (const auto& [text, said] : CASES) {
    SCOPED_TRACE(text);
    const auto* bytes = reinterpret_cast<const std::byte*>(text.data());
    ASSERT_EQ(WritePack(path, {{KVOPStrategy::ASSET, {bytes, bytes + text.size()}}}), "");
    ASSERT_EQ(GamePack().Open(path), "");
    // Must be told before Read, which writes the line.
    if (said) ExpectLog(said);
    Read();
    EXPECT_EQ(strategy->GetNode().size(), said ? 0u : 1u);
    EXPECT_FALSE(KorvoSDK::OPSGetItem("menu"));
  }
  std::filesystem::remove(path);
}

TEST_F(ShippedStrategy, MayHaveLevelsOfItsOwnTestsBesideIt) {
  const std::string path = testing::TempDir() + "hearthwall_ab_levels.pack";
  // Writes a new pack for each text and reports whether levels were read from it.
  const auto isThere = [&](std::string_view text) {
    const auto bytes = std::as_bytes(std::span(text));
    EXPECT_EQ(WritePack(path, {{KVDTesting::ASSET, {bytes.begin(), bytes.end()}}}), "");
    EXPECT_EQ(GamePack().Open(path), "");
    KVDTesting::Instance().getLocalABLevel();
    return KVDTesting::Instance().all.has_value();
  };
  EXPECT_FALSE(isThere(""));
  // Only the broken text is to be logged. An empty one counts as having no levels and passes in
  // silence.
  ExpectLog("ab_levels is damaged");
  EXPECT_FALSE(isThere("{broken"));
  EXPECT_TRUE(isThere(R"({"levels":[{"id":"7"}]})"));
  std::filesystem::remove(path);
}

TEST_F(ShippedStrategy, GivesWayOnlyToAnother) {
  OpenContent();
  // A reference, so each assignment below changes what the next Read finds.
  auto& sent = StandIn::Instance().onlineConfig["strategy_1"];
  // Among these are a version without nodes, nesting deep enough to exhaust a parser that recurses
  // without limit, and a good document that is encrypted, which is not accepted from here.
  for (const std::string& broken : {std::string("{broken"), Document("2").substr(0, 40), std::string("[]"),
                                    std::string(R"({"VERSION":[{"info":"2"}]})"), std::string(R"({"OPSNODE":7})"),
                                    std::string(100'000, '['), Encrypt(Document("2"), KVOPStrategy::Key())}) {
    sent = broken;
    Read();
    EXPECT_EQ(strategy->GetVersion(), "1") << broken.substr(0, 40);
    EXPECT_TRUE(strategy->GetOPSNodeByName("n_lvComplete"));
  }
  sent = Document("2");
  Read();
  EXPECT_EQ(strategy->GetVersion(), "2");
  // The sent strategy replaces the shipped one as a whole; its single node is all that is left.
  EXPECT_EQ(strategy->GetNode().size(), 1u);
}
}  // namespace
