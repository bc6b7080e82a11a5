#pragma once
#include "battle/core/ActorBase.h"
#include "config/Skills.h"
#include "engine/Collider.h"

// Whatever flies and hits. This one flies straight: at a target it strikes when it passes him, otherwise whom it
// touches, each once, and goes through as many as its hit says.
//
// A kind overrides what differs and is named by its template, whose Collider watches the layer Enemy. Bullets fly in
// every state of the battle and stand still with the game. They end by Hide.
class BulletBase : public Touching {
 public:
  void Show(int cfgID, glm::vec2 start, glm::vec2 dir, const DamageData& hit);
  virtual void Hide();

  void OnCreated() override;
  void OnFrame() override;
  void OnTouch(Collider& own, Collider& other) final;
  void OnPart(Collider& own, Collider& other) final;

 protected:
  virtual void OnShow() {}               // may hide it at once
  virtual void OnUpdate();               // flies
  virtual void CheckOut();               // beyond the board?
  virtual void OnTouchSide();            // it is
  virtual void OnHit(ActorBase& actor);  // touched somebody
  virtual void OnOut(ActorBase&) {}      // and left him
  virtual void DoDamage(ActorBase& target);

  void MoveTo(glm::vec2 pos);  // and points there
  void SetRot(glm::vec2 dir);  // pictures point up
  void SetContact(bool on);    // hits whom it touches
  // Everybody within reach of a blast, each with a copy of the hit.
  void HurtArea(glm::vec2 centre, float radius, int targetTypes, bool useBodyPos);
  ActorBase* Attacker() const;

  const BulletCfg* _cfg = nullptr;
  DamageData _damage;
  Ref<ActorBase> _target;
  glm::vec2 _curPos{0, 0}, _speed{0, 0}, _dir{0, 0};  // place, units a second, the last step
  Collider* _collider = nullptr;                      // without one it only hits its target
  std::vector<int> _listHit;                          // instance ids
  bool _isShow = false;
};

// A beam or an area that lasts for a while and follows attacker and target.
class BulletNormalBase : public BulletBase {
 protected:
  void OnShow() override;
  void OnUpdate() override;
  void OnHit(ActorBase& actor) override;
  virtual void Move();
  virtual bool CheckActorType(EActorType type) const = 0;  // whom it hurts

  Ref<ActorBase> _actor;
  float _hideTime = 0;  // seconds left; 0: no limit
};
