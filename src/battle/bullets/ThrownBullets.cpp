#include <glm/geometric.hpp>

#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "engine/Time.h"

// What is thrown. The edge of the board ends none of these.

// A boomerang turns after so many units, or at the edge, and hurts on both ways: so it always flies beyond whom its
// tower can aim at. It ends with its tower.
class BulletTowerHXB final : public BulletBase {
 protected:
  void OnShow() override {
    SetContact(true);
    const auto* tower = dynamic_cast<const ActorTower*>(Attacker());
    if (!tower) return Hide();
    _tower = tower;
    _from = _curPos;
    _reach = tower->GetAttr(EAttr::BulletDistance);
    if (_reach > 0) _reach = std::max(_reach, tower->AtkRange() + BEYOND);
    _isBack = false;
  }
  void OnUpdate() override {
    MoveTo(_curPos + _speed * GameTime::Delta());
    const float distance = glm::distance(_curPos, _from);
    if (!_isBack && ((_reach > 0 && distance > _reach) || IsOut())) {
      _isBack = true;
      _speed = -_speed;
    }
    const ActorTower* tower = _tower.Get();
    if (!tower || tower->SelectState() != EBuildingSelectState::None || (_isBack && distance < ARRIVED)) Hide();
  }
  void OnTouchSide() override {}
  void DoDamage(ActorBase& target) override { target.OnHurt(_damage, _cfg->Hit, _cfg->HitSound); }

 private:
  static constexpr float ARRIVED = .1f, BEYOND = 1;
  Ref<const ActorTower> _tower;
  glm::vec2 _from{0, 0};
  float _reach = 0;
  bool _isBack = false;
};
EXPORT_CLASS(BulletTowerHXB)

// A rocket flies high over everybody and hurts all around the place where it falls.
class BulletTowerGSH2 : public BulletBase {
 protected:
  void OnShow() override {
    SetContact(false);
    const ActorBase* attacker = Attacker();
    if (!attacker) return Hide();
    _targetTypes = attacker->TargetTypes();
    _radius = SkillRadius();
    Throw(_damage.Pos);
  }
  void OnUpdate() override {
    MoveTo(_arc.Step(GameTime::Delta()));
    if (!_arc.IsOver()) return;
    ShowHit(_curPos, _radius);
    HurtArea(_curPos, _radius, _targetTypes);
    if (_isShow) GoOn();
  }
  void OnTouchSide() override {}
  virtual void GoOn() { Hide(); }
  void Throw(glm::vec2 to) { _arc.BeginHigh(_curPos, to, 2, static_cast<float>(_cfg->Speed) * .01f); }

  int _targetTypes = 0;
  float _radius = 1;

 private:
  Arc _arc;
};
EXPORT_CLASS(BulletTowerGSH2)

// A shell does the same. With the attribute Jump it hops on, each time to the furthest whom it can reach.
class BulletTowerPJP final : public BulletTowerGSH2 {
 protected:
  void OnShow() override {
    BulletTowerGSH2::OnShow();
    if (const ActorBase* attacker = Attacker()) _hops = attacker->GetAttrInt(EAttr::Jump);
  }
  void GoOn() override {
    const ActorEnemyBase* next = nullptr;
    if (--_hops >= 0)
      for (const ActorEnemyBase* enemy : BattleManager::Actors().enemies.InArea(_curPos, _radius * 2, _targetTypes))
        if (!next || glm::distance(enemy->WorldPos(), _curPos) > glm::distance(next->WorldPos(), _curPos)) next = enemy;
    if (!next) return Hide();
    Throw(next->WorldPos());
  }

 private:
  int _hops = 0;
};
EXPORT_CLASS(BulletTowerPJP)

// A lump of lava: up out of the crater, then straight down on where its target stood.
class BulletTowerFKP final : public BulletBase {
 protected:
  void OnShow() override {
    constexpr float RISE = 2;
    const ActorBase* target = _target.Get();
    _top = _curPos + (glm::length(_dir) > 1e-5f ? glm::normalize(_dir) * RISE : glm::vec2{0, 0});
    _end = target ? target->BodyPos() : _damage.Pos;
    _isUp = true;
  }
  void OnUpdate() override {
    const float step = static_cast<float>(_cfg->Speed) * .01f * GameTime::Delta();
    const glm::vec2 way = (_isUp ? _top : _end) - _curPos;
    const float left = glm::length(way);
    if (left > step) return MoveTo(_curPos + way * (step / left));
    MoveTo(_isUp ? _top : _end);
    if (std::exchange(_isUp, false)) return;
    if (ActorBase* target = _target.Get())
      DoDamage(*target);
    else
      ShowHit(_curPos, .6f);
    Hide();
  }
  void OnTouchSide() override {}

 private:
  glm::vec2 _top{0, 0}, _end{0, 0};
  bool _isUp = true;
};
EXPORT_CLASS(BulletTowerFKP)
