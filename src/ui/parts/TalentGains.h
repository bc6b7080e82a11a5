#pragma once
#include <string>

#include "config/Progress.h"

// What talents give, in words.
std::string TargetName(ETalentTarget target);  // "Towers: "
std::string GainsOf(const TalentCfg& row);     // "Towers: Attacks a second +1%", a line each

// Calls f(target, attribute, value) for all that a talent gives: each of its targets gets everything.
template <class F>
void ForEachGain(const TalentCfg& row, F f) {
  for (ETalentTarget target : row.TargetType)
    for (std::size_t i = 0; i < std::min(row.AttriType.size(), row.AttriValue.size()); ++i)
      f(target, row.AttriType[i], row.AttriValue[i]);
}
