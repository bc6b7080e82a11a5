#pragma once
#include <span>
#include <string>

#include "config/Enums.h"
#include "engine/OrderedMap.h"

class IAttributeHost;
struct AttributeCfg;

// What the player's progress adds to those who fight for him, and how attributes read as numbers.
class AttrManager {
 public:
  using Attributes = OrderedMap<EAttr, float>;

  // Talents, VIP privileges, and for the home the base upgrades.
  static void AddAdditionalAttr(IAttributeHost& host, ETalentTarget target);

  static std::string GetConfigAttrString(const AttributeCfg& row, int value);
  static void MergeBonusAttr(Attributes& attributes);  // raises each by its bonus, which then goes
};
