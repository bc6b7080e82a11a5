#include "player/ChallengeModule.h"

#include "config/Levels.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"
#include "player/TimesModule.h"
#include "player/UnlockManager.h"

void ChallengeModule::Init() {
  Log::Info("ChallengeModule.Init");
  UpdateRed();
  AddListener<EGameEvent::DayChange>([this] { UpdateRed(); });
  AddListener<EGameEvent::TimesChange>([this] { UpdateRed(); });
}

void ChallengeModule::PassLevel(EChallengeType type, int level) {
  ChallengeData data = GetChallengeData(type);
  if (data.Level <= level && DragonLevelConfig::Get(level + 1)) data.Level = level + 1;
  data.TopLevel = level;
  _data.SetValue(static_cast<int>(type), data);
}

void ChallengeModule::CleanLevel(EChallengeType type) {
  const ChallengeCfg* challenge = ChallengeConfig::Get(type);
  const DragonLevelCfg* level = DragonLevelConfig::Get(GetChallengeData(type).TopLevel);
  if (!challenge || !level || level->CleanReward.empty()) return;
  // Each sweep of a day pays the next tier, and all that follow the last one.
  const auto tiers = level->CleanReward.Groups();
  const int used = TimesModule::GetMaxTimesByAd(challenge->CleanAd) - TimesModule::GetTimesByAd(challenge->CleanAd);
  const int tier = std::clamp(used - 1, 0, static_cast<int>(tiers.size()) - 1);
  RewardManager::GetReward(ToRewardShow(tiers[static_cast<std::size_t>(tier)].Pairs()));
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
