#include <glm/geometric.hpp>

#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BuffBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "battle/towers/SummonStates.h"
#include "config/Levels.h"
#include "engine/Collider.h"
#include "engine/Line.h"
#include "engine/Particles.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"

// Units that do more than walk and strike.

// ---- those that sit on a tower and throw things. They go where it goes.

class ActorTowerSummonSitting : public ActorTowerSummonBase {
 public:
  void OnInit() override { _outDuration = .2f; }
  void InitSummon(int parent, double initHp) override {
    ActorTowerSummonBase::InitSummon(parent, initHp);
    ActorBase* tower = Parent();
    if (!tower) return;
    tower->AddChild(*this);
    TakeOwnTargets();
    // It stays for the whole run; others come anew in each wave.
    GlobalEvent::AddEvent<EGameEvent::BattleWaveStart>(life, [this] {
      if (!Parent()) return;
      TakeNumbers(*Parent());
      OnAttrChange();
    });
    object->SetParent(tower->object);
    object->position = Seat();
    object->order = 1;
  }
  glm::vec2 WorldPos() const override { return object->WorldPosition(); }
  void DoAttack(const DamageData& hit) override {
    const ActorEnemyBase* target = _target.Get();
    if (!target || hit.BulletID <= 0) return;
    TakeCards();
    DamageData shot = hit;
    shot.Pos = target->WorldPos();
    SetFlip(target->WorldPos().x > WorldPos().x);
    BattleManager::AddBullet(hit.BulletID, ShootPos(), target->BodyPos() - ShootPos(), shot);
  }

 protected:
  virtual glm::vec2 Seat() const = 0;  // on its tower
  void CreateStateMachine() override { _machine.Begin<TowerSummonStateIdle2, TowerSummonStateAtk>(*this); }

 private:
  // Those that came since he did.
  void TakeCards() {
    for (const auto& card : Parent()->GetAllBuff()) {
      if (card->Cfg().BindSummon < 1) continue;
      const BuffBase* own = GetBuff(card->ID());
      for (int layer = own ? own->Layer() : 0; layer < card->Layer(); ++layer) AddBuff(card->ID());
    }
  }
};

// Teddy, who reads along with a Scholar and watches over as much as he does.
class ActorTowerSummonBoShi final : public ActorTowerSummonSitting {
 public:
  ActorBase* GetTarget() override {
    ActorEnemyBase* target = GetTargetInAlert();
    return target && glm::distance(target->WorldPos(), Parent()->WorldPos()) < Range() ? target : nullptr;
  }

 protected:
  glm::vec2 Seat() const override { return {.27f, -.2f}; }
  void CheckTarget() override { _target = Parent() ? FindOnRoad(Parent()->WorldPos(), Range()) : nullptr; }

 private:
  float Range() const {
    const auto* tower = dynamic_cast<const ActorTower*>(Parent());
    return tower ? tower->AtkRange() : 0;
  }
};
EXPORT_CLASS(ActorTowerSummonBoShi)

// A Yo-yo on a Beacon; there is room for two.
class ActorTowerSummonJing final : public ActorTowerSummonSitting {
 protected:
  glm::vec2 Seat() const override { return _cfg->Args == "2" ? glm::vec2{-.29f, .1f} : glm::vec2{.29f, .1f}; }
};
EXPORT_CLASS(ActorTowerSummonJing)

// ---- on the road

// A Tin Knight hits all around him. The great one of stage 2 has clips of his own.
class ActorTowerSummonMech final : public ActorTowerSummonBase {
 public:
  int Stage = 1;
  FIELDS_OF(ActorTowerSummonBase, Stage)

  void InitSummon(int parent, double initHp) override {
    ActorTowerSummonBase::InitSummon(parent, initHp);
    TakeOwnTargets();
  }
  void DoAttack(const DamageData& hit) override {
    for (ActorEnemyBase* enemy :
         BattleManager::Actors().enemies.InArea(WorldPos(), GetAttr(EAttr::Radius) * _further, _targetTypes))
      enemy->OnHurt(hit);
  }

 protected:
  void CreateStateMachine() override {
    ActorTowerSummonBase::CreateStateMachine();
    if (Stage != 2) return;
    _machine.GetState(ETowerSummonState::Idle)->SetAnimName("daiji2");
    _machine.GetState(ETowerSummonState::Move)->SetAnimName("walk2");
    _machine.GetState(ETowerSummonState::Atk)->SetAnimName("attack2");
  }
};
EXPORT_CLASS(ActorTowerSummonMech)

