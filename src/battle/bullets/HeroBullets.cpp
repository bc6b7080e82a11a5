#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "engine/Random.h"
#include "engine/Time.h"

// What heroes throw.

// Straight on through everybody, until its time is over.
class BulletHeroSD final : public BulletNormalBase {
 protected:
  void Move() override { MoveTo(_curPos + _speed * GameTime::Delta()); }
  bool CheckActorType(EActorType type) const override { return type == EActorType::Enemy; }
};
EXPORT_CLASS(BulletHeroSD)

// On a curve, each time another one, to where its target stood.
class BulletHeroMY final : public BulletBase {
 protected:
  void OnShow() override {
    SetContact(false);
    const glm::vec2 way = _damage.Pos - _curPos;
    const float aside = Random::Rules().Float(-.5f, .5f);
    _arc.Begin(_curPos, (_curPos + _damage.Pos) / 2.f + glm::vec2{way.y, -way.x} * aside, _damage.Pos,
               static_cast<float>(_cfg->Speed) * .01f);
  }
  void OnUpdate() override {
    MoveTo(_arc.Step(GameTime::Delta()));
    if (!_arc.IsOver()) return;
    ShowHit(_curPos);
    if (ActorBase* target = _target.Get()) target->OnHurt(_damage);
    Hide();
  }
  void OnTouchSide() override {}

 private:
  Arc _arc;
};
EXPORT_CLASS(BulletHeroMY)

// Falls on everybody below its circle, up to ten of them, the nearest first.
class BulletHeroLS final : public BulletStrike {
 public:
  BulletHeroLS() { Duration = .567f, HitTime = .15f; }

 private:
  void Strike() override {
    ShowHit(_curPos);
    const ActorBase* attacker = Attacker();
    const float radius = _collider ? _collider->radius : 1;
    const Rect below{{_curPos.x - radius, BattleManager::Map().BattleRect().min.y}, _curPos + radius};
    std::vector<Ref<ActorEnemyBase>> enemies;
    for (ActorEnemyBase* enemy :
         BattleManager::Actors().enemies.InBounds(below, attacker ? attacker->TargetTypes() : _damage.TargetTypes))
      if (enemy->WorldPos().y < _curPos.y || glm::distance(enemy->WorldPos(), _curPos) < radius)
        enemies.emplace_back(enemy);
    std::stable_sort(enemies.begin(), enemies.end(), [this](const auto& a, const auto& b) {
      return glm::distance(a->WorldPos(), _curPos) < glm::distance(b->WorldPos(), _curPos);
    });
    enemies.resize(std::min<std::size_t>(enemies.size(), 10));
    for (const Ref<ActorEnemyBase>& enemy : enemies)
      if (enemy) enemy->OnHurt(_damage);
  }
};
EXPORT_CLASS(BulletHeroLS)
