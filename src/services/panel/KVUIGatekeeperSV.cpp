/*
 * Shows testers which build runs, which clock counts and whether ads are ready, and lets them try
 * these out. The texts about the build are set once, on creation. While the page is enabled,
 * KeepFresh reads the clock and the ads anew once a second, so the buttons follow changes that
 * come from elsewhere. What an ad answers comes back as a toast.
 */
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "services/actions/FullScreenAds.h"
#include "services/actions/KorvoSDK.h"
#include "services/panel/KVHinit.h"
#include "services/time/KVUTime.h"

namespace Korvo {
// A button for an ad, and whether there is one.
class KVUITestAd final : public Component {
 public:
  // An empty worth means that none is given: the banner passes one and reads "is there".
  void Show(bool isReady, const std::string& worth) {
    button->SetInteractable(isReady);
    mark->SetSprite(isReady ? "common/glyph_check" : "common/glyph_close");
    state->SetText(!isReady ? "there is none" : worth.empty() ? "is there" : "is there, worth " + worth);
  }
  Bound<Button> button;
  Bound<Image> mark;
  Bound<Text> state;
  FIELDS_OF(Component, button, mark, state)
};

// Which build this is, whose clock counts, and whether ads come.
class KVUIGatekeeperSV final : public Component {
 public:
  void OnCreated() override {
    debug->SetText(fmt::format("Testers are {}", KorvoSDK::UTGetGameDebug() ? "let in" : "kept out"));
    version->SetText(
        fmt::format("Services {}, strategy {}", KorvoSDK::OPKorvoSDKVersion(), KorvoSDK::OPStrategyVersion()));
    app->SetText(fmt::format("Game {}, build {}", KorvoSDK::UTGetVersionName(), KorvoSDK::UTGetVersionCode()));
  }
  void OnEnabled() override { Start(active, KeepFresh()); }

  void OnClock(bool isOn) {
    // The toggle that goes off is ignored; the one that goes on is enough, because ofDevice->on
    // then tells which clock is wanted.
    if (!isOn) return;
    KVUTime::Instance().SetDebug(ofDevice->on);
    RefreshTimeInfo();
  }
  void OnClickBanner() {
    // Remembers what was last asked for, not whether a banner really came, so clicks take turns
    // between asking and removing.
    _hasBanner = !_hasBanner;
    Channel::Invoke(CODE_BANNER, KVUtil::GetJsonByHashtable(_hasBanner ? Table{{"show", true}, {"bottom", true}}
                                                                       : Table{{"show", false}}));
    KVHinit::ShowUI(_hasBanner ? "a banner was asked for" : "the banner goes");
    WaitForPhone();
  }
  void OnClickInterstitial() { FullScreenAds::Instance().ShowInterstitial(AnyAd()); }
  void OnClickVideo() { FullScreenAds::Instance().ShowVideo(AnyAd()); }
  void OnClickMediation() {
    KorvoSDK::AdOpenDebugger();
    WaitForPhone();
  }

  Bound<Text> debug, version, app, source, local, utc;
  Bound<Toggle> ofNetwork, ofDevice;
  Bound<KVUITestAd> banner, interstitial, video;
  FIELDS_OF(Component, debug, version, app, source, local, utc, ofNetwork, ofDevice, banner, interstitial, video)
  ACTIONS(&KVUIGatekeeperSV::OnClock, &KVUIGatekeeperSV::OnClickBanner, &KVUIGatekeeperSV::OnClickInterstitial,
          &KVUIGatekeeperSV::OnClickVideo, &KVUIGatekeeperSV::OnClickMediation)

 private:
  // It needs a moment, and says nothing when it is done.
  void WaitForPhone() {
    KorvoSDK::KestroLoading(true);
    // Runs on life and not on active, so that hiding the page within the half second does not
    // leave the loading sign standing.
    Start(life, KVUtil::IE_DelayTimeFunc(.5, [] { KorvoSDK::KestroLoading(false); }));
  }
  // The answer may come late, so the function captures nothing of this page.
  static FullScreenAds::Request AnyAd() {
    const auto tell = [](KVResultAdType result) { KVHinit::ShowUI(fmt::format("the ad says: {}", EnumName(result))); };
    return {.begun = [] {}, .done = [] {}, .answer = tell};
  }

  // Has no end of its own and stops with active, on which OnEnabled starts it. The first refresh
  // comes before the first wait, so the page does not open with old values.
  Task<> KeepFresh() {
    for (;;) {
      RefreshTimeInfo();
      RefreshAdButtons();
      co_await UnscaledSeconds(1);
    }
  }
  void RefreshTimeInfo() {
    KVUTime& clock = KVUTime::Instance();
    (clock.IsTest() ? ofDevice : ofNetwork)->SetOn(true, false);
    // The test clock is asked first: while it is on, it makes no difference whether the network
    // has answered.
    source->SetText(clock.IsTest()      ? "It is this device's"
                    : clock.IsTrusted() ? "It is the network's"
                                        : "It is this device's until the network answers");
    const auto show = [](Text& text, const char* name, std::int64_t time) {
      // A time of zero or less stands for one that is not known.
      text.SetText(fmt::format("{} {}", name, time > 0 ? KVUTime::ToText(time) : "is not known yet"));
    };
    show(*local, "Here", clock.GetLocalTime());
    show(*utc, "UTC", clock.GetUTCTime());
  }
  void RefreshAdButtons() {
    // Keeps six significant digits and no trailing zeros: 12.5 stays 12.5, and 0.01234567 becomes
    // 0.0123457.
    const auto worth = [](int code) {
      return fmt::format("{:.6g}", KVUtil::GetFloatToTruncateString(Channel::Invoke(code), 8));
    };
    banner->Show(KorvoSDK::AdIsBanner(), "");
    interstitial->Show(Channel::Ask(CODE_HAS_INTERSTITIAL), worth(CODE_INTERSTITIAL_ECPM));
    video->Show(KorvoSDK::AdIsVideo(""), worth(CODE_VIDEO_ECPM));
  }
  bool _hasBanner = false;
};
}  // namespace Korvo

using Korvo::KVUIGatekeeperSV;
using Korvo::KVUITestAd;
EXPORT_CLASS(KVUITestAd)
EXPORT_CLASS(KVUIGatekeeperSV)
