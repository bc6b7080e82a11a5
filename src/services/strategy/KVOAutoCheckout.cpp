#include "services/strategy/KVOAutoCheckout.h"

#include <set>

#include "services/base/KVLog.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPSLoopType.h"
#include "services/strategy/KVOPSNode.h"
#include "services/strategy/KVOPSUserPortrait.h"
#include "services/strategy/KVOPStrategy.h"

namespace Korvo {
namespace {
bool IsWhole(std::string_view text) {
  int number = 0;
  return ParseInt(text, number);
}
bool IsOffOrEmpty(const std::string& text) { return text.empty() || text == KVOPSItemModel::OFF; }
bool IsOneOf(std::string_view text, std::initializer_list<std::string_view> all) {
  return std::find(all.begin(), all.end(), text) != all.end();
}

class Checker {
 public:
  explicit Checker(const KVOPStrategyModel& strategy) : _strategy(strategy) {
    for (const KVOPSItemModel& item : strategy.OPSITEMLIST) _items.insert(item.ID);
    for (const KVOPSNodeModel& node : strategy.OPSNODE)
      for (std::string& name : KVUtil::GetStringBySplit(node.NODE, ',', node.NODE.size() + 1))
        _nodes.insert(std::move(name));
  }

  std::vector<StrategyFault> Run() {
    const KVOPSVersionModel version = _strategy.VERSION.empty() ? KVOPSVersionModel() : _strategy.VERSION.front();
    _list = "VERSION";
    Expect(!version.info.empty(), "info", "the strategy needs a version");
    Expect(!version.gameName.empty(), "gameName", "the strategy needs the name of its game");
    Each("OPSNODE", _strategy.OPSNODE, &Checker::CheckNode);
    Each("OPSITEMLIST", _strategy.OPSITEMLIST, &Checker::CheckItem);
    Each("EVENTLIST", _strategy.EVENTLIST, &Checker::CheckEvent);
    Each("TESTLIST", _strategy.TESTLIST, &Checker::CheckTest);
    Each("LVLIST", _strategy.LVLIST, &Checker::CheckLevel);
    Each("PUSHLIST", _strategy.PUSHLIST, &Checker::CheckPush);
    return std::move(_faults);
  }

 private:
  template <class Model>
  void Each(const char* list, const std::vector<Model>& rows, void (Checker::*check)(const Model&)) {
    _list = list;
    for (_row = 0; _row < rows.size(); ++_row) (this->*check)(rows[_row]);
    _row = 0;
  }
  void Expect(bool isRight, const char* field, const std::string& reason) {
    if (!isRight) _faults.push_back({_list, _row, field, reason});
  }

  // `knowsEvent`: names that the player has not may be told by the event.
  void CheckClauses(const char* field, const std::string& text, bool knowsEvent = false) {
    const Clauses& clauses = ParseMathDic(text);
    const auto commas = static_cast<std::size_t>(std::count(text.begin(), text.end(), '{'));
    Expect(clauses.size() == commas, field, "\"" + text + "\" has a part that is no {name>=value}");
    for (const KVOMathModel& clause : clauses) {
      if (IsOneOf(clause.KEY, {KVOPSCondition::TAG, KVOPSCondition::APP, KVOPSCondition::TEST, KVOPSCondition::RANDOM}))
        continue;
      Expect(knowsEvent || KVOPSUserPortrait::Instance().Knows(clause.KEY), field,
             "nobody knows \"" + clause.KEY + "\" of a player");
      const bool isCompared = IsOneOf(TextOf(clause.SYMBOL), {">=", "<=", ">", "<", "%="});
      for (const std::string& piece : clause.pieces) {
        float number = 0;
        Expect(!isCompared || piece.starts_with(KVOPSCondition::ONLINE) || ParseFloat(piece, number), field,
               "\"" + piece + "\" is no number");
      }
    }
  }
  void CheckWeights(const char* field, const std::string& text) {
    const auto weights = ParseDic(text);
    Expect(!weights.empty(), field, "needs names with weights: {name=10}");
    for (const auto& [name, weight] : weights) Expect(IsWhole(weight), field, "\"" + weight + "\" is no weight");
  }

  void CheckNode(const KVOPSNodeModel& node) {
    Expect(!node.NODE.empty(), "NODE", "a place needs a name");
    CheckClauses("NODE_PARAMS", node.NODE_PARAMS, true);
    CheckClauses("CONDITION", node.CONDITION);
    for (const auto& [rule, value] : ParseDic(node.CALCULATION))
      if (IsOneOf(rule, {"glPart", "defaultFill"}))
        Expect(_nodes.contains(value), "CALCULATION", "there is no place \"" + value + "\"");
      else if (IsOneOf(rule, {"maxTimes", "cdSeconds", "initTimes", "hitGapTimes"}))
        Expect(IsWhole(value), "CALCULATION", "\"" + value + "\" is no whole number");
      else
        Expect(false, "CALCULATION", "there is no rule \"" + rule + "\"");
    CheckWeights("STRATEGY", node.STRATEGY);
    for (const auto& [item, weight] : ParseDic(node.STRATEGY))
      Expect(item == KVOPSNode::NONE || _items.contains(item), "STRATEGY", "there is no item \"" + item + "\"");
  }