// A tornado stays where it was called, slows whom it holds and draws them together.
class ActorTowerSummonTornado final : public ActorTowerSummonBase {
 public:
  void InitSummon(int parent, double initHp) override {
    ActorTowerSummonBase::InitSummon(parent, initHp);
    if (!Parent()) return;
    SetPos(FlagPos());
    _isCharged = false;
    if (const float radius = GetAttr(EAttr::Radius); radius > 0) _fullSize = _atkRange = radius * _further;
    _loop = PlayLoop(EAudio::Tornado);
  }
  void OnUpdate() override {
    ActorTowerSummonBase::OnUpdate();
    if (!IsShown()) return;
    if (!_isCharged && Parent() && Parent()->GetBuff(CHARGED)) {
      _isCharged = true;
      PlayAnim("baofeng_daidian", true);
    }
    Hold();
    const float step = GetAttr(EAttr::Tow) * GameTime::Delta();
    for (const auto& [enemy, whole, slow] : _inside) {
      if (!enemy || !enemy->IsAlive() || !slow) continue;
      const glm::vec2 way = WorldPos() - enemy->WorldPos();
      const float length = glm::length(way);
      if (step > 0 && length > step) enemy->SetPos(enemy->WorldPos() + way * (step / length));
    }
  }
  void Attack(const DamageData& hit) override {
    ActorList<ActorEnemyBase> inside;
    for (const auto& [enemy, whole, slow] : _inside)
      if (enemy && enemy->IsAlive()) inside.Add(*enemy.Get());
    for (ActorEnemyBase* enemy : inside) enemy->OnHurt(hit);
  }
  void Hide() override {
    _inside.clear();
    StopLoop(_loop);
    ActorTowerSummonBase::Hide();
  }

 protected:
  void CheckTarget() override {}
  void CreateStateMachine() override { _machine.Begin<TowerSummonStateIdle2>(*this, "baofeng"); }

 private:
  static constexpr int CHARGED = 1030602;
  struct Held {
    Ref<ActorEnemyBase> enemy;
    int whole;                   // his id, or that of the ball of which he is a piece
    std::shared_ptr<Life> slow;  // he is slower as long as it lasts. Without one nothing moves him.
  };

  // Takes in who came and lets go who left.
  void Hold() {
    const float radius = object->scale.y;
    std::erase_if(_inside, [&](const Held& held) {
      return !held.enemy || glm::distance(held.enemy->WorldPos(), WorldPos()) >= radius;
    });
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.InArea(WorldPos(), radius, _targetTypes)) {
      const int whole = enemy->Whole()->InsID();
      if (std::any_of(_inside.begin(), _inside.end(), [whole](const Held& held) { return held.whole == whole; }))
        continue;
      Held& held = _inside.emplace_back(Held{enemy, whole, nullptr});
      if (!enemy->IsUnmoved()) held.slow = enemy->Hold(GetAttr(EAttr::SpeedBonus));
    }
  }

  std::vector<Held> _inside;
  std::optional<int> _loop;
  bool _isCharged = false;
};
EXPORT_CLASS(ActorTowerSummonTornado)

// What the home's laser leaves: as long as it swept, and whoever crosses it burns once.
class ActorTowerSummonBurningCrack final : public ActorTowerSummonBase {
 public:
  Bound<Line> crack;
  Bound<Particles> flames;
  FIELDS_OF(ActorTowerSummonBase, crack, flames)

  void InitSummon(int parent, double initHp) override {
    ActorTowerSummonBase::InitSummon(parent, initHp);
    const ActorHome* home = BattleManager::Buildings().Home();
    const ActorHomeTowerDouble* cannon = home ? home->DoubleTower() : nullptr;
    if (!Parent() || !cannon) return;
    _isCanAtk = false;
    _outDuration = 0;
    _shape = object->Get<Collider>();
    const glm::vec2 across{-cannon->TargetDir().y, cannon->TargetDir().x}, half = across * cannon->ScanRange();
    object->rotation = Degrees(across);
    _shape->size.x = flames->area.x = cannon->ScanRange() * 2;
    crack->SetPoints(std::array{WorldPos() - half, WorldPos() + half});
    PlayAnim("jinchuang", false, false, GetAnimDuration("jinchuang") / cannon->ScanDuration());
    AddAnim("daiji", true, 0);
  }
  void OnUpdate() override {
    ActorTowerSummonBase::OnUpdate();
    if (_duration > 0 && _duration < GetAnimDuration("chuchuang") && GetCurAnim() != "chuchuang")
      PlayAnim("chuchuang", false, false);
  }
  void Attack(const DamageData& hit) override {
    if (ActorBase* target = GetTarget()) target->OnHurt(hit);
  }
  ActorBase* GetTarget() override {
    constexpr int BURNED = 6010110;
    for (Collider* other : Collisions::Touched(*_shape, LayerMask("Enemy")))
      if (auto* enemy = other->object->GetAbove<ActorEnemyBase>();
          enemy && enemy->IsAlive() && !enemy->IsPiece() && !enemy->GetBuff(BURNED))
        return enemy;
    return nullptr;
  }

 protected:
  void CreateStateMachine() override { _machine.Begin<TowerSummonStateIdle2>(*this, ""); }

 private:
  Collider* _shape = nullptr;
};
EXPORT_CLASS(ActorTowerSummonBurningCrack)
