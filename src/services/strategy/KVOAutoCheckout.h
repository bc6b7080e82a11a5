#pragma once
#include "services/strategy/Model.h"

namespace Korvo {
// A mistake in the strategy. `list` is the name of the list in the document, `row` counts from 0.
struct StrategyFault {
  std::string list;
  std::size_t row;
  std::string field, reason;
};

// Finds what the strategy says but cannot mean: names that nothing has, numbers that are none. It accepts whatever
// works. The packer refuses a strategy with faults; testers see them in their panel.
class KVOAutoCheckout {
 public:
  static std::vector<StrategyFault> Check(const KVOPStrategyModel& strategy);
  static int StartCheckout();  // the one that holds; its faults go into the log. How many there are.
};
}  // namespace Korvo
