#include <glm/geometric.hpp>

#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyFlame.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "engine/Random.h"
#include "engine/Time.h"

// What enemies throw at the home and all who stand for it.
namespace {
bool IsOurs(const ActorBase& actor) {
  const EActorType type = actor.ActorType();
  return actor.IsCanAtk() &&
         (type == EActorType::Building || type == EActorType::TowerSummon || type == EActorType::Wall);
}
}  // namespace

// ---- for a while, as areas

class BulletEnemy : public BulletNormalBase {
 protected:
  bool CheckActorType(EActorType type) const final {
    return type == EActorType::Building || type == EActorType::TowerSummon || type == EActorType::Wall;
  }
};
EXPORT_CLASS(BulletEnemy)

// A breath of fire, as long as the mouth is open.
class BulletFlame final : public BulletEnemy {
 protected:
  void OnShow() override {
    BulletEnemy::OnShow();
    const auto* enemy = dynamic_cast<const ActorEnemyFlame*>(Attacker());
    if (!enemy) return Hide();
    const Affine mouth = enemy->Mouth().World();
    object->position = _curPos = mouth.at;
    SetRot(mouth.Turn({1, 0}));
  }
  void Move() override {}
};
EXPORT_CLASS(BulletFlame)

// Lies on its target and hurts all who came into it, again and again.
class BulletTrap final : public BulletEnemy {
 protected:
  void OnShow() override {
    BulletEnemy::OnShow();
    const ActorBase* target = _target.Get();
    const SkillBase* skill = Skill();
    if (!skill || !target || target->Hp() <= 0) return Hide();
    _interval = _time = 1 / skill->GetAttr(EAttr::AtkSpeed);
    object->position = _curPos = target->WorldPos();
    object->rotation = 0;
    _caught.clear();
  }
  void OnUpdate() override {
    if (_hideTime <= 0) return;
    _hideTime -= GameTime::Delta();
    if (_hideTime <= 0) return Hide();
    _time += GameTime::Delta();
    if (_time < _interval) return;
    _time = 0;
    ActorList<ActorBase> caught;
    for (const Ref<ActorBase>& actor : _caught)
      if (actor) caught.Add(*actor.Get());
    for (ActorBase* actor : caught) actor->OnHurt(_damage, _cfg->Hit, _cfg->HitSound);
  }
  void OnHit(ActorBase& actor) override {
    if (IsOurs(actor)) _caught.push_back(&actor);
  }

 private:
  std::vector<Ref<ActorBase>> _caught;
  float _interval = 1, _time = 0;
};
EXPORT_CLASS(BulletTrap)

// Flattens towers around who strikes. Without a time of its own only one, and if there is none it does not lie in wait.
class BulletDestroyTower final : public BulletEnemy {
 protected:
  void OnShow() override {
    BulletEnemy::OnShow();
    _isOne = _hideTime == 0;
    if (_isOne) _hideTime = .2f;
    object->rotation = 0;
    if (const ActorBase* attacker = Attacker()) object->position = _curPos = attacker->WorldPos();
  }
  void Move() override {}
  void OnHit(ActorBase& actor) override {
    if (!dynamic_cast<ActorTower*>(&actor)) return;
    DamageData last = _damage;
    last.TargetID = actor.InsID();
    ShowHit(actor.WorldPos());
    actor.OnDead(last);
    if (_isOne) Hide();
  }

 private:
  bool _isOne = false;
};
EXPORT_CLASS(BulletDestroyTower)

// ---- once

// Flies straight and never goes on; with a Radius it hurts all around.
class BulletEnemy2 final : public BulletBase {
 protected:
  void OnHit(ActorBase& actor) override {
    if (IsOurs(actor)) DoDamage(actor);
  }
  void DoDamage(ActorBase& target) override {
    const ActorBase* attacker = Attacker();
    const float radius = attacker ? SkillRadius() : 0;
    if (radius > 0) {
      ShowHit(target.WorldPos(), radius);
      for (ActorBase* actor :
           BattleManager::GetAreaTarget(target.WorldPos(), radius, attacker->TargetTypes(), attacker->AtkActorTypes()))
        actor->OnHurt(_damage);
    } else {
      target.OnHurt(_damage, _cfg->Hit, _cfg->HitSound);
    }
    Hide();
  }
};
EXPORT_CLASS(BulletEnemy2)

// Lobbed over everybody: high up, or after a drop of `downDistance` on a curve to either side.
class BulletEnemy3 final : public BulletBase {
 public:
  float downDistance = 0, downSpeed = .03f;  // units, and units a frame
  FIELDS_OF(BulletBase, downDistance, downSpeed)

 protected:
  void OnShow() override {
    SetContact(false);
    _down = downDistance;
    if (_down <= 0) Throw();
  }
  void OnUpdate() override {
    if (_down > 0) {
      _curPos.y -= downSpeed;
      object->position = _curPos;
      if ((_down -= downSpeed) <= 0) Throw();
      return;
    }
    MoveTo(_arc.Step(GameTime::Delta()));
    if (_arc.IsOver()) Land();
  }
  void OnTouchSide() override {}

 private:
  void Throw() {
    const glm::vec2 to = _damage.Pos;
    const float speed = static_cast<float>(_cfg->Speed) * .01f, span = glm::distance(_curPos, to);
    if (downDistance > 0)
      _arc.Begin(_curPos, (_curPos + to) / 2.f + Random::Rules().InCircle(span), to, speed);
    else
      _arc.BeginHigh(_curPos, to, 3, speed);
  }
  void Land() {
    const ActorBase* attacker = Attacker();
    const float radius = Skill() ? SkillRadius() : 0;
    ShowHit(_curPos, std::max(1.f, radius));
    if (radius > 0) {
      for (ActorBase* actor :
           BattleManager::GetAreaTarget(_curPos, radius, attacker->TargetTypes(), attacker->AtkActorTypes()))
        actor->OnHurt(_damage);
    } else if (ActorBase* target = _target.Get()) {
      target->OnHurt(_damage);
    }
    Hide();
  }

  Arc _arc;
  float _down = 0;  // still to drop
};
EXPORT_CLASS(BulletEnemy3)
