#pragma once
#include "engine/Fields.h"

// A count of one prop: the one form in which the game hands over rewards and shows them.
struct RewardShow {
  int ID = 0, Num = 0;
  FIELDS(ID, Num)
  bool operator==(const RewardShow&) const = default;
  std::string ToString() const { return fmt::format("{}:{}", ID, Num); }  // 1:500, for logs
};

// Of a reward that waits to be taken.
enum class ERewardStatus { Invalid, CanGet, HasGet };

// One line for each id; ids without a prop are logged and left out.
std::vector<RewardShow> ToRewardShow(const std::vector<int>& ids, const std::vector<int>& counts);
std::vector<RewardShow> ToRewardShow(const std::vector<struct IntPair>& pairs);
// One line for each prop, in the order in which they came.
std::vector<RewardShow> MergeRewardShow(const std::vector<RewardShow>& rewards);
