#pragma once
#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

struct LevelModeData {
  ELevelMode ModeType{};
  std::vector<int> SelectBuff;  // buffs that the player takes into battles of this mode
  FIELDS(ModeType, SelectBuff)
};

// In which mode the player looks at the levels, and what he takes along into battles of each.
class LevelModes final : public DataBase<LevelModes> {
 public:
  void Init() override;

  bool IsLevelModeUnlocked() const;
  ELevelMode CurMode() const { return _curMode; }
  void SetLevelMode(ELevelMode mode);
  struct ModeBuffs {
    int max = 0;  // how many the player may take along
    std::vector<int> pool;
  };
  static ModeBuffs GetModeBuffs(ELevelMode mode);
  static std::string GetModeName(ELevelMode mode);  // in its colour
  LevelModeData GetLevelModeData(ELevelMode mode) const;
  void SaveLevelModeData(ELevelMode mode, const std::vector<int>& selectBuff);

 private:
  void SelectDefaultLevelModeBuffs();

  ELevelMode _curMode = ELevelMode::Normal;
  SerializeDictionary<int, LevelModeData> _dicLevelModeData{"LevelModule.DicLevelModeData"};
};
