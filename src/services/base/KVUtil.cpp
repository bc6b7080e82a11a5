#include "services/base/KVUtil.h"

#include <cmath>

#include "engine/Json.h"
#include "engine/Random.h"
#include "services/base/KVLog.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"

namespace Korvo {
std::string Value::ToText() const {
  struct Writer {
    std::string operator()(std::monostate) const { return {}; }
    std::string operator()(bool flag) const { return flag ? TRUE_TEXT : FALSE_TEXT; }
    std::string operator()(std::int64_t number) const { return fmt::to_string(number); }
    std::string operator()(float number) const { return fmt::to_string(number); }
    std::string operator()(double number) const { return fmt::to_string(number); }
    std::string operator()(const std::string& text) const { return text; }
    std::string operator()(const std::shared_ptr<const Table>&) const { return {}; }
  };
  return std::visit(Writer(), _value);
}

bool KVUtil::IsEditor() { return !Channel::Instance().hasNativeSide; }

// ---- texts

std::string KVUtil::ConcatKey(std::initializer_list<std::string_view> parts) {
  return fmt::to_string(fmt::join(parts, "_"));
}

std::vector<std::string> KVUtil::GetStringBySplit(std::string_view text, char symbol, std::size_t most) {
  std::vector<std::string> pieces;
  for (std::size_t end; pieces.size() + 1 < most && (end = text.find(symbol)) != text.npos; text.remove_prefix(end + 1))
    pieces.emplace_back(text.substr(0, end));
  pieces.emplace_back(text);
  return pieces;
}

std::string KVUtil::GetRandomStr(std::string_view value) {
  const auto pieces = GetStringBySplit(value, '|', value.size() + 1);
  return pieces[static_cast<std::size_t>(Random::Looks().Int(0, static_cast<int>(pieces.size())))];
}

// ---- numbers

namespace {
template <class T>
T Parse(bool (*parse)(std::string_view, T&), std::string_view text, const char* warning = nullptr) {
  T value{};
  if (parse(text, value)) {
    if constexpr (std::is_integral_v<T>)
      return value;
    else if (std::isfinite(value))
      return value;
  }
  if (warning) KVLog::Log_Warning(warning, text);
  return {};
}
}  // namespace

int KVUtil::ParseInt(std::string_view text) { return Parse(::ParseInt, text); }
double KVUtil::ParseDouble(std::string_view text) { return Parse(::ParseDouble, text); }
std::int64_t KVUtil::ParseLong(std::string_view text) { return Parse(::ParseInt64, text, "no whole number: "); }
float KVUtil::ParseFloat(std::string_view text) { return Parse(::ParseFloat, text, "no number: "); }

double KVUtil::GetFloatBy2Decimal(double value) {
  constexpr double HUNDRED = 100 + 1e-10;  // 19.99 is stored as a hair less
  return std::trunc(value * HUNDRED) / 100;
}

float KVUtil::GetFloatToTruncateString(std::string_view input, int decimalPlaces) {
  const double factor = std::pow(10, decimalPlaces);
  return static_cast<float>(std::trunc(static_cast<double>(Parse(::ParseFloat, input)) * factor) / factor);
}

int KVUtil::GetRandomRange(int min, int max) { return Random::Looks().Int(min, max + 1); }

// ---- JSON

namespace {
bool IsJson(const std::string& text) {
  const bool isWrapped =
      text.size() > 1 && ((text.front() == '{' && text.back() == '}') || (text.front() == '[' && text.back() == ']'));
  return isWrapped && FindJsonError(text) == text.npos;
}
std::string ValueToJson(const Value& value) {
  if (value.IsNone()) return "null";
  if (const Table* table = value.AsTable()) return KVUtil::GetJsonByHashtable(*table);
  std::string text = value.ToText();
  return IsJson(text) ? text : ToJson(text);
}
// {...} or [...] out of what `write` says of each item.
template <class List, class Write>
std::string Join(char open, const List& list, char close, Write write) {
  std::string json(1, open);
  for (const auto& item : list) {
    if (json.size() > 1) json += ',';
    json += write(item);
  }
  return json + close;
}
}  // namespace

std::string KVUtil::GetJsonByHashtable(const Table& table) {
  return Join('{', table, '}', [](const auto& entry) { return ToJson(entry.first) + ':' + ValueToJson(entry.second); });
}
std::string KVUtil::GetJsonByHashtable(std::span<const Table> tables) {
  return Join('[', tables, ']', [](const Table& table) { return GetJsonByHashtable(table); });
}
std::string KVUtil::GetJsonByList(std::span<const KVSKeySValueModel> list) {
  return Join('{', list, '}',
              [](const KVSKeySValueModel& item) { return ToJson(item.key) + ':' + ToJson(item.value); });
}

std::optional<std::string> KVUtil::Amend(const FieldRef& field, std::string_view value) {
  if (!field.type) return {};
  double number = 0;
  switch (field.type->kind) {
    case Type::Float:
    case Type::Double:  // "nan" would spoil a sum for good
      if (!::ParseDouble(value, number) || !std::isfinite(number)) return {};
      break;
    case Type::Text:
    case Type::Int:
    case Type::Int64: break;
    default: return {};
  }
  return FromText(field, value) ? std::optional(ToText(field)) : std::nullopt;
}

Task<> KVUtil::IE_DelayTimeFunc(double seconds, std::function<void()> action) {
  co_await Seconds(seconds);
  action();
}
Task<> KVUtil::IE_RealtimeFunc(double seconds, std::function<void()> action) {
  co_await UnscaledSeconds(seconds);
  action();
}
}  // namespace Korvo
