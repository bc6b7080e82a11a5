#pragma once
#include <vector>

class BattleModeBase;

// The cards that a player chooses when his bar of Sparks is full, or when a drop brings a choice.
class CardChoices {
 public:
  explicit CardChoices(BattleModeBase& mode);

  // One more choice of three cards, at least `mast` of them of defence. One that comes while the fight does not run
  // waits for it, also across a kill.
  void Choose(int mast);
  void CheckChoice();  // the bar is full, or a choice waits
  bool OpenChoice();   // whatever the fight does; false if none is due

 private:
  void OnChooseBuff(std::vector<int>& buffs);

  BattleModeBase& _mode;
};
