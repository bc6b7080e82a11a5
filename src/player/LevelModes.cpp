#include "player/LevelModes.h"

#include "config/ConstValue.h"
#include "framework/Util.h"
#include "player/LevelModule.h"
#include "player/UnlockManager.h"

void LevelModes::Init() {
  AddListener<EGameEvent::FunctionUnlock>([this](int unlock) {
    if (unlock == UnlockManager::LEVEL_MODES) SelectDefaultLevelModeBuffs();
  });
}

bool LevelModes::IsLevelModeUnlocked() const { return UnlockManager::GetIsUnlockById(UnlockManager::LEVEL_MODES); }

void LevelModes::SetLevelMode(ELevelMode mode) {
  if (IsLevelModeUnlocked()) _curMode = mode;
}

// "1-40101|2-40101;40102": for each mode how many, and which there are.
LevelModes::ModeBuffs LevelModes::GetModeBuffs(ELevelMode mode) {
  const auto modes = SplitText(ConstValue::LevelModeBuffPool, '|');
  const auto index = static_cast<std::size_t>(mode);
  const auto parts = index < modes.size() ? SplitText(modes[index], '-') : std::vector<std::string>();
  ModeBuffs buffs;
  if (parts.size() != 2 || !ParseInt(parts[0], buffs.max)) return {};
  buffs.pool = ReadNumbers(parts[1]);
  return buffs;
}

std::string LevelModes::GetModeName(ELevelMode mode) {
  const int number = static_cast<int>(mode);
  return Util::GetLocalize(fmt::format("level_mode_color_{}", number),
                           Util::GetLocalize(fmt::format("level_mode_name_{}", number)));
}

LevelModeData LevelModes::GetLevelModeData(ELevelMode mode) const {
  return _dicLevelModeData.GetValue(static_cast<int>(mode), {.ModeType = mode});
}

void LevelModes::SaveLevelModeData(ELevelMode mode, const std::vector<int>& selectBuff) {
  SetLevelMode(mode);
  _dicLevelModeData.SetValue(static_cast<int>(mode), {mode, selectBuff});
  GlobalEvent::DispatchEvent<EGameEvent::ModeChange>();
}

void LevelModes::SelectDefaultLevelModeBuffs() {
  for (ELevelMode mode : LevelModule::MODES) {
    if (!GetLevelModeData(mode).SelectBuff.empty()) continue;
    ModeBuffs buffs = GetModeBuffs(mode);
    buffs.pool.resize(std::min(buffs.pool.size(), static_cast<std::size_t>(std::max(buffs.max, 0))));
    _dicLevelModeData.SetValue(static_cast<int>(mode), {mode, buffs.pool});
  }
}

EXPORT_MODULE(LevelModes)
