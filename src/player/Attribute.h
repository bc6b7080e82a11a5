#pragma once
#include <cmath>

#include "config/Enums.h"
#include "engine/OrderedMap.h"
#include "engine/Recycle.h"

// Every number that shapes a fight is the sum of what several sources add to it. An entry says who added how much, so
// that it can be taken out again. Values are the integers of the tables; a type's row says what they are divided by
// and which other type raises them.
struct AttributeData {
  AttributeData(EAttr id, int value, EAttrFrom from, int fromID = 0);  // nothing, and a line in the log, without a row

  EAttr Type{};
  EAttrFrom From{};
  int IValue = 0;
  int FromID = 0;  // the buff, skill or the like
  float FValue = 0;
};

// That share of an amount. Shares are floats, but a fifth of 100 has to be 20 and not a hair more.
inline double ShareOf(double amount, float share) { return amount * std::round(share * 10000.) / 10000; }

// Whatever takes attributes from the player's progress.
class IAttributeHost {
 public:
  virtual ~IAttributeHost() = default;
  virtual void AddAttr(EAttr type, int value, EAttrFrom from, int fromID = 0) = 0;
};

class Attribute final : public IAttributeHost {
 public:
  Attribute() = default;
  Attribute(std::span<const EAttr> types, std::span<const int> values, EAttrFrom from, int fromID = 0) {
    AddAttr(types, values, from, fromID);
  }

  void AddAttr(EAttr type, int value, EAttrFrom from, int fromID = 0) override {
    _list.emplace_back(type, value, from, fromID);
  }
  void AddAttr(std::span<const EAttr> types, std::span<const int> values, EAttrFrom from, int fromID = 0);
  void Add(const AttributeData& data) { _list.push_back(data); }
  void Add(const Attribute& other) { _list.insert(_list.end(), other._list.begin(), other._list.end()); }
  // In place of the newest entry of that type.
  void SetAttr(EAttr type, int value, EAttrFrom from, int fromID = 0);
  void Remove(EAttr type);
  // All entries of the same type, value and source (who added it included) as one of these.
  void Remove(const Attribute& other);
  void Clear() { _list.clear(); }

  // The sum, raised by its bonus: base x (1 + bonus). The bonus may have a bonus of its own.
  float GetAttr(EAttr type, bool useBonus = true) const;
  int GetAttrInt(EAttr type, bool useBonus = true) const;  // of the undivided values, rounded down

  std::span<const AttributeData> ListAttr() const { return _list; }
  OrderedMap<EAttr, float> GetAllAttrView() const;  // what each type sums up to without its bonus, for who shows them

 private:
  std::vector<AttributeData, Recycle::Allocator<AttributeData>> _list;
};

// Somebody with attributes, who hears of each change.
class AttributeOwner : public IAttributeHost {
 public:
  const Attribute& Attr() const { return _attr; }
  float GetAttr(EAttr type, bool useBonus = true) const { return _attr.GetAttr(type, useBonus); }
  int GetAttrInt(EAttr type, bool useBonus = true) const { return _attr.GetAttrInt(type, useBonus); }
  void AddAttr(const Attribute& attr) {
    _attr.Add(attr);
    OnAttrChange();
  }
  void AddAttr(EAttr type, int value, EAttrFrom from, int fromID = 0) override {
    _attr.AddAttr(type, value, from, fromID);
    OnAttrChange();
  }
  void SetAttr(EAttr type, int value, EAttrFrom from) {
    _attr.SetAttr(type, value, from);
    OnAttrChange();
  }
  void RemoveAttr(const Attribute& attr) {
    _attr.Remove(attr);
    OnAttrChange();
  }
  void RemoveAttr(EAttr type) {
    _attr.Remove(type);
    OnAttrChange();
  }
  void ClearAttr() {
    _attr.Clear();
    OnAttrChange();
  }
  virtual void OnAttrChange() {}

 protected:
  Attribute _attr;
};
