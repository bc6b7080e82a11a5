#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "engine/Line.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "framework/Geometry.h"

// Beams of light.
namespace {
// Who is made of many pieces feels a beam once.
void AddWhole(ActorList<ActorEnemyBase>& touched, ActorEnemyBase& enemy) {
  if (enemy.HasPieces())
    for (const ActorEnemyBase* other : touched)
      if (other->Whole() == enemy.Whole()) return;
  touched.Add(enemy);
}
}  // namespace

// Across the whole board, and back from its edges as often as its hit says. It strikes once it is at its brightest.
class BulletTowerGL final : public BulletBase {
 public:
  Bound<Line> beam;
  FIELDS_OF(BulletBase, beam)

 protected:
  void OnShow() override {
    SetContact(false);
    FindPath();
    const ActorBase* attacker = Attacker();
    _width = attacker ? (attacker->GetAttr(EAttr::RadiusBonus) + 1) * .4f : .8f;
    object->rotation = 0;
    beam->SetPoints(_path);
    beam->width = 0;
    _time = 0;
    _isHit = false;
    for (glm::vec2 point : _path) PlayWorldEffect("eff_line_hit", point, {.duration = .35f});
  }
  void OnUpdate() override {
    constexpr float RISE = .2f, STAY = .1f;
    _time += GameTime::Delta();
    beam->width = _width * (_time < RISE ? _time / RISE : 1 - (_time - RISE) / STAY);
    if (_time >= RISE && !std::exchange(_isHit, true)) Strike();
    if (_time >= RISE + STAY) Hide();
  }
  void CheckOut() override {}
  void DoDamage(ActorBase& target) override {
    _damage.Pass = 1;
    BulletBase::DoDamage(target);
    SetContact(false);
  }

 private:
  void FindPath() {
    constexpr float MARGIN = .1f, BLIND = 6;  // how far it goes beside the board
    constexpr float TALL = .5f;               // so far somebody on the uppermost row rises above it
    const Rect ground = BattleManager::Map().BattleRect(), board{ground.min, ground.max + glm::vec2{0, TALL}};
    const Rect inner{board.min + MARGIN, board.max - MARGIN};
    _path.assign(1, _curPos);
    glm::vec2 from = _curPos, dir = _speed == glm::vec2{0, 0} ? _speed : glm::normalize(_speed);
    for (int left = _damage.Ref; left >= 0; --left) {
      const auto edge = Util::GetIntersectionWithRectOptimized(from, dir, board);
      if (!edge) break;
      from = inner.Clamp(*edge);
      _path.push_back(from);
      // Along an edge there is nothing to bounce off: it goes anywhere.
      const bool isSide = std::abs(edge->x - board.min.x) < 1e-3f || std::abs(edge->x - board.max.x) < 1e-3f;
      float& across = isSide ? dir.x : dir.y;
      if (std::abs(across) < .02f) dir = Random::Rules().InCircle(1);
      across = -across;
    }
    if (_path.size() == 1) _path.push_back(_curPos + dir * BLIND);
  }

  void Strike() {
    ActorList<ActorEnemyBase> touched;
    for (std::size_t i = 1; i < _path.size(); ++i) {
      const glm::vec2 way = _path[i] - _path[i - 1];
      const float length = std::max(1e-5f, glm::length(way));
      const Outline part{.at = (_path[i] + _path[i - 1]) / 2.f, .half = {length / 2, _width / 2}, .axis = way / length};
      for (Collider* shape : Collisions::In(part, LayerMask("Enemy")))
        if (auto* enemy = shape->object->GetAbove<ActorEnemyBase>()) AddWhole(touched, *enemy);
    }
    for (ActorEnemyBase* enemy : touched)
      if (enemy->CanHit(_damage.TargetTypes)) DoDamage(*enemy);
  }

  std::vector<glm::vec2> _path;
  float _width = .4f, _time = 0;
  bool _isHit = false;
};
EXPORT_CLASS(BulletTowerGL)

// Turns once around its tower and hurts whom it sweeps over.
class BulletTowerGL1 final : public BulletBase {
 protected:
  void OnShow() override {
    SetContact(true);
    _first = object->rotation;
    _turned = 0;
  }
  void OnUpdate() override {
    _turned += static_cast<float>(_cfg->Speed) * GameTime::Delta();
    object->rotation = _first + _turned;
    if (_turned > 360) Hide();
  }
  void CheckOut() override {}
  void DoDamage(ActorBase& target) override {
    if (!BattleRoot::InRect(target.WorldPos())) return;
    DamageData hit = _damage;
    hit.Damage += ShareOf(target.GetHpMax(), _damage.Attr->GetAttr(EAttr::DamageByMaxHp));
    target.OnHurt(hit, _cfg->Hit, _cfg->HitSound);
  }

 private:
  float _first = 0, _turned = 0;  // degrees
};
EXPORT_CLASS(BulletTowerGL1)

// Lies along the gun that holds it and burns all who touch it, as often as the tower attacks.
class BulletTowerZH final : public BulletBase {
 public:
  Bound<Line> beam;
  FIELDS_OF(BulletBase, beam)

 protected:
  void OnShow() override {
    SetContact(true);
    object->position = {0, 0};
    object->rotation = 0;
    const auto* tower = dynamic_cast<const ActorTower*>(Attacker());
    if (!tower) return Hide();
    _tower = tower;
    Stretch();
    _interval = 1 / tower->GetAttr(EAttr::AtkSpeed);
    _touched.clear();
  }
  void OnUpdate() override {
    Stretch();
    if (GameTime::Now() < _atkTime) return;
    _atkTime = GameTime::Now() + _interval;
    if (const SkillBase* skill = Skill()) skill->RollCritical(_damage);
    ActorList<ActorEnemyBase> touched;
    for (const Ref<ActorEnemyBase>& enemy : _touched)
      if (enemy && enemy->CanHit(_damage.TargetTypes)) AddWhole(touched, *enemy.Get());
    for (ActorEnemyBase* enemy : touched) enemy->OnHurt(_damage, _cfg->Hit, _cfg->HitSound);
  }
  void CheckOut() override {}
  void OnHit(ActorBase& actor) override {
    if (auto* enemy = dynamic_cast<ActorEnemyBase*>(&actor)) _touched.push_back(enemy);  // each tick asks who feels it
  }
  void OnOut(ActorBase& actor) override {
    std::erase_if(_touched, [&](const Ref<ActorEnemyBase>& enemy) { return !enemy || enemy.Get() == &actor; });
  }

 private:
  // As far as its tower reaches. That counts on the ground, and who is tall or flies is hit higher up.
  void Stretch() {
    const ActorTower* tower = _tower.Get();
    if (!tower) return;
    const ActorBase* target = tower->Target();
    const float length =
        std::max(tower->AtkRange(), target ? glm::distance(target->BodyPos(), object->ToWorld({0, 0})) : 0);
    if (_collider) {
      _collider->size.x = length;
      _collider->offset.x = length / 2;
    }
    beam->SetPoints(std::array{object->ToWorld({0, 0}), object->ToWorld({length, 0})});
  }

  Ref<const ActorTower> _tower;
  std::vector<Ref<ActorEnemyBase>> _touched;
  float _interval = 1;
  double _atkTime = 0;  // game time of the next tick
};
EXPORT_CLASS(BulletTowerZH)
