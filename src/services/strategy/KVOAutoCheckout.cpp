#include "services/strategy/KVOAutoCheckout.h"

#include <set>

#include "services/base/KVLog.h"
#include "services/profile/KVDUserData.h"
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

std::size_t CountGroups(std::string_view text) {
  return static_cast<std::size_t>(std::count(text.begin(), text.end(), '{'));
}

class Checker {
 public:
  explicit Checker(const KVOPStrategyModel& strategy) : _strategy(strategy) {
    for (const KVOPSItemModel& item : strategy.OPSITEMLIST) {
      _items.insert(item.ID);
      _groups.insert(item.GROUP);
    }
    for (const KVOTestListModel& test : strategy.TESTLIST)
      for (const auto& [group, weight] : ParseDic(test.ACTION)) _tests.insert(KVUtil::ConcatKey({test.ID, group}));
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
  void Expect(bool isRight, std::string_view field, const std::string& reason) {
    if (!isRight) _faults.push_back({_list, _row, std::string(field), reason});
  }

  // `knowsEvent`: names that the player has not may be told by the event.
  void CheckClauses(std::string_view field, const std::string& text, bool knowsEvent = false) {
    const Clauses& clauses = ParseMathDic(text);
    Expect(clauses.size() == CountGroups(text), field, "\"" + text + "\" has a part that is no {name>=value}");
    for (const KVOMathModel& clause : clauses) {
      if (IsOneOf(clause.KEY,
                  {KVOPSCondition::TAG, KVOPSCondition::APP, KVOPSCondition::TEST, KVOPSCondition::RANDOM})) {
        Expect(IsOneOf(TextOf(clause.SYMBOL), {"=", "!="}), field, "\"" + clause.KEY + "\" is asked by = or !=");
        for (const std::string& piece : clause.pieces) CheckQuestion(field, clause.KEY, piece);
      } else if (clause.KEY.starts_with(KVOPSUserPortrait::GROUP)) {
        const std::string group = clause.KEY.substr(KVOPSUserPortrait::GROUP.size());
        Expect(_groups.contains(group), field, "there is no group \"" + group + "\"");
      } else {
        Expect(knowsEvent || KVOPSUserPortrait::Instance().Knows(clause.KEY), field,
               "nobody knows \"" + clause.KEY + "\" of a player");
        CheckValues(field, clause);
      }
    }
  }
  void CheckQuestion(std::string_view field, const std::string& key, const std::string& piece) {
    if (key == KVOPSCondition::TAG)
      Expect(_items.contains(piece.substr(0, piece.rfind('_'))), field, "no item gives the tag \"" + piece + "\"");
    if (key == KVOPSCondition::TEST) Expect(_tests.contains(piece), field, "no test has the group \"" + piece + "\"");
    if (key == KVOPSCondition::RANDOM) Expect(IsWhole(piece), field, "\"" + piece + "\" is no chance");
  }
  void CheckValues(std::string_view field, const KVOMathModel& clause) {
    const FieldRef value = KVDUserData::GetInstance().Field(clause.KEY);
    const bool isNumber = value.type ? value.type->kind != Type::Text : KVOPSUserPortrait::Instance().Knows(clause.KEY),
               isCompared = IsOneOf(TextOf(clause.SYMBOL), {">=", "<=", ">", "<", "%="});
    for (const std::string& piece : clause.pieces) {
      float number = 0;
      if (isNumber || isCompared)
        Expect(piece.starts_with(KVOPSCondition::ONLINE) || ParseFloat(piece, number), field,
               "\"" + piece + "\" is no number");
      Expect(KVOPSCondition::NamesItsValue(piece), field, "\"" + piece + "\" is written online_int_3_name");
    }
  }
  OrderedMap<std::string, std::string> CheckDic(std::string_view field, const std::string& text) {
    auto entries = ParseDic(text);
    Expect(entries.size() == CountGroups(text) && (text.empty() || !entries.empty()), field,
           "\"" + text + "\" is not written {name=value},{name=value}");
    return entries;
  }
  OrderedMap<std::string, std::string> CheckWeights(std::string_view field, const std::string& text) {
    auto weights = CheckDic(field, text);
    Expect(!text.empty(), field, "needs names with weights: {name=10}");
    for (const auto& [name, weight] : weights) Expect(IsWhole(weight), field, "\"" + weight + "\" is no weight");
    return weights;
  }

  void CheckNode(const KVOPSNodeModel& node) {
    Expect(!node.NODE.empty(), "NODE", "a place needs a name");
    Expect(node.NODE.find(' ') == std::string::npos, "NODE", "a blank would be part of the name");
    CheckClauses("NODE_PARAMS", node.NODE_PARAMS, true);
    CheckClauses("CONDITION", node.CONDITION);
    for (const auto& [rule, value] : CheckDic("CALCULATION", node.CALCULATION))
      if (IsOneOf(rule, {"glPart", "defaultFill"}))
        Expect(_nodes.contains(value) && value != node.NODE, "CALCULATION",
               "there is no other place \"" + value + "\"");
      else if (IsOneOf(rule, {"maxTimes", "cdSeconds", "initTimes", "hitGapTimes"}))
        Expect(IsWhole(value), "CALCULATION", "\"" + value + "\" is no whole number");
      else
        Expect(false, "CALCULATION", "there is no rule \"" + rule + "\"");
    for (const auto& [id, weight] : CheckWeights("STRATEGY", node.STRATEGY)) {
      if (id == KVOPSNode::NONE) continue;
      Expect(_items.contains(id), "STRATEGY", "there is no item \"" + id + "\"");
      for (const KVOPSItemModel& item : _strategy.OPSITEMLIST)
        Expect(item.ID != id || KVOPSNode::IsHandedOut(item), "STRATEGY",
               "\"" + id + "\" is never handed out: that is done by ngs_video, or by a proList");
    }
  }

  void CheckItem(const KVOPSItemModel& item) {
    KVCOPSStyle style{};
    Expect(!item.ID.empty(), "ID", "an item needs an ID");
    Expect(!item.GROUP.empty(), "GROUP", "an item needs a group");
    CheckClauses("CONDITION", item.CONDITION);
    Expect(EnumFromName(item.ACTION, style), "ACTION", "there is no action \"" + item.ACTION + "\"");
    CheckDic("INFO", item.INFO);
    for (const auto& [other, value] : CheckDic("ITEM", item.ITEM))
      Expect(_items.contains(other) || !IsOneOf(item.ACTION, {"proContrastive", "proList"}), "ITEM",
             "there is no item \"" + other + "\"");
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
    Expect(IsOneOf(rule.ONCE, {KVOAdjustModel::EVER, KVOAdjustModel::DAILY, KVOAdjustModel::ALWAYS}), "ONCE",
           "is \"once\", \"day\" or \"no\"");
    EEventPlatform platform{};
    if (!EnumFromName(rule.PLATFORM, platform))
      return Expect(false, "PLATFORM", "there is no platform \"" + rule.PLATFORM + "\"");
    Expect(platform == EEventPlatform::user || !rule.TOKEN.empty(), "TOKEN", "this platform needs a token");
    switch (platform) {
      case EEventPlatform::adjust:
      case EEventPlatform::firebase:
        return Expect(rule.ACTION.empty(), "ACTION", "this platform is told the token and nothing else");
      case EEventPlatform::adjust_params:  // the names of what is told, and of what they are
        return Expect(!CheckDic("ACTION", rule.ACTION).empty(), "ACTION", "says what else is told: {place=store_node}");
      case EEventPlatform::user:
        Expect(!rule.ACTION.empty(), "ACTION", "says what is noted: {u_tag=vip}");
        for (const KVOMathModel& clause : ParseMathDic(rule.ACTION))
          Expect(KVDUserData::GetInstance().Field(clause.KEY).type, "ACTION", "nobody can note \"" + clause.KEY + "\"");
        return CheckClauses("ACTION", rule.ACTION);
      case EEventPlatform::unlock:
      case EEventPlatform::increment: return CheckAchievement(rule, platform == EEventPlatform::unlock);
    }
  }
  void CheckAchievement(const KVOAdjustModel& rule, bool isUnlock) {
    const auto action = CheckDic("ACTION", rule.ACTION);
    const std::string* steps = action.Find("steps");
    Expect(isUnlock || (steps && IsWhole(*steps)), "ACTION", "says by how many steps: {steps=1}");
    const bool isCounted = isUnlock ? action.Contains("complete") : steps && KVUtil::ParseInt(*steps) < 1;
    if (!isCounted) return;
    Expect(std::count(rule.ID.begin(), rule.ID.end(), '_') == 2, "ID", "names what is counted: first_mainKills_100");
    Expect(rule.ONCE == KVOAdjustModel::ALWAYS, "ONCE", "is \"no\", or it would end at the first look");
  }

  void CheckTest(const KVOTestListModel& test) {
    CheckRule(test.ID, test.TYPE, test.CONDITION);
    for (const auto& [group, weight] : CheckWeights("ACTION", test.ACTION))
      Expect(_testGroups.insert(group).second, "ACTION", "analysts know the group \"" + group + "\" of another test");
  }

  void CheckLevel(const KVOLvModel& level) {
    for (const std::string& digit : KVUtil::GetStringBySplit(level.LVSUFFIX, ',', level.LVSUFFIX.size() + 1))
      Expect(digit.size() == 1 && IsWhole(digit), "LVSUFFIX", "\"" + digit + "\" is no digit");
    CheckClauses("CONDITION", level.CONDITION);
    Expect(IsWhole(level.MODE), "MODE", "\"" + level.MODE + "\" is no whole number");
  }

  void CheckPush(const KVOPSPushModel& push) {
    Expect(!push.NODE.empty(), "NODE", "a notification needs a place");
    Expect(push.ID >= 1, "ID", "a notification needs a number above 0");
    Expect(!push.GROUP.empty(), "GROUP", "a notification needs a group");
    CheckClauses("CONDITION", push.CONDITION);
    for (const auto& [language, words] : KVOPSPushModel::LANGUAGES) {
      const std::string field = language == "en" ? "INFO" : fmt::format("INFO_{}", language), &text = push.*words;
      const auto info = CheckDic(field, text);
      Expect(text.empty() || (info.Contains("title") && info.Contains("content")), field,
             "is written {title=...},{content=...}");
    }
  }

  const KVOPStrategyModel& _strategy;
  std::set<std::string, std::less<>> _items, _groups, _tests, _testGroups, _nodes;
  std::vector<StrategyFault> _faults;
  std::string _list;
  std::size_t _row = 0;
};
}  // namespace

std::vector<StrategyFault> KVOAutoCheckout::Check(const KVOPStrategyModel& strategy) { return Checker(strategy).Run(); }

int KVOAutoCheckout::StartCheckout() {
  constexpr std::size_t HEADER = 2;  // rows as a spreadsheet counts them
  const auto faults = Check(KVOPStrategy::Instance().Model());
  for (const StrategyFault& fault : faults)
    KVLog::Log_AutoCheckout(KVLog::PLAIN, fault.list, " ", fault.row + HEADER, " ", fault.field, ": ", fault.reason);
  for (const char* list : {"VERSION", "OPSNODE", "OPSITEMLIST", "EVENTLIST", "TESTLIST", "LVLIST", "PUSHLIST"}) {
    const auto count =
        std::count_if(faults.begin(), faults.end(), [&](const StrategyFault& fault) { return fault.list == list; });
    KVLog::Log_AutoCheckout(count ? 4 : 2, list, count ? " has faults" : " is right");
  }
  KVLog::Log_AutoCheckout(1, faults.empty() ? "the strategy has no fault" : "faults of the strategy: ",
                          faults.empty() ? std::string() : std::to_string(faults.size()));
  return static_cast<int>(faults.size());
}
}  // namespace Korvo