  void CheckItem(const KVOPSItemModel& item) {
    KVCOPSStyle style{};
    Expect(!item.ID.empty(), "ID", "an item needs an ID");
    Expect(!item.GROUP.empty(), "GROUP", "an item needs a group");
    CheckClauses("CONDITION", item.CONDITION);
    Expect(EnumFromName(item.ACTION, style), "ACTION", "there is no action \"" + item.ACTION + "\"");
    Expect(item.INFO.empty() || !ParseDic(item.INFO).empty(), "INFO", "is written {name=value}");
    Expect(item.ITEM.empty() || !ParseDic(item.ITEM).empty(), "ITEM", "is written {name=value}");
    if (IsOneOf(item.ACTION, {"proContrastive", "proList"}))
      for (const auto& [other, value] : ParseDic(item.ITEM))
        Expect(_items.contains(other), "ITEM", "there is no item \"" + other + "\"");
    Expect(item.TIME_ZONE.empty() || item.TIME_ZONE == KVOPSItemModel::UTC, "TIME_ZONE", "is \"utc\" or left out");
    for (const auto& [field, text] :
         {std::pair("OPS_OPEN_TIME", &item.OPS_OPEN_TIME), {"OPS_CLOSE_TIME", &item.OPS_CLOSE_TIME}})
      Expect(KVOPSLoopType::IsTimeExpression(*text) || IsWhole(*text), field, "\"" + *text + "\" is no time");
    for (const auto& [field, text] : {std::pair("OPS_DURATION", &item.OPS_DURATION),
                                      {"LOOP_CD", &item.LOOP_CD},
                                      {"TIMES_ACTION", &item.TIMES_ACTION},
                                      {"TIMES_SHOW", &item.TIMES_SHOW}})
      Expect(text->empty() || IsWhole(*text), field, "\"" + *text + "\" is no whole number");
    for (const auto& [field, text] : {std::pair("IS_LOOP", &item.IS_LOOP),
                                      {"IS_CLOSE_BY_ACTION", &item.IS_CLOSE_BY_ACTION},
                                      {"IS_FILTER", &item.IS_FILTER}})
      Expect(IsOffOrEmpty(*text), field, "is \"no\" or left out");
  }

  void CheckRule(const std::string& id, const std::string& type, const std::string& condition) {
    Expect(!id.empty(), "ID", "a rule needs an ID");
    Expect(IsOneOf(type, {OF_PLAYER, OF_EVENT}), "TYPE", "is \"player\" or \"event\"");
    CheckClauses("CONDITION", condition, type == OF_EVENT);
  }

  void CheckEvent(const KVOAdjustModel& rule) {
    CheckRule(rule.ID, rule.TYPE, rule.CONDITION);
    Expect(IsOneOf(rule.ONCE, {"once", "day", "no"}), "ONCE", "is \"once\", \"day\" or \"no\"");
    const bool isKnown = IsOneOf(rule.PLATFORM, {"adjust", "adjust_params", "firebase", "user", "unlock", "increment"});
    Expect(isKnown, "PLATFORM", "there is no platform \"" + rule.PLATFORM + "\"");
    Expect(rule.PLATFORM == "user" || !rule.TOKEN.empty(), "TOKEN", "this platform needs a token");
    if (IsOneOf(rule.PLATFORM, {"adjust_params", "user"})) {
      Expect(!rule.ACTION.empty(), "ACTION", "this platform needs an action");
      CheckClauses("ACTION", rule.ACTION, rule.PLATFORM == "adjust_params");
    }
  }

  void CheckTest(const KVOTestListModel& test) {
    CheckRule(test.ID, test.TYPE, test.CONDITION);
    CheckWeights("ACTION", test.ACTION);
  }

  void CheckLevel(const KVOLvModel& level) {
    for (const std::string& digit : KVUtil::GetStringBySplit(level.LVSUFFIX, ',', level.LVSUFFIX.size() + 1))
      Expect(IsWhole(digit), "LVSUFFIX", "\"" + digit + "\" is no digit");
    CheckClauses("CONDITION", level.CONDITION);
    Expect(IsWhole(level.MODE), "MODE", "\"" + level.MODE + "\" is no whole number");
  }

  void CheckPush(const KVOPSPushModel& push) {
    Expect(!push.NODE.empty(), "NODE", "a notification needs a place");
    Expect(push.ID >= 1, "ID", "a notification needs a number above 0");
    Expect(!push.GROUP.empty(), "GROUP", "a notification needs a group");
    CheckClauses("CONDITION", push.CONDITION);
    for (const auto& [field, text] : {std::pair("INFO", &push.INFO),
                                      {"INFO_cn", &push.INFO_cn},
                                      {"INFO_ru", &push.INFO_ru},
                                      {"INFO_tc", &push.INFO_tc},
                                      {"INFO_jp", &push.INFO_jp},
                                      {"INFO_pt", &push.INFO_pt},
                                      {"INFO_fr", &push.INFO_fr},
                                      {"INFO_it", &push.INFO_it},
                                      {"INFO_es", &push.INFO_es},
                                      {"INFO_de", &push.INFO_de}}) {
      const auto info = ParseDic(*text);
      Expect(text->empty() || (info.Contains("title") && info.Contains("content")), field,
             "is written {title=...},{content=...}");
    }
  }

  const KVOPStrategyModel& _strategy;
  std::set<std::string, std::less<>> _items, _nodes;
  std::vector<StrategyFault> _faults;
  std::string _list;
  std::size_t _row = 0;
};
}  // namespace

std::vector<StrategyFault> KVOAutoCheckout::Check(const KVOPStrategyModel& strategy) { return Checker(strategy).Run(); }

int KVOAutoCheckout::StartCheckout() {
  const auto faults = Check(KVOPStrategy::Instance().Model());
  for (const StrategyFault& fault : faults)
    KVLog::Log_AutoCheckout(KVLog::PLAIN, fault.list, " ", fault.row + 1, " ", fault.field, ": ", fault.reason);
  KVLog::Log_AutoCheckout(1, faults.empty() ? "the strategy has no fault" : "faults of the strategy: ",
                          faults.empty() ? std::string() : std::to_string(faults.size()));
  return static_cast<int>(faults.size());
}
}  // namespace Korvo
