#pragma once
#include "engine/Task.h"
#include "framework/DataBase.h"
#include "framework/SavedTime.h"

// Stamina, a prop that levels and patrols cost. It comes back with time up to a maximum, also while the game is closed;
// ads and diamonds add to it beyond that.
class StaminaModule final : public DataBase<StaminaModule> {
 public:
  void Init() override;

  static int CurrentStamina();
  static int MaxStamina();  // with what the player bought on top
  static bool IsFull() { return CurrentStamina() >= MaxStamina(); }
  double GetNaturalRecoverRemainingTime() const;  // seconds until the next point, 0 if it is full

  // False if there is too little, or no patrol is left today.
  bool ConsumeStamina(int amount);
  bool ConsumeForLevel();
  bool ConsumeForPatrol();

  void RecoverByAd();
  void RecoverByDiamond();  // shows where to get diamonds if there are too few

 private:
  void RecoverByTime();
  static void Buy(int amount);
  Task<> Recover();

  SerializeTime _lastRecoverTime{"Stamina.LastRecoverTime"};  // UTC; the next point counts from here
};
