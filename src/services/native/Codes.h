#pragma once

// What the services and the native side tell each other, by number. What takes time is answered later under the number
// of its command. True is the text TRUE_TEXT, everything else is false.
namespace Korvo {
inline constexpr const char *TRUE_TEXT = "True", *FALSE_TEXT = "False";

enum ECode : int {
  CODE_INIT = 0,

  // pages and prompts of the system
  CODE_REVIEW = 518,
  CODE_PRIVACY = 528,
  CODE_TERMS = 529,

  // the device and this build
  CODE_VIBRATE = 784,  // "1" to "3"
  CODE_DEBUG = 792,    // whether the services shall say what they do
  CODE_VERSION = 803,
  CODE_COUNTRY = 818,
  CODE_FROM_STORE = 821,
  CODE_USER_ID = 1030,

  // analytics
  CODE_EVENT = 1024,
  CODE_USER_PROPERTIES = 1025,

  // ads, each for a place of the game. Answers: "shown", then "success" if it was seen to its end, or "failed".
  CODE_BANNER = 1280,
  CODE_HAS_INTERSTITIAL = 1281,
  CODE_INTERSTITIAL = 1282,
  CODE_HAS_VIDEO = 1283,
  CODE_VIDEO = 1284,
  CODE_LOAD_ADS = 1312,

  // help and achievements
  CODE_SUPPORT = 9216,
  CODE_SUPPORT_LANGUAGE = 9219,
  CODE_IS_SIGNED_IN = 9984,
  CODE_SIGN_IN = 9985,
  CODE_ACHIEVEMENTS = 9988,

  // the clock: seconds of UTC since 1970, nothing while they are unknown
  CODE_UTC = 12544,
  // the store. BUY takes the number of a product and answers it, how that went and the receipt, parted by "&". What was
  // paid is answered anew whenever UNFINISHED asks for it, until FINISH takes the receipt.
  CODE_BUY = 12545,
  CODE_FINISH = 12546,
  CODE_UNFINISHED = 12547,

  // only heard
  CODE_INTERRUPTED = 273,  // by a call, say
  CODE_INTERRUPTION_OVER = 274,
  CODE_NATIVE_LOG = 291,  // "tag|text"
  CODE_TIME_READY = 790,
};
}  // namespace Korvo
