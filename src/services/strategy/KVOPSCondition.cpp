#include "services/strategy/KVOPSCondition.h"

#include <cmath>

#include "services/base/KVLog.h"
#include "services/device/Device.h"
#include "services/profile/KVDUserData.h"
#include "services/profile/KVOPersona.h"
#include "services/strategy/KVOPSUserPortrait.h"
#include "services/strategy/KVOPStrategy.h"

namespace Korvo {
namespace {
// What a key stands for now: a text, or else a number.
struct Current {
  double number = 0;
  std::optional<std::string> text;
};

// Fractions have the precision of a float, as what they are compared with.
double Rounded(double number) {
  return number == std::trunc(number) ? number : static_cast<double>(static_cast<float>(number));
}

Current Read(const std::string& key, const Table* event) {
  if (const Value* told = event ? event->Find(key) : nullptr) {
    if (told->IsText()) return {0, told->ToText()};
    return {Rounded(KVUtil::ParseDouble(told->ToText())), {}};
  }
  const auto& player = KVOPSUserPortrait::Instance();
  if (const int number = player.GetUserPortraitByInt(key)) return {static_cast<double>(number), {}};
  if (const float number = player.GetUserPortraitByFloat(key); number != 0) return {static_cast<double>(number), {}};
  return {0, player.GetUserPortraitByStr(key)};
}

// Dates have more digits than a float.
std::optional<double> ToNumber(const std::string& text) {
  std::int64_t whole = 0;
  float number = 0;
  if (ParseInt64(text, whole)) return static_cast<double>(whole);
  return ParseFloat(text, number) && std::isfinite(number) ? std::optional(static_cast<double>(number)) : std::nullopt;
}

// "online_int_3_min_day": the value of "min_day", or 3.
bool IsOnline(std::string_view value) { return value.starts_with(KVOPSCondition::ONLINE); }
std::string Online(const std::string& value) {
  if (!IsOnline(value)) return value;
  const auto parts = KVUtil::GetStringBySplit(value, '_', 4);
  const std::string online = DeviceQueries::UTGetOnlineConfig(parts[3]);
  return online.empty() ? parts[2] : online;
}

bool HasTest(const std::string& idAndGroup) {
  const auto& tests = KVDUserData::GetInstance().m_ABTestTagList;
  return std::any_of(tests.begin(), tests.end(), [&](const KVSKeySValueModel& test) {
    return KVUtil::ConcatKey({test.key, test.value}) == idAndGroup;
  });
}

bool IsOneOf(const KVOMathModel& clause, const Current& current) {
  if (clause.VALUE.empty()) return false;
  if (clause.KEY == KVOPSCondition::TEST) return HasTest(clause.pieces.front());
  if (clause.KEY == KVOPSCondition::RANDOM) return current.number <= KVUtil::ParseInt(clause.pieces.front());
  return std::any_of(clause.pieces.begin(), clause.pieces.end(), [&](const std::string& piece) {
    if (clause.KEY == KVOPSCondition::TAG) return KVOPersona::Instance().IsContainsTag(piece);
    if (clause.KEY == KVOPSCondition::APP) return DeviceQueries::UTGetAppInstall(piece);
    const std::string value = Online(piece);
    return current.text ? *current.text == value : ToNumber(value) == current.number;
  });
}

bool Holds(const KVOMathModel& clause, const Current& current) {
  if (!std::all_of(clause.pieces.begin(), clause.pieces.end(), KVOPSCondition::NamesItsValue)) {
    KVLog::Log_Warning("the strategy names no value of the studio: ", clause.VALUE);
    return false;
  }
  switch (clause.SYMBOL) {
    case ESign::Equal: return IsOneOf(clause, current);
    case ESign::NotEqual: return !clause.VALUE.empty() && !IsOneOf(clause, current);
    case ESign::Contains: return current.text && current.text->find(clause.VALUE) != std::string::npos;
    case ESign::NotContains: return !current.text || current.text->find(clause.VALUE) == std::string::npos;
    case ESign::LastDigit:
      return std::any_of(clause.pieces.begin(), clause.pieces.end(), [&](const std::string& piece) {
        return std::fmod(current.number, 10) == KVUtil::ParseInt(Online(piece));
      });
    case ESign::AddRandom:
    case ESign::RandomText: return true;
    default: break;
  }
  const std::string value = Online(clause.VALUE);
  const std::optional<double> number = ToNumber(value);
  if (!number) KVLog::Log_Warning("the strategy compares ", clause.KEY, " with no number: ", value);
  const double limit = number.value_or(0);
  return clause.SYMBOL == ESign::Greater   ? current.number > limit
         : clause.SYMBOL == ESign::Less    ? current.number < limit
         : clause.SYMBOL == ESign::AtLeast ? current.number >= limit
                                           : current.number <= limit;
}
}  // namespace

bool KVOPSCondition::AnalyzingCondition(const Clauses& condition, const Table* event) {
  for (const KVOMathModel& clause : condition) {
    const Current current = Read(clause.KEY, event);
    if (Holds(clause, current)) continue;
    if (event && clause.KEY == "event_name") return false;  // which is nothing to tell
    if (!KVLog::IsDebug()) return false;
    const bool hasOnline = IsOnline(clause.VALUE) && NamesItsValue(clause.VALUE);
    const std::string is = current.text ? *current.text : fmt::to_string(current.number);
    KVLog::Log_Strategy_1("needs {", clause.KEY, TextOf(clause.SYMBOL), clause.VALUE, "}, but it is ",
                          is.empty() ? "empty" : is, hasOnline ? ", the studio says " + Online(clause.VALUE) : "");
    return false;
  }
  return true;
}

bool KVOPSCondition::NamesItsValue(std::string_view value) {
  return !IsOnline(value) || std::count(value.begin(), value.end(), '_') > 2;
}

std::string KVOPSCondition::GetConditionValue(const std::string& key, const Table& event) {
  if (const Value* told = event.Find(key); told && !told->ToText().empty()) return told->ToText();
  const auto& player = KVOPSUserPortrait::Instance();
  if (const int number = player.GetUserPortraitByInt(key)) return fmt::to_string(number);
  if (const float number = player.GetUserPortraitByFloat(key); number != 0) return fmt::to_string(number);
  return player.GetUserPortraitByStr(key).value_or("");
}

bool CheckRuleType(const std::string& type, const std::string& condition, const Table& event) {
  if (type == OF_PLAYER) return KVOPSCondition::AnalyzingCondition(condition);
  return type == OF_EVENT && KVOPSCondition::AnalyzingCondition(condition, &event);
}

void KVOPSABTest::ABTest(const Table& event) {
  const KVLog::Context context(Enum_Log::ABTest);
  KVDUserData& player = KVDUserData::GetInstance();
  for (const KVOTestListModel& test : KVOPStrategy::Instance().GetTestList()) {
    if (FindKey(player.m_ABTestTagList, test.ID) != player.m_ABTestTagList.end()) continue;
    if (!CheckRuleType(test.TYPE, test.CONDITION, event)) continue;
    const std::string group = getWeightItem(ParseDic(test.ACTION));
    if (group.empty()) continue;
    player.AddABTest(test.ID, group);
    KVLog::Log_ABTest(1, test.ID, ": ", group);
  }
}
}  // namespace Korvo
