#include "services/strategy/MiniLanguage.h"

#include <unordered_map>

#include "services/base/KVLog.h"

namespace Korvo {
namespace {
// In the order in which they are looked for: those that hold another one come first.
constexpr std::string_view SIGNS[] = {"+?", "=?", "-=", "+=", "%=", ">=", "<=", "!=", ">", "<", "="};

std::string_view Trim(std::string_view text) {
  const std::size_t from = text.find_first_not_of(" \t\r\n");
  return from == text.npos ? std::string_view() : text.substr(from, text.find_last_not_of(" \t\r\n") - from + 1);
}

Clauses Parse(std::string_view text) {
  Clauses clauses;
  for (const std::string& piece : KVUtil::GetStringBySplit(text, ',', text.size() + 1)) {
    std::string_view clause = Trim(piece);
    if (clause.size() > 1) clause = clause.substr(1, clause.size() - 2);
    for (std::size_t i = 0; i < std::size(SIGNS); ++i) {
      const std::size_t at = clause.find(SIGNS[i]);
      if (at == clause.npos || at == 0) continue;
      const std::string_view value = clause.substr(at + SIGNS[i].size());
      clauses.push_back({std::string(Trim(clause.substr(0, at))), static_cast<ESign>(i), std::string(value),
                         KVUtil::GetStringBySplit(value, '|', value.size() + 1)});
      break;
    }
  }
  return clauses;
}
}  // namespace

std::string_view TextOf(ESign sign) { return SIGNS[static_cast<std::size_t>(sign)]; }

const Clauses& ParseMathDic(const std::string& text) {
  static std::unordered_map<std::string, Clauses> known;
  const auto found = known.find(text);
  return found != known.end() ? found->second : known.emplace(text, Parse(Trim(text))).first->second;
}

OrderedMap<std::string, std::string> ParseDic(std::string_view text) {
  OrderedMap<std::string, std::string> entries;
  for (std::size_t open; (open = text.find('{')) != text.npos;) {
    const std::size_t close = text.find('}', open);
    if (close == text.npos) break;
    const std::string_view group = text.substr(open + 1, close - open - 1);
    text.remove_prefix(close + 1);
    const std::size_t equal = group.find('=');
    if (equal == group.npos || equal == 0) continue;
    const std::string key(Trim(group.substr(0, equal)));
    if (entries.Contains(key))
      KVLog::Log_Error("the strategy names ", key, " twice; the first counts");
    else
      entries[key] = Trim(group.substr(equal + 1));
  }
  return entries;
}

std::string getWeightItem(const OrderedMap<std::string, std::string>& weights) {
  const auto weightOf = [](const auto& entry) { return std::max(0, KVUtil::ParseInt(entry.second)); };
  int sum = 0;
  for (const auto& entry : weights) sum += weightOf(entry);
  if (sum <= 0) return {};
  int drawn = KVUtil::GetRandomRange(0, sum - 1);
  for (const auto& entry : weights)
    if ((drawn -= weightOf(entry)) < 0) return entry.first;
  return {};
}
}  // namespace Korvo
