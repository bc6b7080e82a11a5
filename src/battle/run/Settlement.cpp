#include "battle/run/Settlement.h"

#include <cmath>

#include "config/ConstValue.h"
#include "config/Levels.h"

namespace {
// Any part of a percent counts as a whole one, but not what arithmetic leaves behind.
int Percent(double share) { return static_cast<int>(std::ceil(share * 100 - 1e-4)); }

void Add(std::vector<RewardShow>& all, const std::vector<RewardShow>& more) {
  all.insert(all.end(), more.begin(), more.end());
}
}  // namespace

Settlement SettleLevel(const BattleData& run, bool isWin, double homeHealth, int topWave) {
  Settlement result{.kills = run.KillMonster};
  const LevelCfg* level = LevelConfig::Get(run.Level);
  if (!level) return result;
  int waves = static_cast<int>(level->WaveID.size());
  result.wave = isWin ? waves : std::max(0, run.Wave - 1);
  if (isWin) {
    const std::vector<int>& needed = ConstValue::SettleStarRange;
    for (std::size_t i = 0; i < needed.size(); ++i)
      if (Percent(homeHealth) >= needed[i]) result.stars = static_cast<int>(i) + 1;
  }
  auto rowOf = [&](int wave) { return WaveConfig::Get(level->WaveID[static_cast<std::size_t>(wave - 1)]); };
  if (result.wave >= 1 && result.wave <= waves)
    if (const WaveCfg* wave = rowOf(result.wave))
      Add(result.rewards, ToRewardShow(wave->SettleType, wave->SettleValue));
  for (int number = 1; topWave < result.wave && number <= std::min(result.wave, waves); ++number)
    if (const WaveCfg* wave = rowOf(number))
      Add(result.rewards, ToRewardShow(wave->FirstRewardType, wave->FirstRewardNum));
  result.rewards = MergeRewardShow(result.rewards);
  return result;
}

Settlement SettleDragon(const BattleData& run, bool isWin, double progress) {
  Settlement result{.kills = run.KillMonster};
  for (const auto& [prop, count] : run.DicCollect) result.rewards.push_back({prop, count});
  const DragonLevelCfg* level = DragonLevelConfig::Get(run.Level);
  if (!level) return result;
  // Least and most percent, and the box for what lies between.
  std::vector<int> ranges = level->ProgressReward.Numbers();
  for (std::size_t i = 0; i + 2 < ranges.size() && result.box == 0; i += 3)
    if (ranges[i] < Percent(progress) && Percent(progress) <= ranges[i + 1]) result.box = ranges[i + 2];
  if (isWin)
    for (const auto& group : level->WinReward.Groups())
      for (const IntPair& reward : group.Pairs()) result.rewards.push_back({reward.first, reward.second});
  result.rewards = MergeRewardShow(result.rewards);
  return result;
}
