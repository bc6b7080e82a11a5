#pragma once
#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedTime.h"

struct BaseUpgradeCfg;

// The levels of the base, bought one after the other in the order of the table. They make the home stronger, give it
// buffs, and bring cards to choose from in battles.
class BaseCultivateModule final : public DataBase<BaseCultivateModule> {
 public:
  void Init() override;

  bool IsUnlocked() const;
  int CurLevel() const { return _curLevel.Get(); }  // the last one that was bought, 0 for none
  int GetNextLevel() const;                         // 0 at the highest
  bool CanUpgrade() const;                          // it can be paid
  bool Upgrade();

  // Of all levels that were bought. Attributes are the integers of the tables.
  OrderedMap<EAttr, int> GetTotalAttributes() const;
  std::vector<int> GetUnlockedBuffIds() const;
  std::vector<int> GetUnlockedRandBuffIds() const;
  OrderedMap<EAttr, int> GetNextLevelAttributes() const;  // what the next one would add

  std::vector<const BaseUpgradeCfg*> BuffLevels() const;  // the levels that bring a buff or cards

  // Cards that were not there yet in the last battle.
  const std::vector<int>& FreshRandBuffList() const { return _freshRandBuffList.Get(); }

  // Until then the player does not want to be asked about what is missing.
  SerializeTime SkipPromptUntilDate{"BaseCultivate.SkipPromptUntilDate"};

 private:
  std::span<const BaseUpgradeCfg> Bought(std::string_view purpose = "") const;
  void Tell(std::string_view who, const std::string& what) const;
  void CheckRed();

  SerializeInt _curLevel{"BaseCultivate.CurLevel", 0};
  SerializeList<int> _freshRandBuffList{"BaseCultivate.FreshRandBuffList"};
};
