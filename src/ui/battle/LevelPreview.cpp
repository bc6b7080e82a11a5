#include "ui/battle/LevelPreview.h"

#include "battle/flow/BattleModeBase.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "player/ChallengeModule.h"
#include "player/LevelModule.h"

std::vector<int> GetLevelMonsters() {
  const BattleModeBase* mode = BattleManager::BattleMode();
  if (!mode) return {};
  if (mode->BattleType() == EBattleType::Main) return LevelModule::GetCurrLevelMonsterList(mode->LevelID());
  std::vector<int> kinds;
  for (int kind : ChallengeModule::GetMonsterInfoList(EChallengeType::Dragon, mode->LevelID()))
    if (std::find(kinds.begin(), kinds.end(), kind) == kinds.end()) kinds.push_back(kind);
  return kinds;
}

bool IsListStep() {
  const GuideCfg* step = BattleManager::GuideStep();
  return step && step->ID == 10603;
}

std::vector<int> PlaceMonsters(std::vector<int> kinds, std::size_t places) {
  constexpr std::size_t BOSS = 2, AIR = 11;
  std::vector<const MonsterInfoCfg*> rows;  // the strongest first
  for (int kind : kinds)
    if (const MonsterInfoCfg* row = MonsterInfoConfig::Get(kind)) rows.push_back(row);
  std::sort(rows.begin(), rows.end(), [](const MonsterInfoCfg* a, const MonsterInfoCfg* b) {
    return std::pair(a->Quality, a->ID) > std::pair(b->Quality, b->ID);
  });

  std::vector<int> placed(places);
  // The weakest that fit take these places.
  const auto fill = [&](std::size_t from, std::size_t to, auto fits) {
    for (std::size_t i = rows.size(); i-- > 0 && from < std::min(to, places);)
      if (fits(*rows[i])) {
        placed[from++] = rows[i]->ID;
        rows.erase(rows.begin() + static_cast<std::ptrdiff_t>(i));
      }
  };
  fill(BOSS, BOSS + 1, [](const MonsterInfoCfg& row) { return row.Quality == EEnemyQuality::Boss; });
  fill(0, BOSS, [](const MonsterInfoCfg& row) { return row.ID / 10000 == 5; });
  fill(AIR, places, [](const MonsterInfoCfg& row) { return row.Type == EEnemyType::Fly; });
  auto next = rows.begin();
  for (std::size_t place = BOSS; place < std::min(AIR, places) && next != rows.end(); ++place)
    if (placed[place] == 0) placed[place] = (*next++)->ID;
  return placed;
}
