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

Current Read(const std::string& key, const Table* event) {
  if (const Value* told = event ? event->Find(key) : nullptr) {
    if (told->IsText()) return {0, told->ToText()};
    return {KVUtil::ParseDouble(told->ToText()), {}};
  }
  const auto& player = KVOPSUserPortrait::Instance();
  if (const int number = player.GetUserPortraitByInt(key)) return {static_cast<double>(number), {}};
  if (const float number = player.GetUserPortraitByFloat(key); number != 0) return {static_cast<double>(number), {}};
  if (const std::string text = player.GetUserPortraitByStr(key); !text.empty()) return {0, text};
  const FieldRef field = KVDUserData::GetInstance().Field(key);
  return {0, field.type && field.type->kind == Type::Text ? std::optional(std::string()) : std::nullopt};
}

// "online_int_3_min_day": the value of "min_day", or 3. Nothing if it is not written like that.
std::optional<std::string> Online(const std::string& value) {
  if (!value.starts_with(KVOPSCondition::ONLINE)) return value;
  const auto parts = KVUtil::GetStringBySplit(value, '_', 4);
  if (parts.size() < 4) {
    KVLog::Log_Warning("the strategy names no value of the studio: ", value);
    return {};
  }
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
    const std::optional<std::string> value = Online(piece);
    return value && (current.text ? *current.text == *value : current.number == KVUtil::ParseInt(*value));
  });
}

bool Holds(const KVOMathModel& clause, const Current& current) {
  switch (clause.SYMBOL) {
    case ESign::Equal: return IsOneOf(clause, current);
    case ESign::NotEqual: return !clause.VALUE.empty() && !IsOneOf(clause, current);
    case ESign::Contains: return current.text && current.text->find(clause.VALUE) != std::string::npos;
    case ESign::NotContains: return !current.text || current.text->find(clause.VALUE) == std::string::npos;
    case ESign::LastDigit:
      return std::any_of(clause.pieces.begin(), clause.pieces.end(), [&](const std::string& piece) {
        const std::optional<std::string> value = Online(piece);
        return value && std::fmod(current.number, 10) == KVUtil::ParseInt(*value);
      });
    case ESign::AddRandom:
    case ESign::RandomText: return true;
    default: break;
  }
  const std::optional<std::string> value = Online(clause.VALUE);
  if (!value) return false;
  const double limit = static_cast<double>(KVUtil::ParseFloat(*value));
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
    KVLog::Log_Strategy_1("not {", clause.KEY, TextOf(clause.SYMBOL), clause.VALUE, "}: it is ",
                          current.text ? *current.text : fmt::to_string(current.number));
    return false;
  }
  return true;
}

std::string KVOPSCondition::GetConditionValue(const std::string& key, const Table& event) {
  if (key.empty()) return {};
  const Current current = Read(key, &event);
  return current.text ? *current.text : current.number != 0 ? fmt::to_string(current.number) : std::string();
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
