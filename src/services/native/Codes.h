#pragma once

// What the services and the native side tell each other, by number. What takes time is answered later under the number
// of its command. True is the text TRUE_TEXT, everything else is false.
namespace Korvo {
inline constexpr const char *TRUE_TEXT = "True", *FALSE_TEXT = "False";
// How the whole archive travels: after each key ARCHIVE_IS, after each value ARCHIVE_END. Values may hold all else.
inline constexpr char ARCHIVE_IS = '\x1F', ARCHIVE_END = '\x1E';

enum ECode : int {
  CODE_INIT = 0,

  // only heard
  CODE_PAUSE = 256,  // the game went to the background
  CODE_RESUME = 257,
  CODE_INTERRUPTED = 273,  // by a call, say
  CODE_INTERRUPTION_OVER = 274,
  CODE_RESUME_AD = 277,  // there is time for an ad
  CODE_AD_LTV = 280,     // what an ad brought; see actions/Startup.cpp for the texts
  CODE_AD_REVENUE = 281,
  CODE_CONSENT = 288,  // he was asked, and has answered
  CODE_REVENUE = 289,
  CODE_NODE_ASKED = 290,  // the strategy was asked for a list: see KVOPStrategy::m_OPSNodeDics
  CODE_NATIVE_LOG = 291,  // "tag|text"
  CODE_TIME_READY = 790,
  CODE_LINK = 1040,  // a link that leads into the game, or who sent the player
  CODE_LINK_VALUE = 1044,
  CODE_ATTRIBUTES_READY = 1045,  // what he is may be told
  CODE_AD_STATE = 1313,
  CODE_SUPPORT_UNREAD = 9220,
  CODE_ARCHIVE_STATE = 9504,   // "ready" once he is signed in to his archive
  CODE_ARCHIVE_STATUS = 9523,  // a number: see device/Archive.h
  CODE_SHOW_LOG = 36864,       // the testers' panel shows that text

  // pages and prompts of the system
  CODE_FOLLOW = 512,
  CODE_FOLLOW_OTHER = 513,
  CODE_SHARE_FIRST = 514,
  CODE_SHARE_OTHER = 515,
  CODE_SHARE = 516,
  CODE_RATE = 517,
  CODE_REVIEW = 518,
  CODE_MAIL = 519,
  CODE_OPEN_URL = 520,
  CODE_OPEN_URL_IN_GAME = 521,
  CODE_PRIVACY = 528,
  CODE_TERMS = 529,
  CODE_TRACKING = 530,  // may he be tracked?
  CODE_GROUP = 531,
  CODE_CHAT_SERVER = 532,
  CODE_PREPARE_REVIEW = 1568,
  CODE_LAUNCH_REVIEW = 1569,

  // the device and this build
  CODE_ONLINE_CONFIG = 768,  // a value that the studio changes from afar
  CODE_SERVER_DATA = 769,
  CODE_CTL = 770,
  CODE_LANGUAGE = 771,  // "pt-BR"
  CODE_APP_URL = 772,
  CODE_CLIPBOARD = 773,
  CODE_PLATFORM_INFO = 774,
  CODE_VERSION_CODE = 775,
  CODE_DARK_MODE = 777,
  CODE_VIBRATE = 784,  // "1" to "3"
  CODE_TOAST = 785,
  CODE_COPY = 786,
  CODE_SYSTEM_VERSION = 787,
  CODE_PHOTO = 788,
  CODE_ALBUM = 789,
  CODE_DEBUG = 792,     // whether the services shall say what they do
  CODE_PLATFORM = 793,  // "android_max"
  CODE_NOTCH = 800,
  CODE_INSTALLED = 801,  // another app
  CODE_VERSION = 803,
  CODE_STATUS_BAR = 804,
  CODE_MULTI_WINDOW = 805,
  CODE_TABLET = 806,
  CODE_SHAKE = 807,
  CODE_SCREEN_HEIGHT = 808,
  CODE_DENSITY = 809,
  CODE_PACKAGE = 816,
  CODE_LANGUAGE_CODE = 817,  // "pt"
  CODE_COUNTRY = 818,
  CODE_MEMORY = 819,
  CODE_VIBRATE_PLAIN = 820,
  CODE_FROM_STORE = 821,
  CODE_ONLINE_COUNTRY = 822,
  CODE_VIBRATE_PATTERN = 10496,
  CODE_HAS_VIBRATOR = 10497,
  CODE_HAS_AMPLITUDE = 10498,
  CODE_VIBRATOR = 10512,

  // analytics
  CODE_EVENT = 1024,
  CODE_USER_PROPERTIES = 1025,
  CODE_ATTRIBUTION_EVENT = 1026,
  CODE_ATTRIBUTION = 1028,
  CODE_USER_ID = 1030,
  CODE_ATTRIBUTION_CUSTOM = 1032,
  CODE_PLAYTIME = 1041,
  CODE_SUBSESSION = 1042,
  CODE_SUBSESSION_OVER = 1043,
  CODE_TRACE_ADS = 1046,
  CODE_PUBLISHER = 1302,
  CODE_FIREBASE_EVENT = 1027,
  CODE_FIREBASE = 6400,
  CODE_FIREBASE_CONFIG = 6401,
  CODE_FIREBASE_VALUE = 6402,
  CODE_FIREBASE_TOKEN = 6403,

