#pragma once
#include <span>

#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

// What is open to the player: features, towers, heroes, heads. Each has a row of UnLockCfg that says when. Progress
// opens what has become due and announces it; what opens through a card chosen in a battle stays open for good.
class UnlockManager final : public DataBase<UnlockManager> {
 public:
  static constexpr int AUTO_MERGE = 124, STORAGE = 201, TALENT = 301, DRAGON = 401, VIP = 501, TOWER_LOCK = 601,
                       LEVEL_MODES = 701, BASE_UPGRADE = 801, LIMIT_GAIN = 901;

  void Init() override;

  static bool GetIsUnlockById(int id);
  static bool OpensPicture(int id);                     // of the player, or its frame
  static std::string GetUnlockTip(int id);              // how it opens, for the player
  static std::vector<int> GetUnlockByLevel(int level);  // what winning that level opens
  static int GetNextUnlockLevel();                      // the next that opens something; the greatest int if none does
  void CheckUnlock();
  void OnShown(std::span<const int> ids);  // the player has seen that they are open

 private:
  static void OpenKinds();  // of towers and heroes that are due
  void Grant(int id);       // opens it, tells of it and lets its pop-up wait for the main menu
  static void Show(int id);
  void OnBattleChoice(EUnlockType type, std::span<const int> buffs);

  SerializeList<int> _listUnlockedID{"UnlockManager.ListUnlockedID"};
  SerializeList<int> _listToShow{"UnlockManager.ListToShow"};  // open, and the player does not know it
};
