#include <glm/geometric.hpp>

#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "engine/Time.h"

// What towers shoot, where it is more than a straight shot.

// A great arrow goes through everybody.
class BulletTowerDP2 final : public BulletBase {
 protected:
  void DoDamage(ActorBase& target) override {
    _damage.Pass = 1;
    BulletBase::DoDamage(target);
  }
};
EXPORT_CLASS(BulletTowerDP2)

// A rocket bursts at the first hit, and at the edge of the board without harm.
class BulletTowerGSH final : public BulletBase {
 protected:
  void DoDamage(ActorBase& target) override {
    HurtArea(target.BodyPos(), Radius(), _damage.TargetTypes, true);
    OnTouchSide();
  }
  void OnTouchSide() override {
    ShowHit(_curPos, Radius());
    Hide();
  }

 private:
  float Radius() const {
    const ActorBase* attacker = Attacker();
    return attacker ? attacker->GetAttr(EAttr::Radius) : 1;
  }
};
EXPORT_CLASS(BulletTowerGSH)

// A bolt does the same on a smaller scale, to all whom its tower can hit.
class BulletTowerSD final : public BulletBase {
 protected:
  void DoDamage(ActorBase& target) override {
    const ActorBase* attacker = Attacker();
    const float radius = attacker ? attacker->GetAttr(EAttr::Radius) : 1;
    HurtArea(target.WorldPos(), radius, attacker ? attacker->TargetTypes() : GROUND);
    ShowHit(_curPos, radius * 2);
    Hide();
  }

 private:
  static constexpr int GROUND = 1 << static_cast<int>(EEnemyType::Ground);
};
EXPORT_CLASS(BulletTowerSD)

// Rolls on as a wave that grows, over everybody, until it has come far enough.
class BulletTowerSD2 final : public BulletBase {
 protected:
  void OnShow() override {
    _target = {};
    SetContact(true);
    _from = _curPos;
    _reach = _damage.Attr->GetAttr(EAttr::BulletDistance);
    _growTime = _damage.Attr->GetAttr(EAttr::ChangeDuration);
    _fullSize = _damage.Attr->GetAttr(EAttr::ChangeSize);
    _size = object->scale.x;
    _time = 0;
  }
  void OnUpdate() override {
    BulletBase::OnUpdate();
    _time += GameTime::Delta();
    if (_fullSize > 0)
      object->scale = glm::vec2(glm::mix(_size, _fullSize, _growTime > 0 ? std::min(1.f, _time / _growTime) : 1));
    if (glm::distance(_curPos, _from) > _reach) Hide();
  }
  void DoDamage(ActorBase& target) override { target.OnHurt(_damage); }

 private:
  glm::vec2 _from{0, 0};
  float _reach = 0, _growTime = 0, _fullSize = 0;  // units, seconds, scale
  float _size = 1, _time = 0;
};
EXPORT_CLASS(BulletTowerSD2)

// A knight's gear rolls through everybody to the edge of the board, and takes a share of their whole health.
class BulletTowerQYT2 final : public BulletBase {
 protected:
  void OnShow() override {
    object->rotation = 0;
    SetContact(true);
    _share = _damage.Attr->GetAttr(EAttr::DamageByMaxHp);
  }
  void OnUpdate() override { object->position = _curPos += _speed * GameTime::Delta(); }
  void DoDamage(ActorBase& target) override {
    if (std::find(_listHit.begin(), _listHit.end(), target.InsID()) != _listHit.end()) return;
    _listHit.push_back(target.InsID());
    DamageData hit = _damage;
    hit.Damage += ShareOf(target.GetHpMax(), _share);
    target.OnHurt(hit, _cfg->Hit, _cfg->HitSound);
  }

 private:
  float _share = 0;
};
EXPORT_CLASS(BulletTowerQYT2)
