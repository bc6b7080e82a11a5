/*
 * Compares the rows of waves, levels and dragon levels with each other and with the boards they
 * are played on, and reports what does not fit. CheckLevels walks the three tables and hands each
 * row to the function for its kind, so the tables must be filled before it runs. No row is changed
 * here: findings go to the TableRows passed in, with the row and the field they concern. A level
 * whose map is not among the boards skips the comparisons that need one.
 */
#include "config/Levels.h"

#include "pack/checks/checks.h"

namespace {
void CheckWave(const TableRows& rows, const WaveCfg& wave) {
  if (wave.Amplification.size() != 2)
    rows.Report(wave, "Amplification", "needs two numbers: percent more hit points, percent more attack");
  const auto counts = [&](std::string_view field, const auto& group) {
    if (!ArePairs(group)) rows.Report(wave, field, PAIRS);
  };
  counts("Group_1", wave.Group_1);
  counts("Group_2", wave.Group_2);
  for (const auto& group : wave.Raid.Groups()) counts("Raid", group);
  for (const auto& box : wave.DropBox.Groups()) counts("DropBox", box);
  if (wave.Group_1.empty() && wave.Group_2.empty() && wave.Raid.empty())
    rows.Report(wave, "Group_1", "nobody comes in this wave");
  for (const auto* group : {&wave.Group_1, &wave.Group_2})
    for (const IntPair& entry : group->Pairs())
      if (const MonsterCfg* enemy = MonsterConfig::Get(entry.first); enemy && (enemy->HP < 1 || !enemy->MonsterInfoId))
        rows.Report(wave, "Group_1", fmt::format("{} is no enemy: it has no HP or no MonsterInfoId", enemy->ID));
  for (const auto& box : wave.DropBox.Groups())
    for (const IntPair& drop : box.Pairs())
      if (drop.first == 7 || drop.first == 103)
        rows.Report(wave, "DropBox", fmt::format("a box never drops the prop {}", drop.first));
  const auto start = SplitText(wave.RaidStart, '|');
  int tick = 0;
  if (start.size() == 2) {
    if (!ParseInt(start[0], tick) || tick < 1) rows.Report(wave, "RaidStart", "begins with the tick, from 1 on");
    rows.Refer(wave, "RaidStart", "Template", start[1]);
  } else if (!start.empty()) {
    rows.Report(wave, "RaidStart", "is written like 3:eff_raid");
  }
}

void CheckLevel(const TableRows& rows, const LevelCfg& level, const Boards& boards) {
  const auto board = boards.find(level.Map);
  for (std::size_t i = 0; i < level.WaveID.size(); ++i) {
    // Level 12 wants 1201 for its first wave and 1203 for its third, where i is 2. Two digits are
    // left for the wave, so a 101st wave would want 1301, which is the first of level 13.
    const int expected = level.ID * 100 + static_cast<int>(i) + 1;
    if (level.WaveID[i] != expected)
      rows.Report(level, "WaveID", fmt::format("wave {} of level {} is called {}", i + 1, level.ID, expected));
    // Looked up by the ID as written, not by the expected one, so a misnumbered wave is still held
    // against the board.
    const WaveCfg* wave = WaveConfig::Get(level.WaveID[i]);
    if (!wave || board == boards.end()) continue;
    if (!wave->Group_2.empty() && board->second.map.RoadPath().size() < 2)
      rows.Report(*wave, "Group_2", fmt::format("{} has only one road", level.Map));
    // Each group of Raid needs a side hole of its own: three groups on a board with two are
    // reported.
    if (wave->Raid.Groups().size() > board->second.layout.raids.size())
      rows.Report(*wave, "Raid",
                  fmt::format("{} has only {} side holes", level.Map, board->second.layout.raids.size()));
  }
  const auto ids = level.BoxRewardValue.Groups();
  const auto counts = level.BoxRewardNum.Groups();
  // The sizes come first because the loop reads three entries of both lists. It stops at the first
  // pair that differs: groups of 2, 2 and 3 props with 2, 2 and 2 counts fail at i = 2.
  bool isSound = ids.size() == 3 && counts.size() == 3;
  for (std::size_t i = 0; isSound && i < 3; ++i) isSound = ids[i].Numbers().size() == counts[i].Numbers().size();
  if (!isSound)
    rows.Report(level, "BoxRewardValue", "needs three groups of props with their counts, one for each star");
}

void CheckDragon(const TableRows& rows, const DragonLevelCfg& level, const Boards& boards) {
  if (const auto board = boards.find(level.Map); board != boards.end())
    if (!level.SegmentGroup_2.empty() && board->second.map.RoadPath().size() < 2)
      rows.Report(level, "SegmentGroup_2", fmt::format("{} has only one road", level.Map));
  for (const auto& group : level.WinReward.Groups())
    if (!ArePairs(group)) rows.Report(level, "WinReward", PAIRS);
  for (const auto& group : level.CleanReward.Groups())
    if (!ArePairs(group)) rows.Report(level, "CleanReward", PAIRS);
  const auto progress = level.ProgressReward.Numbers();
  // In 0:30:2301 30:60:2302 the boxes stand at 2 and 5. An incomplete tail is reported below, but
  // the whole triples before it are still referred to.
  for (std::size_t i = 2; i < progress.size(); i += 3)
    rows.Refer(level, "ProgressReward", "RewardBoxCfg", fmt::to_string(progress[i]));
  if (progress.size() % 3) rows.Report(level, "ProgressReward", "is written like 0:30:2301 30:60:2302");
}

}  // namespace

void CheckLevels(const TableRows& rows, const Boards& boards) {
  for (const WaveCfg& wave : WaveConfig::GetList()) CheckWave(rows, wave);
  for (const LevelCfg& level : LevelConfig::GetList()) CheckLevel(rows, level, boards);
  for (const DragonLevelCfg& level : DragonLevelConfig::GetList()) CheckDragon(rows, level, boards);
}
