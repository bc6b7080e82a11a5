#include "services/actions/FullScreenAds.h"

#include <gtest/gtest.h>

#include "services/actions/KVUIAdLoading.h"
#include "services/actions/KorvoSDK.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPStrategy.h"
#include "tests/support/Game.h"
#include "tests/support/HeardByDevice.h"
#include "tests/support/TemplateTest.h"

namespace {
using namespace Korvo;

// The strategy has an ad everywhere; the test says how each one ends.
class BetweenLevels : public testing::Test, protected HeardByDevice {
 protected:
  BetweenLevels() {
    Listen();
    KorvoSDK::Init({});
    KVOPSItemModel ad;
    ad.ID = ad.GROUP = "ad";
    ad.ACTION = "ngs_video";
    KVOPStrategy::Instance().Use(
        {.OPSITEMLIST = {ad}, .OPSNODE = {{.NODE = "level,launch,resume", .STRATEGY = "{ad=1}"}}});
    // The answer is kept instead of given, so an ad stays open until the test calls end. As long
    // as end is empty, the device has not been asked for an ad.
    StandIn::Instance().showInterstitial = [this](const std::string&, auto answer) { end = std::move(answer); };
    FullScreenAds::Instance().cover = [this](bool isShown) { isCovered = isShown; };
  }
  static KVDUserData& My() { return KVDUserData::GetInstance(); }
  static int SinceLast() { return KVOPSUserPortrait::Instance().GetUserPortraitByInt("seconds_since_interstitial"); }

