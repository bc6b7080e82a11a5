#pragma once
#include "battle/core/ActorBase.h"
#include "config/Skills.h"
#include "engine/Collider.h"

class ActorEnemyBase;

// Whatever flies and hits. This one flies straight: at a target it strikes when it passes him, otherwise whom it
// touches, each once, and goes through as many as its hit says.
//
// A kind overrides what differs and is named by its template, whose Collider watches the layer Enemy. Bullets fly in
// every state of the battle and stand still with the game. They end by Hide.
class BulletBase : public Touching {
 protected:
  // What every frame reads comes first.
  bool _isShow = false;
  glm::vec2 _curPos{0, 0}, _speed{0, 0}, _dir{0, 0};  // place, units a second, the last step
  Ref<ActorBase> _target;
  Collider* _collider = nullptr;  // without one it only hits its target

 public:
  std::vector<Bound<Object>> goSkins;  // one for each quality of who shoots, if it shows that
  FIELDS_OF(Component, goSkins)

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
  bool IsOut() const;                    // and beyond all who stand at its edge
  virtual void OnTouchSide();            // it is
  virtual void OnHit(ActorBase& actor);  // touched somebody
  virtual void OnOut(ActorBase&) {}      // and left him
  virtual void DoDamage(ActorBase& target);

  void MoveTo(glm::vec2 pos);  // and points there
  void SetRot(glm::vec2 dir);  // pictures point up
  void SetContact(bool on);    // hits whom it touches
  // Who is made of many pieces feels one pass once, however many of them it touches.
  bool Feels(const ActorEnemyBase& enemy);
  // Everybody within reach of a blast, each with a copy of the hit.
  void HurtArea(glm::vec2 centre, float radius, int targetTypes, bool useBodyPos = false);
  void ShowHit(glm::vec2 at, float scale = 1);  // as its row says
  ActorBase* Attacker() const;
  const SkillBase* Skill() const;  // of the attacker, that fired it
  float SkillRadius() const;       // 1 without a skill

  const BulletCfg* _cfg = nullptr;
  DamageData _damage;
  std::vector<int> _listHit;  // instance ids

 private:
  std::vector<std::pair<int, double>> _felt;  // who is made of pieces, and the game time of the last touch
  void ShowQuality();
};

// The way of what is lobbed: from one point to another over a third one, as fast as its length asks.
class Arc {
 public:
  void Begin(glm::vec2 from, glm::vec2 over, glm::vec2 to, float speed);
  // High over the board, as many spans up as `height` says.
  void BeginHigh(glm::vec2 from, glm::vec2 to, float height, float speed);
  glm::vec2 Step(float seconds);  // where it is after that time
  bool IsOver() const { return _time >= _duration; }
  float Left() const { return _duration - _time; }  // seconds
  glm::vec2 End() const { return _to; }

 private:
  glm::vec2 _from{0, 0}, _over{0, 0}, _to{0, 0};
  float _duration = 0, _time = 0;
};

// Falls where it appears, and is seen a little longer.
class BulletStrike : public BulletBase {
 public:
  float Duration = .833f, HitTime = .2f;  // seconds
  FIELDS_OF(BulletBase, Duration, HitTime)

 protected:
  void OnShow() override;
  void OnUpdate() override;
  virtual void Strike() = 0;

 private:
  float _time = 0;
  bool _isHit = false;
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
