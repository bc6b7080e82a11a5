#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/towers/ActorTower.h"
#include "engine/Line.h"
#include "engine/Time.h"

// A hook on a rope. It follows its enemy, stops him and drags him back unless he is a boss; then he has to find the
// road again. After the third time he holds on. Without its target it catches whom it touches, as far as its tower
// reaches and on its way back.
class BulletTowerBL final : public BulletBase {
 public:
  Bound<Line> rope;
  FIELDS_OF(BulletBase, rope)

  void Hide() override {
    BulletBase::Hide();
    Release();
  }

 protected:
  void OnShow() override {
    _from = _curPos;
    _isBack = _holds = false;
    _caught = {};
    const ActorBase* tower = Attacker();
    _reach = tower ? tower->GetAttr(EAttr::AtkRange) : 3;
    ShowRope();
  }

  void OnUpdate() override {
    if (!Attacker()) return Hide();
    const float step = static_cast<float>(_cfg->Speed) * .01f * GameTime::Delta();
    const ActorBase* target = _target.Get();
    const bool chases = !_isBack && target && target->IsAlive();
    const glm::vec2 goal = _isBack ? _from : chases ? target->BodyPos() : _curPos + _speed;
    const glm::vec2 way = goal - _curPos;
    const float left = glm::length(way);
    if (_isBack && left <= step) return Hide();
    _curPos += left > step ? way * (step / left) : way;
    object->position = _curPos;
    if (chases && left <= step) return OnHit(*std::exchange(_target, {}).Get());
    if (!_isBack && !chases) {
      SetContact(true);
      if (glm::distance(_curPos, _from) > _reach) _isBack = true;
    }
    if (ActorEnemyBase* caught = Caught()) {
      caught->SetPos(_curPos + _offset);
    } else if (std::exchange(_holds, false)) {
      _caught = {};
      _grip.End();
      SetContact(true);  // it is free for the next one
    }
    ShowRope();
  }

  void OnHit(ActorBase& actor) override {
    auto* enemy = dynamic_cast<ActorEnemyBase*>(&actor);
    if (!enemy || !enemy->CanHit(_damage.TargetTypes)) return;
    _isBack = true;
    const Ref<ActorEnemyBase> victim = enemy;
    enemy->OnHurt(_damage, _cfg->Hit, _cfg->HitSound);
    if (!victim) return;
    if (enemy->IsUnmoved()) return Log::Info("-------actor [{0}] ignore bl tower", enemy->InsID());
    enemy->GoOn();  // from here, once he is free
    enemy->SetStateMachine(EEnemyState::Idle);
    if (enemy->EnemyQuality() == EEnemyQuality::Boss) return;
    // Or several hooks would keep who mends himself for ever.
    constexpr int MOST = 3;
    if (enemy->timesDragged >= MOST) return;
    _turn = ++enemy->timesDragged;
    _grip.End();  // whom it held until now goes on by himself
    _caught = enemy;
    _holds = true;
    enemy->StopMove(_grip);
    _offset = enemy->WorldPos() - _curPos;
  }

 private:
  // Nobody if he fell or is away, or if another hook has taken him over.
  ActorEnemyBase* Caught() const {
    ActorEnemyBase* enemy = _caught.Get();
    return enemy && enemy->IsAlive() && !enemy->IsAway() && enemy->timesDragged == _turn ? enemy : nullptr;
  }
  void ShowRope() {
    SetRot(_curPos - _from);
    rope->SetPoints(std::array{_from, _curPos});
  }
  void Release() {
    ActorEnemyBase* enemy = Caught();
    _caught = {};
    _grip.End();
    if (enemy) enemy->GoOn();
  }

  Ref<ActorEnemyBase> _caught;
  Life _grip;
  glm::vec2 _from{0, 0}, _offset{0, 0};  // _offset: from the hook to who hangs on it
  float _reach = 3;
  int _turn = 0;  // which of his drags this one is
  bool _isBack = false, _holds = false;
};
EXPORT_CLASS(BulletTowerBL)
