#include <glm/geometric.hpp>

#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "engine/ClipFamily.h"
#include "engine/Random.h"
#include "engine/Time.h"

// What a Storm lets loose.

// A spark that joins the tower with somebody in its circle, for as long as he is there. It only shows whom it strikes;
// drawn two units long, upwards.
// There are hundreds, so it flickers by itself, without Clips.
class BulletTowerDJ final : public BulletBase {
 public:
  void OnCreated() override {
    BulletBase::OnCreated();
    _bolt = FindClips("bolt");
    _flicker = _bolt->Find("flicker");
    _apart = Random::Looks().Float(0, 1);
  }

 protected:
  void OnShow() override {
    SetContact(false);
    _tower = dynamic_cast<const ActorTower*>(Attacker());
    const Collider* body = _target ? _target->object->Get<Collider>() : nullptr;
    _girth = body ? body->radius : 0;
    _time = _apart * _flicker->length;
    Stretch();
  }
  void OnUpdate() override { Stretch(); }

 private:
  void Stretch() {
    const ActorTower* tower = _tower.Get();
    const ActorBase* target = _target.Get();
    if (!tower || tower->SelectState() != EBuildingSelectState::None || !target || !target->IsAlive()) return Hide();
    // The circle feels his body, not where he stands.
    const float reach = tower->AtkRange() * 1.1f + _girth * target->object->scale.y;
    if (glm::distance(target->BodyPos(), tower->WorldPos()) > reach) return Hide();
    const glm::vec2 way = target->BodyPos() - _curPos;
    SetRot(way);
    _time = std::fmod(_time + GameTime::Delta(), _flicker->length);
    _flicker->ForParts(_time, [&](Clip::Moved, const ClipPose& pose) {
      object->scale = glm::vec2(pose[ClipPose::ScaleX], pose[ClipPose::ScaleY]) * (glm::length(way) / 2);
      object->alpha = pose[ClipPose::Alpha];
    });
  }

  Ref<const ActorTower> _tower;
  std::shared_ptr<const ClipFamily> _bolt;
  const Clip* _flicker = nullptr;
  float _apart = 0, _time = 0;  // as in Clips
  float _girth = 0;             // of its target, as drawn
};
EXPORT_CLASS(BulletTowerDJ)

// A strike out of the sky. The target may have left by then.
class BulletTowerDJ2 final : public BulletStrike {
  void Strike() override {
    if (ActorBase* target = _target.Get()) target->OnHurt(_damage, _cfg->Hit, _cfg->HitSound);
  }
};
EXPORT_CLASS(BulletTowerDJ2)

// A ring that runs out to the radius of its skill and back: whom it passes it hurts, both times.
class BulletTowerDJ3 final : public BulletBase {
 protected:
  void OnShow() override {
    SetContact(false);
    object->rotation = 0;
    object->scale = {0, 0};
    _radius = 0;
    _reach = SkillRadius();
    _isBack = false;
  }
  void OnUpdate() override {
    const float step = static_cast<float>(_cfg->Speed) * .01f * GameTime::Delta();
    _radius += _isBack ? -step : step;
    object->scale = glm::vec2(std::max(0.f, _radius));
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.InArea(_curPos, _reach, _damage.TargetTypes))
      if (const bool isInside = glm::distance(enemy->WorldPos(), _curPos) < _radius; isInside != _isBack)
        DoDamage(*enemy);
    if (_radius > _reach && !_isBack) {
      _isBack = true;
      _listHit.clear();
    }
    if (_radius < 0) Hide();
  }
  void DoDamage(ActorBase& target) override {
    _damage.Pass = 1;
    BulletBase::DoDamage(target);
    SetContact(false);
  }

 private:
  float _radius = 0, _reach = 1;
  bool _isBack = false;
};
EXPORT_CLASS(BulletTowerDJ3)
