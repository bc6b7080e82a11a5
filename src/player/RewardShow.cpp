#include "player/RewardShow.h"

#include "config/Props.h"
#include "engine/Log.h"

std::vector<RewardShow> ToRewardShow(const std::vector<int>& ids, const std::vector<int>& counts) {
  std::vector<RewardShow> rewards;
  for (std::size_t i = 0; i < std::min(ids.size(), counts.size()); ++i) {
    if (PropConfig::Get(ids[i]))
      rewards.push_back({ids[i], counts[i]});
    else
      Log::Error("道具表中没有道具id为:{0}的数据", ids[i]);
  }
  return rewards;
}

std::vector<RewardShow> ToRewardShow(const std::vector<IntPair>& pairs) {
  std::vector<int> ids, counts;
  for (const auto& [id, count] : pairs) {
    ids.push_back(id);
    counts.push_back(count);
  }
  return ToRewardShow(ids, counts);
}

std::vector<RewardShow> MergeRewardShow(const std::vector<RewardShow>& rewards) {
  std::vector<RewardShow> merged;
  for (const RewardShow& reward : rewards) {
    auto same = std::find_if(merged.begin(), merged.end(), [&](const RewardShow& r) { return r.ID == reward.ID; });
    if (same == merged.end())
      merged.push_back(reward);
    else
      same->Num += reward.Num;
  }
  return merged;
}
