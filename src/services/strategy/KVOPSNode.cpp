/*
 * Walks the rows of a place, draws one item by weight and opens its window. GetOPSItem matches the
 * caller's params, Evaluate asks the condition, the rhythm and other places, Draw sorts the items
 * with the help of May, and KVOPSLoopType::Init runs once an item is settled. Asking has effects:
 * May calls Reset, which can end or reopen windows in the profile. Items are handed out as
 * pointers into the strategy, so they last no longer than its current model.
 */
#include "services/strategy/KVOPSNode.h"

#include "services/base/KVLog.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPSLoopType.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"

namespace Korvo {
// Several rows may share an id, and the first whose condition holds is taken. The warning is for
// an id that no row has, not for one whose conditions all fail.
const KVOPSItemModel* GetOPSItemByName(const std::string& id) {
  bool isKnown = false;
  for (const KVOPSItemModel& item : KVOPStrategy::Instance().GetItemList()) {
    if (id.empty() || item.ID != id) continue;
    if (KVOPSCondition::AnalyzingCondition(item.CONDITION)) return &item;
    isKnown = true;
  }
  if (!isKnown && !id.empty()) KVLog::Log_Warning("the strategy has no item ", id);
  return nullptr;
}

namespace {
using Weights = OrderedMap<std::string, std::string>;

enum class EMay { No, Start, GoOn };

// Whether an item may come now, and whether its window is open. hasChanged is set if a window ends or opens with it.
EMay May(const std::string& id, const KVOPSItemModel& item, int weight, bool& hasChanged) {
  const auto refuse = [&](const char* why) {
    KVLog::Log_Strategy_1(id, ": ", why);
    return EMay::No;
  };
  if (item.GROUP.empty()) return refuse("has no group");
  if (!KVOPSNode::IsHandedOut(item)) return refuse("is never handed out");
  // Reset may remove the record, so the window is fetched only afterwards.
  hasChanged |= KVOPSLoopType::Reset(item);
  const KVOPSLoopModel* window = KVDUserData::GetInstance().GetEffectiveTime(item.GROUP);
  if (window) {
    const std::int64_t now = KVUTime::Instance().GetStrategyTime(window->isLocalZone);
    if (item.IsCloseByAction() && window->times >= item.TimesAction()) return refuse("was done often enough");
    if (window->showCount >= item.TimesShow()) return refuse("was shown often enough");
    if (!window->id.empty() && window->id != id && item.IsFilter()) return refuse("another one of its group is shown");
    if (window->isPauseStartTime) return EMay::GoOn;
    if (now < window->startTime) return refuse("comes later");
    if (!window->isPauseCDTime && window->endTime > 0 && window->endTime < now) return refuse("is over");
    return EMay::GoOn;
  }
  const std::int64_t now = KVUTime::Instance().GetStrategyTime(item.IsLocalZone());
  // Without a window the item's own opening and closing times decide; 0 means that there is no
  // such limit.
  const std::int64_t open = KVOPSLoopType::GetOPSInitTime(item.IsLocalZone(), item.OPS_OPEN_TIME),
                     close = KVOPSLoopType::GetOPSInitTime(item.IsLocalZone(), item.OPS_CLOSE_TIME);
  if (open > 0 && now < open) return refuse("is not open yet");
  if (close > 0 && close < now) return refuse("is closed");
  // A weight of -30 lets an item go on with a share of 30 while its window is there, but does not
  // let it start.
  return weight < 0 ? refuse("only goes on") : EMay::Start;
}

struct Drawn {
  const KVOPSItemModel* item = nullptr;
  bool isOutdated = false;  // a window ended or opened since the condition was asked, and it may be about that window

