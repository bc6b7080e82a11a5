#pragma once
#include "battle/core/ActorBase.h"
#include "config/Skills.h"

enum class EBuildingSelectState;

// What changes an actor or its hits for a while: a card, a slow, a burn. Made from its row and owned by one actor.
//
// It is told in this order: constructor, Init, AddLayer for every time it is added, then Update while the fight runs
// and Work whenever its row's trigger fires, at last Release. Tie what waits to `life`.
//
// It may End anywhere, and whatever it does to others may end it as well: the object lives on until the end of the
// frame, but its actor may be somebody else by then. So ask IsOver() before you go on after a hit.
class BuffBase : public AttributeOwner {
  float _timeLeft = 0;  // this and the next are read in every frame
  bool _isOver = false, _isTriggering = false;

 public:
  explicit BuffBase(int id);
  BuffBase(const BuffBase&) = delete;
  static void* operator new(std::size_t size) { return Recycle::Take(size); }
  static void operator delete(void* memory, std::size_t size) { Recycle::Return(memory, size); }

  Life life;  // from Init to Release

  // ---- for kinds to override
  virtual void Init(ActorBase& actor);
  virtual void AddLayer(DamageData* hit, float seconds);
  virtual void AddAgain(const DamageData*) {}  // when it has all its layers
  virtual void Update() {}                     // every frame of the fight
  // What it does when its row's trigger fires. `hit` is the one that did it, if there is one; changes to it count while
  // it is on its way. What only changes hits derives from HitBuff.
  virtual void Work(DamageData*) {}
  virtual bool IsReady(const DamageData*) const { return true; }  // for a trigger; otherwise it is not counted
  virtual float Lasts() const { return 0; }                       // seconds from each trigger on, 0: as long as before
  virtual void OnEnterRange([[maybe_unused]] int enemy) {}        // with the trigger InRange
  virtual void OnOutRange([[maybe_unused]] int enemy) {}
  virtual void OnActorStateChange(EBuildingSelectState) {}
  virtual bool CheckIgnoreBuff(const BuffCfg&) { return false; }  // keeps another buff away from its actor
  virtual void Release();

  // ---- for its actor
  void Step();             // a frame of the fight
  void Hear(DamageData&);  // a hit that its trigger may wait for
  // The trigger fired: counts it, then works. Overridden only by who counts in a way of his own.
  virtual void OnTrigger(DamageData* hit);

  // ---- what it is
  int ID() const { return _cfg.ID; }
  const BuffCfg& Cfg() const { return _cfg; }
  int Layer() const { return _layer; }
  ETriggerType TriggerType() const { return _cfg.TriggerType; }
  EBuffEffectType EffectType() const { return _cfg.EffectType; }
  ActorBase* GetActor() const { return _actor; }
  // It raises this skill, buff or kind of them.
  bool IsEffect(int id, EBuffTargetType type) const;

  // ---- its numbers: the row's, and what other buffs add to them. addActor: with the actor's own.
  float GetAttr(EAttr type, bool useBonus = true, bool addActor = false) const;
  int GetAttrInt(EAttr type, bool useBonus = true, bool addActor = false) const;

 protected:
  // The dice and the number of triggers allow it.
  bool IsTrigger(ETriggerType type) const;
  bool CheckTriggerCondition(const DamageData& hit) const;
  virtual void RegisterEvent();
  virtual bool StacksAttr() const { return true; }  // every further layer adds the row's numbers once more

  void LastFor(float seconds) { _timeLeft = seconds; }  // from now on; 0: until somebody takes it away
  void End();
  bool IsOver() const { return _isOver; }

  // What is seen while it lasts: the row's effect, on the actor's body.
  virtual void CreateEffect();
  void ShowEffect(glm::vec2 at, float scale);
  void HideEffect();
  Object* Effect() const { return _eff.Get(); }

  int _triggerTimes;  // left

 private:
  bool Concerns(const DamageData& hit) const;
  void AddAttrOf(const ActorBase& actor, EBuffTargetType type);

  const BuffCfg& _cfg;  // rows never change or move
  ActorBase* _actor = nullptr;
  int _layer = 0;
  Ref<Object> _eff;
};

// Changes hits on their way. Without one it does nothing and counts nothing.
class HitBuff : public BuffBase {
 public:
  using BuffBase::BuffBase;
  bool IsReady(const DamageData* hit) const override { return hit; }
  void Work(DamageData* hit) final { Change(*hit); }
  virtual void Change(DamageData& hit) = 0;
};
