#include "services/strategy/KVOPSNode.h"

#include "services/base/KVLog.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPSLoopType.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"

namespace Korvo {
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

// Ads between levels are shown when their turn comes, never handed out.
bool IsRefused(const KVOPSItemModel& item) {
  return item.ACTION == EnumName(KVCOPSStyle::ngs) || item.ACTION == EnumName(KVCOPSStyle::banner);
}

enum class EMay { No, Start, GoOn };

// Whether an item may come now, and whether its window is open.
EMay May(const std::string& id, const KVOPSItemModel& item, int weight) {
  const auto refuse = [&](const char* why) {
    KVLog::Log_Strategy_1(id, ": ", why);
    return EMay::No;
  };
  if (item.GROUP.empty()) return refuse("has no group");
  if (IsRefused(item)) return refuse("is an ad of its own");
  KVOPSLoopType::Reset(item);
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
  const std::int64_t open = KVOPSLoopType::GetOPSInitTime(item.IsLocalZone(), item.OPS_OPEN_TIME),
                     close = KVOPSLoopType::GetOPSInitTime(item.IsLocalZone(), item.OPS_CLOSE_TIME);
  if (open > 0 && now < open) return refuse("is not open yet");
  if (close > 0 && close < now) return refuse("is closed");
  return weight < 0 ? refuse("only goes on") : EMay::Start;
}

// One of the items by weight; NONE if that was drawn, nothing if none may come.
std::string Draw(const Weights& weights) {
  if (KVUTime::Instance().GetLocalTime() <= 0) {
    KVLog::Log_Strategy("nobody knows the time yet");
    return {};
  }
  Weights open, fresh;
  std::optional<std::string> none;
  for (const auto& [id, weight] : weights) {
    if (id == KVOPSNode::NONE) {
      none = std::to_string(std::abs(KVUtil::ParseInt(weight)));
      continue;
    }
    const KVOPSItemModel* item = GetOPSItemByName(id);
    const int share = KVUtil::ParseInt(weight);
    if (!item || !share) continue;
    const EMay may = May(id, *item, share);
    if (may != EMay::No) (may == EMay::GoOn ? open : fresh)[id] = std::to_string(std::abs(share));
  }
  Weights& pool = open.empty() ? fresh : open;
  if (none) pool[std::string(KVOPSNode::NONE)] = *none;
  return getWeightItem(pool);
}

// What one row says: an item, NONE for "nothing comes here", an empty text if it found none, nothing if it does not
// apply.
std::optional<std::string> Evaluate(const KVOPSNodeModel* node, int depth = 0) {
  constexpr int DEEPEST = 8;  // places that name each other would never end
  if (!node || depth > DEEPEST || !KVOPSCondition::AnalyzingCondition(node->CONDITION)) return {};
  const KVOPersona::Calculation rules = ParseDic(node->CALCULATION);
  const std::string none(KVOPSNode::NONE);
  if (!KVOPersona::Instance().AnalyzingCalculation(node->NODE, rules)) return none;
  const auto ask = [&](const std::string& name) {
    return Evaluate(KVOPStrategy::Instance().GetOPSNodeByName(name), depth + 1);
  };
  if (const std::string* before = rules.Find("glPart")) {
    const std::optional<std::string> chosen = ask(*before);
    if (!chosen) return none;
    if (!chosen->empty()) return chosen;
  }
  if (const std::string chosen = Draw(ParseDic(node->STRATEGY)); !chosen.empty() && chosen != none) return chosen;
  const std::string* otherwise = rules.Find("defaultFill");
  if (!otherwise) return std::string();
  const std::optional<std::string> chosen = ask(*otherwise);
  return chosen && !chosen->empty() ? *chosen : none;
}

bool Matches(const std::string& params, const std::string& wanted) {
  if (params.empty()) return wanted.empty();
  const Clauses& clauses = ParseMathDic(wanted);
  return std::all_of(clauses.begin(), clauses.end(), [&](const KVOMathModel& clause) {
    return std::find(clause.pieces.begin(), clause.pieces.end(), params) != clause.pieces.end();
  });
}
}  // namespace

std::optional<KVOPSNode::Choice> KVOPSNode::GetOPSItem(const std::string& name) const {
  const KVLog::Node about(name);
  for (const KVOPSNodeModel& node : KVOPStrategy::Instance().GetNode()) {
    if (node.NODE != name || !Matches(_params, node.NODE_PARAMS)) continue;
    const std::string id = Evaluate(&node).value_or("");
    if (id == NONE) break;
    const KVOPSItemModel* item = GetOPSItemByName(id);
    if (!item || IsRefused(*item)) continue;
    KVLog::Log_Strategy(name, " shows ", id);
    KVOPSLoopType::Init(*item);
    return Choice{name, _params, item};
  }
  KVLog::Log_Strategy(name, " shows nothing");
  return {};
}

std::vector<KVOPSNode::Choice> KVOPSNode::GetOPSItemList(const std::string& name) const {
  const KVLog::Node about(name);
  std::vector<Choice> all;
  for (int i = 1;; ++i) {
    const std::string part = KVUtil::ConcatKey({name, std::to_string(i)});
    if (!KVOPStrategy::Instance().GetOPSNodeByName(part)) return all;
    if (auto choice = GetOPSItem(part)) all.push_back(std::move(*choice));
  }
}

std::vector<KVOPSNode::Choice> KVOPSNode::SetOPSItemActivate(const std::string& name) const {
  std::vector<Choice> all;
  const KVOPSNodeModel* node = KVOPStrategy::Instance().GetOPSNodeByName(name);
  if (!node) return all;
  const KVLog::Node about(name);
  for (const auto& [id, weight] : ParseDic(node->STRATEGY)) {
    if (id == NONE || Draw({{id, "1"}}) != id) continue;
    const KVOPSItemModel* item = GetOPSItemByName(id);
    if (!item || IsRefused(*item)) continue;
    KVOPSLoopType::Init(*item);
    all.push_back({name, {}, item});
  }
  return all;
}
}  // namespace Korvo
