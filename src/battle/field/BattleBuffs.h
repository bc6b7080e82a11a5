#pragma once
#include "battle/core/BattleManager.h"
#include "battle/core/SkillBase.h"

// Which buffs the battle gives to whom: by the binding of their rows, to new actors as well, and the cards a player
// chooses when his bar of Sparks is full.
class BattleBuffs {
 public:
  BattleBuffs() = default;  // none
  explicit BattleBuffs(BattleModeBase& mode);

  // To all whom the buff's row binds it to; with a target to that one alone.
  void AddBuff(int buff, int target = 0, DamageData* hit = nullptr);
  void AddExtraBuff(int buff);
  // All that the battle holds for somebody new: cards, extra buffs, heroes' and mode buffs, timed gains.
  void Welcome(ActorBase& actor);
  std::vector<int> standing;                      // for the whole battle, besides cards
  static void DropUsed(std::vector<int>& buffs);  // those that did all they do when they were added

  SkillBase* GetSkill(int skill, int actor) const;
  SkillBase* CurrActorSkill() const { return _currActorSkill.Get(); }  // the one the player is aiming
  std::vector<BuffBase*> GetBuffListByTarget(int id, EBuffTargetType type) const;

  // One more choice of three cards, at least `mast` of them of defence. One that comes while the fight does not run
  // waits for it, also across a kill.
  void Choose(int mast);
  void CheckChoice();  // the bar is full, or a choice waits
  bool OpenChoice();   // whatever the fight does; false if none is due

 private:
  void OnChooseBuff(std::vector<int>& buffs);
  void AddTimedGains(ActorBase& actor);

  BattleModeBase* _mode = nullptr;
  Ref<SkillBase> _currActorSkill;
};
