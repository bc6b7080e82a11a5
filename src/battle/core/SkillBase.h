#pragma once
#include "battle/core/ActorBase.h"
#include "config/Skills.h"

// What an actor does again and again, or when the player asks: shoot, summon, strike. Made from its row and owned by
// one actor.
//
// A kind counts its cool-down in Update, makes a hit, lets the actor attack with it and then restarts the cool-down by
// SkillBase::DoSkill. Skills are told in this order: constructor, Init, Update while the fight runs and the actor may
// act, Release. Tie what waits to `life`.
class SkillBase : public AttributeOwner {
 public:
  explicit SkillBase(int id);
  SkillBase(const SkillBase&) = delete;

  Life life;  // from Init to Release

  // ---- for kinds to override
  virtual void Init(ActorBase& actor);
  virtual void Update() {}
  virtual void DoSkill();                            // the base only restarts the cool-down
  void OnAttrChange() override;                      // its own numbers or the actor's
  virtual void OnTargetHurt(const DamageData& hit);  // hands on the buffs of its row
  virtual void Release() { life.End(); }
  virtual void ClearCD() { _cdTime = 0; }

  // A hit on the actor's target; none without a target.
  virtual std::optional<DamageData> CreateDamage();
  virtual DamageData CreateNoTargetDamage();
  virtual float GetCri() const;  // what a critical hit is multiplied by; up to 1: it is none
  void RollCritical(DamageData& hit) const { hit.SetCritical(GetCri()); }

  // ---- what it is
  int ID() const { return _cfg.ID; }
  const SkillCfg& Cfg() const { return _cfg; }
  ActorBase* GetActor() const { return _actor; }
  float CdMax() const { return _cdMax; }  // seconds
  float CdTime() const { return _cdTime; }
  float CdPercent() const { return _cdMax > 0 ? _cdTime / _cdMax : 0; }  // still to wait, 0 to 1

  // ---- its numbers: the row's, and what buffs add to them. addActor: with the actor's own.
  float GetAttr(EAttr type, bool useBonus = true, bool addActor = false) const;
  int GetAttrInt(EAttr type, bool useBonus = true, bool addActor = false) const;

 protected:
  void CountDown();  // a frame of the cool-down, and DoSkill at its end
  // Announces the hit, lets the actor attack with it and tells that it is done. False if somebody called it off.
  bool Cast(DamageData& hit);
  DamageData NewDamage() const;  // CreateNoTargetDamage before buffs hear of it

  ActorBase* _actor = nullptr;
  float _cdTime = 0, _cdMax = 0;

 private:
  const SkillCfg& _cfg;  // rows never change or move
};
