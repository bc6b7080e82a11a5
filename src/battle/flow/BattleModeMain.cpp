#include "battle/flow/BattleModeMain.h"

#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/run/BattleModule.h"
#include "framework/Chance.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "player/LevelModule.h"

namespace {
// Calls f(queue) for every road and then every side hole.
template <class F>
void ForEachQueue(BattleWaves& waves, F f) {
  for (BattleWaves::Queues* queues : {&waves.roads, &waves.raids})
    for (auto& [line, queue] : *queues) f(queue);
}
}  // namespace

void BattleModeMain::OnStart() {
  _levelCfg = LevelConfig::Get(LevelID());
  if (!_levelCfg) return;
  _waveMax = static_cast<int>(_levelCfg->WaveID.size());
  BattleRoot::Instance().LoadMap(_levelCfg->MapBg, _levelCfg->IsEvening ? EVENING : Colour());
  BattleRoot::Instance().sceneCamera->heightAxis = {0, 1};
  PlayAudio(_levelCfg->Music);
  LevelModule::Instance().EnterLevel(LevelID());

  std::vector<int> monsters;
  for (int wave = 1; wave <= _waveMax; ++wave)
    if (const WaveCfg* row = GetWave(wave))
      for (const auto* group : {&row->Group_1, &row->Group_2})
        for (const IntPair& entry : group->Pairs()) monsters.push_back(entry.first);
  BattleModule::Instance().SetLevelMonsterTypes(TypesOf(monsters));
}

const WaveCfg* BattleModeMain::GetWave(int wave) const {
  return _levelCfg && wave >= 1 && wave <= _waveMax
             ? WaveConfig::Get(_levelCfg->WaveID[static_cast<std::size_t>(wave - 1)])
             : nullptr;
}

void BattleModeMain::CreateWave(bool isRecover, bool needBuilding) {
  BattleModeBase::CreateWave(isRecover, needBuilding);
  const WaveCfg* row = GetWave(_wave);
  if (!row) return;
  Log::Info("CreateWave: {0}", row->ID);
  BattleModule& run = BattleModule::Instance();
  if (isRecover) run.CountContinue();

  const auto percent = [&](std::size_t i) { return i < row->Amplification.size() ? row->Amplification[i] * 100 : 0; };
  waves.attr.Clear();
  waves.attr.AddAttr(EAttr::HpBonus, percent(0), EAttrFrom::Buff);
  waves.attr.AddAttr(EAttr::AtkBonus, percent(1), EAttrFrom::Buff);

  // With one road both groups come on it, one after the other.
  const int second = buildings.Map().RoadPath().size() > 1 ? 1 : 0;
  waves.roads.clear();
  GenerateGroup(row->Group_1, 0, row->MonsterSpeechNum, waves.roads[0]);
  GenerateGroup(row->Group_2, second, row->MonsterSpeechNum, waves.roads[second]);
  const auto groups = row->Raid.Groups();
  for (std::size_t i = 0; i < std::min(groups.size(), run.Data()->MapData.raids.size()); ++i)
    for (const IntPair& entry : groups[i].Pairs())
      for (int n = 0; n < entry.second; ++n)
        waves.raids[static_cast<int>(i)].push_back({.ID = entry.first, .Line = static_cast<int>(i), .IsRaid = true});

  std::size_t count = 0;
  ForEachQueue(waves, [&](BattleWaves::Queue& queue) { count += queue.size(); });
  ForEachQueue(waves, [&](BattleWaves::Queue& queue) {
    for (CreateMonsterInfo& info : queue) info.Exp = static_cast<float>(row->WaveExp) / static_cast<float>(count);
  });
  DealBoxes(*row);

  if (needBuilding) {
    const int coins = row->Coin + (buildings.Home() ? static_cast<int>(buildings.Home()->GetAttr(EAttr::Coin)) : 0);
    if (run.AddWaveCoin(coins))
      GlobalEvent::DispatchEvent<EGameEvent::BattleDrop>(RunProp::PENNIES, coins, 10,
                                                         BattleRoot::WorldPosToScreen({0, 0}));
  }
  waves.CreateRaidHole();
  if (const std::vector<std::string> start = SplitText(row->RaidStart, '|'); start.size() == 2) {
    waves.raidStartTick = std::atoi(start[0].c_str());
    waves.raidStartEffect = start[1];
  }
}

void GenerateGroup(const ListText<" ;|", MonsterCfg>& group, int line, int speakers, BattleWaves::Queue& queue) {
  const std::size_t first = queue.size();
  std::vector<std::size_t> silent;
  std::optional<std::size_t> boss;
  for (const IntPair& entry : group.Pairs())
    for (int n = 0; n < entry.second; ++n) {
      const MonsterCfg* row = MonsterConfig::Get(entry.first);
      if (row && row->Quality == EEnemyQuality::Boss) boss = queue.size();
      silent.push_back(queue.size());
      queue.push_back({.ID = entry.first, .Line = line});
    }
  if (boss) {
    queue[*boss].IfSpeech = true;
    silent.erase(silent.begin() + static_cast<std::ptrdiff_t>(*boss - first));
  }
  for (; speakers > 0 && !silent.empty(); --speakers) {
    const int drawn = Random::Rules().Int(0, static_cast<int>(silent.size()));
    queue[silent[static_cast<std::size_t>(drawn)]].IfSpeech = true;
    silent.erase(silent.begin() + drawn);
  }
}

// Each box goes to one of those who come early. Those opened before the run was resumed are not dealt again.
void BattleModeMain::DealBoxes(const WaveCfg& row) {
  std::vector<CreateMonsterInfo*> carriers;
  ForEachQueue(waves, [&](BattleWaves::Queue& queue) {
    const std::size_t early = std::min(queue.size(), queue.size() * 3 / 10 + 2);
    for (std::size_t i = 0; i < early; ++i) carriers.push_back(&queue[i]);
  });
  if (carriers.empty()) return;
  const auto boxes = row.DropBox.Groups();
  for (std::size_t i = static_cast<std::size_t>(BattleModule::Instance().Data()->WaveBox); i < boxes.size(); ++i) {
    CreateMonsterInfo* carrier = Util::RandomInList(carriers);
    const auto rewards = boxes[i].Pairs();
    if (SplitText(boxes[i], '|').size() % 2)
      Log::Error("==========wave drop box config error:{0}", row.ID);
    else if (rewards.empty())
      Log::Error("----------wave drop box config error:{0}", row.ID);
    for (const IntPair& reward : rewards) carrier->AddReward(reward.first, reward.second);
  }
}

// The first wave in which a player meets it, for the preview of levels.
void BattleModeMain::Meet(int monster) {
  auto& met = BattleModule::Instance().MonsterAppearWave;
  if (const WaveCfg* row = GetWave(std::clamp(_wave, 1, _waveMax)); row && !met.ContainsKey(monster))
    met.SetValue(monster, row->ID);
}

std::string BattleModeMain::GetShowWave() const {
  const int mode = static_cast<int>(LevelModule::ModeOf(LevelID()));
  const std::string name = "(" + Util::GetLocalize(fmt::format("level_mode_name_{}", mode)) + ")";
  return BattleModeBase::GetShowWave() + " " + Util::GetLocalize(fmt::format("level_mode_color_{}", mode), name);
}

void BattleModeMain::Revive() {
  BattleModule::Instance().CountRevive();
  BattleModeBase::Revive();
}
