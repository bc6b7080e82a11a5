#pragma once
#include "services/strategy/MiniLanguage.h"

namespace Korvo {
// Whether all clauses of a condition hold: for what an event told, or else for the player (KVOPSUserPortrait). Besides:
//
//   {tag=OFFER_bought}            he has that tag of the strategy; tag!= he has it not
//   {app=com.example.game}        that app is installed
//   {test=start_gift_large}       he is in that group of a test
//   {random=30}                   in 30 of 100 cases
//   {u_day>=online_int_3_min_day} the studio changes the number from afar, under the name "min_day"; 3 until then
class KVOPSCondition {
 public:
  static bool AnalyzingCondition(const std::string& condition, const Table* event = nullptr) {
    return AnalyzingCondition(ParseMathDic(condition), event);
  }
  static bool AnalyzingCondition(const Clauses& condition, const Table* event = nullptr);
  static std::string GetConditionValue(const std::string& key, const Table& event);
  static bool NamesItsValue(std::string_view value);  // false for the likes of "online_min_day"

  static constexpr std::string_view TAG = "tag", APP = "app", TEST = "test", RANDOM = "random", ONLINE = "online_";
};

// Rules for events may look at the player alone, or at what the event tells, too.
inline constexpr const char *OF_PLAYER = "player", *OF_EVENT = "event";
bool CheckRuleType(const std::string& type, const std::string& condition, const Table& event);

// Puts the player into a group of each test whose condition holds, once and for good.
class KVOPSABTest {
 public:
  static void ABTest(const Table& event);
};
}  // namespace Korvo
