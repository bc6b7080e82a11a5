#include "player/LevelModule.h"

#include "config/Levels.h"
#include "player/RedManager.h"
#include "player/RewardManager.h"

namespace {
void Append(std::vector<RewardShow>& all, const std::vector<RewardShow>& more) {
  all.insert(all.end(), more.begin(), more.end());
}
}  // namespace

void LevelModule::Init() {
  if (const auto all = GetModeLevel(ELevelMode::Normal); !all.empty())
    _currLevel.Set(std::clamp(CurrLevel(), 1, all.back()->ID));  // the file may be damaged
  Advance();  // this version may have more levels than the one in which the player won the last
  UpdateRedDot();
}

LevelData& LevelModule::Record(int level) {
  LevelData& data = _dicLevelData.Edit()[level];
  data.ID = level;
  data.BoxStatus.resize(3);
  return data;
}

void LevelModule::Advance() {
  while (IsWon(CurrLevel()) && LevelConfig::Get(CurrLevel() + 1)) _currLevel.Add(1);
}

int LevelModule::GetTotalStarByMode(ELevelMode mode) const {
  int sum = 0;
  for (const auto& [id, data] : _dicLevelData.Get())
    if (ModeOf(id) == mode) sum += data.Star;
  return sum;
}

std::vector<const LevelCfg*> LevelModule::GetModeLevel(ELevelMode mode) {
  std::vector<const LevelCfg*> rows;
  for (const LevelCfg& row : LevelConfig::GetList())
    if (ModeOf(row.ID) == mode) rows.push_back(&row);
  std::sort(rows.begin(), rows.end(), [](auto* a, auto* b) { return a->ID < b->ID; });
  return rows;
}

// ---- from the battle

void LevelModule::EnterLevel(int level) {
  _topEnterLevel.Set(std::max(TopEnterLevel(), NumberOf(level)));
  GlobalEvent::DispatchEvent<EGameEvent::EnterLevel>(level);
}

void LevelModule::PassLevel(bool isPass, int level, int wave, int star, bool updateRanking) {
  LevelData& data = Record(level);
  data.TopWave = std::max(data.TopWave, wave);
  if (isPass) {
    data.Star = std::max(data.Star, star);
    Advance();
    for (int i = 0; i < std::min(star, 3); ++i) {
      EBoxStatus& box = data.BoxStatus[static_cast<std::size_t>(i)];
      if (box == EBoxStatus::NotReceive) box = EBoxStatus::CanGetReceived;
    }
    _winningStreak.Add(1);
  } else {
    _winningStreak.Set(0);
  }
  if (updateRanking) GlobalEvent::DispatchEvent<EGameEvent::PassWave>(level);
  if (!isPass) return;
  UpdateRedDot();
  GlobalEvent::DispatchEvent<EGameEvent::PassLevel>(level);
}

void LevelModule::UpdateLevelWave(int level, int wave) {
  if (wave <= GetLevelData(level).TopWave) return;
  Record(level).TopWave = wave;
  GlobalEvent::DispatchEvent<EGameEvent::PassWave>(level);
}

// ---- star boxes

bool LevelModule::HasUnreceivedBox(ELevelMode mode) const {
  const auto& all = _dicLevelData.Get();
  return std::any_of(all.begin(), all.end(), [mode](const auto& entry) {
    const auto& boxes = entry.second.BoxStatus;
    return (mode == ELevelMode::All || ModeOf(entry.first) == mode) &&
           std::count(boxes.begin(), boxes.end(), EBoxStatus::CanGetReceived);
  });
}

std::vector<RewardShow> LevelModule::GetLevelStarBoxReward(int level, int star) {
  const LevelCfg* row = LevelConfig::Get(level);
  if (!row) return {};
  const auto box = static_cast<std::size_t>(std::clamp(star - 1, 0, 2));
  const auto ids = row->BoxRewardValue.Groups();
  const auto counts = row->BoxRewardNum.Groups();
  if (box >= ids.size()) return {};
  const std::vector<int> props = ids[box].Numbers();
  std::vector<int> numbers = box < counts.size() ? counts[box].Numbers() : std::vector<int>();
  numbers.resize(props.size(), 1);
  return MergeRewardShow(ToRewardShow(props, numbers));
}

