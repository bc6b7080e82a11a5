#include "player/ChallengeModule.h"

#include "config/Levels.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"
#include "player/TimesModule.h"
#include "player/UnlockManager.h"

namespace {
// Whoever has won a level may play the next.
bool Advance(ChallengeData& data) {
  const int next = data.Won() + 1;
  if (next == data.Level || !DragonLevelConfig::Get(next)) return false;
  data.Level = next;
  return true;
}
}  // namespace

void ChallengeModule::Init() {
  Log::Info("ChallengeModule.Init");
  // This version may have more levels than the one in which the player won the last.
  constexpr int DRAGON = static_cast<int>(EChallengeType::Dragon);
  if (ChallengeData data = _data.GetValue(DRAGON); Advance(data)) _data.SetValue(DRAGON, data);
  UpdateRed();
  AddListener<EGameEvent::DayChange>([this] { UpdateRed(); });
  AddListener<EGameEvent::TimesChange>([this] { UpdateRed(); });
  AddListener<EGameEvent::PassLevel>([this] { UpdateRed(); });
}

void ChallengeModule::PassLevel(EChallengeType type, int level) {
  ChallengeData data = GetChallengeData(type);
  data.TopLevel = level;
  data.Progress = std::max(data.Progress, level);
  Advance(data);
  _data.SetValue(static_cast<int>(type), data);
}

void ChallengeModule::TakeTry(EChallengeType type) {
  if (const ChallengeCfg* row = ChallengeConfig::Get(type)) TimesModule::UseTimes(row->ChallengeTimes);
}

void ChallengeModule::CleanLevel(EChallengeType type) {
  const ChallengeCfg* row = ChallengeConfig::Get(type);
  if (!row || GetChallengeData(type).TopLevel < 1) return;
  const int used = TimesModule::GetMaxTimesByAd(row->CleanAd) - TimesModule::GetTimesByAd(row->CleanAd);
  RewardManager::GetReward(GetCleanReward(type, used - 1));
}

// Each sweep of a day pays the next tier, and all that follow the last one.
std::vector<RewardShow> ChallengeModule::GetCleanReward(EChallengeType type, int sweep) const {
  const DragonLevelCfg* level = DragonLevelConfig::Get(GetChallengeData(type).TopLevel);
  if (!level || level->CleanReward.empty()) return {};
  const auto tiers = level->CleanReward.Groups();
  const auto tier = std::clamp<std::size_t>(static_cast<std::size_t>(std::max(0, sweep)), 0, tiers.size() - 1);
  return ToRewardShow(tiers[tier].Pairs());
}

std::vector<int> ChallengeModule::GetMonsterInfoList(EChallengeType type, int level) {
  const DragonLevelCfg* row = type == EChallengeType::Dragon ? DragonLevelConfig::Get(level) : nullptr;
  if (!row) return {};
  std::vector<int> monsters, kinds;
  for (const auto* group : {&row->SegmentGroup_1, &row->SegmentGroup_2})
    for (int id : *group)
      if (!std::count(monsters.begin(), monsters.end(), id)) monsters.push_back(id);
  for (std::size_t i = monsters.size(); i-- > 0;)
    if (const MonsterCfg* monster = MonsterConfig::Get(monsters[i]); monster && monster->MonsterInfoId > 0)
      kinds.push_back(monster->MonsterInfoId);
  return kinds;
}

void ChallengeModule::UpdateRed() {
  const ChallengeCfg* row = ChallengeConfig::Get(EChallengeType::Dragon);
  if (row && UnlockManager::GetIsUnlockById(UnlockManager::DRAGON))
    RedManager::Instance().SetRed(ERedType::GOLD_DRAGON, TimesModule::GetTimes(row->ChallengeTimes) > 0);
}

EXPORT_MODULE(ChallengeModule)
