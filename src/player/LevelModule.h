#pragma once
#include <array>

#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"
#include "player/RewardShow.h"

struct LevelCfg;

enum class EBoxStatus { NotReceive, CanGetReceived, ReceivedReward };

struct LevelData {
  int ID = 0;
  int TopWave = 0;  // waves finished, in the best attempt
  int Star = 0;
  std::vector<EBoxStatus> BoxStatus = std::vector<EBoxStatus>(3);  // one box for each star
  FIELDS(ID, TopWave, Star, BoxStatus)
};

// How far the player has come. A level goes by its id, mode x 10000 + number.
class LevelModule final : public DataBase<LevelModule> {
 public:
  static constexpr int MODE = 10000;  // from a level to the same one in the next mode
  static constexpr std::array MODES{ELevelMode::Normal, ELevelMode::Hero, ELevelMode::Epic};
  static ELevelMode ModeOf(int level) { return static_cast<ELevelMode>(level / MODE); }
  static int NumberOf(int level) { return level % MODE; }
  static constexpr int CHAPTER = 10;  // levels
  static int ChapterOf(int level) { return (NumberOf(level) - 1) / CHAPTER + 1; }

  void Init() override;

  int CurrLevel() const { return _currLevel.Get(); }  // the next to win, in the normal mode; at the end the last
  bool IsWon(int level) const { return level < CurrLevel() || GetLevelStar(level) > 0; }
  int TopEnterLevel() const { return _topEnterLevel.Get(); }
  int WinningStreak() const { return _winningStreak.Get(); }
  LevelData GetLevelData(int level) const { return _dicLevelData.GetValue(level, {.ID = level}); }
  int GetLevelStar(int level) const { return GetLevelData(level).Star; }
  int GetTotalStarByMode(ELevelMode mode) const;
  static std::vector<const LevelCfg*> GetModeLevel(ELevelMode mode);

  // ---- from the battle
  void EnterLevel(int level);
  void PassLevel(bool isPass, int level, int wave, int star, bool updateRanking = true);
  void UpdateLevelWave(int level, int wave);

  // ---- star boxes
  bool HasUnreceivedBox(ELevelMode mode) const;                               // one that is earned
  static std::vector<RewardShow> GetLevelStarBoxReward(int level, int star);  // what the box of a star holds
  void ReceiveBox(int level);                                                 // all that are earned
  void ReceiveAllBox();

  // ---- previews
  static std::vector<int> GetCurrLevelMonsterList(int level);  // kinds of enemies, the weakest first
  static OrderedMap<EAttr, float> GetMonsterAttr(int monster, int waveRow);

 private:
  LevelData& Record(int level);
  void Advance();
  bool OpenBoxes(LevelData& data, std::vector<RewardShow>& rewards);
  void Give(const std::vector<RewardShow>& rewards);
  void UpdateRedDot();

  SerializeInt _currLevel{"LevelModule.CurrLevel", 1};
  SerializeInt _winningStreak{"LevelModule.WinningStreak", 0};
  SerializeInt _topEnterLevel{"LevelModule.TopEnterLevel", 1};
  SerializeDictionary<int, LevelData> _dicLevelData{"LevelModule.DicLevelData"};
};
