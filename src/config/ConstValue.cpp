#include "config/ConstValue.h"

#include "engine/Log.h"

namespace {
// "1;2;3|100;200", group by group. Nothing if a part is no number.
template <class T>
std::vector<std::vector<T>> ParseGroups(std::string_view text, bool parse(std::string_view, T&)) {
  std::vector<std::vector<T>> groups(1);
  for (std::size_t start = 0; start <= text.size();) {
    const std::size_t end = std::min(text.find_first_of(";|", start), text.size());
    if (!parse(text.substr(start, end - start), groups.back().emplace_back())) return {};
    if (end < text.size() && text[end] == '|') groups.emplace_back();
    start = end + 1;
  }
  return groups;
}

bool FillRecord(const FieldRef& record, const std::vector<int>& numbers) {
  std::vector<FieldRef> fields;
  record.type->fields(record.value, fields);
  if (numbers.size() < fields.size()) return false;
  for (std::size_t i = 0; i < fields.size(); ++i) fields[i].As<int>() = numbers[i];
  return true;
}

bool FillMap(OrderedMap<int, int>& map, const std::vector<std::vector<int>>& groups) {
  if (groups.size() < 2) return false;
  for (std::size_t i = 0; i < std::min(groups[0].size(), groups[1].size()); ++i) {
    if (map.Contains(groups[0][i])) return false;
    map[groups[0][i]] = groups[1][i];
  }
  return true;
}
}  // namespace

bool ConstValue::Set(const ConstCfg& row) {
  ConstValue all;
  const FieldRef constant = FindField(TypeOf<ConstValue>::type, &all, row.key);
  if (!constant.type) return false;
  switch (constant.type->kind) {
    case Type::Int: constant.As<int>() = row.value_1; return true;
    case Type::Float:
      if (!row.value_2) return false;
      constant.As<float>() = static_cast<float>(row.value_1) / static_cast<float>(row.value_2);
      return true;
    case Type::Text: constant.As<std::string>() = row.value_3; return true;
    case Type::Vec2: {
      const auto numbers = ParseGroups<float>(row.value_3, ParseFloat);
      if (numbers.empty() || numbers[0].size() < 2) return false;
      constant.As<glm::vec2>() = {numbers[0][0], numbers[0][1]};
      return true;
    }
    default: break;
  }
  const auto groups = ParseGroups<int>(row.value_3, ParseInt);
  if (groups.empty()) return false;
  if (constant.type->kind == Type::Record) return FillRecord(constant, groups[0]);
  if (constant.type->kind == Type::Map) {
    OrderedMap<int, int> map;
    if (!FillMap(map, groups)) return false;
    constant.As<OrderedMap<int, int>>() = std::move(map);
    return true;
  }
  if (constant.type->itemType->kind == Type::Int) {
    constant.As<std::vector<int>>() = groups[0];
    return true;
  }
  std::vector<WeightRule> rules(groups.size());
  for (std::size_t i = 0; i < groups.size(); ++i)
    if (!FillRecord({&TypeOf<WeightRule>::type, &rules[i]}, groups[i])) return false;
  constant.As<std::vector<WeightRule>>() = std::move(rules);
  return true;
}

void ConstValue::Init() {
  for (std::string_view name : FieldNames())
    if (const ConstCfg* row = ConstConfig::Get(name); row && !Set(*row))
      Log::Error("the constant {0} keeps its value: its row does not fit", name);
}