bool LevelModule::OpenBoxes(LevelData& data, std::vector<RewardShow>& rewards) {
  bool isAny = false;
  for (std::size_t i = 0; i < data.BoxStatus.size(); ++i) {
    if (data.BoxStatus[i] != EBoxStatus::CanGetReceived) continue;
    data.BoxStatus[i] = EBoxStatus::ReceivedReward;
    Append(rewards, GetLevelStarBoxReward(data.ID, static_cast<int>(i) + 1));
    isAny = true;
  }
  return isAny;
}

void LevelModule::Give(const std::vector<RewardShow>& rewards) {
  RewardManager::GetReward(rewards);
  UpdateRedDot();
}

void LevelModule::ReceiveBox(int level) {
  std::vector<RewardShow> rewards;
  if (OpenBoxes(Record(level), rewards))
    Give(rewards);
  else
    Log::Warn("get level star box failed,level:{0}", level);
  GlobalEvent::DispatchEvent<EGameEvent::LevelReceiveBox>();
}

void LevelModule::ReceiveAllBox() {
  std::vector<RewardShow> rewards;
  bool isAny = false;
  for (auto& [id, data] : _dicLevelData.Edit()) isAny |= OpenBoxes(data, rewards);
  if (!isAny) return;
  Give(rewards);
  GlobalEvent::DispatchEvent<EGameEvent::LevelReceiveBox>();
}

void LevelModule::UpdateRedDot() {
  RedManager& red = RedManager::Instance();
  for (ELevelMode mode : MODES)
    red.SetRed(ERedType::LEVEL_OVERVIEW_REWARD_NORMAL + static_cast<int>(mode), HasUnreceivedBox(mode));
  red.SetRed(ERedType::LEVEL_OVERVIEW_REWARD, HasUnreceivedBox(ELevelMode::All));
}

// ---- previews

std::vector<int> LevelModule::GetCurrLevelMonsterList(int level) {
  std::vector<const MonsterInfoCfg*> kinds;
  auto add = [&](const std::vector<IntPair>& group) {
    for (const IntPair& entry : group) {
      const MonsterCfg* monster = MonsterConfig::Get(entry.first);
      const MonsterInfoCfg* kind = monster ? MonsterInfoConfig::Get(monster->MonsterInfoId) : nullptr;
      if (kind && !std::count(kinds.begin(), kinds.end(), kind)) kinds.push_back(kind);
    }
  };
  if (const LevelCfg* row = LevelConfig::Get(level))
    for (int id : row->WaveID)
      if (const WaveCfg* wave = WaveConfig::Get(id)) {
        add(wave->Group_1.Pairs());
        add(wave->Group_2.Pairs());
        for (const auto& hole : wave->Raid.Groups()) add(hole.Pairs());
      }
  std::sort(kinds.begin(), kinds.end(),
            [](auto* a, auto* b) { return std::pair(a->Quality, a->ID) < std::pair(b->Quality, b->ID); });
  std::vector<int> ids;
  for (const MonsterInfoCfg* kind : kinds) ids.push_back(kind->ID);
  return ids;
}

OrderedMap<EAttr, float> LevelModule::GetMonsterAttr(int monster, int waveRow) {
  const MonsterCfg* row = MonsterConfig::Get(monster);
  const WaveCfg* wave = WaveConfig::Get(waveRow);
  if (!row) return {};
  auto raise = [wave](double value, std::size_t index) {
    const bool isRaised = wave && index < wave->Amplification.size();
    return static_cast<float>(isRaised ? value * (100 + wave->Amplification[index]) / 100 : value);
  };
  OrderedMap<EAttr, float> attributes;
  attributes[EAttr::Atk] = raise(row->Atk, 1);
  attributes[EAttr::Hp] = raise(row->HP, 0);
  attributes[EAttr::Speed] = static_cast<float>(row->Speed);
  return attributes;
}

EXPORT_MODULE(LevelModule)