  // Not asked twice without need: {random=30} is to hold in 30 of 100 cases.
  const KVOPSItemModel* IfItStillHolds() const {
    // Asking again may give another row of the same id, or none, so the result is checked once
    // more.
    const KVOPSItemModel* current = isOutdated ? GetOPSItemByName(item->ID) : item;
    return current && KVOPSNode::IsHandedOut(*current) ? current : nullptr;
  }
};

// One of the items by weight; nothing if NONE was drawn or none may come.
Drawn Draw(const Weights& weights) {
  if (KVUTime::Instance().GetLocalTime() <= 0) {
    KVLog::Log_Strategy("nobody knows the time yet");
    return {};
  }
  OrderedMap<std::string, const KVOPSItemModel*> items;
  Weights open, fresh;
  std::optional<std::string> none;
  bool hasChanged = false;
  const auto share = [](const std::string& weight) {
    // Widened first, since the lowest int has no positive counterpart.
    return std::to_string(std::abs(std::int64_t{KVUtil::ParseInt(weight)}));
  };
  for (const auto& [id, weight] : weights) {
    if (id == KVOPSNode::NONE) {
      none = share(weight);
      continue;
    }
    const KVOPSItemModel* item = GetOPSItemByName(id);
    const int sign = KVUtil::ParseInt(weight);
    // Weight 0 takes an item out before May is asked, so its window is not touched either.
    if (!item || !sign) continue;
    const EMay may = May(id, *item, sign, hasChanged);
    if (may == EMay::No) continue;
    items[id] = item;
    (may == EMay::GoOn ? open : fresh)[id] = share(weight);
  }
  // One open window is enough to shut out the fresh items: with a=50 open, b=100 fresh and
  // none=20, a comes in 50 of 70 draws, "none" in 20 and b not at all.
  Weights& pool = open.empty() ? fresh : open;
  if (none) pool[std::string(KVOPSNode::NONE)] = *none;
  const std::string id = getWeightItem(pool);
  if (id == KVOPSNode::NONE) KVLog::Log_Strategy_1("\"none\" was drawn");
  const auto* drawn = items.Find(id);
  return drawn ? Drawn{*drawn, hasChanged} : Drawn{};
}

// What one row says. Quiet: nothing comes here, and no other row is asked.
struct Answer {
  // After DoesNotApply and FoundNone GetOPSItem tries the next row; Quiet stops it.
  enum { DoesNotApply, FoundNone, Quiet, Found } kind = DoesNotApply;
  Drawn drawn;
};
Answer Evaluate(const KVOPSNodeModel* node, int depth = 0) {
  constexpr int DEEPEST = 8;  // places that name each other would never end
  if (!node || depth > DEEPEST || !KVOPSCondition::AnalyzingCondition(node->CONDITION)) return {};
  const KVOPersona::Calculation rules = ParseDic(node->CALCULATION);
  if (!KVOPersona::Instance().AnalyzingCalculation(node->NODE, rules)) return {Answer::Quiet};
  const auto ask = [&](const std::string& name) {
    // Goes by name, so only the first row of that place is asked. If that row is missing or does
    // not apply, the answer is Quiet and the search ends there.
    const Answer answer = Evaluate(KVOPStrategy::Instance().GetOPSNodeByName(name), depth + 1);
    return answer.kind == Answer::DoesNotApply ? Answer{Answer::Quiet} : answer;
  };
  // Only FoundNone leads on to this row's own items; Found and Quiet are passed up as they are.
  if (const std::string* before = rules.Find("glPart"))
    if (const Answer answer = ask(*before); answer.kind != Answer::FoundNone) return answer;
  if (const Drawn drawn = Draw(ParseDic(node->STRATEGY)); drawn.item) return {Answer::Found, drawn};
  const std::string* otherwise = rules.Find("defaultFill");
  if (!otherwise) return {Answer::FoundNone};
  const Answer answer = ask(*otherwise);
  // If the fallback finds nothing either, the later rows are not tried.
  return answer.kind == Answer::FoundNone ? Answer{Answer::Quiet} : answer;
}

bool Matches(const std::string& params, const std::string& wanted) {
  // Without params only a row without them fits. Otherwise each clause has to list the params
  // among its pieces.
  if (params.empty()) return wanted.empty();
  const Clauses& clauses = ParseMathDic(wanted);
  return std::all_of(clauses.begin(), clauses.end(), [&](const KVOMathModel& clause) {
    return std::find(clause.pieces.begin(), clause.pieces.end(), params) != clause.pieces.end();
  });
}
}  // namespace

bool KVOPSNode::IsHandedOut(const KVOPSItemModel& item) {
  return item.ACTION != EnumName(KVCOPSStyle::ngs) && item.ACTION != EnumName(KVCOPSStyle::banner);
}

std::optional<KVOPSNode::Choice> KVOPSNode::GetOPSItem(const std::string& name) const {
  const KVLog::Node about(name);
  bool isKnown = false;
  for (const KVOPSNodeModel& node : KVOPStrategy::Instance().GetNode()) {
    if (node.NODE != name) continue;
    isKnown = true;
    if (!Matches(_params, node.NODE_PARAMS)) {
      KVLog::Log_Strategy_1("a row is for ", node.NODE_PARAMS, ", not for \"", _params, "\"");
      continue;
    }
    const Answer answer = Evaluate(&node);
    if (answer.kind == Answer::Quiet) break;
    // This is null for an answer without an item and for an item that no longer holds; both lead
    // to the next row.
    const KVOPSItemModel* item = answer.drawn.IfItStillHolds();
    if (!item) continue;
    KVLog::Log_Strategy_Color(2, item->ID, " comes at ", name);
    KVOPSLoopType::Init(*item);
    return Choice{name, _params, item};
  }
  KVLog::Log_Strategy_Color(4, isKnown ? "nothing comes at " : "the strategy has no place ", name);
  return {};
}

std::vector<KVOPSNode::Choice> KVOPSNode::GetOPSItemList(const std::string& name) const {
  const KVLog::Node about(name);
  KVOPStrategy& strategy = KVOPStrategy::Instance();
  std::vector<Choice> all;
  std::vector<std::string> items;
  const auto part = [&name](int i) { return KVUtil::ConcatKey({name, std::to_string(i)}); };
  // Counting stops at the first gap: of _1, _2 and _4 the last is not asked. The parts are asked
  // in turn, so a window opened for one is already there for the next.
  for (int i = 1; strategy.GetOPSNodeByName(part(i)); ++i)
    if (auto choice = GetOPSItem(part(i))) {
      items.push_back(choice->item->ID);
      all.push_back(std::move(*choice));
    }
  strategy.RefreshNodeDebug(name, items);
  return all;
}

std::vector<KVOPSNode::Choice> KVOPSNode::SetOPSItemActivate(const std::string& name) const {
  std::vector<Choice> all;
  // Only the first row of that name is read, and its condition, params and rhythm are not asked.
  const KVOPSNodeModel* node = KVOPStrategy::Instance().GetOPSNodeByName(name);
  if (!node) return all;
  const KVLog::Node about(name);
  for (const auto& [id, weight] : ParseDic(node->STRATEGY)) {
    // Drawn alone with weight 1, an item competes with no other, and a negative weight in the row
    // does not keep it from starting. "none" yields no item.
    const KVOPSItemModel* item = Draw({{id, "1"}}).IfItStillHolds();
    if (!item) continue;
    KVOPSLoopType::Init(*item);
    all.push_back({name, {}, item});
  }
  return all;
}
}  // namespace Korvo