  // ads, each for a place of the game. Answers: "shown", then "success" if it was seen to its end, or "failed".
  CODE_BANNER = 1280,
  CODE_HAS_INTERSTITIAL = 1281,
  CODE_INTERSTITIAL = 1282,
  CODE_HAS_VIDEO = 1283,
  CODE_VIDEO = 1284,
  CODE_SPLASH = 1285,  // an interstitial when the game begins or comes back
  CODE_PROFILE_READY = 1289,
  CODE_MAY_LOAD_ADS = 1296,
  CODE_DAILY = 1303,  // the first start of a day
  CODE_EXIT_AD = 1286,
  CODE_HAS_NATIVE = 1287,
  CODE_NATIVE = 1288,
  CODE_HAS_BANNER = 1297,
  CODE_BANNER_HEIGHT = 1298,
  CODE_VIDEO_ECPM = 1299,
  CODE_INTERSTITIAL_ECPM = 1300,
  CODE_LOAD_ADS = 1312,
  CODE_AD_DEBUGGER = 1314,
  CODE_AD_UNITS = 1315,
  CODE_SOUND_BACK = 1328,  // phones with one voice only: an ad needs it
  CODE_SOUND_TO_AD = 1329,

  // values to split a test by, and limits for minors
  CODE_TEST_VALUE = 8208,
  CODE_TEST_EVENT = 8210,
  CODE_IS_REGISTERED = 8704,
  CODE_REGISTER = 8705,
  CODE_USER_TYPE = 8706,
  CODE_LEFT_TIME = 8707,
  CODE_CAN_PAY = 8708,  // in hundredths, as the next three
  CODE_PAID = 8709,
  CODE_MAX_AMOUNT = 8710,
  CODE_LEFT_AMOUNT = 8711,
  CODE_LOGOUT = 8712,
  CODE_MAX_TIME = 8713,
  CODE_LOGIN = 8720,

  // notifications
  CODE_PUSH_ALLOWED = 2048,
  CODE_PUSH_ASK = 2049,
  CODE_PUSH_SEND = 2050,
  CODE_PUSH_TAPPED = 2050,  // heard under the same number
  CODE_PUSH_CANCEL = 2051,
  CODE_PUSH_CANCEL_ALL = 2052,
  CODE_PUSH_SETTINGS = 2053,
  CODE_BATTERY = 2054,
  CODE_BATTERY_SETTINGS = 2055,
  CODE_PUSH_OPENED = 2080,  // which one opened the game

  // help and achievements
  CODE_SUPPORT = 9216,
  CODE_SUPPORT_TAGS = 9217,
  CODE_SUPPORT_DATA = 9218,
  CODE_SUPPORT_LANGUAGE = 9219,
  CODE_IS_SIGNED_IN = 9984,
  CODE_SIGN_IN = 9985,
  CODE_UNLOCK = 9986,
  CODE_INCREMENT = 9987,
  CODE_ACHIEVEMENTS = 9988,

  // the archive: the player's values on this device and in his account
  CODE_ARCHIVE_GET = 9488,
  CODE_ARCHIVE_SET = 9489,
  CODE_ARCHIVE_CHOOSE = 9490,
  CODE_ARCHIVE_GET_LOCAL = 9491,
  CODE_ARCHIVE_GET_CLOUD = 9492,
  CODE_ARCHIVE_UPLOAD = 9493,
  CODE_ARCHIVE_DELETE = 9494,
  CODE_ARCHIVE_USER = 9495,
  CODE_ARCHIVE_SAVE_LOCAL = 9520,
  CODE_ARCHIVE_QUERY = 9521,
  CODE_ARCHIVE_ALL = 9522,
  CODE_ARCHIVE_SAVE_CLOUD = 9524,
  CODE_ARCHIVE_SET_STATUS = 9525,
  CODE_ARCHIVE_QUERY_BY_ID = 9527,
  CODE_ARCHIVE_GET_STATUS = 9528,

  // the player's account with the studio
  CODE_ACCOUNT_QUERY = 9744,
  CODE_ACCOUNT_REGISTER = 9745,
  CODE_ACCOUNT_VERIFY = 9746,
  CODE_ACCOUNT_BIND = 9747,

  CODE_HOST_DATA = 12289,
  // the store. BUY takes the number of a product and answers it, how that went and the receipt, parted by "&". What was
  // paid is answered anew whenever UNFINISHED asks for it, until FINISH takes the receipt.
  CODE_BUY = 12545,
  CODE_FINISH = 12546,
  CODE_UNFINISHED = 12547,
};
}  // namespace Korvo
