#include "services/strategy/MiniLanguage.h"

#include <unordered_map>

#include "engine/Random.h"
#include "engine/Utf8.h"
#include "services/base/KVLog.h"

namespace Korvo {
namespace {
// In the order in which they are looked for: those that hold another one come first.
constexpr std::string_view SIGNS[] = {"+?", "=?", "-=", "+=", "%=", ">=", "<=", "!=", ">", "<", "="};

Clauses Parse(std::string_view text, std::initializer_list<ESign> signs) {
  Clauses clauses;
  for (const std::string& piece : KVUtil::GetStringBySplit(text, ',', text.size() + 1)) {
    std::string_view clause = Trim(piece);
    if (clause.size() > 1) clause = clause.substr(1, clause.size() - 2);
    for (const ESign sign : signs) {
      const std::size_t at = clause.find(TextOf(sign));
      if (at == clause.npos || at == 0) continue;
      const std::string_view value = clause.substr(at + TextOf(sign).size());
      clauses.push_back({std::string(Trim(clause.substr(0, at))), sign, std::string(value),
                         KVUtil::GetStringBySplit(value, '|', value.size() + 1)});
      break;
    }
  }
  return clauses;
}

// The same texts come again and again.
using Known = std::unordered_map<std::string, Clauses>;
const Clauses& Remember(Known& known, const std::string& text, std::initializer_list<ESign> signs) {
  const auto found = known.find(text);
  return found != known.end() ? found->second : known.emplace(text, Parse(Trim(text), signs)).first->second;
}
}  // namespace

std::string_view TextOf(ESign sign) { return SIGNS[static_cast<std::size_t>(sign)]; }

const Clauses& ParseMathDic(const std::string& text) {
  static Known known;
  using enum ESign;
  return Remember(
      known, text,
      {AddRandom, RandomText, NotContains, Contains, LastDigit, AtLeast, AtMost, NotEqual, Greater, Less, Equal});
}
const Clauses& ParseMath2Dic(const std::string& text) {
  static Known known;
  return Remember(known, text, {ESign::NotContains, ESign::Contains, ESign::Equal});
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
  std::vector<std::pair<std::uint64_t, const std::string*>> ends;  // where the share of each name ends
  std::uint64_t sum = 0;
  for (const auto& [name, text] : weights) {
    int weight = 0;
    if (!ParseInt(text, weight)) KVLog::Log_Warning(name, " has no weight: ", text);
    if (weight > 0) ends.emplace_back(sum += static_cast<std::uint64_t>(weight), &name);
  }
  if (ends.empty()) return {};
  const std::uint64_t drawn = (std::uint64_t{Random::Looks().Next()} << 32 | Random::Looks().Next()) % sum;
  return *std::find_if(ends.begin(), ends.end(), [&](const auto& end) { return drawn < end.first; })->second;
}
}  // namespace Korvo
