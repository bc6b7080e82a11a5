#pragma once
#include "services/strategy/MiniLanguage.h"

// The strategy as it is written: what is shown at which place of the game, to whom, when and how often. People edit it
// in content/strategy/, a file for each list; docs/strategy.md says what may stand in which column. Names never change,
// since the studio can also send one from afar.
namespace Korvo {
// A place of the game, or several: "menu,shop". Several rows with one name are tried in their order.
struct KVOPSNodeModel {
  std::string NODE, NODE_PARAMS, CONDITION, CALCULATION, STRATEGY;
  FIELDS(NODE, NODE_PARAMS, CONDITION, CALCULATION, STRATEGY)
};

// Something to show or to do. Rows with one ID are alternatives, told apart by their condition.
struct KVOPSItemModel {
  std::string NODE, ID, TAG, CONDITION, ACTION, PRICE, INFO, ITEM, GROUP, OPS_OPEN_TIME, OPS_CLOSE_TIME, OPS_DURATION,
      LOOP_CD, IS_LOOP, IS_CLOSE_BY_ACTION, IS_FILTER, TIMES_ACTION, TIMES_SHOW, TIME_ZONE;
  FIELDS(NODE, ID, TAG, CONDITION, ACTION, PRICE, INFO, ITEM, GROUP, OPS_OPEN_TIME, OPS_CLOSE_TIME, OPS_DURATION,
         LOOP_CD, IS_LOOP, IS_CLOSE_BY_ACTION, IS_FILTER, TIMES_ACTION, TIMES_SHOW, TIME_ZONE)

  static constexpr int WITHOUT_LIMIT = 99'999'999;
  static constexpr const char *OFF = "no", *UTC = "utc";
  int TimesShow() const { return TIMES_SHOW.empty() ? WITHOUT_LIMIT : KVUtil::ParseInt(TIMES_SHOW); }
  int TimesAction() const { return TIMES_ACTION.empty() ? WITHOUT_LIMIT : KVUtil::ParseInt(TIMES_ACTION); }
  bool IsFilter() const { return IS_FILTER != OFF; }
  bool IsLoop() const { return IS_LOOP != OFF; }
  bool IsCloseByAction() const { return IS_CLOSE_BY_ACTION != OFF; }
  bool IsLocalZone() const { return TIME_ZONE != UTC; }
  // Seconds. A negative number stands for "until the player acts".
  std::int64_t Ops_Duration() const { return std::abs(std::int64_t{KVUtil::ParseInt(OPS_DURATION)}); }
  bool IsPauseDuration() const { return KVUtil::ParseInt(OPS_DURATION) < 0; }
  std::int64_t Loop_Cd() const { return std::abs(std::int64_t{KVUtil::ParseInt(LOOP_CD)}); }
  bool IsPauseLoopCD() const { return KVUtil::ParseInt(LOOP_CD) < 0; }
};

// What an item does.
enum class KVCOPSStyle {
  opsEvent,
  proContrastive,
  proList,
  loadAds,
  adjMopub,
  adjPublisher,
  loadRuReview,
  rateInGame,
  rateGame,
  localPush,
  selfPromtion,
  banner,
  native,
  ngs_video,
  ngs,
  video
};

// A notification; see actions/KVOPushMgr.h.
struct KVOPSPushModel {
  std::string NODE;
  int ID = 0;
  std::string GROUP, ABANDON, AUTO, CONDITION, REPEATING, TIME_ZONE, LOOP;
  bool isSend = false;
  std::string INFO, INFO_cn, INFO_ru, INFO_tc, INFO_jp, INFO_pt, INFO_fr, INFO_it, INFO_es, INFO_de, INFO_ko;
  FIELDS(NODE, ID, GROUP, ABANDON, AUTO, CONDITION, REPEATING, TIME_ZONE, LOOP, isSend, INFO, INFO_cn, INFO_ru, INFO_tc,
         INFO_jp, INFO_pt, INFO_fr, INFO_it, INFO_es, INFO_de, INFO_ko)

  // What a strategy calls them, and where their words stand. Who speaks none of them reads English.
  static constexpr std::pair<std::string_view, std::string KVOPSPushModel::*> LANGUAGES[] = {
      {"en", &KVOPSPushModel::INFO},    {"cn", &KVOPSPushModel::INFO_cn}, {"ru", &KVOPSPushModel::INFO_ru},
      {"tc", &KVOPSPushModel::INFO_tc}, {"jp", &KVOPSPushModel::INFO_jp}, {"pt", &KVOPSPushModel::INFO_pt},
      {"fr", &KVOPSPushModel::INFO_fr}, {"it", &KVOPSPushModel::INFO_it}, {"es", &KVOPSPushModel::INFO_es},
      {"de", &KVOPSPushModel::INFO_de}, {"ko", &KVOPSPushModel::INFO_ko}};
};

// How hard levels whose numbers end in these digits are for whom.
struct KVOLvModel {
  std::string LVSUFFIX, CONDITION, MODE;
  FIELDS(LVSUFFIX, CONDITION, MODE)
};

// What follows from an event; see actions/KVOPSEvent.h.
struct KVOAdjustModel {
  std::string ID, TYPE, ONCE, CONDITION, PLATFORM, TOKEN, ACTION;
  FIELDS(ID, TYPE, ONCE, CONDITION, PLATFORM, TOKEN, ACTION)

  static constexpr const char *EVER = "once", *DAILY = "day", *ALWAYS = KVOPSItemModel::OFF;
};
enum class EEventPlatform { adjust, adjust_params, firebase, user, unlock, increment };

// Splits players into groups, once for each player.
struct KVOTestListModel {
  std::string ID, TYPE, CONDITION, ACTION;
  FIELDS(ID, TYPE, CONDITION, ACTION)
};

struct KVOPSVersionModel {
  std::string info, gameName, abbreviation;
  FIELDS(info, gameName, abbreviation)
};
struct KVOPSAdjustModel {
  std::string NAME, TOKEN_ANDROID, TOKEN_IOS, TOKEN_AMAZON, TOKEN_RUSTORE;
  FIELDS(NAME, TOKEN_ANDROID, TOKEN_IOS, TOKEN_AMAZON, TOKEN_RUSTORE)
};

struct KVOPStrategyModel {
  std::vector<KVOPSPushModel> PUSHLIST;
  std::vector<KVOLvModel> LVLIST;
  std::vector<KVOAdjustModel> EVENTLIST;
  std::vector<KVOTestListModel> TESTLIST;
  std::vector<KVOPSItemModel> OPSITEMLIST;
  std::vector<KVOPSNodeModel> OPSNODE;
  std::vector<KVOPSVersionModel> VERSION;
  std::vector<KVOPSAdjustModel> AJLIST;
  FIELDS(PUSHLIST, LVLIST, EVENTLIST, TESTLIST, OPSITEMLIST, OPSNODE, VERSION, AJLIST)
};
}  // namespace Korvo
