/*
 * Builds the page on the state of the game: versions, player, clock and ads. Most lines are read
 * once, as the page is built, so a tap that changes the clock refreshes the page to show its
 * effect.
 */
#include "services/actions/KorvoSDK.h"
#include "services/base/KVLog.h"
#include "services/native/KVUCallback.h"
#include "services/panel/KVUIGm.h"
#include "services/time/KVUTime.h"

namespace Korvo {
// A time of zero or less counts as not known.
static std::string ToText(std::int64_t time) { return time > 0 ? KVUTime::ToText(time) : "nobody knows yet"; }

// An ad without the strategy: is there one, and does it come?
static GmLine AdLine(const char* label, int isReady, int show, int ecpm) {
  // With no ad ready the line has no tap, so an ad can be asked for only where one was found as
  // the page was built.
  if (!Channel::Ask(isReady)) return {.label = label, .value = "none"};
  return {.label = label, .value = "worth " + Channel::Invoke(ecpm), .tap = [show] {
            KVUCallback::Instance().Request(show, {},
                                            [](const std::string& said) { KVUIGm::Hint("the ad says " + said); });
          }};
}

std::vector<GmLine> StatusPage() {
  KVUTime& clock = KVUTime::Instance();
  // Makes the tap for either clock: true takes that of the device, false that of the network. The
  // two lines read IsTest in opposite ways, so the mark moves from one to the other.
  const auto use = [](bool isDevice) {
    return [isDevice] {
      KVUTime::Instance().SetDebug(isDevice);
      KVUIGm::Refresh();
    };
  };
  return {{.label = "Game", .value = KorvoSDK::UTGetVersionName() + " (" + KorvoSDK::UTGetVersionCode() + ")"},
          {.label = "Strategy", .value = KorvoSDK::OPStrategyVersion()},
          {.label = "Build", .value = KorvoSDK::UTGetSDKPlatfrom()},
          {.label = "Language, country", .value = KorvoSDK::UTGetLanguage() + ", " + KorvoSDK::UTGetCountryCode()},
          {.label = "Player", .value = KorvoSDK::GetAdjustId()},
          GmHeading("The clock"),
          {.label = "Local", .value = ToText(clock.GetLocalTime())},
          {.label = "UTC", .value = ToText(clock.GetUTCTime())},
          {.label = clock.IsTrusted() ? "Of the network" : "Of the network, which is silent",
           .tap = use(false),
           .isOn = !clock.IsTest()},
          {.label = "Of this device", .tap = use(true), .isOn = clock.IsTest()},
          GmHeading("Ads"),
          AdLine("Video", CODE_HAS_VIDEO, CODE_VIDEO, CODE_VIDEO_ECPM),
          AdLine("Between two levels", CODE_HAS_INTERSTITIAL, CODE_INTERSTITIAL, CODE_INTERSTITIAL_ECPM),
          {.label = "The mediation's own panel", .tap = [] { KorvoSDK::AdOpenDebugger(); }}};
}
}  // namespace Korvo
