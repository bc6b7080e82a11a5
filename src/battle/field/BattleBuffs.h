#pragma once
#include "battle/core/BattleManager.h"
#include "battle/core/SkillBase.h"

// Which buffs the battle gives to whom, by the binding of their rows, to new actors as well.
class BattleBuffs {
 public:
  BattleBuffs() = default;  // none
  explicit BattleBuffs(const Life& battle);

  // To all whom the buff's row binds it to; with a target to that one alone.
  void AddBuff(int buff, int target = 0, DamageData* hit = nullptr);
  void AddExtraBuff(int buff);
  // To this one, if the buff's row binds it to such as him.
  void CheckAndAddBuff(ActorBase& actor, int buff, float seconds = 0);
  // All that the battle holds for somebody new: cards, extra buffs, heroes' and mode buffs, timed gains.
  void Welcome(ActorBase& actor);
  std::vector<int> standing;                      // for the whole battle, besides cards
  static void DropUsed(std::vector<int>& buffs);  // those that did all they do when they were added

  SkillBase* GetSkill(int skill, int actor) const;
  SkillBase* CurrActorSkill() const { return _currActorSkill.Get(); }  // the one the player is aiming
  std::vector<BuffBase*> GetBuffListByTarget(int id, EBuffTargetType type) const;

 private:
  void AddTimedGains(ActorBase& actor);

  Ref<SkillBase> _currActorSkill;
};
