#pragma once
#include "services/base/KVUtil.h"

namespace Korvo {
// The small language of the strategy. A condition or an action is a list of clauses, of which each part may name
// several values: {u_day>=3},{u_tag_list-=patient|kind}
enum class ESign {
  AddRandom,    // +?  one of the list joins
  RandomText,   // =?  becomes one of the list
  NotContains,  // -=  has it not; as an action takes it away
  Contains,     // +=  has it; as an action adds it
  LastDigit,    // %=  ends in one of these digits
  AtLeast,      // >=
  AtMost,       // <=
  NotEqual,     // !=
  Greater,      // >
  Less,         // <
  Equal         // =
};
std::string_view TextOf(ESign sign);

struct KVOMathModel {
  std::string KEY;
  ESign SYMBOL;
  std::string VALUE;
  std::vector<std::string> pieces;  // of VALUE, parted by |
};

using Clauses = std::vector<KVOMathModel>;
// Both are remembered for good, since the same texts come again. The second is for actions: it knows only += -= =, so
// that their values may have the other signs in them.
const Clauses& ParseMathDic(const std::string& text);
const Clauses& ParseMath2Dic(const std::string& text);

// {first=7},{second=3}
OrderedMap<std::string, std::string> ParseDic(std::string_view text);

// One of the names, as often as its weight says; nothing if none has a weight above 0.
std::string getWeightItem(const OrderedMap<std::string, std::string>& weights);
}  // namespace Korvo
