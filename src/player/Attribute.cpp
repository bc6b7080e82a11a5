#include "player/Attribute.h"

#include <cmath>

#include "config/Skills.h"
#include "engine/Log.h"

AttributeData::AttributeData(EAttr id, int value, EAttrFrom from, int fromID) {
  const AttributeCfg* row = AttributeConfig::Get(id);
  if (!row) {
    Log::Error("------attr type not find:{0}", static_cast<int>(id));
    return;
  }
  Type = id;
  From = from;
  IValue = value;
  FromID = fromID;
  FValue = static_cast<float>(value) / static_cast<float>(row->Divide);
}

void Attribute::AddAttr(std::span<const EAttr> types, std::span<const int> values, EAttrFrom from, int fromID) {
  for (std::size_t i = 0; i < std::min(types.size(), values.size()); ++i) AddAttr(types[i], values[i], from, fromID);
}

void Attribute::SetAttr(EAttr type, int value, EAttrFrom from, int fromID) {
  auto found = std::find_if(_list.rbegin(), _list.rend(), [&](const AttributeData& data) { return data.Type == type; });
  if (found == _list.rend())
    AddAttr(type, value, from, fromID);
  else
    *found = AttributeData(type, value, from, fromID);
}

void Attribute::Remove(EAttr type) {
  std::erase_if(_list, [&](const AttributeData& data) { return data.Type == type; });
}

void Attribute::Remove(const Attribute& other) {
  std::erase_if(_list, [&](const AttributeData& mine) {
    return std::any_of(other._list.begin(), other._list.end(), [&](const AttributeData& data) {
      return data.Type == mine.Type && data.IValue == mine.IValue && data.From == mine.From &&
             data.FromID == mine.FromID;
    });
  });
}

OrderedMap<EAttr, float> Attribute::GetAllAttrView() const {
  OrderedMap<EAttr, float> sums;
  for (const AttributeData& data : _list) sums[data.Type] += data.FValue;
  return sums;
}

float Attribute::GetAttr(EAttr type, bool useBonus) const {
  float sum = 0;
  for (const AttributeData& data : _list)
    if (data.Type == type) sum += data.FValue;
  if (!useBonus || std::abs(sum) <= 0.0001f) return sum;
  const AttributeCfg* row = AttributeConfig::Get(type);
  return row && row->BonusID != EAttr{} ? static_cast<float>(ShareOf(sum, 1 + GetAttr(row->BonusID))) : sum;
}

int Attribute::GetAttrInt(EAttr type, bool useBonus) const {
  int sum = 0;
  for (const AttributeData& data : _list)
    if (data.Type == type) sum += data.IValue;
  if (!useBonus || sum == 0) return sum;
  const AttributeCfg* row = AttributeConfig::Get(type);
  if (!row || row->BonusID == EAttr{}) return sum;
  return static_cast<int>(std::floor(ShareOf(sum, 1 + GetAttr(row->BonusID))));
}