  // Members are built before the constructor's body runs, so KorvoSDK::Init already finds a Game.
  Game game;
  std::function<void(bool)> end;
  bool isCovered = false;
};

TEST_F(BetweenLevels, OneIsAnnouncedAndCountsOnceItIsSeen) {
  std::string heard;
  // The returned value does not promise that this request will be seen: the second one below gets
  // true as well and is still answered with '-'.
  const auto ask = [&] { return KorvoSDK::AdNgsShow("level", [&](bool isSeen) { heard += isSeen ? '+' : '-'; }); };
  EXPECT_TRUE(ask());
  // The announcement lasts between 1.4 and 1.6 seconds: here the cover is up and end still empty,
  // and .2 seconds later it is the other way round.
  game.Run(1.4f);
  EXPECT_TRUE(isCovered);
  EXPECT_FALSE(end) << "nobody shall touch it by accident";
  EXPECT_TRUE(ask());
  EXPECT_EQ(heard, "-") << "one is on its way";
  game.Run(.2f);
  ASSERT_TRUE(end);
  EXPECT_FALSE(isCovered);
  EXPECT_EQ(My().today_ad_ngs_times, 1) << "even if he ends the game now";
  EXPECT_TRUE(My().m_Bool_IsNGS);
  // The ad stays open for a minute, and 5 seconds follow its end. SinceLast has to be about 5 and
  // not 65, as it counts from the end.
  game.Run(60);
  end(true);
  game.Run(5);
  EXPECT_EQ(heard, "-+");
  EXPECT_EQ(My().today_ad_ngs_times, 1);
  EXPECT_FALSE(My().m_Bool_IsNGS);
  EXPECT_NEAR(SinceLast(), 5, 1);

  ask();
  game.Run(2);
  end(false);
  game.Run(1);
  EXPECT_EQ(heard, "-+-") << "who asked hears of a failure, too";
  // With nobody to show it, the request is refused within the call itself: no time runs before the
  // check, and no cover is left.
  StandIn::Instance().showInterstitial = {};
  ask();
  EXPECT_EQ(heard, "-+--");
  EXPECT_FALSE(isCovered);
}

// The one before was never seen, and its end is told while the next one is announced.
TEST_F(BetweenLevels, AnOldAnswerStopsNoneThatIsAnnounced) {
  std::string heard;
  const auto ask = [&](char who) {
    KorvoSDK::AdNgsShow("level", [&heard, who](bool isSeen) { (heard += who) += isSeen ? '+' : '-'; });
  };
  ask('a');
  game.Run(6);
  // The exchange empties end, so the ASSERT_TRUE below can only be met by the ad of 'b' reaching
  // the device.
  const auto before = std::exchange(end, {});
  ask('b');
  before(false);
  game.Run(2);
  ASSERT_TRUE(end) << "it comes all the same";
  end(true);
  game.Run(1);
  EXPECT_EQ(heard, "a-b+");
}

TEST_F(BetweenLevels, WithoutADeviceEachIsSeen) {
  // Two requests in a row are both answered with '+' here, while with a device the second would be
  // refused. The answers still need game time and do not come within the call.
  Channel::Instance().hasNativeSide = false;
  std::string heard;
  for (const char* node : {"level", "launch"})
    KorvoSDK::AdNgsShow(node, [&](bool isSeen) { heard += isSeen ? '+' : '-'; });
  EXPECT_EQ(heard, "");
  game.Run(3);
  EXPECT_EQ(heard, "++");
}

TEST_F(BetweenLevels, OneOfItsOwnKindComesWhenHeReturns) {
  said.clear();
  KorvoSDK::PlatformCallBack("277,");
  // Half a second is enough, so this kind is not announced for as long as one between levels.
  game.Run(.5f);
  EXPECT_EQ(Said(CODE_SPLASH), std::vector<std::string>{"resume"});
  ASSERT_TRUE(end);
  EXPECT_EQ(My().u_ad_ngs_times, 1);
}

// A video that is ready nowhere near may still be there for another place.
TEST_F(BetweenLevels, AVideoMayBeLateWhileTheyAreLoaded) {
  KVOPSItemModel video, load;
  video.ID = video.GROUP = video.ACTION = "video";
  load.ID = load.GROUP = load.ACTION = "loadAds";
  KVOPStrategy::Instance().Use(
      {.OPSITEMLIST = {video, load},
       .OPSNODE = {{.NODE = "v_road", .STRATEGY = "{video=1}"}, {.NODE = "load_ads", .STRATEGY = "{loadAds=1}"}}});
  std::string heard;
  const auto ask = [&] { KorvoSDK::AdVideoShow("v_road", [&](bool isSeen) { heard += isSeen ? '+' : '-'; }); };
  ask();
  EXPECT_EQ(heard, "-") << "nobody loads any";
  // The second call must not ask the device again while the first is still loading.
  for (int i = 0; i < 2; ++i) KorvoSDK::AdStartLoadADS();
  EXPECT_EQ(Said(CODE_LOAD_ADS).size(), 1u);
  ask();
  // The request waits behind the cover with nobody to show a video. One who can arrives only after
  // 2.5 seconds and still serves it; in the last part nobody comes, and the wait ends with '-'
  // within 9 seconds.
  game.Run(2.5f);
  EXPECT_TRUE(isCovered);
  StandIn::Instance().showVideo = [](const std::string&, auto answer) { answer(true); };
  game.Run(1);
  EXPECT_EQ(heard, "-+");
  EXPECT_FALSE(isCovered);
  StandIn::Instance().showVideo = {};
  ask();
  game.Run(9);
  EXPECT_EQ(heard, "-+-");
}

// One that has just come may be gone again. Who touches the game meanwhile would be told that there is none.
TEST_F(BetweenLevels, AVideoComesOnceItStaysReady) {
  KVOPSItemModel video;
  video.ID = video.GROUP = video.ACTION = "video";
  KVOPStrategy::Instance().Use({.OPSITEMLIST = {video}, .OPSNODE = {{.NODE = "v_road", .STRATEGY = "{video=1}"}}});
  StandIn::Instance().answers[CODE_VIDEO] = "";  // a phone that takes its time
  // A reference to the stored answer, so each assignment below changes what the device says from
  // then on.
  std::string& isReady = StandIn::Instance().answers[CODE_HAS_VIDEO];
  std::string heard;
  const auto ask = [&] { KorvoSDK::AdVideoShow("v_road", [&](bool isSeen) { heard += isSeen ? '+' : '-'; }); };
  isReady = TRUE_TEXT;
  ask();
  // Being ready for .4 seconds is too short to ask for the video; a full second without a break is
  // enough.
  game.Run(.4f);
  isReady = FALSE_TEXT;
  game.Run(1);
  EXPECT_TRUE(Said(CODE_VIDEO).empty());
  isReady = TRUE_TEXT;
  game.Run(1);
  EXPECT_EQ(Said(CODE_VIDEO).size(), 1u);
  EXPECT_TRUE(isCovered);
  // The cover goes as soon as the video is shown, but the caller hears nothing until it has failed
  // or succeeded.
  KorvoSDK::PlatformCallBack("1284,shown");
  EXPECT_FALSE(isCovered);
  KorvoSDK::PlatformCallBack("1284,failed");

  ask();
  game.Run(.6f);
  KorvoSDK::PlatformCallBack("1284,success");
  EXPECT_EQ(heard, "-+") << "he has seen it, also if the phone never said that it was there";
  EXPECT_FALSE(isCovered);
}

// What covers it is never left behind, not even by a game that stands still.
class AdLoading : public TemplateTest {};

TEST_F(AdLoading, GoesByItself) {
  KVUIAdLoading& loading = *Make(R"(<KVUIAdLoading> <Node bind="btnClose"/> </KVUIAdLoading>)")->Get<KVUIAdLoading>();
  const auto isSeenAfter = [&](float seconds) {
    game.Run(seconds);
    return loading.object->IsActive();
  };
  int left = 0;
  const auto show = [&] { loading.ShowUI(true, true, [&] { ++left; }); };
  const Life pause;
  // The pause lasts to the end of the test, so the countdown of the window cannot rely on game
  // time that stands still.
  GameTime::Pause(pause, "ad");
  show();
  EXPECT_TRUE(isSeenAfter(4.9f));
  EXPECT_FALSE(isSeenAfter(.2f));
  EXPECT_EQ(left, 1);

  show();
  EXPECT_TRUE(isSeenAfter(2));
  loading.OnClickClose();
  EXPECT_FALSE(isSeenAfter(5));
  EXPECT_EQ(left, 1) << "it did not go by itself";

  loading.ShowUI(true, false);
  EXPECT_TRUE(isSeenAfter(20));
  loading.ShowUI();  // the ad comes
  EXPECT_TRUE(isSeenAfter(.4f));
  // The window is already leaving, so this call neither keeps it longer nor has its callback run:
  // it is gone .6 seconds after the ad came, and left stays 1.
  show();
  EXPECT_FALSE(isSeenAfter(.2f));
  EXPECT_EQ(left, 1);
}

// Each store has names and a review of its own, and some phones only one voice.
class Builds : public testing::Test, protected HeardByDevice {};

TEST_F(Builds, DoWhatTheirStoreWants) {
  const struct {
    const char *platform, *token;
    std::size_t sounds, reviews;
  } CASES[] = {{"android_max", "android", 0, 0}, {"ios_max", "ios", 1, 0},    {"amazon_max", "amazon", 0, 0},
               {"rustore_max", "rustore", 0, 1}, {"dt_max", "android", 0, 0}, {"uwp", "", 0, 0}};
  // Each platform gets a Game of its own, but said belongs to the fixture and has to be cleared by
  // hand at the end of each round.
  for (const auto& [platform, token, sounds, reviews] : CASES) {
    SCOPED_TRACE(platform);
    Game game;
    Listen();
    StandIn::Instance().platform = platform;
    StandIn::Instance().showInterstitial = [](const std::string&, auto answer) { answer(true); };
    KorvoSDK::Init({});
    KVOPSItemModel ad, review;
    ad.ID = ad.GROUP = "ad";
    ad.ACTION = "ngs_video";
    review.ID = review.GROUP = "review";
    review.ACTION = "loadRuReview";
    KVOPStrategy::Instance().Use(
        {.OPSITEMLIST = {ad, review},
         .OPSNODE = {{.NODE = "level", .STRATEGY = "{ad=1}"}, {.NODE = "review", .STRATEGY = "{review=1}"}},
         .AJLIST = {{"mark", "android", "ios", "amazon", "rustore"}}});
    EXPECT_EQ(KVOPStrategy::Instance().GetAdjustToken("mark"), token);
    KorvoSDK::IapLoadReview();
    KorvoSDK::AdNgsShow("level", {});
    game.Run(3);
    // Reading a missing key of the map adds it with 0, so a platform that never sends a code
    // compares equal to 0.
    std::map<int, std::size_t> counts;
    for (const auto& [code, msg] : said) ++counts[code];
    EXPECT_EQ(counts[CODE_INTERSTITIAL], 1u);
    EXPECT_EQ(counts[CODE_SOUND_TO_AD], sounds);
    EXPECT_EQ(counts[CODE_SOUND_BACK], sounds);
    EXPECT_EQ(counts[CODE_SUBSESSION], sounds) << "only iPhones want to hear that he plays";
    EXPECT_EQ(counts[CODE_PREPARE_REVIEW], reviews);
    said.clear();
  }
}
}  // namespace
